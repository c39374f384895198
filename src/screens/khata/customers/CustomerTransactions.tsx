import { useState } from "react";
import { KHATA_EVENTS, khataLines } from "../../../engines/account/khata.ts";
import { type PromiseToPay, type Receivable, receivablesEngine } from "../../../engines/receivables/index.ts";
import { SALES_UPDATED_EVENT } from "../../../engines/sales/index.ts";
import { dmy } from "../../../shared/days.ts";
import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";
import { formatInr } from "../../../shared/money.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { badgeColumn, type Column, rupeeColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import type { Customer } from "../../../utils/customerEngine/index.ts";
import { Records } from "../parties/Records.tsx";
import type { KhataActor } from "../parties/types.ts";
import { ReceivableStatusBadge } from "../receivables/badges.tsx";
import { CollectPaymentModal } from "../receivables/CollectPaymentModal.tsx";

/** The bills on credit, what was paid on them, and what is promised. */
export function CustomerTransactions({ customer, user }: { customer: Customer; user: KhataActor }) {
  const { businessId, id: customerId } = customer;
  const { bills, payments, promises } = useStore(
    () => ({
      bills: receivablesEngine.queryReceivables({ businessId, customerId, sortBy: "invoiceDate" }),
      payments: paymentsOf(businessId, customerId),
      promises: receivablesEngine.getPromisesToPay(businessId, customerId),
    }),
    `${KHATA_EVENTS} ${SALES_UPDATED_EVENT}`,
  );
  const [collected, setCollected] = useState<Receivable>();
  if (bills.length + payments.length + promises.length === 0) {
    if (!isDemonstrationBusiness(businessId)) {
      return <EmptyText hint="Udhaar ka bill aur uska jama yahan dikhega.">Abhi koi len-den nahi</EmptyText>;
    }
    return (
      <EmptyText hint="Invoices, POS Receipts, Payments Collected, and Sales Returns will automatically link to this customer ledger when Phase 6B & Sales Modules are activated.">
        Sales & POS Transactions Foundation <StateBadge>COMING SOON IN PHASE 6B / SALES</StateBadge>
      </EmptyText>
    );
  }
  const close = () => setCollected(undefined);
  const resolve = (promise: PromiseToPay, status: "KEPT" | "BROKEN") =>
    void receivablesEngine.updatePromiseToPayStatus(businessId, promise.id, status);
  return (
    <>
      <Records title="Bills" rows={bills} columns={billColumns(setCollected)} empty="Udhaar par koi bill nahi" />
      <Records title="Payments Collected" rows={payments} columns={paymentColumns} empty="Abhi kuch nahi mila" />
      {promises.length > 0 && (
        <Records title="Promises to Pay" rows={promises} columns={promiseColumns(resolve)} empty="Koi vaada nahi" />
      )}
      {collected && (
        <CollectPaymentModal
          businessId={businessId}
          user={user}
          preselectedCustomerId={customerId}
          preselectedInvoiceId={collected.invoiceId}
          onSuccess={close}
          onClose={close}
        />
      )}
    </>
  );
}

const billColumns = (onCollect: (bill: Receivable) => void): Column<Receivable>[] => [
  { key: "number", label: "Invoice #", phone: "name", cell: ({ invoiceNumber }) => <b>{invoiceNumber}</b> },
  { key: "date", label: "Invoice Date", tight: true, cell: ({ invoiceDate }) => dmy(invoiceDate) },
  { key: "due", label: "Due Date", tight: true, phone: "hidden", cell: ({ dueDate }) => dmy(dueDate) },
  rupeeColumn("amount", "Original Amount", ({ originalAmount }) => originalAmount),
  rupeeColumn("open", "Outstanding", ({ outstandingAmount }) => outstandingAmount, "amount"),
  { key: "status", label: "Status", phone: "badge", cell: (bill) => <ReceivableStatusBadge receivable={bill} /> },
  {
    key: "tools",
    label: "",
    phone: "tools",
    cell: (bill) =>
      bill.outstandingAmount > 0 && (
        <RowTool label="Collect" hint={`Collect ${bill.invoiceNumber}`} onClick={() => onCollect(bill)} />
      ),
  },
];

interface Paid {
  id: string;
  date: string;
  method: string;
  against: string;
  amount: number;
}

/** Newest first, whether the money was taken against invoices or on the khata at the counter. */
function paymentsOf(businessId: string, customerId: string): Paid[] {
  const collected = receivablesEngine.getPaymentCollections(businessId).filter((one) => one.customerId === customerId);
  const atCounter = khataLines(businessId, customerId).filter(({ entryType }) => entryType === "PAYMENT");
  return [
    ...collected.map(({ id, paymentDate, amount, ...payment }) => ({
      id,
      date: paymentDate,
      method: [payment.paymentMethod, payment.referenceNumber].filter(Boolean).join(" · "),
      against: [
        ...payment.allocations.map(({ invoiceNumber }) => invoiceNumber),
        ...(payment.unallocatedAmount > 0 ? [`${formatInr(payment.unallocatedAmount)} on account`] : []),
      ].join(", "),
      amount,
    })),
    ...atCounter.map(({ id, entryDate, referenceId, description, credit }) => ({
      id,
      date: entryDate,
      method: referenceId,
      against: description,
      amount: credit,
    })),
  ].sort((a, b) => (a.date > b.date ? -1 : 1));
}

const paymentColumns: Column<Paid>[] = [
  { key: "date", label: "Date", tight: true, phone: "time", cell: ({ date }) => dmy(date) },
  { key: "method", label: "Payment Method", phone: "name", cell: ({ method }) => method },
  { key: "against", label: "Against", cell: ({ against }) => against },
  rupeeColumn("amount", "Amount", ({ amount }) => amount, "amount"),
];

const promiseColumns = (
  onResolve: (promise: PromiseToPay, status: "KEPT" | "BROKEN") => void,
): Column<PromiseToPay>[] => [
  { key: "date", label: "Promise Date", tight: true, phone: "name", cell: ({ promiseDate }) => dmy(promiseDate) },
  { key: "notes", label: "Notes", cell: ({ notes }) => notes },
  badgeColumn("status", "Status", ({ status }) => [status, status === "PENDING" ? "yellow" : "gray"]),
  rupeeColumn("amount", "Amount", ({ promisedAmount }) => promisedAmount, "amount"),
  {
    key: "tools",
    label: "",
    phone: "tools",
    cell: (promise) =>
      promise.status === "PENDING" && (
        <>
          <RowTool
            label="Kept"
            hint="The promise was kept"
            of={dmy(promise.promiseDate)}
            onClick={() => onResolve(promise, "KEPT")}
          />
          <RowTool
            label="Broken"
            hint="The promise was broken"
            of={dmy(promise.promiseDate)}
            onClick={() => onResolve(promise, "BROKEN")}
          />
        </>
      ),
  },
];
