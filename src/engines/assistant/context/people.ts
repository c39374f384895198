import { roundPaise, sumOf } from "../../../shared/money.ts";
import { khataLines, khataOf } from "../../account/khata.ts";
import { debtors, duesOfShop, type Person } from "../../account/people.ts";
import { creditors, payablesOfShop } from "../../account/suppliers.ts";
import { EmiEngine } from "../../emi/index.ts";
import { receivablesEngine } from "../../receivables/index.ts";
import { inPeriod } from "../../reports/periods.ts";
import { purchasesIn } from "../../reports/records.ts";
import type { Group } from "./group.ts";
import { namedIn } from "./named.ts";

export interface Debtor {
  customerId: string;
  customerName: string;
  /** Of all bills together. */
  outstanding: number;
  overdue: number;
  phone: string;
}

/** By the account of the whole shop: an opening balance stands on no bill and is owed all the same. */
function debtorOf(businessId: string, { id, name, mobile, alternateMobile, due }: Person): Debtor {
  const late = due > 0 ? receivablesEngine.assessCustomerCreditRisk(businessId, id)?.overdueAmount : 0;
  return {
    customerId: id,
    customerName: name || "Valued Customer",
    outstanding: due,
    overdue: late ?? 0,
    phone: mobile || alternateMobile || "",
  };
}

const shownPeople = 5;

/** Who owes most comes first. */
const topDebtors = (businessId: string): Debtor[] =>
  debtors(businessId)
    .filter(({ due }) => due > 0)
    .sort((a, b) => b.due - a.due)
    .slice(0, shownPeople)
    .map((person) => debtorOf(businessId, person));

export const receivables = {
  rights: ["customer.view", "finance.receivable.view", "reports.view"],
  refusal: "You do not have permission to view customer accounts or outstanding receivables.",
  source: {
    sourceEngine: "Receivables & Aging Ledger Engine",
    sourceMetric: "Customer Balance Summary",
    reportLink: "receivable-aging",
  },
  standing: "Current Aging Ledger",
  read({ businessId, period, question }) {
    const isMeant = inPeriod(period);
    const paidBy = ({ id }: Person) =>
      sumOf(
        khataLines(businessId, id).filter(({ entryType, entryDate }) => entryType === "PAYMENT" && isMeant(entryDate)),
        ({ credit }) => credit,
      );
    return {
      totalCustomers: debtors(businessId).length,
      totalReceivables: duesOfShop(businessId).total,
      /** Instalment plans stand beside the khata, and their customers owe all the same. */
      openInstalments: sumOf(EmiEngine.getContracts(businessId), ({ remainingBalance }) => remainingBalance),
      overdueReceivables: receivablesEngine.getReceivablesSummary(businessId).totalOverdue,
      collected: sumOf(
        khataOf(businessId).payments.filter(({ paidAt }) => isMeant(paidAt)),
        ({ amountPaid }) => amountPaid,
      ),
      topDebtors: topDebtors(businessId),
      askedCustomers: namedIn(question, debtors(businessId))
        .slice(0, shownPeople)
        .map((person) => ({ ...debtorOf(businessId, person), paid: paidBy(person) })),
    };
  },
} as const satisfies Group;

export const suppliers = {
  rights: ["purchase.bill.view", "supplier.view", "finance.payable.view", "reports.view"],
  refusal: "You do not have permission to view supplier payables or purchase records.",
  source: {
    sourceEngine: "Supplier & Purchase Ledger",
    sourceMetric: "Vendor Master Directory",
    reportLink: "supplier-ledger",
  },
  read({ businessId, period, question }) {
    const all = creditors(businessId);
    const shown = ({ id, name, companyName, mobile: phone, due }: (typeof all)[number]) => {
      return { id, name, companyName, phone, payable: roundPaise(due) };
    };
    return {
      totalSuppliers: all.length,
      totalPayables: payablesOfShop(businessId).total,
      /** Posted purchase bills, and what stands in the vendor khata. */
      totalPurchases: sumOf(purchasesIn(businessId, period), ({ grandTotal }) => grandTotal),
      suppliers: all
        .toSorted((a, b) => b.due - a.due)
        .slice(0, shownPeople)
        .map(shown),
      askedSuppliers: namedIn(question, all).slice(0, shownPeople).map(shown),
    };
  },
} as const satisfies Group;
