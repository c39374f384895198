import { Button } from "@mantine/core";
import { BookUser, UserPlus } from "lucide-react";
import { useDeferredValue, useState } from "react";
import { formatInr, roundRupee } from "../../../shared/money.ts";
import { whatsAppChatLink } from "../../../shared/phones.ts";
import { CollectForm } from "../../../ui/khata/CollectForm.tsx";
import { KhataAccountForm, type NewKhataAccount } from "../../../ui/khata/KhataAccountForm.tsx";
import { dinerTags } from "../../../ui/khata/khataAccounts.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { hasReachedServer } from "../../../ui/page/serverLink.ts";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import { RestaurantOmniEngine, type TableKhata } from "../../../utils/restaurantOmniEngine/index.ts";
import { bannerMs } from "./bannerMs.ts";
import styles from "./CashierDashboard.module.css";

interface KhataTabProps {
  businessId: string;
  shopName: string;
  accounts: readonly TableKhata[];
}

export function KhataTab({ businessId, shopName, accounts }: KhataTabProps) {
  const say = useSavedToast(bannerMs, "cashier");
  const [isOpening, setOpening] = useState(false);
  const [tag, setTag] = useState(dinerTags[0]);
  const [payingId, setPayingId] = useState<string>();
  const paying = accounts.find(({ id }) => id === payingId);

  // The first cards are there at once, however many customers owe something.
  const drawn = useDeferredValue(accounts, accounts.slice(0, 24));

  const create = ({ name, phone, accountTag }: NewKhataAccount) => {
    const account = RestaurantOmniEngine.addKhataCustomer(businessId, { name, phone, accountTag });
    setTag(accountTag);
    setOpening(false);
    void say(`Customer ${account.name} added to Udhaar Khata.`);
  };
  const collect = async ({ id, personId, totalUdhaar, name }: TableKhata, typed: number) => {
    const amount = Math.min(totalUdhaar, roundRupee(typed));
    if (amount <= 0) return "Enter the amount received.";
    if (personId) {
      const { collectAndSave, whoCollects } = await import("../../../engines/account/collect.ts");
      const answer = await collectAndSave(businessId, personId, totalUdhaar, amount, "CASH", whoCollects());
      if (!answer.success) return answer.error;
    } else if (!RestaurantOmniEngine.recordKhataPayment(businessId, id, amount)) return "Yeh khata ab nahi hai.";
    setPayingId(undefined);
    void hasReachedServer(businessId).then((isThere) =>
      say(`${formatInr(amount)} Jama recorded for ${name}.${isThere ? " Synced to Admin!" : ""}`),
    );
    return undefined;
  };
  return (
    <section>
      <PageTitle section title="Udhaar Khata Entry & Payment Recovery">
        <Button variant="default" leftSection={<UserPlus size={18} aria-hidden />} onClick={() => setOpening(true)}>
          New Khata Account
        </Button>
      </PageTitle>
      {accounts.length === 0 && (
        <EmptyText icon={<BookUser />}>
          No Khata customers yet. Create a customer here or settle a bill with Udhaar in Touch POS.
        </EmptyText>
      )}
      <div className={styles.accounts}>
        {drawn.map((account) => (
          <article key={account.id} className={styles.account}>
            <header>
              <b translate="no">{account.name}</b>
              <StateBadge tone={account.totalUdhaar > 0 ? "red" : "green"}>
                {account.advance ? `Advance: ${formatInr(account.advance)}` : `Due: ${formatInr(account.totalUdhaar)}`}
              </StateBadge>
            </header>
            <p>{[account.accountTag, account.phone].filter(Boolean).join(" · ")}</p>
            <div>
              <Button variant="default" disabled={account.totalUdhaar <= 0} onClick={() => setPayingId(account.id)}>
                + Record Payment (Jama)
              </Button>
              <Button
                component="a"
                variant="subtle"
                color="accent"
                target="_blank"
                rel="noopener noreferrer"
                href={whatsAppChatLink(
                  account.phone,
                  `Namaste ${account.name} ji, ${shopName} khata mein ${formatInr(account.totalUdhaar)} baaki hai.`,
                )}
              >
                Remind
              </Button>
            </div>
          </article>
        ))}
      </div>
      {paying && (
        <Dialog title="Record Udhaar Recovery" subtitle={paying.name} onClose={() => setPayingId(undefined)}>
          <CollectForm<"CASH">
            cap
            due={paying.totalUdhaar}
            modes={["CASH"]}
            texts={{ due: "Pending:", amount: "Amount (₹)", save: () => "Confirm Recovery" }}
            onSave={({ amount }) => collect(paying, amount)}
          />
        </Dialog>
      )}
      {isOpening && (
        <Dialog title="New Udhaar Khata Account" onClose={() => setOpening(false)}>
          <KhataAccountForm tags={dinerTags} defaults={{ accountTag: tag }} onSave={create} />
        </Dialog>
      )}
    </section>
  );
}
