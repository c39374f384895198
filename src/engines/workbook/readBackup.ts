/** Whatever backup somebody brings back, as the dataset that the screen shows before anything is changed. */

import { cleanBizId } from "../../shared/ids.ts";
import { sumOf } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { isCounterBillCounted } from "../../utils/dukanStoreEngine/billRules.ts";
import { completeBooks, getActiveTenant } from "../../utils/dukanStoreEngine/books.ts";
import { isGoodsBought } from "../../utils/dukanStoreEngine/profit.ts";
import type { DukanState, StockItem } from "../../utils/dukanStoreEngine/types.ts";
import type { OnProgress } from "../backup/breathe.ts";
import type { BackupPackage } from "../backup/index.ts";
import { validateInSteps } from "../backup/validate.ts";
import { besideThePage } from "./besideThePage.ts";
import { buildDays, dayOrToday, itemsText, modeOf, money, oldestFirst, totalsOf } from "./days.ts";
import { exportedNow } from "./exportWorkbook.ts";
import type { RestoreRecord, WorkbookLists } from "./readWorkbook.ts";
import type { BusinessDataset, DailyBill, StockRow } from "./types.ts";

/** Larger ones would fill the memory of a cheap PC; no shop's own file comes near it. */
const largestFile = 200 * 1000 * 1000;

/** `businessId` says whose books are taken from a file that holds those of several shops. */
export async function parseBusinessBackupFile(
  file: File,
  businessId = getActiveTenant(),
  onProgress?: OnProgress,
): Promise<BusinessDataset> {
  if (file.size >= largestFile) {
    const megabytes = Math.round(file.size / 1_000_000);
    throw new Refused(
      "INVALID",
      `This file is too large for a shop's backup (${megabytes} MB). Files under 200 MB can be opened.`,
    );
  }
  return /\.json$/i.test(file.name) ? fromJson(file, businessId, onProgress) : fromWorkbook(file, onProgress);
}

async function fromJson(file: File, businessId: string, onProgress?: OnProgress): Promise<BusinessDataset> {
  const found = opened(await file.text()) as Partial<BackupPackage> | null;
  onProgress?.(0.3);
  const { isValid, errors } = await validateInSteps(found, (share) => onProgress?.(0.3 + share * 0.6));
  if (isValid) return summarizeBackupPackage(found as BackupPackage, file.name);
  const counter = counterIn(found, businessId);
  if (counter) {
    const entries = entriesIn(found);
    return { ...counterDataset(counter, file.name, file.lastModified), ...(entries && { entries }) };
  }
  if (isWithoutBooks(found)) {
    throw new Refused(
      "INVALID",
      "This backup holds the program's settings and no bills. Choose one marked “With bills”.",
    );
  }
  throw new Refused("INVALID", `Invalid JSON backup: ${errors.join("; ")}`);
}

/** The Windows program adds such a file at each of its starts. */
const isWithoutBooks = (found: unknown): boolean =>
  (found as { clientSnapshot?: unknown } | null)?.clientSnapshot === null;

function opened(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Refused("INVALID", "This file is damaged, or was not copied whole. Choose another copy.");
  }
}

interface KeptTexts {
  entries?: Record<string, string>;
}

function entriesIn(found: unknown): KeptTexts["entries"] {
  const copy = found as (KeptTexts & { clientSnapshot?: KeptTexts | null }) | null;
  return copy?.entries ?? copy?.clientSnapshot?.entries;
}

/** The counter's document: the file itself, or one of the texts that the Windows program has copied. */
function counterIn(found: unknown, businessId: string): DukanState | undefined {
  if (isCounter(found)) return completeBooks(found);
  const text = entriesIn(found)?.[`zr_${cleanBizId(businessId)}_dukan_store_v1`];
  if (typeof text !== "string") return undefined;
  const counter = opened(text);
  return isCounter(counter) ? completeBooks(counter) : undefined;
}

const isCounter = (found: unknown): found is Record<string, unknown> => {
  const { bills, customers } = (found ?? {}) as Partial<DukanState>;
  return Array.isArray(bills) && Array.isArray(customers);
};

const stockRow = ({ name, availableQty, buyingRate, ...item }: StockItem): StockRow => ({
  itemName: name,
  category: item.category,
  quantity: availableQty,
  unit: item.unit,
  buyingRate,
  sellingRate: item.sellingRate,
  stockValue: money(availableQty * buyingRate),
});

export function counterDataset(counter: DukanState, name: string, lastModified?: number): BusinessDataset {
  const dailyBills = counter.bills.filter(isCounterBillCounted).map(
    (bill): DailyBill => ({
      id: bill.id,
      date: dayOrToday(bill.createdAt),
      billNo: bill.billNumber,
      customer: bill.customerName ?? "",
      items: itemsText(bill.items, (line) => [line.name, line.quantity]),
      total: money(bill.grandTotal),
      paid: money((bill.cashPaid || 0) + (bill.upiPaid || 0)),
      udhaari: money(bill.udhaarAmount),
      mode: bill.paymentMode,
      source: "RETAIL",
    }),
  );
  const running = (counter.expenses ?? []).filter((expense) => !isGoodsBought(expense));
  const spent = running.map(({ createdAt, amount }) => ({ date: dayOrToday(createdAt), amount: money(amount) }));
  const lists = {
    dailyBills,
    dailyPnl: buildDays(dailyBills, spent),
    customerUdhaari: counter.customers.map((account) => ({
      customerName: account.name ?? "",
      phone: account.phone ?? "",
      totalCredit: money(account.totalUdhaarGiven ?? account.totalUdhaar),
      paidAmount: money(account.totalPaid),
      pendingUdhaari: money(account.totalUdhaar),
      lastDate: dayOrToday(account.udhaarGivenAt),
      note: account.billItemNote ?? "",
    })),
    vendorPayables: [],
    inventory: Object.values(counter.stockOverrides ?? {}).map(stockRow),
    staffHisab: [],
  };
  return {
    sourceName: name,
    fileKind: "JSON",
    businessId: "restored_json",
    shopName: name.replace(/\.json$/i, ""),
    exportedAt: exportedNow(lastModified),
    kpis: { ...totalsOf(lists), totalStockValue: money(counter.stockValue) },
    ...lists,
    dukanSnapshot: counter,
  };
}

async function fromWorkbook(file: File, onProgress?: OnProgress): Promise<BusinessDataset> {
  const bytes = await file.arrayBuffer();
  onProgress?.(0.1);
  const output = await besideThePage("read", [bytes]);
  onProgress?.(0.9);
  const [found, restoreText] = output.map((text) => new TextDecoder().decode(text)) as [string, string];
  const lists = JSON.parse(found) as WorkbookLists;
  const record = restoreRecord(restoreText);
  return {
    sourceName: file.name,
    fileKind: "XLSX",
    businessId: record?.businessId || "excel_backup",
    shopName: record?.shopName || file.name.replace(/\.xlsx$/i, ""),
    exportedAt: record?.exportedAt || exportedNow(file.lastModified),
    kpis: totalsOf(lists),
    ...lists,
    dukanSnapshot: record?.dukanSnapshot ?? null,
  };
}

/** Without a readable record the visible sheets still say enough to rebuild bills, khata and expenses. */
function restoreRecord(text: string): Partial<RestoreRecord> | undefined {
  try {
    return text ? (JSON.parse(text) as RestoreRecord) : undefined;
  } catch {
    return undefined;
  }
}

type Loose = Record<string, unknown>;
type Lists = Readonly<Record<string, readonly Loose[] | undefined>>;

const isSpent = ({ status = "COMPLETED" }: Loose): boolean => status === "COMPLETED";

/** A package of the back office's books, also one of an older form that kept its lists in `payload`. */
export function summarizeBackupPackage(backup: BackupPackage, sourceName = "Backup Snapshot"): BusinessDataset {
  const { metadata } = backup;
  const payload = (backup as unknown as { payload?: Lists & { businessProfile?: { businessName?: string } } }).payload;
  const listOf = (section: object | undefined, name: string, older: string): readonly Loose[] =>
    (section as Lists | undefined)?.[name] ?? payload?.[older] ?? [];
  const text = (...values: unknown[]): string => String(values.find(Boolean) ?? "");
  const amount = (...values: unknown[]): number => money(values.find(Boolean));

  const { reversals = [], revenueEntries = [], financialMovements = [] } = backup.financial ?? {};
  const voided = new Set<unknown>(reversals.map(({ originalSaleId }) => originalSaleId));
  const invoices = listOf(backup.sales, "invoices", "salesInvoices");
  const invoiced = invoices
    .filter(({ saleId }) => !voided.has(saleId))
    .map((invoice): DailyBill => {
      const summary = invoice.summary as Loose | undefined;
      const payments = (invoice.payments ?? []) as { amount?: number; method?: string }[];
      const total = money(summary?.netPayable ?? summary?.grossTotal ?? invoice.grandTotal);
      const received = payments.filter(({ method }) => method !== "STORE_CREDIT");
      const summed = payments.length > 0 ? sumOf(received, ({ amount: part = 0 }) => part) : total;
      const paid = money(invoice.paidAmount ?? summed);
      const buyer = invoice.customerSnapshot as Loose | undefined;
      return {
        id: text(invoice.id),
        date: dayOrToday(text(invoice.invoiceDate, invoice.issuedAt, invoice.createdAt)),
        billNo: text(invoice.invoiceNumber, invoice.id, "INV"),
        customer: text(buyer?.customerName, buyer?.name, (invoice.customer as Loose | undefined)?.name, "Customer"),
        items:
          itemsText(invoice.items as Loose[] | undefined, (line) => [line.productName || line.name, line.quantity]) ||
          "Items",
        total,
        paid,
        udhaari: money(Math.max(0, total - paid)),
        mode: modeOf(payments) || "CASH",
        source: "ENTERPRISE",
      };
    });
  const onPaper = new Set(invoices.flatMap(({ id, saleId }) => [id, saleId]));
  const online = revenueEntries
    .filter(({ saleId, invoiceId }) => !onPaper.has(saleId) && !onPaper.has(invoiceId) && !voided.has(saleId))
    .map(({ saleId, createdAt, grossAmount }): DailyBill => {
      const {
        reference = saleId,
        partyName,
        accountType = "CASH",
      } = financialMovements.find((movement) => movement.saleId === saleId) ?? {};
      return {
        id: saleId,
        date: dayOrToday(createdAt),
        billNo: reference,
        customer: partyName || "Customer",
        items: "Online order",
        total: money(grossAmount),
        paid: money(grossAmount),
        udhaari: 0,
        mode: accountType,
        source: "ENTERPRISE",
      };
    });
  const dailyBills = [...invoiced, ...online];
  const vouchers = listOf(backup.expenses, "drafts", "expenses");
  const spent = vouchers.filter(isSpent).map((voucher) => ({
    date: dayOrToday(text(voucher.expenseDate, voucher.createdAt)),
    amount: amount(voucher.grandTotal, voucher.totalAmount, voucher.amount),
  }));
  const stock = new Map<unknown, number>();
  for (const { productId, currentStock } of backup.inventory?.balances ?? []) {
    stock.set(productId, (stock.get(productId) ?? 0) + (currentStock || 0));
  }
  const { counterStock = {} } = (backup.industry ?? {}) as { counterStock?: DukanState["stockOverrides"] };
  const shelf = Object.values(counterStock);
  const onShelf = new Set(shelf.map(({ productId, id }) => productId ?? id));
  const lists = {
    dailyBills,
    dailyPnl: oldestFirst(buildDays(dailyBills, spent)),
    customerUdhaari: listOf(backup.customers, "customers", "customers").map((customer) => {
      const owed = amount(customer.totalReceivable, customer.netOutstanding);
      return {
        customerName: text(customer.name, "Customer"),
        phone: text(customer.mobile, customer.phone),
        totalCredit: owed,
        paidAmount: 0,
        pendingUdhaari: owed,
        lastDate: dayOrToday(text(customer.updatedAt, metadata.createdAt)),
        note: text(customer.customerCode),
      };
    }),
    vendorPayables: listOf(backup.suppliers, "suppliers", "suppliers").map((supplier) => ({
      vendorName: text(supplier.name, "Supplier"),
      phone: text(supplier.mobile),
      category: text(supplier.supplierCode, "Vendor"),
      totalPurchases: amount(supplier.totalPayable),
      paidAmount: 0,
      pendingDue: amount(supplier.totalPayable),
      lastDate: dayOrToday(text(supplier.updatedAt, metadata.createdAt)),
    })),
    inventory: shelf.map(stockRow).concat(
      listOf(backup.catalog, "products", "products").flatMap((product) => {
        if (onShelf.has(String(product.id))) return [];
        const quantity = stock.get(product.id) ?? Number(product.currentStock ?? 0);
        return [
          {
            itemName: text(product.name, "Item"),
            category: text(product.categoryId, "General"),
            quantity,
            unit: text(product.unitId, "Pc"),
            buyingRate: amount(product.purchasePrice),
            sellingRate: amount(product.sellingPrice),
            stockValue: money(quantity * Number(product.purchasePrice || product.sellingPrice || 0)),
          },
        ];
      }),
    ),
    staffHisab: [],
  };
  return {
    sourceName,
    fileKind: "JSON",
    businessId: metadata.businessId,
    shopName: text(backup.businessProfile?.businessName, payload?.businessProfile?.businessName, metadata.businessId),
    exportedAt: metadata.createdAt,
    kpis: totalsOf(lists),
    ...lists,
    dukanSnapshot: null,
    backupPackage: backup,
  };
}
