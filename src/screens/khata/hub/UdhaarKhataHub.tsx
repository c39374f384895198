/** The counter's credit book: who owes what, who has paid, and the one account that somebody asks about. */
import { Button } from "@mantine/core";
import { Plus } from "lucide-react";
import { useState } from "react";
import { KHATA_EVENTS, type KhataAccount, khataOf } from "../../../engines/account/khata.ts";
import { nowMs } from "../../../shared/clock.ts";
import { isSameDay } from "../../../shared/days.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { InkStat, StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { SidePanel } from "../../../ui/kit/layers/SidePanel.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow, RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../../ui/kit/lists/VirtualList.tsx";
import { DukanStoreEngine, type UdhaarPayment } from "../../../utils/dukanStoreEngine/index.ts";
import { AccountCard } from "./AccountCard.tsx";
import styles from "./Hub.module.css";
import { PaymentEditor, UdhaarForm } from "./hubForms.tsx";
import { findAccounts, findPayments, paidIn } from "./search.ts";

interface UdhaarKhataHubProps {
  businessId: string;
  /** An account of the counter, or a back-office customer with the same mobile. */
  customerId?: string | undefined;
  /** Only the account of that customer, as in the customer's own panel. */
  isPassbook?: boolean;
  onBack?(): void;
}

export function UdhaarKhataHub({ businessId, customerId, isPassbook, onBack }: UdhaarKhataHubProps) {
  const { accounts, payments } = useStore(() => khataOf(businessId), KHATA_EVENTS);
  const asked = customerId ? accounts.find(({ person }) => isCalled(person, customerId)) : undefined;
  const [chosenId, choose] = useState(asked?.id);
  const isNarrow = useNarrow();
  const chosen = accounts.find(({ id }) => id === chosenId);
  const card = (account: KhataAccount, isTitled = false) => (
    <AccountCard key={account.id} businessId={businessId} account={account} isTitled={isTitled} isPlain={isPassbook} />
  );
  if (isPassbook && asked) {
    return (
      <>
        <div>
          <Button variant="subtle" color="accent" onClick={onBack}>
            ← Overview
          </Button>
        </div>
        {card(asked)}
      </>
    );
  }
  return (
    <div className={styles.page} data-inside={isPassbook || undefined}>
      <Head
        businessId={businessId}
        accounts={accounts}
        payments={payments}
        isAside={chosen !== undefined}
        line={
          isPassbook
            ? "Is grahak ka counter par udhaar khata nahi hai. Yahan sab khate hain."
            : "Diye Hain vs Pataye Hain & Passbook"
        }
      />
      <div className={styles.panels}>
        <Lists businessId={businessId} accounts={accounts} payments={payments} chosenId={chosenId} onChoose={choose} />
        {isNarrow || isPassbook
          ? chosen && (
              <SidePanel title={chosen.name} line={chosen.phone} onClose={() => choose(undefined)}>
                {card(chosen, true)}
              </SidePanel>
            )
          : accounts.length > 0 && (
              <aside className={styles.side} aria-label="Khata">
                {chosen ? card(chosen) : <EmptyText hint="Uski passbook yahan khulegi.">Ek grahak chunein</EmptyText>}
              </aside>
            )}
      </div>
    </div>
  );
}

/** By the id of either khata. */
const isCalled = ({ counter, office }: KhataAccount["person"], id: string): boolean =>
  counter?.id === id || office?.id === id;

interface HeadProps {
  businessId: string;
  accounts: readonly KhataAccount[];
  payments: readonly UdhaarPayment[];
  /** An account is open, and the next step stands there. */
  isAside: boolean;
  line: string;
}

function Head({ businessId, accounts, payments, isAside, line }: HeadProps) {
  const [isGiving, setGiving] = useState(false);
  const owing = accounts.filter(({ totalUdhaar }) => totalUdhaar > 0).length;
  const today = paidIn(payments, ({ paidAt }) => isSameDay(paidAt, nowMs()));
  return (
    <>
      <PageTitle compact title="Udhaar Khata" line={line}>
        <Button
          variant={isAside ? "default" : "filled"}
          leftSection={<Plus size={18} aria-hidden />}
          onClick={() => setGiving(true)}
        >
          Udhaar Diye
        </Button>
      </PageTitle>
      <StatStrip brief label="Udhaar Khata">
        <InkStat label="Market mein baaki" amount={sumOf(accounts, ({ totalUdhaar }) => totalUdhaar)} />
        <StatCard
          label="Baaki wale grahak"
          value={String(owing)}
          lines={[countOf(accounts.length, "khata", "khate")]}
        />
        <StatCard label="Aaj jama mila" value={formatInr(today)} tone={today > 0 ? "paid" : "plain"} />
        <StatCard label="Ab tak jama" value={formatInr(paidIn(payments, () => true))} />
      </StatStrip>
      {isGiving && <UdhaarForm businessId={businessId} onClose={() => setGiving(false)} />}
    </>
  );
}

interface ListsProps {
  businessId: string;
  accounts: readonly KhataAccount[];
  payments: readonly UdhaarPayment[];
  chosenId: string | undefined;
  onChoose(id: string): void;
}

type List = "DIYE" | "JAMA";

function Lists({ businessId, accounts, payments, chosenId, onChoose }: ListsProps) {
  const [list, setList] = useState<List>("DIYE");
  const [search, setSearch] = useState("");
  const [edited, setEdited] = useState<UdhaarPayment>();
  // One taken at a table is corrected there.
  const own = DukanStoreEngine.getState(businessId).udhaarPayments;
  return (
    <section className={styles.lists}>
      <div className={styles.tools}>
        <Chips<List>
          label="List"
          items={[
            { value: "DIYE", label: "Diye Hain" },
            { value: "JAMA", label: "Pataye Hain" },
          ]}
          counts={{ DIYE: accounts.length, JAMA: payments.length }}
          value={list}
          onChange={setList}
        />
        <SearchBox value={search} placeholder="Naam, mobile ya note..." onChange={setSearch} />
      </div>
      {list === "DIYE" ? (
        <Accounts accounts={findAccounts(accounts, search)} chosenId={chosenId} onChoose={onChoose} />
      ) : (
        <Payments
          payments={findPayments(payments, search)}
          isEditable={({ id }) => own.some((payment) => payment.id === id)}
          onEdit={setEdited}
        />
      )}
      {edited && <PaymentEditor businessId={businessId} payment={edited} onClose={() => setEdited(undefined)} />}
    </section>
  );
}

const Accounts = ({
  accounts,
  chosenId,
  onChoose,
}: {
  accounts: readonly KhataAccount[];
  chosenId: string | undefined;
  onChoose(id: string): void;
}) =>
  accounts.length === 0 ? (
    <EmptyText hint="Udhaar par bill bante hi grahak yahan dikhega.">Koi udhaar khata nahi mila</EmptyText>
  ) : (
    <VirtualList label="Udhaar khate" items={accounts} keyOf={({ id }) => id}>
      {(account) => (
        <ListRow
          isOwnName
          name={account.name}
          beside={account.phone}
          details={account.billItemNote || "Counter Credit Bill"}
          time={givenAt(account)}
          amount={account.advance ? `${formatInr(account.advance)} advance` : formatInr(account.totalUdhaar)}
          amountTone={account.totalUdhaar > 0 ? "due" : "paid"}
          selected={account.id === chosenId}
          onClick={() => onChoose(account.id)}
        />
      )}
    </VirtualList>
  );

const givenAt = ({ udhaarGivenAt }: KhataAccount): string => rowTime(udhaarGivenAt) || udhaarGivenAt || "—";

interface PaymentsProps {
  payments: readonly UdhaarPayment[];
  isEditable(payment: UdhaarPayment): boolean;
  onEdit(payment: UdhaarPayment): void;
}

const Payments = ({ payments, isEditable, onEdit }: PaymentsProps) =>
  payments.length === 0 ? (
    <EmptyText hint="Jama kiya hua paisa yahan dikhega.">Abhi koi payment nahi</EmptyText>
  ) : (
    <VirtualList label="Udhaar payments" items={payments} keyOf={({ id }) => id}>
      {(payment) => (
        <ListRow
          isOwnName
          name={payment.customerName}
          beside={payment.customerPhone}
          details={`${payment.paymentMode} · ${payment.note}`}
          time={rowTime(payment.paidAt)}
          amount={formatInr(payment.amountPaid)}
          amountTone="paid"
          tools={
            isEditable(payment) && (
              <RowTool
                label="Edit"
                hint="Edit payment"
                of={`${payment.customerName} ${formatInr(payment.amountPaid)}`}
                onClick={() => onEdit(payment)}
              />
            )
          }
        />
      )}
    </VirtualList>
  );
