/** Takes in at once what a shop kept on its own device before it had a server: all of the batch, or nothing. */

import { isDatabaseError, isTaken, isUnreachable } from "../../db/failures.ts";
import { letOthersIn } from "../../db/longWork.ts";
import {
  allOrNothing,
  type ModelName,
  PostgresRepositoryAdapter,
  type RecordData,
} from "../../db/repositories/index.ts";
import { nowMs } from "../../shared/clock.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { wholeBooks } from "../http/body.ts";
import { type Answer, type Call, type Route, refuse } from "../http/route.ts";
import {
  amount,
  type Field,
  type Fields,
  flag,
  isEmpty,
  optionalText,
  optionalTime,
  readFields,
  text,
} from "../records/fields.ts";
import { requireRoomFor } from "../restaurant/books/growth.ts";
import { categoryFields } from "./inventory.ts";
import { party } from "./khata.ts";
import { orderFields } from "./pos.ts";

interface Kind {
  model: ModelName;
  /** Without all of these an item is no record and is passed over; of names in one text, one is enough. */
  needs: readonly string[];
  /** Other names that older pages gave a field. */
  alsoCalled?: Readonly<Record<string, readonly string[]>>;
  fields: Fields;
}

const now = () => new Date(nowMs());
const time: Field<Date | null> = { ...optionalTime, standard: now };
/** An address in several fields stays one, as its JSON text. */
const address: Field<string | null> = {
  ...optionalText,
  read: (value, name) => (typeof value === "object" ? JSON.stringify(value) : optionalText.read(value, name)),
};
const isActive: Field<boolean> = { ...flag(true), read: () => true };

const khataEntry = (party: "customerId" | "supplierId"): Omit<Kind, "model"> => ({
  needs: [party, "amount"],
  fields: {
    [party]: text(),
    entryType: text(),
    amount: amount(),
    balanceAfter: amount(({ amount }) => Number(amount)),
    referenceType: text("MIGRATION"),
    referenceId: optionalText,
    notes: text("Migrated from localStorage"),
    createdAt: time,
  },
});

/** In the order in which they are written. */
const kinds = {
  categories: {
    model: "productCategory",
    needs: ["name"],
    fields: { ...categoryFields, isActive },
  },
  products: {
    model: "product",
    needs: ["name"],
    alsoCalled: { sellingPrice: ["price"], taxRate: ["gstRate"], currentStock: ["stock"] },
    fields: {
      categoryId: optionalText,
      name: text(),
      barcode: optionalText,
      sku: text(() => `SKU-${randomBase36(6).toUpperCase()}`),
      sellingPrice: amount(),
      costPrice: amount(),
      mrp: amount(),
      taxRate: amount(),
      hsnCode: optionalText,
      currentStock: amount(),
      unit: text("PCS"),
      isActive: flag(true),
    },
  },
  customers: {
    model: "customer",
    needs: ["name"],
    alsoCalled: { phoneNumber: ["phone", "mobile"], currentBalance: ["balance"] },
    fields: { ...party, creditLimit: amount(), address, isActive },
  },
  customerKhata: { model: "customerKhataEntry", ...khataEntry("customerId") },
  suppliers: {
    model: "supplier",
    needs: ["name"],
    alsoCalled: { phoneNumber: ["phone"] },
    fields: { ...party, companyName: optionalText, address, isActive },
  },
  supplierKhata: { model: "supplierKhataEntry", ...khataEntry("supplierId") },
  invoices: {
    model: "invoice",
    needs: ["invoiceNumber id"],
    alsoCalled: { subtotal: ["grandTotal"], grandTotal: ["total"], paidAmount: ["grandTotal"] },
    fields: {
      orderId: optionalText,
      invoiceNumber: text(() => `INV-${nowMs()}`),
      customerId: optionalText,
      status: text("PAID"),
      subtotal: amount(),
      cgstAmount: amount(),
      sgstAmount: amount(),
      igstAmount: amount(),
      cessAmount: amount(),
      totalTax: amount(),
      roundOff: amount(),
      grandTotal: amount(),
      paidAmount: amount(),
      customerGstin: optionalText,
      placeOfSupply: text("27"),
      forensicSealHash: optionalText,
      createdAt: time,
    },
  },
  orders: {
    model: "order",
    needs: ["orderNumber id"],
    alsoCalled: { subtotalAmount: ["totalAmount"] },
    fields: { ...orderFields, orderNumber: text(() => `ORD-${nowMs()}`), status: text("COMPLETED"), createdAt: time },
  },
  retentionPolicies: {
    model: "retentionPolicy",
    needs: ["policyId"],
    fields: {
      policyId: text(),
      version: amount(1),
      dataCategory: text("GENERAL"),
      jurisdiction: text("INDIA_GST_INCOMETAX"),
      retentionDurationYears: amount(8),
      retentionTrigger: text("TRANSACTION_CLOSURE"),
      deletionEligibility: text("IMMEDIATE_POST_STATUTORY"),
      owner: text("DPO"),
      auditRef: text("MIGRATION"),
      effectiveDate: time,
    },
  },
  legalHolds: {
    model: "legalHold",
    needs: ["recordId"],
    fields: {
      targetDomain: text("CUSTOMER"),
      recordId: text(),
      reason: text("Legacy Hold Migration"),
      appliedBy: text("SYSTEM"),
      appliedAt: time,
      status: text("ACTIVE"),
    },
  },
} as const satisfies Record<string, Kind>;

type Item = Record<string, unknown>;

async function importLocalData({ body, tenant, request }: Call): Promise<Answer> {
  requireRoomFor(tenant.tenantId, request.rawLength ?? 0);
  const summary: Record<string, number> = {};
  await allOrNothing(tenant.tenantId, async () => {
    for (const [name, kind] of Object.entries(kinds)) {
      const items = (Array.isArray(body[name]) ? body[name] : []).filter((item) => isRecord(item, kind));
      const repository = new PostgresRepositoryAdapter(kind.model as ModelName);
      const write = (records: readonly Item[]) =>
        repository.createMany(
          records.map((item) => recordFrom(item, kind) as RecordData<ModelName>),
          tenant.tenantId,
        );
      for (let from = 0; from < items.length; from += atOnce) {
        const portion = items.slice(from, from + atOnce);
        try {
          await write(portion);
        } catch (error) {
          if (isUnreachable(error)) throw error;
          await nameTheRefused(name, portion, from, write);
          throw error;
        }
        // Other shops' requests have their turn.
        await letOthersIn();
      }
      summary[name] = items.length;
    }
  });
  return {
    message: "Batch localStorage migration successfully imported into persistent storage.",
    tenantId: tenant.tenantId,
    summary,
    totalImported: Object.values(summary).reduce((sum, count) => sum + count, 0),
    timestamp: now().toISOString(),
  };
}

const atOnce = 200;

async function nameTheRefused(
  kind: string,
  portion: readonly Item[],
  from: number,
  write: (records: readonly Item[]) => Promise<void>,
): Promise<void> {
  for (const [at, item] of portion.entries()) {
    try {
      await write([item]);
    } catch (error) {
      if (isUnreachable(error)) throw error;
      const named = [item.name, item.invoiceNumber, item.orderNumber, item.id].find((text) => !isEmpty(text));
      const which = `Record ${from + at + 1} of ${kind} (${named ?? "unnamed"})`;
      refuse(500, "SERVER_ERROR", `${which} was refused: ${reasonOf(error)}`);
    }
  }
}

/** The database's own words hold statements and values, which nobody outside may read. */
function reasonOf(error: unknown): string {
  if (isTaken(error)) return "There is one with the same id.";
  if (isDatabaseError(error)) return "The database did not accept it.";
  return error instanceof Error ? error.message : String(error);
}

const isRecord = (item: unknown, { needs }: Kind): item is Item =>
  typeof item === "object" &&
  item !== null &&
  needs.every((names) => names.split(" ").some((name) => !isEmpty((item as Item)[name])));

function recordFrom(item: Item, { fields, alsoCalled = {} }: Kind): Item {
  const known: Item = { ...item };
  for (const [field, names] of Object.entries(alsoCalled)) {
    if (isEmpty(known[field])) known[field] = names.map((name) => item[name]).find((value) => !isEmpty(value));
  }
  if ("entryType" in fields && isEmpty(item.entryType)) known.entryType = item.type === "DEBIT" ? "DEBIT" : "CREDIT";
  // A price without an own maximum is it; one that is only called "price" says nothing of it.
  if ("mrp" in fields && isEmpty(item.mrp)) known.mrp = item.sellingPrice;
  return { ...readFields(known, fields), ...(typeof item.id === "string" && item.id && { id: item.id }) };
}

export const migrationRoutes: Route[] = [
  {
    method: "POST",
    path: "/api/migrate/import-local-data",
    guard: "owner",
    largestBody: wholeBooks,
    handle: importLocalData,
  },
];
