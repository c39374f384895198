/** Each business's suppliers and their khatas, as documents of their own. */
import { newId } from "../../shared/ids.ts";
import { defineRegister, loggedBy } from "../../utils/parties/register.ts";
import {
  INITIAL_SUPPLIER_AUDIT_LOGS,
  INITIAL_SUPPLIER_GROUPS,
  INITIAL_SUPPLIER_LEDGER_ENTRIES,
  INITIAL_SUPPLIERS,
} from "./samples.ts";
import type {
  Supplier,
  SupplierActor,
  SupplierAuditAction,
  SupplierAuditLog,
  SupplierBalance,
  SupplierLedgerEntry,
} from "./types.ts";

export const SUPPLIERS_UPDATED_EVENT = "tolvenu:suppliers-updated";

/**
 * Splits a signed net into two amounts of which at least one is zero: 45,000 gives payable 45,000
 * and advance 0, while -12,000 gives payable 0 and advance 12,000.
 */
export const totalsOf = (net: number): SupplierBalance => ({
  totalPayable: Math.max(0, net),
  totalAdvance: Math.max(0, -net),
  netOutstanding: net,
});

export const register = defineRegister<Supplier, SupplierLedgerEntry, SupplierAuditLog>({
  kind: "supplier",
  backup: "shop",
  reset: "never",
  updatedEvent: SUPPLIERS_UPDATED_EVENT,
  owing: "credit",
  partyIdOf: (entry) => entry.supplierId,
  totalsOf,
  // Supplies the starting lists of a business. For an id that no sample carries, all three are
  // empty.
  begin: (businessId) => {
    const isOwn = (record: { businessId: string }) => record.businessId === businessId;
    return {
      parties: INITIAL_SUPPLIERS.filter(isOwn),
      groups: INITIAL_SUPPLIER_GROUPS.filter(isOwn),
      auditLogs: INITIAL_SUPPLIER_AUDIT_LOGS.filter(isOwn),
    };
  },
  beginLedger: (businessId) => INITIAL_SUPPLIER_LEDGER_ENTRIES.filter((entry) => entry.businessId === businessId),
});

/**
 * Endings for the ids of audit logs, so that the id alone tells the kind of deed.
 */
type Mark = "_create" | "_opb" | "_upd" | "_cred" | "_arch" | "_rst" | "_link" | "_ledg" | "_exp" | "_imp";

/**
 * The marked id is set after the spread of loggedBy, so it is the one that stays. Without a
 * supplier, as for a deed on a whole list, both supplier fields are left out instead of being set
 * to undefined.
 */
export const logged = (
  businessId: string,
  actor: SupplierActor,
  [action, mark]: [SupplierAuditAction, Mark],
  details: string,
  supplier?: Supplier,
): SupplierAuditLog => ({
  ...loggedBy(businessId, actor, "saud"),
  id: `${newId("saud", 4)}${mark}`,
  ...(supplier && { supplierId: supplier.id, supplierCode: supplier.supplierCode }),
  action,
  details,
});
