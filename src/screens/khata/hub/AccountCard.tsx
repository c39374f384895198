/** One counter account: what is left, how it came about, and what can be done about it. */
import { Button } from "@mantine/core";
import { useState } from "react";
import { binAccount } from "../../../engines/account/changeParty.ts";
import { collectAndSave, whoCollects } from "../../../engines/account/collect.ts";
import { itemsText, type KhataAccount, khataLines } from "../../../engines/account/khata.ts";
import { noteWithoutSums } from "../../../shared/khata.ts";
import { formatInr, groupIndian } from "../../../shared/money.ts";
import { last10 } from "../../../shared/phones.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { CollectForm } from "../../../ui/khata/CollectForm.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import { currentActor } from "../../../utils/actor.ts";
import type { CustomerLedgerEntry } from "../../../utils/customerEngine/index.ts";
import { paperNumber } from "../../../utils/parties/khata.ts";
import khata from "../parties/Khata.module.css";
import { moneyColumns } from "../parties/ledgerColumns.tsx";
import styles from "./Hub.module.css";
import { AccountEditor } from "./hubForms.tsx";

interface AccountCardProps {
  businessId: string;
  account: KhataAccount;
  /** The panel around it says whose it is. */
  isTitled?: boolean;
  /** The red step stands at the foot of the panel around it. */
  isPlain?: boolean | undefined;
}

export function AccountCard({ businessId, account, isTitled, isPlain }: AccountCardProps) {
  const { name, phone, totalUdhaar: due, advance = 0, totalUdhaarGiven: given, totalPaid: paid, person } = account;
  const [layer, setLayer] = useState<"collect" | "edit" | "bin">();
  const [isPassbook, setPassbook] = useState(false);
  const whatsApp = useWhatsApp();
  const say = useSavedToast(3200);
  const toast = useToast();
  const close = () => setLayer(undefined);

  const bin = () => {
    const refusal = binAccount(businessId, account.id, currentActor().label);
    if (refusal) toast.warning(refusal);
    else void say(`${name} moved to Recycle Bin.`);
    close();
  };
  return (
    <article className={styles.card}>
      <header className={styles.who}>
        <div>
          {!isTitled && (
            <>
              <h2 translate="no">{name}</h2>
              <p>{phone}</p>
            </>
          )}
          <p>
            {rowTime(account.udhaarGivenAt) || account.udhaarGivenAt || "—"} ·{" "}
            {account.billItemNote || "Counter Credit Bill"}
          </p>
        </div>
        <div className={styles.due}>
          <p>{advance > 0 ? "Advance Jama" : "Baki Balance"}</p>
          <output data-paid={due <= 0 || undefined}>{formatInr(advance || due)}</output>
        </div>
      </header>
      <div className={styles.actions}>
        <Button variant={isPlain ? "default" : "filled"} disabled={due <= 0} onClick={() => setLayer("collect")}>
          💰 Paise Jama Karein
        </Button>
        <Button
          variant="default"
          disabled={due <= 0}
          loading={whatsApp.busy}
          onClick={() => void whatsApp.send(reminderFor(account))}
        >
          💬 WhatsApp Reminder
        </Button>
        {person.counter && (
          <>
            <Button variant="subtle" color="gray" onClick={() => setLayer("edit")}>
              Edit Udhaar Entry
            </Button>
            <Button variant="subtle" color="gray" onClick={() => setLayer("bin")}>
              Move to Recycle Bin
            </Button>
          </>
        )}
      </div>
      <p>
        Total Udhaar Given: <b>{formatInr(given)}</b> · Total Paid: <b>{formatInr(paid)}</b>
      </p>
      {!isPassbook &&
        account.billHistory.slice(0, 2).map((bill) => (
          <div key={`${bill.billNumber} ${bill.dateIso}`} className={styles.bill}>
            <b>
              {bill.billNumber} · {rowTime(bill.dateIso)}
            </b>
            <small>
              Total {formatInr(bill.grandTotal)} | Paid {formatInr(bill.paidAmount)} | Due{" "}
              {formatInr(bill.udhaarAmount)}
            </small>
            <small translate="no">{itemsText(bill.items) || bill.note}</small>
          </div>
        ))}
      <Button variant="default" aria-expanded={isPassbook} onClick={() => setPassbook(!isPassbook)}>
        Passbook History
      </Button>
      {isPassbook && (
        <DataTable
          label="Passbook"
          columns={passbookColumns}
          rows={khataLines(businessId, account.id).reverse()}
          keyOf={({ id }) => id}
          pageSize={20}
          empty={<EmptyText>Abhi koi hisab nahi</EmptyText>}
        />
      )}
      {layer === "collect" && <Collect businessId={businessId} account={account} onClose={close} />}
      {layer === "edit" && person.counter && (
        <AccountEditor businessId={businessId} account={person.counter} totalGiven={given} onClose={close} />
      )}
      {layer === "bin" && (
        <Confirm
          title={`Move ${name}'s Udhaar entry to Recycle Bin?`}
          message="You can restore it anytime from Recycle Bin."
          confirmLabel="Move to Recycle Bin"
          danger
          onConfirm={bin}
          onCancel={close}
        />
      )}
    </article>
  );
}

type Mode = "CASH" | "UPI";

function Collect({ businessId, account, onClose }: { businessId: string; account: KhataAccount; onClose(): void }) {
  const say = useSavedToast(3200);
  return (
    <Dialog title="Paise Jama Karein" subtitle={account.name} width={440} onClose={onClose}>
      <CollectForm<Mode>
        due={account.totalUdhaar}
        modes={["UPI", "CASH"]}
        note
        onSave={async ({ amount, mode, note }) => {
          const { id, name, person } = account;
          const taken = await collectAndSave(businessId, id, person.due, amount, mode, whoCollects(), { note });
          if (!taken.success) return taken.error;
          void say(`${formatInr(amount)} ${name} ke khate mein Jama ho gaya!`);
          onClose();
          return undefined;
        }}
      />
    </Dialog>
  );
}

const reminderFor = ({ name, phone, totalUdhaar, billItemNote }: KhataAccount) => ({
  route: "/api/tenants/whatsapp/send-udhaar-reminder",
  body: {
    customerPhone: last10(phone),
    customerName: name,
    pendingAmount: totalUdhaar,
    lastBillSummary: noteWithoutSums(billItemNote),
  },
  phone,
  fallbackText: [
    "*QUENVO — UDHAAR KHATA REMINDER*",
    "",
    `Namaste *${name}* ji,`,
    `Aapki taraf kul *₹${groupIndian(totalUdhaar)}* ka udhaar baaki hai.`,
    ...(billItemNote ? [`Vivaran: ${noteWithoutSums(billItemNote)}`] : []),
    "Kripya Cash ya UPI se payment karke apna khata clear karein. Dhanyawad!",
  ].join("\n"),
  texts: {
    sent: `Direct WhatsApp Udhaar reminder sent to ${name}!`,
    link: `WhatsApp reminder opened for ${name}.`,
  },
});

const passbookColumns: Column<CustomerLedgerEntry>[] = [
  {
    key: "what",
    label: "Kya hua",
    phone: "name",
    cell: ({ referenceId, description, entryDate }) => {
      const number = paperNumber(referenceId);
      return (
        <>
          <b>{number || description}</b>{" "}
          <span className={khata.ref}>{[rowTime(entryDate), number && description].filter(Boolean).join(" · ")}</span>
        </>
      );
    },
  },
  ...moneyColumns<CustomerLedgerEntry>(["Diye", "Jama", "Baaki"], "credit", ""),
];
