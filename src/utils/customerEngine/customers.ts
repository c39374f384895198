/** The customer master: entered, changed, archived but never deleted. */

import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { prepend, replaced } from "../../shared/lists.ts";
import { parseAmount, sumOf } from "../../shared/money.ts";
import {
  isValidMobileNumber,
  isValidOptionalEmail,
  isValidOptionalGstin,
  normalizePhoneNumber,
} from "../../shared/phones.ts";
import { refused } from "../../shared/refused.ts";
import { withLog } from "../books/bookSteps.ts";
import {
  blankParty,
  cleanDetails,
  findNamesake,
  groupSteps,
  isOverLimit,
  nextCode,
  pageOfParties,
  partyMetrics,
  saysOfParty,
} from "../parties/master.ts";
import { logged, register, totalsOf } from "./customerBooks.ts";
import { postOpeningBalance } from "./ledger.ts";
import type {
  Customer,
  CustomerActor,
  CustomerAuditLog,
  CustomerChanges,
  CustomerInput,
  CustomerMergePreview,
  CustomerOutcome,
  CustomerQuery,
  CustomerQueryResult,
  CustomerSnapshot,
  WhatsAppOptIn,
} from "./types.ts";

/**
 * Both exported group functions get their step from here and hand it to register.change, so the
 * group rules and these messages stand in one place. The functions given for taken, created and
 * updated receive the group's name: for "Wholesale", created yields the text Created customer
 * group "Wholesale".
 */
const groups = groupSteps<CustomerAuditLog>("grp", "aud", {
  nameMissing: "Group name is required.",
  taken: (name) => `Customer Group "${name}" already exists.`,
  notFound: "Customer Group not found or unauthorized.",
  created: (name) => `Created customer group "${name}".`,
  updated: (name) => `Updated customer group "${name}".`,
});

export const createCustomerGroup = (businessId: string, actor: CustomerActor, name: string, description?: string) =>
  register.change(businessId, groups.create(businessId, actor, name, description));

export const updateCustomerGroup = (
  businessId: string,
  actor: CustomerActor,
  groupId: string,
  name: string,
  description?: string,
) => register.change(businessId, groups.update(businessId, actor, groupId, name, description));

/**
 * Works from the codes of all the business's parties, archived ones included, so a code stays
 * counted after its owner is archived. It reserves nothing: until a customer is stored, a second
 * call works from the same list. That is why createCustomer takes the code and stores the customer
 * in one run.
 */
export const generateCustomerCode = (businessId: string): string =>
  nextCode(
    "CUS",
    register.read(businessId).parties.map((customer) => customer.customerCode),
  );

/**
 * Checks come first and the first failure is returned, so a refused input leaves the register as
 * it was. After them the steps depend on each other: groupFor may store a group, then the customer
 * is stored with its log, then the opening balance is posted, and at last the stored record is
 * read back.
 */
export function createCustomer(businessId: string, actor: CustomerActor, input: CustomerInput): CustomerOutcome {
  const name = input.name?.trim();
  if (!name) return refused("INVALID", "Customer Name is required.");
  if (!isValidMobileNumber(input.mobile)) return refused("INVALID", "Valid Mobile number is required (min 10 digits).");
  if (!isValidOptionalEmail(input.email)) return refused("INVALID", "Invalid Email address format.");
  if (!isValidOptionalGstin(input.gstin)) {
    return refused("INVALID", "Invalid GSTIN format (15 alphanumeric characters required).");
  }

  // Archived customers are still among the parties, so they take part in both the namesake search
  // and the code check below.
  const { parties } = register.read(businessId);
  const known = findNamesake(parties, input);
  if (known) {
    const advice = "Append transactions to their existing profile instead of creating a duplicate.";
    const error = `Customer "${known.name}" (${known.mobile}) already exists. ${advice}`;
    return refused("DUPLICATE_CUSTOMER", error);
  }
  // A blank custom code counts as none and a generated one takes its place; " vip-7 " becomes
  // "VIP-7". The stored codes are upper-cased for the comparison too, so a restored "vip-7" still
  // collides with it.
  const customerCode = input.customCustomerCode?.trim().toUpperCase() || generateCustomerCode(businessId);
  if (parties.some((customer) => customer.customerCode.toUpperCase() === customerCode)) {
    const error = `Customer Code "${customerCode}" is already assigned to another customer in your business.`;
    return refused("DUPLICATE_CODE", error);
  }

  // One moment serves creation, last update and the consent date, so a new customer's dates agree
  // exactly.
  const now = nowIso();
  // Without an answer in the input the customer is stored as opted in, and the moment of creation
  // becomes the date of that consent.
  const optIn = input.whatsappOptIn ?? "OPTED_IN";
  // The order of the spreads decides who wins: blank values and zero totals first, then type,
  // group and tax registration, then the details that were filled in, and last the fields that no
  // detail may override. The opening balance loses its sign, so -500 with "ADVANCE" is stored as
  // 500 and only the type tells the side. The totals stay zero here because the opening balance
  // reaches them through the ledger, not through this object.
  const customer: Customer = {
    ...blankParty(businessId),
    ...totalsOf(0),
    id: newId("cus"),
    customerCode,
    customerType: input.customerType || "INDIVIDUAL",
    ...groupFor(businessId, actor, input.groupId),
    taxRegistrationType: input.gstin?.trim() ? "REGISTERED_REGULAR" : "UNREGISTERED",
    ...filled(cleanDetails(input)),
    name,
    mobile: input.mobile.trim(),
    openingBalance: Math.abs(parseAmount(input.openingBalance)),
    openingBalanceType: input.openingBalanceType || "RECEIVABLE",
    whatsappNumber: normalizePhoneNumber(input.whatsappNumber?.trim() || input.mobile),
    whatsappOptIn: optIn,
    ...(optIn === "OPTED_IN" ? { whatsappOptInAt: now } : { whatsappOptOutAt: now }),
    whatsappSource: "CUSTOMER_REGISTRATION",
    createdAt: now,
    updatedAt: now,
  };
  const opening = `Opening Balance: ₹${customer.openingBalance} (${customer.openingBalanceType}).`;
  const details = `Created customer "${name}" (${customerCode}, Mobile: ${customer.mobile}). ${opening}`;
  // The step builds on the state it is handed, not on the parties read earlier, so a group that
  // groupFor has just founded is kept. Customer and log entry are returned in one state and so are
  // stored together.
  register.change(businessId, (state) => [
    withLog(
      { ...state, parties: prepend(customer, state.parties) },
      logged(businessId, actor, "CUSTOMER_CREATED", details, customer),
    ),
    undefined,
  ]);
  // Must follow the change above: the posting looks up the customer's code and name in the
  // register, and before that step it would find nobody and label the entry as a walk-in's.
  postOpeningBalance(actor, customer);
  // Read back from the register, because the local object still has the zero totals it was built
  // with. The customer was stored a few lines above, hence the non-null assertion.
  return { success: true, customer: register.find(businessId, customer.id)! };
}

/** An empty field of a form is no answer: the default holds. */
const filled = <T extends object>(details: T): Partial<T> =>
  Object.fromEntries(Object.entries(details).filter(([, value]) => value !== "")) as Partial<T>;

/** Without a group a customer joins the first one; the first customer of a new shop founds it. */
function groupFor(businessId: string, actor: CustomerActor, groupId: string | undefined) {
  // Runs while createCustomer is still building the customer, outside any register step, since
  // founding a group is a register change of its own.
  const known = register.read(businessId).groups;
  // An id that matches no group is kept as given and only its name falls back, so the customer can
  // point to a group that the register does not hold.
  if (groupId) return { groupId, groupName: known.find(({ id }) => id === groupId)?.name ?? "General Customer" };
  // The first in the list, whatever its status.
  if (known[0]) return { groupId: known[0].id, groupName: known[0].name };
  const made = createCustomerGroup(businessId, actor, "Retail Customer", "Default retail customer group");
  // A refused group does not stop the customer from being created; it then has an empty group id
  // and name.
  return made.success ? { groupId: made.group.id, groupName: made.group.name } : { groupId: "", groupName: "" };
}

/**
 * Everything happens inside one register step: the lookup, the checks, the new record and its log
 * entries. A refusal hands back the same state object, so nothing is half changed.
 */
export function updateCustomer(
  businessId: string,
  actor: CustomerActor,
  customerId: string,
  changes: CustomerChanges,
): CustomerOutcome {
  return register.change<CustomerOutcome>(businessId, (state) => {
    const known = state.parties.find(({ id }) => id === customerId);
    if (!known) return [state, refused("INVALID", "Customer not found or unauthorized.")];
    const refusal = refusalOfChanges(changes);
    if (refusal) return [state, refused("INVALID", refusal)];

    // An id that matches no group leaves the present group as it is; the update still succeeds. Id
    // and name are set together, so the copied name always belongs to the id chosen here.
    const group = state.groups.find(({ id }) => id === changes.groupId);
    const now = nowIso();
    const details = cleanDetails(changes);
    // Starts from the stored record, so what neither the details nor the lines below set survives.
    // The WhatsApp number stands after the details because it may have to follow a changed mobile
    // even when the form did not mention it.
    const customer: Customer = {
      ...known,
      ...details,
      ...(changes.customerType && { customerType: changes.customerType }),
      ...(group && { groupId: group.id, groupName: group.name }),
      whatsappNumber: whatsAppNumberAfter(known, changes),
      updatedAt: now,
    };
    const { name, customerCode } = customer;
    // Reads customer at the time of the call, so the entries for consent and for the update are
    // made from the record with the new consent already on it.
    const log = (action: "CREDIT_LIMIT_CHANGED" | "CUSTOMER_UPDATED", text: string) =>
      logged(businessId, actor, action, text, customer);

    // Carries the state through up to three log entries. A change of limit from 5000 to 8000
    // together with a new consent answer writes the limit, the consent and the general update, in
    // that order.
    let after = state;
    // Compares the resulting record with the stored one, so sending the same limit again writes no
    // entry for it.
    if (customer.creditLimit !== known.creditLimit) {
      const limits = `from ₹${known.creditLimit} to ₹${customer.creditLimit}`;
      after = withLog(after, log("CREDIT_LIMIT_CHANGED", `Updated credit limit for "${name}" ${limits}.`));
    }
    const optIn = changes.whatsappOptIn;
    // Only a different answer counts. Repeating the present one keeps the date on which it was
    // first given, and a switch sets its own date while the date of the opposite answer stays on
    // the record.
    if (optIn && optIn !== known.whatsappOptIn) {
      Object.assign(customer, {
        whatsappOptIn: optIn,
        [optIn === "OPTED_IN" ? "whatsappOptInAt" : "whatsappOptOutAt"]: now,
      });
      const change = `from ${known.whatsappOptIn ?? "UNKNOWN"} to ${optIn}`;
      after = withLog(after, log("CUSTOMER_UPDATED", `WhatsApp opt-in status changed ${change}.`));
    }
    // Written on every accepted update, even if no value differs.
    after = withLog(after, log("CUSTOMER_UPDATED", `Updated details for customer "${name}" (${customerCode}).`));
    // Up to here only log entries were added to after, so the parties of the original state are
    // still current and known is still among them.
    return [
      { ...after, parties: replaced(state.parties, known, customer) },
      { success: true, customer },
    ];
  });
}

/** A customer's own word, given by message; nobody at the counter changed anything, so no log names a person. */
export const setWhatsAppConsent = (businessId: string, customerId: string, whatsappOptIn: WhatsAppOptIn): void =>
  register.change(businessId, (state) => {
    const known = state.parties.find(({ id }) => id === customerId);
    // An unknown customer is passed over silently; the caller gets no result to check.
    if (!known) return [state, undefined];
    const givenAt = whatsappOptIn === "OPTED_IN" ? "whatsappOptInAt" : "whatsappOptOutAt";
    // Unlike updateCustomer this stamps the date even when the answer is the same as before, and
    // it leaves updatedAt alone, so a message does not move the customer up in a list sorted by
    // last update.
    const customer = { ...known, whatsappOptIn, [givenAt]: nowIso() };
    return [{ ...state, parties: replaced(state.parties, known, customer) }, undefined];
  });

/**
 * Name and mobile may be left out but not blanked: undefined means no change, while a name of "
 * " is refused. The first failing field decides the message, and undefined means that nothing
 * stands against the changes.
 */
function refusalOfChanges({ name, mobile, email, gstin }: CustomerChanges): string | undefined {
  if (name !== undefined && !name.trim()) return "Customer Name cannot be empty.";
  if (mobile !== undefined && !isValidMobileNumber(mobile)) return "Valid Mobile number is required.";
  if (!isValidOptionalEmail(email)) return "Invalid Email address format.";
  if (!isValidOptionalGstin(gstin)) return "Invalid GSTIN format (15 characters alphanumeric required).";
  return undefined;
}

/** A number that was taken from the mobile goes with it: messages must not reach the mobile's next owner. */
function whatsAppNumberAfter(known: Customer, { mobile, whatsappNumber }: CustomerChanges): string | undefined {
  // The number to keep: the one in the changes if there is one, else the stored one. Both sides of
  // the comparison below must be normalized, or the same number written in two ways would look
  // like two.
  const given = whatsappNumber === undefined ? known.whatsappNumber : normalizePhoneNumber(whatsappNumber);
  // Tests the submitted number as well as the stored one. If a form changes the mobile from
  // 9876543210 to 9123456780 but sends the old WhatsApp number back untouched, it still equals the
  // old mobile and so moves to the new one. A WhatsApp number different from the old mobile stays.
  const wasDerived = given === normalizePhoneNumber(known.mobile);
  return mobile !== undefined && wasDerived ? normalizePhoneNumber(mobile) : given;
}

/**
 * Only the status flips: balances are neither checked nor cleared, so a customer who still owes
 * can be archived and the ledger stays whole.
 */
export const archiveCustomer = (businessId: string, actor: CustomerActor, customerId: string): CustomerOutcome =>
  setStatus(businessId, actor, customerId, "ARCHIVED");
export const restoreCustomer = (businessId: string, actor: CustomerActor, customerId: string): CustomerOutcome =>
  setStatus(businessId, actor, customerId, "ACTIVE");

/**
 * Does not look at the present status: archiving an archived customer succeeds again, with a new
 * updatedAt and another log entry.
 */
function setStatus(
  businessId: string,
  actor: CustomerActor,
  customerId: string,
  status: Customer["status"],
): CustomerOutcome {
  return register.change<CustomerOutcome>(businessId, (state) => {
    const known = state.parties.find(({ id }) => id === customerId);
    if (!known) return [state, refused("NOT_FOUND", "Customer not found or unauthorized.")];
    const customer = { ...known, status, updatedAt: nowIso() };
    const who = `customer "${known.name}" (${known.customerCode})`;
    const log =
      status === "ARCHIVED"
        ? logged(
            businessId,
            actor,
            "CUSTOMER_ARCHIVED",
            `Archived ${who}. Record preserved for historical compliance.`,
            known,
          )
        : logged(businessId, actor, "CUSTOMER_RESTORED", `Restored ${who} to ACTIVE status.`, known);
    return [withLog({ ...state, parties: replaced(state.parties, known, customer) }, log), { success: true, customer }];
  });
}

export const getCustomerById = (businessId: string, customerId: string): Customer | undefined =>
  register.find(businessId, customerId);

/** Archived ones included; the same list until one of them changes. */
export const getAllCustomers = (businessId: string): readonly Customer[] => register.all(businessId);

/**
 * Filters into a new array on each call, so unlike the list from getAllCustomers its identity says
 * nothing about whether something changed.
 */
export const getBusinessCustomers = (businessId: string): Customer[] =>
  register.all(businessId).filter(({ status }) => status === "ACTIVE");

export const getActiveCustomerGroups = (businessId: string) =>
  register.read(businessId).groups.filter(({ status }) => status === "ACTIVE");

export const getCustomerAuditLogs = (businessId: string): readonly CustomerAuditLog[] =>
  register.read(businessId).auditLogs;

/** Among the directory's own records, unless somebody hands over others in their form. */
export function queryCustomers(
  query: CustomerQuery,
  all: readonly Customer[] = register.all(query.businessId),
): CustomerQueryResult {
  const { search = "", groupId, customerType = "ALL", status = "ALL", creditStatus = "ALL" } = query;
  const present = all.filter((customer) => customer.status !== "ARCHIVED");
  // "ALL" starts from the customers not archived, a named status from the whole list, for
  // otherwise "ARCHIVED" could never match. With ten customers of whom two are archived, "ALL" has
  // eight to filter and "ARCHIVED" two.
  const found = (status === "ALL" ? present : all.filter((customer) => customer.status === status)).filter(
    (customer) =>
      (customerType === "ALL" || customer.customerType === customerType) &&
      (!groupId || customer.groupId === groupId) &&
      hasCreditStatus(customer, creditStatus) &&
      saysOfParty(customer, customer.customerCode, search),
  );
  // The order passed here puts the latest update first. Sorting and paging come after filtering,
  // so the page numbers refer to the matches and not to the whole directory.
  const { found: customers, ...page } = pageOfParties(found, query, { sortBy: "updatedAt", sortOrder: "desc" });
  // Counted over everyone not archived, before search, filters and paging. The figures therefore
  // stay the same while a user narrows the list, and even while the archived ones are shown.
  const metrics = {
    totalCustomers: present.length,
    activeCustomers: present.filter((customer) => customer.status === "ACTIVE").length,
    totalReceivable: sumOf(present, (customer) => customer.totalReceivable),
    ...partyMetrics(present),
  };
  return { customers, ...page, metrics };
}

function hasCreditStatus(customer: Customer, creditStatus: CustomerQuery["creditStatus"]): boolean {
  if (creditStatus === "WITH_CREDIT_LIMIT") return customer.creditLimit > 0;
  if (creditStatus === "CREDIT_EXCEEDED") return isOverLimit(customer);
  // Any balance other than zero is outstanding, so a customer with an advance of 200, at -200, is
  // found as well. "ALL" also ends here and lets everybody through.
  return creditStatus !== "WITH_OUTSTANDING" || customer.netOutstanding !== 0;
}

/** What a merge would do. Nothing merges customers yet. */
export function previewCustomerMerge(businessId: string, primaryId: string, secondaryId: string): CustomerMergePreview {
  const primary = register.find(businessId, primaryId);
  const secondary = register.find(businessId, secondaryId);
  if (!primary || !secondary) {
    const summary = "One or both customers not found in tenant store.";
    return { canMerge: false, summary, totalHistoryEntries: 0 };
  }
  // Counts the secondary customer's entries alone, as those are the ones that would change owner.
  const totalHistoryEntries = register.entriesOf(businessId, secondaryId).length;
  const titleOf = ({ name, customerCode }: Customer) => `${name} (${customerCode})`;
  const summary =
    `Customer Merge proposal: ${titleOf(secondary)} into ${titleOf(primary)}. ${totalHistoryEntries} ledger entries will be reassigned. ` +
    "Secondary customer record will be ARCHIVED to preserve audit trail.";
  return { canMerge: true, summary, totalHistoryEntries };
}

/** What a backup carries. The records are never written to, so later changes do not touch them. */
export function exportCustomerSnapshot(businessId: string): Required<CustomerSnapshot> {
  // Renamed because groups already names the group steps of this module.
  const { groups: filed, auditLogs } = register.read(businessId);
  return { customers: register.all(businessId), groups: filed, ledgers: register.ledger(businessId), auditLogs };
}

/** Puts the lists of a snapshot in the place of the business's own; a list that it lacks stays as it is. */
export function importCustomerSnapshot(businessId: string, snapshot: CustomerSnapshot): void {
  // The register calls its customers parties, so that one list is renamed; the others pass under
  // their own names.
  const { customers, ...lists } = snapshot;
  register.restore(businessId, { parties: customers, ...lists });
}
