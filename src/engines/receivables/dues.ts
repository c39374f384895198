/**
 * What each invoice of a registered customer still brings in. Worked out from sales, payments and reversals whenever
 * somebody asks; only invoices that something happened to are looked at again.
 */
import { dayMs, nowMs } from "../../shared/clock.ts";
import { ListGroups } from "../../shared/listGroups.ts";
import { oncePerName, oncePerVersion, unlessSame } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type Customer, customerEngine } from "../../utils/customerEngine/index.ts";
import { financialEngine, type SaleReversalRecord } from "../../utils/financialEngine/index.ts";
import { type CompletedSale, type SalesInvoice, salesEngine } from "../sales/index.ts";
import { allocations } from "./books.ts";
import type { AgingBucket, PaymentAllocation, Receivable, ReceivableStatus } from "./types.ts";

interface Known {
  invoice: SalesInvoice;
  payments: SalesInvoice["payments"];
  allocated: readonly PaymentAllocation[];
  isVoided: boolean;
  creditDays: number;
  /** When the clock alone makes it another one. */
  changesAt: number;
  receivable: Receivable;
}

class Dues {
  private invoices = new ListGroups<SalesInvoice>((invoice) => invoice.customerSnapshot?.customerId ?? "");
  private salesById = new ListGroups<CompletedSale>((sale) => sale.id);
  private salesByInvoice = new ListGroups<CompletedSale>((sale) => sale.invoiceId);
  private allocated = new ListGroups<PaymentAllocation>((allocation) => allocation.invoiceId);
  private reversed: ReadonlySet<string> = new Set();
  private known = new Map<string, Known>();
  private last: { sources: readonly unknown[]; changesAt: number; receivables: readonly Receivable[] } | undefined;

  constructor(private readonly businessId: string) {}

  /** In the order of the invoices; the same list until one of them changes. */
  all(): readonly Receivable[] {
    const customers = customerEngine.getAllCustomers(this.businessId);
    const sources = [...this.follow(), customers];
    const { last } = this;
    const isUnchanged = last?.sources.every((source, at) => source === sources[at]);
    if (last && isUnchanged && nowMs() < last.changesAt) return last.receivables;
    const creditDays = creditDaysById(customers);
    let changesAt = Number.POSITIVE_INFINITY;
    const receivables: Receivable[] = [];
    const sales = salesEngine.listCompletedSales(this.businessId);
    for (const [at, invoice] of salesEngine.listInvoices(this.businessId).entries()) {
      if (!isOnAccount(invoice)) continue;
      // Both lists grow together, so that the sale mostly stands where its invoice does.
      const sale = sales[at]?.id === invoice.saleId ? sales[at] : this.saleOf(invoice);
      const known = this.look(invoice, sale, creditDays.get(invoice.customerSnapshot.customerId) ?? 0);
      receivables.push(known.receivable);
      changesAt = Math.min(changesAt, known.changesAt);
    }
    this.last = { sources, changesAt, receivables: unlessSame(last?.receivables, receivables) };
    return this.last.receivables;
  }

  ofCustomer(customerId: string): Receivable[] {
    this.follow();
    const creditDays = creditDaysOf(customerEngine.getCustomerById(this.businessId, customerId));
    const invoices = this.invoices.follow(salesEngine.listInvoices(this.businessId)).of(customerId).filter(isOnAccount);
    return invoices.map((invoice) => this.look(invoice, this.saleOf(invoice), creditDays).receivable);
  }

  /** As they stood when the dues were last worked out. */
  allocationsOf(invoiceId: string): readonly PaymentAllocation[] {
    return this.allocated.of(invoiceId);
  }

  private follow(): readonly unknown[] {
    const { businessId } = this;
    const invoices = salesEngine.listInvoices(businessId);
    const sales = salesEngine.listCompletedSales(businessId);
    const paid = allocations.read(businessId);
    this.allocated.follow(paid);
    this.reversed = reversedSales(financialEngine.getSaleReversals(businessId));
    return [invoices, sales, paid, this.reversed];
  }

  private look(invoice: SalesInvoice, sale: CompletedSale | undefined, creditDays: number): Known {
    const payments = (sale ?? invoice).payments ?? [];
    const allocated = this.allocated.of(invoice.id);
    const isVoided = invoice.status === "CANCELLED" || this.reversed.has(invoice.saleId);
    const before = this.known.get(invoice.id);
    const isSame =
      before?.invoice === invoice &&
      before.payments === payments &&
      before.allocated === allocated &&
      before.isVoided === isVoided &&
      before.creditDays === creditDays;
    if (isSame && nowMs() < before.changesAt) return before;
    const next = worked({ invoice, payments, allocated, isVoided, creditDays });
    this.known.set(invoice.id, next);
    return next;
  }

  private saleOf({ id, saleId }: SalesInvoice): CompletedSale | undefined {
    const sales = salesEngine.listCompletedSales(this.businessId);
    // Old invoices name no sale.
    return this.salesById.follow(sales).of(saleId)[0] ?? this.salesByInvoice.follow(sales).of(id)[0];
  }
}

const isOnAccount = ({ customerSnapshot: customer }: SalesInvoice): boolean =>
  Boolean(customer?.customerId) && !customer.isWalkIn;

const reversedSales = oncePerVersion(
  (reversals: readonly SaleReversalRecord[]) => new Set(reversals.map(({ originalSaleId }) => originalSaleId)),
);

const creditDaysOf = (customer: Customer | undefined): number => customer?.creditDays || 0;
const creditDaysById = oncePerVersion(
  (customers: readonly Customer[]) => new Map(customers.map((customer) => [customer.id, creditDaysOf(customer)])),
);

function worked(facts: Omit<Known, "changesAt" | "receivable">): Known {
  const { invoice, payments, allocated, isVoided, creditDays } = facts;
  const originalAmount = roundPaise(Number(invoice.summary?.netPayable) || 0);
  const paidAtSale = sumOf(payments, ({ method, amount }) => (method === "STORE_CREDIT" ? 0 : Number(amount)));
  const paidLater = sumOf(allocated, ({ allocatedAmount }) => Number(allocatedAmount));
  const paidAmount = roundPaise(Math.min(originalAmount, paidAtSale + paidLater));
  const outstandingAmount = isVoided ? 0 : roundPaise(Math.max(0, originalAmount - paidAmount));

  const invoiceDate = isTime(invoice.invoiceDate) ? invoice.invoiceDate : invoice.createdAt;
  const dueDate = dueDateOf(invoice, invoiceDate, creditDays);
  const { days: daysOverdue, changesAt } = lateness(dueDate, outstandingAmount);
  const { id, businessId, invoiceNumber, saleId, createdAt, customerSnapshot } = invoice;
  const { customerId, customerName, customerCode } = customerSnapshot;
  const receivable: Receivable = {
    id: `rec_${id.replace("inv_", "")}`,
    businessId,
    customerId,
    customerName,
    customerCode,
    invoiceId: id,
    invoiceNumber,
    saleId,
    invoiceDate,
    dueDate,
    originalAmount,
    paidAmount,
    outstandingAmount,
    status: statusOf({ isVoided, outstandingAmount, daysOverdue, paidAmount }),
    daysOverdue,
    agingBucket: bucketOf(daysOverdue),
    createdAt,
    updatedAt: allocated.at(-1)?.createdAt ?? createdAt,
  };
  return { ...facts, changesAt, receivable };
}

const isTime = (time: string | undefined): boolean => !Number.isNaN(Date.parse(time ?? ""));

/** A sale stores its own date as the due date; the customer's terms then decide. */
function dueDateOf({ dueDate }: SalesInvoice, invoiceDate: string, creditDays: number): string {
  if (dueDate !== invoiceDate && isTime(dueDate)) return dueDate;
  const due = new Date(invoiceDate);
  if (Number.isNaN(due.getTime())) return invoiceDate;
  due.setDate(due.getDate() + creditDays);
  return due.toISOString();
}

function lateness(dueDate: string, outstanding: number): { days: number; changesAt: number } {
  const due = outstanding > 0 ? Date.parse(dueDate) : Number.NaN;
  if (Number.isNaN(due)) return { days: 0, changesAt: Number.POSITIVE_INFINITY };
  const late = nowMs() - due;
  if (late <= 0) return { days: 0, changesAt: due + 1 };
  const days = Math.max(1, Math.floor(late / dayMs));
  return { days, changesAt: due + (days + 1) * dayMs };
}

function statusOf(figures: {
  isVoided: boolean;
  outstandingAmount: number;
  daysOverdue: number;
  paidAmount: number;
}): ReceivableStatus {
  if (figures.isVoided) return "VOIDED";
  if (figures.outstandingAmount === 0) return "PAID";
  if (figures.daysOverdue > 0) return "OVERDUE";
  return figures.paidAmount > 0 ? "PARTIAL" : "OPEN";
}

function bucketOf(days: number): AgingBucket {
  if (days <= 0) return "CURRENT";
  if (days <= 30) return "1_30";
  if (days <= 60) return "31_60";
  if (days <= 90) return "61_90";
  return days <= 180 ? "91_180" : "180_PLUS";
}

export const duesOf = oncePerName((businessId) => new Dues(businessId));

/** With the figures that follow from what is still open of it. */
export function aged(receivable: Receivable, outstandingAmount: number): Receivable {
  const { days: daysOverdue } = lateness(receivable.dueDate, outstandingAmount);
  const paidAmount = roundPaise(receivable.originalAmount - outstandingAmount);
  const status = statusOf({ isVoided: false, outstandingAmount, daysOverdue, paidAmount });
  return { ...receivable, outstandingAmount, paidAmount, status, daysOverdue, agingBucket: bucketOf(daysOverdue) };
}

export const isStanding = ({ status }: Receivable): boolean => status !== "VOIDED";
export const isOpen = (due: Receivable): boolean => isStanding(due) && due.outstandingAmount > 0;
