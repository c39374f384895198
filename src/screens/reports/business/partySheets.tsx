/** Who owes the shop and whom the shop owes, by person and by age. */
import {
  buildCustomerReport,
  buildPayablesAgingReport,
  buildReceivablesAgingReport,
  buildSupplierReport,
  type CustomerReportRow,
  type SupplierReportRow,
} from "../../../engines/reports/index.ts";
import { dmy, todayKey } from "../../../shared/days.ts";
import { creditLimitText } from "../../../shared/khata.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { type Share, ShareBar } from "../../../ui/kit/figures/ShareBar.tsx";
import { InkStat, StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import styles from "./Business.module.css";
import { accountSheet } from "./moneySheets.tsx";
import { type Ask, type Sheet, sheetTable } from "./sheet.ts";

const age = (title: string, total: number, buckets: readonly (readonly [name: string, amount: number])[]) =>
  total > 0 && (
    <ShareBar
      title={title}
      shares={buckets.map(
        ([name, amount], at): Share => ({ name, amount, text: formatInr(amount), tone: at === 0 ? "open" : "late" }),
      )}
    />
  );

export const customerSheet = (ask: Ask): Sheet => customersAnd(ask, ["Customers", "Baaki"]);
export const receivablesSheet = (ask: Ask): Sheet => customersAnd(ask, ["Baaki", "Customers"]);

/** From the first entry to today. */
const everything = () => ({ preset: "CUSTOM", startDate: "2000-01-01", endDate: todayKey() }) as const;

function customersAnd({ filter, role, narrow }: Ask, order: readonly string[]): Sheet {
  const { businessId, customerId } = filter;
  if (customerId) {
    const account = { businessId, accountType: "CUSTOMER", accountId: customerId, ...everything() };
    return accountSheet(account, role, "Customer Khata Report", ["Udhaar diya", "Jama mila"]);
  }
  const onOpen = (row: { customerId: string; customerName?: string; name?: string }) =>
    narrow({ name: row.customerName ?? row.name ?? "Customer", filter: { customerId: row.customerId } });
  const customers = buildCustomerReport(filter, role);
  const aging = buildReceivablesAgingReport(filter.businessId, role);
  const debtors = aging.topDebtors.filter(({ totalOutstanding }) => totalOutstanding > 0);
  const owing = customers.filter(({ outstandingBalance }) => outstandingBalance > 0);
  const advance = sumOf(customers, ({ advanceBalance }) => advanceBalance);
  const tables = [
    sheetTable("Customers Report", customers, (column) => ({
      name: "Customers",
      keyOf: ({ customerId }) => customerId,
      onOpen,
      empty: "Koi customer nahi mila.",
      columns: [
        column.name("Customer", ({ name }: CustomerReportRow) => name),
        column.text("Mobile", ({ mobile }) => mobile, { phone: undefined }),
        column.text("City", ({ city }) => city),
        column.count("Bills", ({ totalInvoices }) => totalInvoices),
        column.rupees("Sales", ({ totalSalesValue }) => totalSalesValue),
        column.text("Last bill", ({ lastSaleDate }) => dmy(lastSaleDate ?? "")),
        column.rupees("Limit", ({ creditLimit }) => creditLimit, {
          cell: ({ creditLimit }) => creditLimitText(creditLimit),
        }),
        column.text(
          "Used",
          ({ creditLimit, creditExposurePercent }) => (creditLimit > 0 ? `${Math.round(creditExposurePercent)}%` : "–"),
          { number: true },
        ),
        column.rupees("Baaki", ({ outstandingBalance }) => outstandingBalance, { phone: "amount" }),
      ],
    })),
    sheetTable("Receivables Report", debtors, (column) => ({
      name: "Baaki",
      keyOf: ({ customerId }) => customerId,
      onOpen,
      empty: "Kisi bill par kuch baaki nahi.",
      columns: [
        column.name("Customer", ({ customerName }) => customerName),
        column.text("Code", ({ customerCode }) => customerCode),
        column.count("Days late", ({ oldestInvoiceDays }) => oldestInvoiceDays, {
          phone: "beside",
          cell: ({ oldestInvoiceDays: days }) =>
            days > 0 ? (
              <>
                {countOf(days, "din", "din")}
                <span className={styles.onPhone}> late</span>
              </>
            ) : (
              "Time par"
            ),
        }),
        column.rupees("Late", ({ overdueAmount }) => overdueAmount),
        column.rupees("Baaki on bills", ({ totalOutstanding }) => totalOutstanding, { phone: "amount" }),
      ],
    })),
  ];
  return {
    figures: (
      <>
        <InkStat
          label={`Lena baaki · ${countOf(owing.length, "customer")}`}
          amount={sumOf(owing, ({ outstandingBalance }) => outstandingBalance)}
          parts={[
            ["On bills", formatInr(aging.totalReceivable)],
            ["Advance mila", formatInr(advance)],
          ]}
        />
        <StatCard
          label="Late"
          value={formatInr(aging.totalOverdueAmount)}
          tone={aging.totalOverdueAmount > 0 ? "due" : "plain"}
          lines={[countOf(aging.overdueInvoicesCount, "bill")]}
        />
        {aging.totalReceivable > 0 && <StatCard label="Time par" value={`${aging.collectionRatePercent}%`} />}
      </>
    ),
    drawing: age(`Age of ${formatInr(aging.totalReceivable)} on bills`, aging.totalReceivable, [
      ["Time par", aging.currentAmount],
      ["1–30 din", aging.bucket1_30],
      ["31–60 din", aging.bucket31_60],
      ["61–90 din", aging.bucket61_90],
      ["91–180 din", aging.bucket91_180],
      ["180+ din", aging.bucket180_plus],
    ]),
    tables: inOrder(tables, order),
  };
}

export const supplierSheet = (ask: Ask): Sheet => suppliersAnd(ask, ["Suppliers", "Baaki"]);
export const payablesSheet = (ask: Ask): Sheet => suppliersAnd(ask, ["Baaki", "Suppliers"]);

function suppliersAnd({ filter, role, narrow }: Ask, order: readonly string[]): Sheet {
  const { businessId, supplierId } = filter;
  if (supplierId) {
    const account = { businessId, accountType: "SUPPLIER", accountId: supplierId, ...everything() };
    return accountSheet(account, role, "Supplier Khata Report", ["Diya", "Maal liya"]);
  }
  const onOpen = (row: { supplierId: string; supplierName?: string; name?: string }) =>
    narrow({ name: row.supplierName ?? row.name ?? "Supplier", filter: { supplierId: row.supplierId } });
  const suppliers = buildSupplierReport(filter, role);
  const aging = buildPayablesAgingReport(filter.businessId, role);
  const owed = suppliers.filter(({ outstandingPayable }) => outstandingPayable > 0);
  const tables = [
    sheetTable("Suppliers Report", suppliers, (column) => ({
      name: "Suppliers",
      keyOf: ({ supplierId }) => supplierId,
      onOpen,
      empty: "Koi supplier nahi mila.",
      columns: [
        column.name("Supplier", ({ name }: SupplierReportRow) => name),
        column.text("Mobile", ({ mobile }) => mobile, { phone: undefined }),
        column.text("GSTIN", ({ gstin }) => gstin),
        column.count("Purchases", ({ totalPurchases }) => totalPurchases),
        column.rupees("Bought", ({ totalPurchaseValue }) => totalPurchaseValue),
        column.text("Last purchase", ({ lastPurchaseDate }) => dmy(lastPurchaseDate ?? "")),
        column.text("Credit", ({ creditDays }) => (creditDays > 0 ? countOf(creditDays, "din", "din") : "–")),
        column.rupees("Baaki", ({ outstandingPayable }) => outstandingPayable, { phone: "amount" }),
      ],
    })),
    sheetTable("Payables Report", aging.topCreditors, (column) => ({
      name: "Baaki",
      keyOf: ({ supplierId }) => supplierId,
      onOpen,
      empty: "Kisi purchase par kuch baaki nahi.",
      columns: [
        column.name("Supplier", ({ supplierName }) => supplierName),
        column.text("Code", ({ supplierCode }) => supplierCode),
        column.text("Credit", ({ creditDays }) => countOf(creditDays, "din", "din"), { phone: undefined }),
        column.rupees("Baaki on purchases", ({ totalOutstanding }) => totalOutstanding, { phone: "amount" }),
      ],
    })),
  ];
  return {
    figures: (
      <>
        <InkStat
          label={`Dena baaki · ${countOf(owed.length, "supplier")}`}
          amount={sumOf(owed, ({ outstandingPayable }) => outstandingPayable)}
          parts={[
            ["On purchases", formatInr(aging.totalPayable)],
            ["Advance diya", formatInr(sumOf(suppliers, ({ advancePaid }) => advancePaid))],
          ]}
        />
        <StatCard
          label="Late"
          value={formatInr(aging.totalOverdueAmount)}
          tone={aging.totalOverdueAmount > 0 ? "due" : "plain"}
        />
      </>
    ),
    drawing: age(`Age of ${formatInr(aging.totalPayable)} on purchases`, aging.totalPayable, [
      ["Time par", aging.currentAmount],
      ["1–30 din", aging.bucket1_30],
      ["31–60 din", aging.bucket31_60],
      ["61–90 din", aging.bucket61_90],
      ["90+ din", aging.bucket90_plus],
    ]),
    tables: inOrder(tables, order),
  };
}

const inOrder = (tables: readonly ReturnType<typeof sheetTable>[], order: readonly string[]) =>
  tables.toSorted((a, b) => order.indexOf(a.table.name) - order.indexOf(b.table.name));
