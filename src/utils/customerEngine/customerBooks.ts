/** Each business's customers and their khatas, as documents of their own. */
import {
  INITIAL_CUSTOMER_AUDIT_LOGS,
  INITIAL_CUSTOMER_GROUPS,
  INITIAL_CUSTOMERS,
  INITIAL_LEDGER_ENTRIES,
} from "../../data/customerData.ts";
import { defineRegister, loggedBy } from "../parties/register.ts";
import type {
  Customer,
  CustomerActor,
  CustomerAuditAction,
  CustomerAuditLog,
  CustomerBalance,
  CustomerLedgerEntry,
} from "./types.ts";

export const CUSTOMERS_UPDATED_EVENT = "tolvenu:customers-updated";

export const totalsOf = (net: number): CustomerBalance => ({
  totalReceivable: Math.max(0, net),
  totalAdvance: Math.max(0, -net),
  netOutstanding: net,
});

export const register = defineRegister<Customer, CustomerLedgerEntry, CustomerAuditLog>({
  kind: "customer",
  backup: "shop",
  reset: "never",
  updatedEvent: CUSTOMERS_UPDATED_EVENT,
  owing: "debit",
  partyIdOf: (entry) => entry.customerId,
  totalsOf,
  begin: (businessId) => {
    const isOwn = (record: { businessId: string }) => record.businessId === businessId;
    return {
      parties: INITIAL_CUSTOMERS.filter(isOwn),
      groups: INITIAL_CUSTOMER_GROUPS.filter(isOwn),
      auditLogs: INITIAL_CUSTOMER_AUDIT_LOGS.filter(isOwn),
    };
  },
  beginLedger: (businessId) => INITIAL_LEDGER_ENTRIES.filter((entry) => entry.businessId === businessId),
});

export const logged = (
  businessId: string,
  actor: CustomerActor,
  action: CustomerAuditAction,
  details: string,
  customer?: Customer,
): CustomerAuditLog => ({
  ...loggedBy(businessId, actor, "aud"),
  ...(customer && { customerId: customer.id, customerCode: customer.customerCode }),
  action,
  details,
});
