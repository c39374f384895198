/** Money from a customer: how much, in what way, and which bills it settles. */

import { Select, Textarea, TextInput } from "@mantine/core";
import { Banknote, CreditCard, Landmark, Smartphone } from "lucide-react";
import { type FormEvent, useId, useState } from "react";
import { collectAndSave } from "../../../engines/account/collect.ts";
import { KHATA_EVENTS } from "../../../engines/account/khata.ts";
import { debtors, findPerson } from "../../../engines/account/people.ts";
import { type Receivable, receivablesEngine } from "../../../engines/receivables/index.ts";
import { todayKey } from "../../../shared/days.ts";
import { newId } from "../../../shared/ids.ts";
import { creditLimitText, dueChangedText } from "../../../shared/khata.ts";
import { formatInr, parseAmount, roundPaise, sumOf } from "../../../shared/money.ts";
import type { WayToPay } from "../../../shared/waysToPay.ts";
import { aheadText } from "../../../ui/khata/CollectForm.tsx";
import { AmountBox } from "../../../ui/kit/fields/AmountBox.tsx";
import { AnswerRow } from "../../../ui/kit/fields/AnswerRows.tsx";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { dayLabel } from "../../../ui/kit/hooks/days.ts";
import { useBegunWith } from "../../../ui/kit/hooks/useBegunWith.ts";
import { useBusinessDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import type { KhataActor } from "../parties/types.ts";
import { withCode } from "../parties/withCode.ts";
import styles from "./Collect.module.css";
import { InvoiceShares } from "./InvoiceShares.tsx";

interface CollectPaymentModalProps {
  businessId: string;
  user: KhataActor;
  preselectedCustomerId?: string | undefined;
  preselectedInvoiceId?: string | undefined;
  onSuccess(): void;
  onClose(): void;
}

export function CollectPaymentModal({ preselectedCustomerId, ...props }: CollectPaymentModalProps) {
  const { businessId } = props;
  const [customers] = useState(() => debtors(businessId));
  const [customerId, setCustomerId] = useState(preselectedCustomerId ?? "");
  const choice = preselectedCustomerId === undefined && (
    <div className={styles.choice}>
      <Select
        label="Select Customer"
        withAsterisk
        placeholder="Naam ya code likhein"
        searchable
        data-autofocus={customerId ? undefined : true}
        allowDeselect={false}
        limit={50}
        nothingFoundMessage="No such customer"
        data={customers.map(({ id, name, customerCode }) => ({
          value: id,
          label: withCode(name, customerCode),
        }))}
        value={customerId || null}
        onChange={(id) => setCustomerId(id ?? "")}
      />
    </div>
  );
  // Another customer begins with what that one owes.
  return <CollectForm key={customerId} {...props} customerId={customerId} choice={choice} />;
}

const methods = [
  { value: "CASH", label: "Cash", full: "Cash (Treasury Inflow)", icon: Banknote },
  { value: "UPI", label: "UPI", full: "UPI / QR Code", icon: Smartphone },
  { value: "BANK_TRANSFER", label: "Bank", full: "Bank Transfer (NEFT/RTGS)", icon: Landmark },
  { value: "CARD", label: "Card", full: "Card / POS Terminal", icon: CreditCard },
] as const;

type CollectFormProps = Omit<CollectPaymentModalProps, "preselectedCustomerId"> & {
  customerId: string;
  choice: React.ReactNode;
};

function CollectForm({ businessId, customerId, preselectedInvoiceId, user, choice, ...props }: CollectFormProps) {
  const customer = useStore(() => findPerson(businessId, customerId), KHATA_EVENTS);
  const open = useStore(() => openInvoices(businessId, customerId), KHATA_EVENTS);
  const [invoice] = useState(() => open.find(({ invoiceId }) => invoiceId === preselectedInvoiceId));
  const net = customer?.netOutstanding ?? 0;
  const outstanding = sumOf(open, ({ outstandingAmount }) => outstandingAmount);
  /** The khata says what is owed: less than the bills where something was let off, more by an old balance. */
  const owed = net > 0 ? net : outstanding;
  const [typed, setTyped] = useState(() =>
    amountText(invoice?.outstandingAmount ?? Math.min(outstanding || owed, owed)),
  );
  const [method, setMethod] = useState<WayToPay>("CASH");
  /** Amounts by invoice once somebody shares the money out by hand. */
  const [byHand, setByHand] = useState(() =>
    invoice ? { [invoice.invoiceId]: amountText(invoice.outstandingAmount) } : undefined,
  );
  const { selected: day, select: setDay } = useBusinessDay();
  const [reference, setReference] = useState("");
  const [notes, setNotes] = useState("");
  /** One for the opened dialog: a second press, or a second try, books the same payment and no other. */
  const [idempotencyKey] = useState(() => newId(`idem_pay_coll_${customerId}`));
  /** Paying so much ahead has been asked about. */
  const [askedFor, askFor] = useState(0);
  const [shownDue, lookAgain] = useBegunWith(net);
  const { isBusy, error, save } = useSaving();
  const toast = useToast();
  const formId = useId();

  const amount = parseAmount(typed);
  const late = sumOf(open, ({ daysOverdue, outstandingAmount }) => (daysOverdue > 0 ? outstandingAmount : 0));
  const left = roundPaise(net - amount);

  const collect = async () => {
    if (amount <= 0) return "Payment collection amount must be greater than zero.";
    if (!customer) return "Please select a valid customer.";
    if (net !== shownDue) {
      lookAgain();
      return dueChangedText(net);
    }
    const allocations = byHand && sharesOf(byHand);
    const refusal = allocations && refusalOf(allocations, amount);
    if (refusal) return refusal;
    if (amount > owed && askedFor !== amount) {
      askFor(amount);
      return aheadText(owed, amount);
    }
    const result = await collectAndSave(businessId, customer.id, net, amount, method, user, {
      // What is paid today stands behind what was bought this morning.
      paidAt: day && day !== todayKey() ? `${day}T00:00:00.000Z` : undefined,
      reference: reference.trim(),
      note: notes.trim(),
      idempotencyKey,
      allocations,
    });
    if (!result.success) return result.error;
    toast.success(`Successfully collected ${formatInr(amount, "paise")} from ${customer.name}.`);
    props.onSuccess();
    return undefined;
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void save(collect);
  };

  return (
    <Dialog
      title="Collect Customer Payment"
      width={560}
      flush
      busy={isBusy}
      error={error && `Collection Rejected: ${error}`}
      onClose={props.onClose}
      footer={
        <TotalsBox
          total={Math.abs(left)}
          label={left < 0 ? "Advance jama rahega" : "Baaki bachega"}
          note={`${formatInr(net)} − ${formatInr(amount)}`}
        >
          <MainButton type="submit" form={formId} busy={isBusy} disabled={amount <= 0}>
            {isBusy ? "Posting..." : "Confirm & Collect Payment"}
          </MainButton>
        </TotalsBox>
      }
    >
      {choice}
      {customer && (
        <div className={styles.who}>
          <span className={styles.words}>
            <b translate="no">{customer.name}</b>
            <small>
              {customer.customerCode && `${customer.customerCode} · `}Credit Limit{" "}
              {creditLimitText(customer.creditLimit)}
            </small>
          </span>
          <span className={styles.figures}>
            <b data-due={net > 0 || undefined}>{formatInr(net)}</b>
            <small>Net Outstanding</small>
          </span>
        </div>
      )}
      <form id={formId} className={styles.body} onSubmit={submit} noValidate>
        <AmountBox
          label="Collection Amount (₹)"
          value={typed}
          onChange={setTyped}
          quick={[
            ["Poora", owed],
            ["Sirf bills", owed > outstanding ? outstanding : 0],
            ["Sirf late", Math.min(late, owed)],
          ]}
        />
        <ChoiceButtons<WayToPay>
          label="Payment Method"
          items={methods.map(({ value, label, full, icon: Icon }) => ({
            value,
            label: <span title={full}>{label}</span>,
            icon: <Icon size={18} aria-hidden />,
          }))}
          value={method}
          onChange={setMethod}
        />
        {customer && <InvoiceShares open={open} amount={amount} byHand={byHand} onByHand={setByHand} />}
        <div className={styles.rest}>
          <AnswerRow
            label="Date, reference, note"
            value={[day ? dayLabel(day) : "Today", reference, notes].filter(Boolean).join(" · ")}
          >
            <DayField label="Payment Date" value={day} max={todayKey()} onChange={setDay} />
            <TextInput
              label="Reference / Txn / Cheque #"
              placeholder="e.g. UTR-998812, CHQ-00123"
              value={reference}
              onChange={(event) => setReference(event.currentTarget.value)}
            />
            <Textarea
              label="Notes"
              placeholder="Optional collection notes"
              autosize
              value={notes}
              onChange={(event) => setNotes(event.currentTarget.value)}
            />
          </AnswerRow>
        </div>
      </form>
    </Dialog>
  );
}

const openInvoices = (businessId: string, customerId: string): Receivable[] =>
  customerId
    ? receivablesEngine
        .queryReceivables({ businessId, customerId, sortBy: "invoiceDate", sortOrder: "asc" })
        .filter(({ status, outstandingAmount }) => status !== "VOIDED" && outstandingAmount > 0)
    : [];

const amountText = (amount: number): string => (amount > 0 ? String(amount) : "");

const sharesOf = (byHand: Readonly<Record<string, string>>) =>
  Object.entries(byHand)
    .map(([invoiceId, typed]) => ({ invoiceId, amount: parseAmount(typed) }))
    .filter(({ amount }) => amount > 0);

function refusalOf(shares: readonly { amount: number }[], amount: number): string | undefined {
  if (shares.length === 0) return "Please allocate amounts to at least one invoice in manual mode.";
  const total = sumOf(shares, (share) => share.amount);
  return total > amount ? `Total manual allocations (₹${total}) exceed collected amount (₹${amount}).` : undefined;
}
