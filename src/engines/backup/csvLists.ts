/** The back office's lists as files for a spreadsheet, and a look at a list before anybody takes it in. */
import { nowMs } from "../../shared/clock.ts";
import { csvCell, csvTable, plain, readCsv, toCsv } from "../../shared/csv.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { sumOf } from "../../shared/money.ts";
import type { Customer } from "../../utils/customerEngine/index.ts";
import type { Product } from "../../utils/productCatalogEngine/types.ts";
import type { ShopGoods } from "../account/goods.ts";
import type { ExpenseDraft } from "../expenses/types.ts";
import type { StockBalance, StockMovement } from "../inventory/index.ts";
import type { PurchaseInvoice } from "../purchases/types.ts";
import type { SalesInvoice } from "../sales/index.ts";
import type { Supplier } from "../suppliers/index.ts";

export const escapeCsvCell = (value: unknown): string => csvCell(value);
export const buildCsv = (header: readonly string[], rows: readonly (readonly unknown[])[]): string =>
  toCsv([header, ...rows]);

const partyColumns = <P extends Customer | Supplier>(code: string, codeOf: (party: P) => string) => [
  plain<P>(code, codeOf),
  plain<P>("Name", ({ name }) => name),
  plain<P>("Company Name", ({ companyName }) => companyName),
  plain<P>("Mobile", ({ mobile }) => mobile),
  plain<P>("Email", ({ email }) => email),
  plain<P>("GSTIN", ({ gstin }) => gstin),
  plain<P>("Opening Balance", ({ openingBalance }) => openingBalance),
];
const statusAndPlace = <P extends Customer | Supplier>() => [
  plain<P>("Credit Days", ({ creditDays }) => creditDays || 0),
  plain<P>("Status", ({ status }) => status || "ACTIVE"),
  plain<P>("City", ({ city }) => city),
  plain<P>("State", ({ state }) => state),
  plain<P>("Address", ({ address }) => address),
];

export const exportCustomersCsv = (customers: readonly Customer[]): string =>
  csvTable<Customer>(
    [
      ...partyColumns<Customer>("Customer Code", ({ customerCode }) => customerCode),
      plain("Total Receivable", ({ totalReceivable }) => totalReceivable ?? 0),
      plain("Credit Limit", ({ creditLimit }) => creditLimit || ""),
      ...statusAndPlace<Customer>(),
    ],
    customers,
  );

export const exportSuppliersCsv = (suppliers: readonly Supplier[]): string =>
  csvTable<Supplier>(
    [
      ...partyColumns<Supplier>("Supplier Code", ({ supplierCode }) => supplierCode),
      plain("Total Payable", ({ totalPayable }) => totalPayable ?? 0),
      ...statusAndPlace<Supplier>(),
    ],
    suppliers,
  );

/** What only the counter knows has no tax class and no brand. */
type Goods = Partial<Product> & Pick<ShopGoods, "gstRate">;

/** What has no rate of its own is charged the usual one. */
export const exportProductsCsv = (products: readonly Goods[], usualRate = 0): string =>
  csvTable<Goods>(
    [
      plain("SKU", ({ sku }) => sku),
      plain("Name", ({ name }) => name),
      plain("Barcode", ({ barcode }) => barcode),
      plain("Category ID", ({ categoryId }) => categoryId),
      plain("Brand ID", ({ brandId }) => brandId),
      plain("Unit ID", ({ unitId }) => unitId),
      plain("Selling Price", ({ sellingPrice }) => sellingPrice),
      plain("Purchase Price", ({ purchasePrice }) => purchasePrice),
      plain("GST Rate (%)", ({ taxConfig, gstRate = usualRate }) => taxConfig?.gstRate ?? gstRate),
      plain("HSN Code", ({ taxConfig }) => taxConfig?.hsnCode),
      plain("Current Stock", ({ currentStock }) => currentStock ?? 0),
      plain("Min Stock Alert", ({ minStock }) => minStock ?? 0),
      plain("Status", ({ status }) => status),
    ],
    products,
  );

/** What was put on the khata is no money yet. */
const paidIn = ({ payments = [] }: SalesInvoice, onCredit: boolean): number =>
  sumOf(
    payments.filter(({ method }) => (method === "STORE_CREDIT") === onCredit),
    ({ amount }) => amount,
  );

export const exportSalesInvoicesCsv = (invoices: readonly SalesInvoice[]): string =>
  csvTable<SalesInvoice>(
    [
      plain("Invoice Number", ({ invoiceNumber }) => invoiceNumber),
      plain("Date", ({ invoiceDate }) => toLocalDateKey(invoiceDate)),
      plain("Customer Name", ({ customerSnapshot }) => customerSnapshot?.customerName || "Walk-in Customer"),
      plain("Customer Mobile", ({ customerSnapshot }) => customerSnapshot?.mobile),
      plain("Gross Amount", ({ summary }) => summary?.grossTotal ?? 0),
      plain("Discount Amount", ({ summary }) => summary?.totalDiscount ?? 0),
      plain("Tax Amount", ({ summary }) => summary?.totalTax ?? 0),
      plain("Net Amount", ({ summary }) => summary?.netPayable ?? 0),
      plain("Total Paid", (invoice) =>
        invoice.payments ? paidIn(invoice, false) : (invoice.summary?.netPayable ?? 0),
      ),
      plain("Balance Due", (invoice) => paidIn(invoice, true)),
      plain("Status", ({ status }) => status),
    ],
    invoices,
  );

export const exportPurchasesCsv = (purchases: readonly Partial<PurchaseInvoice>[]): string =>
  csvTable<Partial<PurchaseInvoice>>(
    [
      plain(
        "Purchase Invoice Number",
        (invoice) => invoice.purchaseInvoiceNumber || invoice.purchaseNumber || invoice.id,
      ),
      plain("Date", ({ invoiceDate, createdAt }) => toLocalDateKey(invoiceDate || createdAt || "")),
      plain("Supplier Name", ({ supplierSnapshot }) => supplierSnapshot?.supplierName || "Unknown Supplier"),
      plain("Supplier Invoice Ref", ({ supplierInvoiceNumber }) => supplierInvoiceNumber),
      plain("Subtotal", ({ subtotal }) => subtotal ?? 0),
      plain("Discount Amount", ({ totalDiscount }) => totalDiscount ?? 0),
      plain("Tax Amount", ({ taxTotal }) => taxTotal ?? 0),
      plain("Grand Total", ({ grandTotal }) => grandTotal ?? 0),
      plain("Paid Amount", ({ paidAmount }) => paidAmount ?? 0),
      plain("Payment Terms", ({ paymentTerms }) => paymentTerms || "CASH"),
    ],
    purchases,
  );

export const exportExpensesCsv = (expenses: readonly ExpenseDraft[]): string =>
  csvTable<ExpenseDraft & { title?: string }>(
    [
      plain("Expense Number", ({ expenseNumber }) => expenseNumber),
      plain("Expense Date", ({ expenseDate }) => expenseDate),
      plain("Category", ({ categoryName, categoryId }) => categoryName || categoryId),
      plain("Category ID", ({ categoryId }) => categoryId),
      plain("Payee Name", ({ payee }) => payee?.payeeName),
      plain("Description", ({ description, title }) => description || title),
      plain("Taxable Amount", ({ taxableAmount }) => taxableAmount ?? 0),
      plain("Tax Amount", ({ taxAmount }) => taxAmount ?? 0),
      plain("Grand Total", ({ grandTotal }) => grandTotal ?? 0),
      plain("Payment Method", ({ paymentMethod }) => paymentMethod),
      plain("Status", ({ status }) => status),
    ],
    expenses,
  );

export const exportStockBalancesCsv = (balances: readonly StockBalance[]): string =>
  csvTable<StockBalance>(
    [
      plain("Product ID", ({ productId }) => productId),
      plain("Location ID", ({ locationId }) => locationId),
      plain("Current Stock", ({ currentStock }) => currentStock ?? 0),
      plain("Opening Stock", ({ openingStock }) => openingStock ?? 0),
      plain("Total Stock In", ({ totalStockIn }) => totalStockIn ?? 0),
      plain("Total Stock Out", ({ totalStockOut }) => totalStockOut ?? 0),
      plain("Last Movement Date", ({ lastMovementAt, updatedAt }) => lastMovementAt || updatedAt),
    ],
    balances,
  );

export const exportStockMovementsCsv = (movements: readonly StockMovement[]): string =>
  csvTable<StockMovement>(
    [
      plain("Movement ID", ({ id }) => id),
      plain("Date", ({ createdAt }) => createdAt),
      plain("Product ID", ({ productId }) => productId),
      plain("Movement Type", ({ movementType }) => movementType),
      plain("Quantity", ({ quantity }) => quantity),
      plain("Unit Cost", ({ unitCost }) => unitCost),
      plain("Total Cost", ({ totalCost }) => totalCost),
      plain("Reference ID", ({ referenceId }) => referenceId),
      plain("Notes", ({ notes }) => notes),
    ],
    movements,
  );

/** Cells without blanks around them, and no empty rows. */
export const parseCsv = (text: string): string[][] =>
  readCsv(text)
    .map((row) => row.map((cell) => cell.trim()))
    .filter((row) => row.some((cell) => cell !== ""));

export interface CsvValidationError {
  /** As counted in the file, whose first row names the columns. */
  row: number;
  field: string;
  message: string;
  value: unknown;
}

export type CsvImportPreview = ReturnType<typeof previewCsvImport>;

export function previewCsvImport(entityType: string, businessId: string, text: string) {
  const [header = [], ...rows] = parseCsv(text);
  const names = header.map((name) => name.toLowerCase());
  const records = rows.map((row) => Object.fromEntries(names.map((name, at) => [name, row[at] ?? ""])));
  const faults = rows.map((row, at) => {
    const firstOf = (named: readonly string[], column: number) =>
      named.map((name) => records[at]![name]).find(Boolean) || row[column] || "";
    return (checks[entityType]?.(firstOf) ?? []).map((fault) => ({ row: at + 2, ...fault }));
  });
  const invalidRows = faults.filter((found) => found.length > 0).length;
  const validRows = rows.length - invalidRows;
  const empty = { row: 1, field: "csv", message: "CSV file is empty or missing data rows.", value: "" };
  return {
    importId: `IMP-PREV-${nowMs()}`,
    entityType,
    businessId,
    totalRows: rows.length,
    validRows,
    invalidRows,
    duplicateRows: 0,
    estimatedInserts: validRows,
    estimatedUpdates: 0,
    estimatedSkips: invalidRows,
    sampleRows: records.slice(0, 5),
    validationErrors: rows.length > 0 ? faults.flat() : [empty],
    warnings: invalidRows > 0 ? [`${invalidRows} row(s) contain format validation errors.`] : [],
    isImportable: validRows > 0 && invalidRows === 0,
  };
}

type FirstOf = (names: readonly string[], column: number) => string;
type Fault = Omit<CsvValidationError, "row">;

/** Without the names that people give their columns, the places of our own export count. */
const checks: Readonly<Record<string, (firstOf: FirstOf) => Fault[]>> = {
  CUSTOMERS(firstOf) {
    const name = firstOf(["name", "customer name"], 1);
    const mobile = firstOf(["mobile", "phone"], 3);
    const isMobile = /^\+?\d{10,13}$/.test(mobile.replace(/[^\d+]/g, ""));
    return [
      ...(name ? [] : [{ field: "Name", message: "Customer name is required.", value: name }]),
      ...(isMobile ? [] : [{ field: "Mobile", message: "Invalid mobile number format.", value: mobile }]),
    ];
  },
  PRODUCTS(firstOf) {
    const name = firstOf(["name", "product name"], 1);
    const sku = firstOf(["sku"], 0);
    const price = Number.parseFloat(firstOf(["selling price"], 6) || "0");
    return [
      ...(name ? [] : [{ field: "Name", message: "Product name is required.", value: name }]),
      ...(sku ? [] : [{ field: "SKU", message: "Product SKU is required.", value: sku }]),
      ...(price >= 0
        ? []
        : [{ field: "Selling Price", message: "Selling price must be a non-negative number.", value: price }]),
    ];
  },
};
