/** What was sold and what was bought. */
import {
  buildPurchaseReport,
  buildSalesReport,
  type DateRange,
  type PurchaseReport,
  paidOf,
  purchasesBehind,
  type SalesReport,
  salesBehind,
} from "../../../engines/reports/index.ts";
import type { SalesInvoice } from "../../../engines/sales/index.ts";
import { dateTimeText, dmy } from "../../../shared/days.ts";
import { formatInr, groupIndian } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { InkStat, StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import styles from "./Business.module.css";
import { Before, Course, givenBackPart, methodName, shareColumn } from "./parts.tsx";
import { type Ask, type Columns, type Sheet, sheetTable } from "./sheet.ts";

const named = (parts: readonly (readonly [name: string, amount: number])[]) =>
  parts.filter(([, amount]) => amount > 0).map(([name, amount]) => [name, formatInr(amount)] as const);

/** The same question about other days. */
const on = ({ filter }: Ask, { startDate, endDate }: DateRange) => ({
  ...filter,
  preset: "CUSTOM" as const,
  startDate,
  endDate,
});

export function salesSheet(ask: Ask): Sheet {
  const { filter, role, narrow, isNarrowed } = ask;
  const report = buildSalesReport(filter, role);
  const { period, summary, byProduct, byDate, byCustomer } = report;
  const bills = salesBehind(filter, role);
  const [bill] = bills;
  if (bill && filter.search?.trim() === bill.invoiceNumber) return billSheet(bill);
  if (filter.productId) return productSheet(byProduct[0], bills, narrow);
  const { sold } = report;
  const money = [
    ["Cash", sold.cash],
    ["UPI", sold.upi],
    ["Card", sold.card],
    ["Bank", sold.bank],
    ["Alag se mila", sold.elsewhere],
  ] as const;
  const billTable = billsTable(bills, narrow);
  return {
    figures: (
      <>
        <InkStat
          label={`Sales · ${countOf(summary.invoiceCount, "bill")}`}
          amount={sold.amount}
          parts={[...named(money).slice(0, 4), ...givenBackPart(summary.givenBack)]}
        />
        <Before
          period={period}
          amount={sold.amount}
          then={(before) => buildSalesReport(on(ask, before), role).sold.amount}
        />
        <StatCard
          label="Udhaar diya"
          value={formatInr(sold.credit)}
          tone={sold.credit > 0 ? "due" : "plain"}
          lines={[countOf(byCustomer.filter(({ outstanding }) => outstanding > 0).length, "customer")]}
        />
        <StatCard label="Average bill" value={formatInr(sold.average, "whole")} />
        <StatCard label="GST" value={formatInr(summary.taxAmount)} lines={[`Discount ${formatInr(sold.discount)}`]} />
      </>
    ),
    drawing: (
      <Course
        title="Net sales"
        name="Net sales"
        hasAverage
        period={period}
        days={byDate.map((row) => ({ date: row.date, amount: row.netSales }))}
      />
    ),
    tables: isNarrowed
      ? [billTable, soldProducts(report, narrow)]
      : [
          soldProducts(report, narrow),
          soldByDay(report, narrow),
          soldToCustomers(report, narrow),
          receivedBy(report, narrow),
          ...(summary.taxAmount === 0 ? [] : [gstCharged(report)]),
          billTable,
        ],
  };
}

const soldProducts = ({ byProduct, summary }: SalesReport, narrow: Ask["narrow"]) =>
  sheetTable(
    "Sales by Product Report",
    byProduct,
    (column) => ({
      name: "Products",
      keyOf: ({ productId }) => productId,
      empty: "Is samay me kuch nahi bika.",
      hint: "Doosra period ya filter chunein.",
      onOpen: ({ productId, productName }) => narrow({ name: productName, filter: { productId } }),
      columns: [
        column.name("Product", ({ productName }) => productName, {
          cell: ({ productName, unit }) => (
            <>
              <b>{productName}</b> <small className={styles.unit}>{unit}</small>
            </>
          ),
        }),
        column.count("Sold", ({ quantitySold }) => quantitySold, {
          phone: undefined,
          cell: ({ quantitySold }) => groupIndian(quantitySold, "upToThree"),
        }),
        column.rupees("Gross", ({ grossSales }) => grossSales),
        column.rupees("Discount", ({ discount }) => discount),
        column.rupees("GST", ({ tax }) => tax),
        column.rupees("Net sales", (row) => row.netSales, { phone: "amount" }),
        shareColumn((row) => row.netSales, byProduct, summary.netSales),
      ],
    }),
    {
      headers: ["Product Name", "SKU", "Category", "Quantity Sold", "Gross Sales", "Discount", "Net Sales"],
      cells: (row) => [
        row.productName,
        row.sku,
        row.categoryName,
        row.quantitySold,
        row.grossSales,
        row.discount,
        row.netSales,
      ],
    },
  );

const soldByDay = ({ byDate }: SalesReport, narrow: Ask["narrow"]) =>
  sheetTable("Sales by Day Report", byDate, (column) => ({
    name: "Days",
    keyOf: ({ date }) => date,
    empty: "Is samay me koi bill nahi bana.",
    onOpen: ({ date }) => narrow({ name: dmy(date), filter: { preset: "CUSTOM", startDate: date, endDate: date } }),
    columns: [
      column.name("Day", ({ date }) => dmy(date)),
      column.count("Bills", (row) => row.invoiceCount, {
        phone: undefined,
      }),
      column.rupees("Gross", ({ grossSales }) => grossSales),
      column.rupees("Discount", ({ discount }) => discount),
      column.rupees("GST", ({ tax }) => tax),
      column.rupees("Received", ({ paid }) => paid),
      column.rupees("Udhaar", ({ outstanding }) => outstanding),
      column.rupees("Net sales", (row) => row.netSales, { phone: "amount" }),
    ],
  }));

const soldToCustomers = ({ byCustomer }: SalesReport, narrow: Ask["narrow"]) =>
  sheetTable("Sales by Customer Report", byCustomer, (column) => ({
    name: "Customers",
    keyOf: ({ customerId }) => customerId,
    empty: "Is samay me kisi ne kuch nahi kharida.",
    onOpen: ({ customerId, customerName }) => narrow({ name: customerName, filter: { customerId } }),
    columns: [
      column.name("Customer", ({ customerName }) => customerName),
      column.text("Mobile", ({ mobile }) => mobile),
      column.count("Bills", (row) => row.invoiceCount, {
        phone: undefined,
      }),
      column.rupees("Received", ({ paid }) => paid),
      column.rupees("Udhaar", ({ outstanding }) => outstanding),
      column.rupees("Net sales", (row) => row.netSales, { phone: "amount" }),
    ],
  }));

const receivedBy = ({ byPaymentMethod, summary }: SalesReport, narrow: Ask["narrow"]) =>
  sheetTable("Sales by Payment Report", byPaymentMethod, (column) => ({
    name: "Payment",
    keyOf: ({ paymentMethod }) => paymentMethod,
    empty: "Is samay me koi payment nahi aaya.",
    onOpen: ({ paymentMethod }) => narrow({ name: methodName(paymentMethod), filter: { paymentMethod } }),
    columns: [
      column.name("Payment", ({ paymentMethod }) => methodName(paymentMethod)),
      column.count("Payments", ({ transactionCount }) => transactionCount, { phone: undefined }),
      column.rupees("Amount", ({ totalAmount }) => totalAmount, { phone: "amount" }),
      shareColumn(({ totalAmount }) => totalAmount, byPaymentMethod, summary.netSales),
    ],
  }));

const gstCharged = ({ byGstRate }: SalesReport) =>
  sheetTable("Sales by GST Rate Report", byGstRate, (column) => ({
    name: "GST",
    keyOf: ({ gstRate }) => String(gstRate),
    empty: "Is samay me GST nahi liya.",
    columns: [
      column.name("GST", ({ gstRate }) =>
        gstRate === undefined ? "Baad mein badle bill" : `${groupIndian(gstRate, "upToThree")}%`,
      ),
      column.rupees("Taxable", ({ taxableAmount }) => taxableAmount),
      column.rupees("CGST", ({ cgst }) => cgst),
      column.rupees("SGST", ({ sgst }) => sgst),
      ...(byGstRate.some(({ igst }) => igst !== 0) ? [column.rupees("IGST", ({ igst }) => igst)] : []),
      column.rupees("GST liya", ({ tax }) => tax, { phone: "amount" }),
    ],
  }));

/** One bill, line by line. */
const billSheet = (bill: SalesInvoice): Sheet => ({
  figures: (
    <>
      <InkStat
        label={`${bill.customerSnapshot?.customerName || "Walk-in"} · ${dateTimeText(bill.createdAt)}`}
        amount={bill.summary?.netPayable ?? 0}
        parts={bill.payments.map(({ method, amount }) => [methodName(method), formatInr(amount)] as const)}
      />
      <StatCard label="GST" value={formatInr(bill.summary?.totalTax ?? 0)} />
      <StatCard label="Discount" value={formatInr(bill.summary?.totalDiscount ?? 0)} />
    </>
  ),
  tables: [
    sheetTable("Sales Bill Report", bill.items, (column) => ({
      name: "Lines",
      keyOf: ({ id }) => id,
      empty: "Is bill me koi line nahi.",
      columns: [
        column.name("Product", ({ productName }) => productName),
        column.count("Quantity", ({ quantity }) => quantity, {
          phone: undefined,
          cell: ({ quantity, unitCode }) => `${groupIndian(quantity, "upToThree")} ${unitCode}`,
        }),
        column.rupees("Price", ({ unitPrice }) => unitPrice),
        column.rupees("Discount", ({ discountAmount }) => discountAmount),
        column.rupees("GST", ({ taxDetails }) => taxDetails?.totalTaxAmount ?? 0),
        column.rupees("Total", ({ itemNetTotal }) => itemNetTotal, { phone: "amount" }),
      ],
    })),
  ],
});

/** One product: what it brought, and the bills that have it. */
const productSheet = (
  product: SalesReport["byProduct"][number] | undefined,
  bills: readonly SalesInvoice[],
  narrow: Ask["narrow"],
): Sheet => ({
  figures: (
    <>
      <InkStat label="Net sales" amount={product?.netSales ?? 0} />
      <StatCard
        label="Sold"
        value={`${groupIndian(product?.quantitySold ?? 0, "upToThree")} ${product?.unit ?? ""}`}
        lines={[countOf(bills.length, "bill")]}
      />
      <StatCard label="Average price" value={formatInr(product?.averageSellingPrice ?? 0)} />
      <StatCard
        label="GST"
        value={formatInr(product?.tax ?? 0)}
        lines={[`Discount ${formatInr(product?.discount ?? 0)}`]}
      />
    </>
  ),
  tables: [billsTable(bills, narrow)],
});

const billsTable = (bills: readonly SalesInvoice[], narrow: Ask["narrow"]) =>
  sheetTable("Sales Bills Report", bills, (column) => ({
    name: "Bills",
    keyOf: ({ id }) => id,
    onOpen: ({ invoiceNumber }) => narrow({ name: invoiceNumber, filter: { search: invoiceNumber } }),
    empty: "Is samay me koi bill nahi bana.",
    columns: [
      column.name("Bill", ({ invoiceNumber }) => invoiceNumber),
      column.text("Time", ({ createdAt }) => dateTimeText(createdAt), { phone: "time" }),
      column.text("Customer", ({ customerSnapshot }) => customerSnapshot?.customerName || "Walk-in", {
        phone: undefined,
      }),
      column.text("Payment", ({ payments }) =>
        [...new Set(payments.map(({ method }) => methodName(method)))].join(", "),
      ),
      column.rupees("Received", paidOf),
      column.rupees("Total", ({ summary }) => summary?.netPayable || 0, { phone: "amount" }),
    ],
  }));

/** What a supplier and a day add up alike. */
const boughtColumns = <T extends PurchaseReport["bySupplier"][number] | PurchaseReport["byDate"][number]>(
  column: Columns<T>,
) => [
  column.count("Purchases", ({ purchaseCount }) => purchaseCount, {
    phone: undefined,
  }),
  column.rupees("GST", ({ tax }) => tax),
  column.rupees("Paid", ({ paid }) => paid),
  column.rupees("Udhaar", ({ outstanding }) => outstanding),
  column.rupees("Total", ({ netPurchase }) => netPurchase, { phone: "amount" }),
];

export function purchaseSheet(ask: Ask): Sheet {
  const { filter, role, narrow, isNarrowed } = ask;
  const { period, summary, bySupplier, byProduct, byDate } = buildPurchaseReport(filter, role);
  const purchases = purchasesBehind(filter, role);
  const money = [
    ["Cash", summary.cashPaid],
    ["UPI", summary.upiPaid],
    ["Bank", summary.bankPaid],
    ["Card", summary.cardPaid],
  ] as const;
  const empty = "Is samay me koi kharid nahi hui.";
  const suppliers = sheetTable("Purchases by Supplier Report", bySupplier, (column) => ({
    name: "Suppliers",
    keyOf: ({ supplierId }) => supplierId,
    empty,
    hint: "Poori ki hui purchase yahan aati hai, draft nahi.",
    onOpen: ({ supplierId, supplierName }) => narrow({ name: supplierName, filter: { supplierId } }),
    columns: [
      column.name("Supplier", ({ supplierName }) => supplierName),
      column.text("GSTIN", ({ gstin }) => gstin),
      ...boughtColumns(column),
    ],
  }));
  const products = sheetTable("Purchases by Product Report", byProduct, (column) => ({
    name: "Products",
    keyOf: ({ productId }) => productId,
    empty,
    columns: [
      column.name("Product", ({ productName }) => productName),
      column.text("Category", ({ categoryName }) => categoryName),
      column.count("Bought", ({ quantityPurchased }) => quantityPurchased, {
        phone: undefined,
        cell: ({ quantityPurchased, unit }) => `${groupIndian(quantityPurchased, "upToThree")} ${unit}`,
      }),
      column.rupees("Average cost", ({ averagePurchasePrice }) => averagePurchasePrice),
      column.rupees("GST", ({ tax }) => tax),
      column.rupees("Total", ({ netPurchase }) => netPurchase, { phone: "amount" }),
    ],
  }));
  const days = sheetTable("Purchases by Day Report", byDate, (column) => ({
    name: "Days",
    keyOf: ({ date }) => date,
    empty,
    onOpen: ({ date }) => narrow({ name: dmy(date), filter: { preset: "CUSTOM", startDate: date, endDate: date } }),
    columns: [column.name("Day", ({ date }) => dmy(date)), ...boughtColumns(column)],
  }));
  const papers = sheetTable("Purchase Bills Report", purchases, (column) => ({
    name: "Purchases",
    keyOf: ({ id }) => id,
    empty,
    columns: [
      column.name("Purchase", ({ purchaseNumber }) => purchaseNumber),
      column.text("Day", ({ purchaseDate, createdAt }) => dmy(purchaseDate || createdAt), { phone: "time" }),
      column.text("Supplier", ({ supplier }) => supplier.supplierName, { phone: undefined }),
      column.text("Supplier's bill", ({ supplierInvoiceNumber }) => supplierInvoiceNumber ?? ""),
      column.rupees("Paid", ({ paidAmount }) => paidAmount),
      column.rupees("Udhaar", ({ outstandingAmount }) => outstandingAmount),
      column.rupees("Total", ({ grandTotal }) => grandTotal, { phone: "amount" }),
    ],
  }));
  return {
    figures: (
      <>
        <InkStat
          label={`Kharid · ${countOf(summary.purchaseCount, "purchase")}`}
          amount={summary.netPurchase}
          parts={named(money).slice(0, 3)}
        />
        <Before
          period={period}
          amount={summary.netPurchase}
          then={(before) => buildPurchaseReport(on(ask, before), role).summary.netPurchase}
          isGood={false}
        />
        <StatCard
          label="Udhaar liya"
          value={formatInr(summary.outstandingAmount)}
          tone={summary.outstandingAmount > 0 ? "due" : "plain"}
          lines={[countOf(bySupplier.filter(({ outstanding }) => outstanding > 0).length, "supplier")]}
        />
        <StatCard
          label="GST"
          value={formatInr(summary.taxAmount)}
          lines={[`Discount ${formatInr(summary.totalDiscount)}`]}
        />
        {summary.returnedAmount > 0 && <StatCard label="Maal wapas" value={formatInr(summary.returnedAmount)} />}
      </>
    ),
    drawing: (
      <Course
        title="Kharid"
        name="Kharid"
        period={period}
        days={byDate.map(({ date, netPurchase }) => ({ date, amount: netPurchase }))}
      />
    ),
    tables: isNarrowed ? [papers, products] : [suppliers, products, days, papers],
  };
}
