/**
 * The sections of a backup. Eleven hold books in a form of their own, which older programs read as well; every other
 * book that travels with the shop is found by its definition and goes into the section `industry`.
 */
import { nowIso } from "../../shared/clock.ts";
import type { RecordList } from "../../utils/books/recordList.ts";
import { register as customerRegister } from "../../utils/customerEngine/customerBooks.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import type { Book } from "../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { movements as moneyMovements } from "../../utils/financialEngine/moneyBook.ts";
import { getSavedGstBillingConfig } from "../../utils/gstBilling.ts";
import {
  type BusinessProfile,
  getBusinessProfile,
  putBusinessProfile,
  saveProfileOverride,
} from "../../utils/onboardingEngine/index.ts";
import { book as catalogBook } from "../../utils/productCatalogEngine/catalogBook.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { eventOrderPurpose } from "../account/eventOrderMoney.ts";
import { book as expenseBook } from "../expenses/expenseBook.ts";
import { expenseEngine } from "../expenses/index.ts";
import { IndustryModuleEngine } from "../industryModules/index.ts";
import { inventoryEngine } from "../inventory/index.ts";
import * as stock from "../inventory/stockBooks.ts";
import { addedMargins } from "../margins/marginBook.ts";
import { purchaseEngine } from "../purchases/index.ts";
import { book as purchaseBook } from "../purchases/purchaseBook.ts";
import { book as kitchenBook, restoreKitchen } from "../rawMaterials/kitchenBook.ts";
import { handOver, restoreVendorKhata, book as vendorKhata } from "../rawMaterials/vendorKhataBook.ts";
import * as dues from "../receivables/books.ts";
import { receivablesEngine } from "../receivables/index.ts";
import { salesEngine } from "../sales/index.ts";
import * as sales from "../sales/salesBooks.ts";
import { saveGstPreferences } from "../shopSettings/gstPreferences.ts";
import { supplierEngine } from "../suppliers/index.ts";
import { register as supplierRegister } from "../suppliers/supplierBooks.ts";
import { type CarriedBooks, readOtherBooks, restoreOtherBooks } from "./otherBooks.ts";

export interface Section<Body> {
  /** The books that it holds in a form of its own. */
  // biome-ignore lint/suspicious/noExplicitAny: books of every kind take part
  books?: readonly Book<any>[];
  read(businessId: string): Body;
  /**
   * Puts back what the section holds; a list that it lacks stays as it is. What a file brings is known to be lists of
   * records, and no more.
   */
  restore?(businessId: string, saved: Partial<Body>): void;
  /** What follows once all books are safe on the device: small texts of their own, and what other tills are told. */
  settle?(businessId: string, saved: Partial<Body>): void;
}

const section = <Body>(spec: Section<Body>): Section<Body> => spec;

const { payments, revenue, costs, traces, reversals } = financialEngine.saleLists;

export const sections = {
  businessProfile: section({
    read: getBusinessProfile,
    settle: (businessId, profile) => restoreProfile(businessId, profile as BusinessProfile),
  }),

  catalog: section({
    books: [catalogBook],
    read: productCatalogEngine.exportCatalogSnapshot,
    restore(businessId, { auditLogs, ...lists }) {
      const { auditLogs: present } = productCatalogEngine.exportCatalogSnapshot(businessId);
      productCatalogEngine.importCatalogSnapshot(businessId, { ...lists, auditLogs: joined(present, auditLogs) });
    },
  }),

  inventory: section({
    books: [stock.config, stock.locations, stock.balances, ...stock.movements.books, stock.adjustments],
    read: (businessId) => ({
      config: inventoryEngine.getInventoryConfig(businessId),
      locations: inventoryEngine.getStockLocations(businessId),
      balances: inventoryEngine.getStockBalances(businessId),
      movements: inventoryEngine.getStockMovements(businessId),
      adjustments: inventoryEngine.getStockAdjustments(businessId),
    }),
    restore: (businessId, { config, locations, balances, movements, adjustments }) =>
      inventoryEngine.restoreStock(businessId, {
        ...(config && { config }),
        ...owned(businessId, { locations, balances, movements, adjustments }),
      }),
  }),

  customers: section({
    books: customerRegister.books,
    read: customerEngine.exportCustomerSnapshot,
    restore: customerEngine.importCustomerSnapshot,
  }),

  suppliers: section({
    books: supplierRegister.books,
    read: supplierEngine.exportSupplierSnapshot,
    restore: supplierEngine.importSupplierSnapshot,
  }),

  sales: section({
    books: [sales.completedSales, sales.invoices, sales.salePaymentLines, sales.invoiceSequence],
    read: (businessId) => ({
      sales: salesEngine.listCompletedSales(businessId),
      invoices: salesEngine.listInvoices(businessId),
      payments: salesEngine.listSalePaymentRecords(businessId),
      idempotency: salesEngine.listSaleIdempotencyRecords(businessId),
      invoiceSequence: 1000,
      /** How the counter's bills are taxed. */
      gstBilling: getSavedGstBillingConfig(businessId),
    }),
    restore(businessId, saved) {
      const own = owned(businessId, { sales: saved.sales, invoices: saved.invoices });
      put(sales.completedSales, businessId, own.sales);
      put(sales.invoices, businessId, own.invoices);
      put(sales.salePaymentLines, businessId, saved.payments);
      goOnCounting(businessId, own.invoices);
    },
    settle: (businessId, { gstBilling }) => void (gstBilling && saveGstPreferences(businessId, gstBilling)),
  }),

  purchases: section({
    books: [purchaseBook, vendorKhata, kitchenBook],
    read: (businessId) => ({
      ...purchaseEngine.exportPurchaseSnapshot(businessId),
      /** What is bought for the kitchen, and from whom on credit. */
      vendorKhata: vendorKhata.read(businessId),
      kitchen: kitchenBook.read(businessId),
    }),
    restore(businessId, { vendorKhata: khata, kitchen, ...saved }) {
      purchaseEngine.importPurchaseSnapshot(businessId, { ...saved, sequence: saved.sequence ?? 1000 });
      if (khata) restoreVendorKhata(businessId, khata);
      if (kitchen) restoreKitchen(businessId, kitchen);
    },
    settle: (businessId, { vendorKhata: khata }) => void (khata && handOver(businessId, true)),
  }),

  expenses: section({
    books: [expenseBook],
    read: expenseEngine.exportExpenseSnapshot,
    restore: expenseEngine.importExpenseSnapshot,
  }),

  financial: section({
    books: [moneyMovements, revenue, costs, reversals, payments, traces, addedMargins],
    read: (businessId) => ({
      payments: [],
      financialMovements: financialEngine.getFinancialMovements(businessId),
      revenueEntries: financialEngine.getRevenueEntries(businessId),
      cogsEntries: financialEngine.getCogsEntries(businessId),
      cascadeTraces: financialEngine.getCascadeTraces(businessId),
      outboxEvents: financialEngine.getOutboxEvents(businessId),
      reversals: financialEngine.getSaleReversals(businessId),
      /** What the cash flow is added up from. */
      paymentRecords: financialEngine.getPaymentRecords(businessId),
      marginRecords: addedMargins.read(businessId),
    }),
    // Events stay as they are: whoever listens must not hear of old sales again.
    restore(businessId, { cascadeTraces, marginRecords, payments: _none, outboxEvents: _heard, ...saved }) {
      const own = owned(businessId, saved);
      // Party orders are in no copy and stay as they are: so does what they were paid and sold for.
      const parties = new Set(revenue.read(businessId).flatMap(({ party, saleId }) => (party ? saleId : [])));
      const isOfParty = ({ purpose, saleId = "" }: { purpose?: string; saleId?: string }) =>
        purpose === eventOrderPurpose || parties.has(saleId);
      putBeside(moneyMovements, businessId, own.financialMovements, isOfParty);
      putBeside(revenue, businessId, own.revenueEntries, isOfParty);
      putBeside(costs, businessId, own.cogsEntries, isOfParty);
      put(reversals, businessId, own.reversals);
      put(payments, businessId, own.paymentRecords);
      put(traces, businessId, cascadeTraces);
      put(addedMargins, businessId, marginRecords);
    },
  }),

  receivables: section({
    books: [dues.allocations, dues.collections, dues.notes, dues.promises, dues.dunningStages, dues.reminderTemplates],
    read: (businessId) => ({
      receivables: receivablesEngine.queryReceivables({ businessId }),
      allocations: receivablesEngine.getPaymentAllocations(businessId),
      collections: receivablesEngine.getPaymentCollections(businessId),
      dunningConfigs: receivablesEngine.getDunningStages(businessId),
      reminderTemplates: receivablesEngine.getReminderTemplates(businessId),
      collectionNotes: receivablesEngine.getCollectionNotes(businessId),
      promisesToPay: receivablesEngine.getPromisesToPay(businessId),
    }),
    // The dues themselves follow from sales, allocations and reversals.
    restore(businessId, { receivables: _follow, dunningConfigs, reminderTemplates, ...saved }) {
      const own = owned(businessId, saved);
      put(dues.allocations, businessId, own.allocations);
      put(dues.collections, businessId, own.collections);
      put(dues.notes, businessId, own.collectionNotes);
      put(dues.promises, businessId, own.promisesToPay);
      put(dues.dunningStages, businessId, dunningConfigs);
      put(dues.reminderTemplates, businessId, reminderTemplates);
    },
  }),

  industry: section({
    read: (businessId) => ({
      config: IndustryModuleEngine.getIndustryConfig(businessId),
      otherBooks: readOtherBooks(businessId, carried()),
      // What lies in a shop is what its counter says; the counter's bills travel in the workbook.
      counterStock: DukanStoreEngine.getState(businessId).stockOverrides,
      countedAt: nowIso(),
    }),
    // An older copy does not say when it was taken, so nothing counts as sold since.
    restore(businessId, { otherBooks, counterStock, countedAt = nowIso() }) {
      if (otherBooks) restoreOtherBooks(businessId, otherBooks, carried());
      if (counterStock && Object.keys(counterStock).length > 0) {
        DukanStoreEngine.restoreStock(counterStock, countedAt, businessId);
      }
    },
  }),

  auditLogs: section({
    books: [sales.salesAudit, stock.auditLogs],
    read: (businessId) => ({
      businessAudits: [],
      salesAudits: salesEngine.listSalesAuditLogs(businessId),
      inventoryAudits: inventoryEngine.getInventoryAuditLogs(businessId),
      customerAudits: customerEngine.exportCustomerSnapshot(businessId).auditLogs,
      supplierAudits: supplierEngine.exportSupplierSnapshot(businessId).auditLogs,
      expenseAudits: expenseEngine.exportExpenseSnapshot(businessId).auditLogs,
      purchaseAudits: purchaseEngine.exportPurchaseSnapshot(businessId).auditLogs,
    }),
    restore(businessId, { salesAudits, inventoryAudits }) {
      put(sales.salesAudit, businessId, joined(sales.salesAudit.read(businessId), salesAudits));
      put(stock.auditLogs, businessId, joined(stock.auditLogs.read(businessId), inventoryAudits));
    },
  }),
};

/** What has a form of its own above. A book that stands in none of them travels as it is. */
function carried(): CarriedBooks {
  const known: Record<string, Pick<Section<unknown>, "books">> = sections;
  return new Set(Object.values(known).flatMap(({ books = [] }) => books));
}

/** A restored profile prints on the next bill, also after a reload. */
function restoreProfile(businessId: string, profile: BusinessProfile): void {
  const own = { ...profile, businessId };
  putBusinessProfile(businessId, own);
  saveProfileOverride(businessId, own);
  // Bills print the number that the shop's devices share.
  const { gstin } = own.taxSettings ?? {};
  if (gstin) RestaurantOmniEngine.syncRestaurantMeta(businessId, { gstin });
}

/** Puts a list in the place of the business's own, unless there is none to put. */
function put<T extends object>(list: RecordList<T>, businessId: string, records: readonly T[] | undefined): void {
  if (records) list.replace(businessId, records);
}

/** The same, but for records of the business that stay. */
function putBeside<T extends { id: string }>(
  list: RecordList<T>,
  businessId: string,
  records: readonly T[] | undefined,
  stays: (record: T) => boolean,
): void {
  put(list, businessId, records && joined(records, list.read(businessId).filter(stays)));
}

/** The lists that there are, with every record under the business that takes them in. */
function owned<Lists extends object>(businessId: string, lists: Lists): Lists {
  const present = Object.entries(lists).filter(([, list]) => Array.isArray(list));
  const own = (list: { businessId?: string }[]) =>
    list.map((record) => (record.businessId === businessId ? record : { ...record, businessId }));
  return Object.fromEntries(present.map(([name, list]) => [name, own(list)])) as Lists;
}

/** What was done here stays written down; a new device gets the lines that it does not have. */
function joined<Log extends { id: string }>(present: readonly Log[], saved: readonly Log[] = []): readonly Log[] {
  const known = new Set(present.map(({ id }) => id));
  const missing = saved.filter(({ id }) => !known.has(id));
  return missing.length > 0 ? [...present, ...missing] : present;
}

/** "INV-2026-00042" → the next invoice is 43 at least: a number that a customer holds is never given again. */
function goOnCounting(businessId: string, restored: readonly { invoiceNumber: string }[] = []): void {
  const numbers = restored.map(({ invoiceNumber }) => Number(/(\d+)$/.exec(invoiceNumber)?.[1] ?? 0));
  const highest = numbers.reduce((most, number) => Math.max(most, number), 0);
  const { lastSeq = 0 } = sales.invoiceSequence.read(businessId);
  if (highest > lastSeq) sales.invoiceSequence.advance(businessId, { lastSeq: highest });
}
