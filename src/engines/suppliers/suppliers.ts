/** The supplier master: entered, changed, archived but never deleted. */

import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append, replaced } from "../../shared/lists.ts";
import { formatInr, parseAmount, sumOf } from "../../shared/money.ts";
import { isValidMobileNumber, isValidOptionalEmail, isValidOptionalGstin, phoneDigits } from "../../shared/phones.ts";
import { refused } from "../../shared/refused.ts";
import { withLog } from "../../utils/books/bookSteps.ts";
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
} from "../../utils/parties/master.ts";
import { bookOpeningBalance } from "./ledger.ts";
import { logged, register, totalsOf } from "./supplierBooks.ts";
import type {
  Supplier,
  SupplierActor,
  SupplierAuditLog,
  SupplierChanges,
  SupplierDone,
  SupplierDuplicateMatch,
  SupplierInput,
  SupplierOutcome,
  SupplierProbe,
  SupplierQuery,
  SupplierQueryResult,
  SupplierSnapshot,
} from "./types.ts";

/**
 * Builds the create and update steps for groups with this module's id prefixes and wording. A step
 * does not store anything by itself; register.change has to run it, as the two functions below do.
 */
const groups = groupSteps<SupplierAuditLog>("supgrp", "saud", {
  nameMissing: "Supplier group name is required.",
  taken: (name) => `Supplier Group "${name}" already exists.`,
  notFound: "Supplier Group not found or unauthorized.",
  created: (name) => `Created supplier group "${name}".`,
  updated: (name) => `Updated supplier group to "${name}".`,
});

export const createSupplierGroup = (businessId: string, actor: SupplierActor, name: string, description?: string) =>
  register.change(businessId, groups.create(businessId, actor, name, description));

export const updateSupplierGroup = (
  businessId: string,
  actor: SupplierActor,
  groupId: string,
  name: string,
  description?: string,
) => register.change(businessId, groups.update(businessId, actor, groupId, name, description));

/**
 * Archived suppliers remain among the parties, so their codes are taken into account as well. The
 * code is only proposed, not reserved: createSupplier checks it again.
 */
export const generateSupplierCode = (businessId: string): string =>
  nextCode(
    "SUP",
    register.read(businessId).parties.map((supplier) => supplier.supplierCode),
  );

const rupees = (amount: number): string => formatInr(amount, "upToThree");
const mobileWanted = "Valid 10 to 13 digit Mobile Number is required.";
const emailWanted = "Invalid Email Address format.";

/**
 * Checks the input first, then the business's records, and writes only when both pass, so a
 * refusal leaves nothing behind. The writing takes three steps: the supplier is stored, its
 * opening balance is booked, and its creation is logged.
 */
export function createSupplier(businessId: string, actor: SupplierActor, input: SupplierInput): SupplierOutcome {
  const name = input.name?.trim();
  if (!name) return refused("INVALID", "Supplier Name is required.");
  if (!isValidMobileNumber(input.mobile)) return refused("INVALID", mobileWanted);
  if (!isValidOptionalEmail(input.email)) return refused("INVALID", emailWanted);
  if (!isValidOptionalGstin(input.gstin)) {
    return refused("INVALID", "Invalid GSTIN format. Expected 15-character GSTIN (e.g., 07AAAAA0000A1Z5).");
  }

  const state = register.read(businessId);
  // Compares against the parties of this business only. An archived supplier does not count as a
  // namesake, so a party that was archived can be entered anew.
  const known = findNamesake(state.parties, input);
  if (known) {
    const advice = "Append purchases or payments to their existing ledger.";
    return refused("ALREADY_EXISTS", `Vendor "${known.name}" (${known.mobile}) already exists. ${advice}`);
  }
  // A code of blanks trims to an empty string and so falls back to the generated one, while " v-7
  // " becomes "V-7".
  const supplierCode = input.customSupplierCode?.trim().toUpperCase() || generateSupplierCode(businessId);
  // Unlike the check for namesakes, this one includes archived suppliers: they keep their codes,
  // and a restored one must not meet its own code on somebody else.
  if (state.parties.some((supplier) => supplier.supplierCode.toUpperCase() === supplierCode)) {
    return refused("ALREADY_EXISTS", `Supplier Code "${supplierCode}" is already in use in your business.`);
  }

  const now = nowIso();
  const details = cleanDetails(input);
  // Later lines win over earlier ones, so the id, code and trimmed name replace whatever the
  // spreads bring. The totals start at zero although openingBalance is filled in, since that
  // amount is booked separately below.
  const supplier: Supplier = {
    ...blankParty(businessId),
    ...totalsOf(0),
    ...details,
    id: newId("sup"),
    supplierCode,
    supplierType: input.supplierType || "BUSINESS",
    groupId: input.groupId || "grp_default",
    groupName: state.groups.find(({ id }) => id === input.groupId)?.name ?? "General Supplier",
    name,
    mobile: input.mobile.trim(),
    country: details.country || "India",
    taxRegistrationType: input.taxRegistrationType || "REGISTERED_REGULAR",
    openingBalance: parseAmount(input.openingBalance),
    openingBalanceType: input.openingBalanceType || "PAYABLE",
    ...(input.linkedCustomerId && { linkedCustomerId: input.linkedCustomerId }),
    createdAt: now,
    updatedAt: now,
  };
  // Appends to the state handed in by the register, not to the one read above for the checks. The
  // supplier has to be stored before its opening balance is booked and before it can be found
  // again at the end.
  register.change(businessId, (before) => [{ ...before, parties: append(before.parties, [supplier]) }, undefined]);
  bookOpeningBalance(actor, supplier);
  const limit = rupees(supplier.creditLimit);
  const log = `Created supplier "${name}" (${supplierCode}) with credit limit ${limit}.`;
  note(businessId, logged(businessId, actor, ["SUPPLIER_CREATED", "_create"], log, supplier));
  // Read again because the local object still shows totals of zero. It was stored a few lines up,
  // so it is there to be found.
  return { success: true, supplier: register.find(businessId, supplier.id)! };
}

/**
 * Adds a single audit log and leaves the other lists of the business as they are.
 */
export const note = (businessId: string, log: SupplierAuditLog): void =>
  register.change(businessId, (state) => [withLog(state, log), undefined]);

/**
 * Finds, checks, replaces and logs within one register.change, so the profile and its logs are
 * stored together. A refusal hands back the state it was given, unchanged.
 */
export function updateSupplier(
  businessId: string,
  actor: SupplierActor,
  supplierId: string,
  changes: SupplierChanges,
): SupplierOutcome {
  const { groupId, supplierType, linkedCustomerId } = changes;
  return register.change<SupplierOutcome>(businessId, (state) => {
    const known = state.parties.find(({ id }) => id === supplierId);
    if (!known) return [state, refused("INVALID", "Supplier not found or unauthorized.")];
    const refusal = refusalOfChanges(changes);
    if (refusal) return [state, refused("INVALID", refusal)];

    // Starts from the stored record, so what the changes leave out stays, as do the id, the code
    // and the balances. Testing linkedCustomerId against undefined lets an empty string replace an
    // earlier link.
    const supplier: Supplier = {
      ...known,
      ...cleanDetails(changes),
      ...(supplierType && { supplierType }),
      ...(groupId !== undefined && {
        groupId,
        groupName: state.groups.find(({ id }) => id === groupId)?.name ?? known.groupName,
      }),
      ...(linkedCustomerId !== undefined && { linkedCustomerId }),
      updatedAt: nowIso(),
    };
    let after = { ...state, parties: replaced(state.parties, known, supplier) };
    // Compared after cleaning, when both are numbers: a form that sends "1,50,000" for a limit of
    // 150,000 logs no change of limit.
    if (supplier.creditLimit !== known.creditLimit) {
      const limits = `from ${rupees(known.creditLimit)} to ${rupees(supplier.creditLimit)}`;
      // The const assertion keeps the literal types but makes the pair readonly; spreading it
      // yields the mutable pair that logged asks for.
      const mark = ["CREDIT_LIMIT_CHANGED", "_cred"] as const;
      after = withLog(after, logged(businessId, actor, [...mark], `Changed credit limit ${limits}.`, supplier));
    }
    const details = `Updated supplier profile details for "${supplier.name}".`;
    // Written last so that it stands above the limit's log, as logs are listed newest first.
    after = withLog(after, logged(businessId, actor, ["SUPPLIER_UPDATED", "_upd"], details, supplier));
    return [after, { success: true, supplier }];
  });
}

/**
 * Returns the first objection, or undefined when there is none. A missing name or mobile means
 * that it is not being changed, but a name of blanks is refused, as it would wipe out the stored
 * one.
 */
function refusalOfChanges({ name, mobile, email, gstin }: SupplierChanges): string | undefined {
  if (name !== undefined && !name.trim()) return "Supplier Name cannot be empty.";
  if (mobile !== undefined && !isValidMobileNumber(mobile)) return mobileWanted;
  if (!isValidOptionalEmail(email)) return emailWanted;
  return isValidOptionalGstin(gstin) ? undefined : "Invalid GSTIN format.";
}

/**
 * Changes the status and nothing else, so balances, ledger and code stay with the supplier.
 */
export const archiveSupplier = (businessId: string, actor: SupplierActor, supplierId: string): SupplierDone =>
  change(businessId, supplierId, "Supplier not found or unauthorized.", (supplier) => [
    { status: "ARCHIVED" },
    logged(
      businessId,
      actor,
      ["SUPPLIER_ARCHIVED", "_arch"],
      `Archived supplier "${supplier.name}" (${supplier.supplierCode}). Financial history preserved.`,
      supplier,
    ),
  ]);

/**
 * The reverse of archiving: the supplier counts as present again and keeps the balances it had.
 */
export const restoreSupplier = (businessId: string, actor: SupplierActor, supplierId: string): SupplierDone =>
  change(businessId, supplierId, "Supplier not found or unauthorized.", (supplier) => [
    { status: "ACTIVE" },
    logged(
      businessId,
      actor,
      ["SUPPLIER_RESTORED", "_rst"],
      `Restored supplier "${supplier.name}" back to ACTIVE status.`,
      supplier,
    ),
  ]);

/** Remembers that a supplier is also a customer. Neither ledger nor the customer's record changes. */
export const linkSupplierToCustomer = (
  businessId: string,
  actor: SupplierActor,
  customerId: string,
  supplierId: string,
): SupplierDone =>
  change(businessId, supplierId, "Supplier not found or tenant mismatch.", (supplier) => [
    { linkedCustomerId: customerId },
    logged(
      businessId,
      actor,
      ["SUPPLIER_UPDATED", "_link"],
      `Linked supplier "${supplier.name}" to Customer account ID "${customerId}". Ledgers remain strictly separate.`,
      supplier,
    ),
  ]);

/**
 * Common path of archiving, restoring and linking. The deed sees the stored supplier and returns
 * the fields to change with the log to write; both go into one change of the register, so neither
 * is kept without the other.
 */
function change(
  businessId: string,
  supplierId: string,
  notFound: string,
  deed: (supplier: Supplier) => [changes: Partial<Supplier>, log: SupplierAuditLog],
): SupplierDone {
  return register.change<SupplierDone>(businessId, (state) => {
    const known = state.parties.find(({ id }) => id === supplierId);
    if (!known) return [state, refused("INVALID", notFound)];
    const [changes, log] = deed(known);
    // updatedAt comes last, so each deed renews it. The record is copied, not written to, because
    // lists handed out earlier may still hold it.
    const parties = replaced(state.parties, known, { ...known, ...changes, updatedAt: nowIso() });
    return [withLog({ ...state, parties }, log), { success: true }];
  });
}

/**
 * Ignores case and outer blanks. Two empty values do not count as equal; otherwise all suppliers
 * without a GSTIN would match each other.
 */
const sameText = (a = "", b: string): boolean => a.trim() !== "" && a.trim().toLowerCase() === b.trim().toLowerCase();

/** The live warning of a form: who else carries one of these details, archived ones included. It blocks nothing. */
export function findDuplicateSuppliers(
  businessId: string,
  probe: SupplierProbe,
): { hasDuplicate: boolean; matches: SupplierDuplicateMatch[] } {
  // Reduced to digits once, ahead of the loop, and compared with the stored numbers in the same
  // form, so spacing makes no difference.
  const mobile = phoneDigits(probe.mobile);
  // Names of up to three characters are passed over as too common to warn about: "Om" gives no
  // reason, "Ravi" does.
  const isLong = (text?: string) => (text?.trim().length ?? 0) > 3;
  const matches = register.all(businessId).flatMap((supplier) => {
    // Keeps a supplier that is being edited from being reported as its own duplicate.
    if (supplier.id === probe.excludeSupplierId) return [];
    // The order of this list is the order in which the reasons are shown. Each text quotes the
    // stored value, not the typed one.
    const reasons: [boolean, string][] = [
      [sameText(probe.gstin, supplier.gstin), `Matching GSTIN (${supplier.gstin})`],
      [mobile !== "" && mobile === phoneDigits(supplier.mobile), `Matching Mobile (${supplier.mobile})`],
      [sameText(probe.email, supplier.email), `Matching Email (${supplier.email})`],
      [
        isLong(probe.companyName) && sameText(probe.companyName, supplier.companyName),
        `Matching Company Name (${supplier.companyName})`,
      ],
      [isLong(probe.name) && sameText(probe.name, supplier.name), `Matching Supplier Name (${supplier.name})`],
    ];
    const matchReasons = reasons.filter(([applies]) => applies).map(([, reason]) => reason);
    // The empty array makes flatMap drop a supplier with no reason to be listed.
    return matchReasons.length > 0 ? [{ supplier, matchReasons }] : [];
  });
  return { hasDuplicate: matches.length > 0, matches };
}

export const getSupplierById = (businessId: string, supplierId: string): Supplier | undefined =>
  register.find(businessId, supplierId);

/**
 * Tests for not being archived instead of for ACTIVE, so a status of another kind would still
 * count as present.
 */
const isPresent = ({ status }: Supplier): boolean => status !== "ARCHIVED";

export const getBusinessSuppliers = (businessId: string): Supplier[] => register.all(businessId).filter(isPresent);

export const getActiveSupplierGroups = (businessId: string) =>
  register.read(businessId).groups.filter(({ status }) => status === "ACTIVE");

/**
 * Without a supplier id it returns all logs of the business, including those on groups, which
 * belong to no supplier.
 */
export function getSupplierAuditLogs(businessId: string, supplierId?: string): readonly SupplierAuditLog[] {
  const { auditLogs } = register.read(businessId);
  return supplierId ? auditLogs.filter((log) => log.supplierId === supplierId) : auditLogs;
}

/**
 * A caller that already holds the suppliers may pass them in place of a new read. They have to be
 * those of the same business, as the filter does not check that.
 */
export function querySuppliers(
  query: SupplierQuery,
  all: readonly Supplier[] = register.all(query.businessId),
): SupplierQueryResult {
  const { search = "", groupId = "ALL", supplierType = "ALL" } = query;
  // Archived suppliers stay hidden unless the query asks for ARCHIVED or ALL.
  const { status = "ACTIVE", creditStatus = "ALL" } = query;
  // All conditions must hold. An empty groupId means any group, just as ALL does, so an unset
  // choice in a form does not empty the list.
  const matching = all.filter(
    (supplier) =>
      (status === "ALL" || supplier.status === status) &&
      (groupId === "" || groupId === "ALL" || supplier.groupId === groupId) &&
      (supplierType === "ALL" || supplier.supplierType === supplierType) &&
      hasCreditStatus(supplier, creditStatus) &&
      saysOfParty(supplier, supplier.supplierCode, search),
  );
  const { found: suppliers, ...page } = pageOfParties(matching, query, { sortBy: "name", sortOrder: "asc" });
  // The metrics cover all present suppliers, not the matching ones: a search that finds one
  // supplier still shows the totals of the whole business. Archived ones are left out even when
  // the query lists them.
  const present = all.filter(isPresent);
  const metrics = {
    totalSuppliers: present.length,
    activeSuppliers: present.filter((supplier) => supplier.status === "ACTIVE").length,
    totalPayable: sumOf(present, (supplier) => supplier.totalPayable),
    ...partyMetrics(present),
  };
  return { suppliers, ...page, metrics };
}

/**
 * The last line covers the two remaining cases: ALL lets everyone through, and WITH_PAYABLE needs
 * a net above zero, so a supplier at 0 or at -12,000 is left out.
 */
function hasCreditStatus(supplier: Supplier, creditStatus: SupplierQuery["creditStatus"]): boolean {
  if (creditStatus === "WITH_CREDIT_LIMIT") return supplier.creditLimit > 0;
  if (creditStatus === "CREDIT_EXCEEDED") return isOverLimit(supplier);
  return creditStatus !== "WITH_PAYABLE" || supplier.netOutstanding > 0;
}

/** What a backup carries. The records are never written to, so later changes do not touch them. */
export function exportSupplierSnapshot(businessId: string): Required<SupplierSnapshot> {
  // Renamed because this module already uses groups for the group steps.
  const { groups: filed, auditLogs } = register.read(businessId);
  return { suppliers: register.all(businessId), groups: filed, ledgers: register.ledger(businessId), auditLogs };
}

/** Puts the lists of a snapshot in the place of the business's own; a list that it lacks stays as it is. */
export function importSupplierSnapshot(businessId: string, { suppliers, ...lists }: SupplierSnapshot): void {
  // The register speaks of parties where the snapshot speaks of suppliers; the other lists go
  // through under the names they have.
  register.restore(businessId, { parties: suppliers, ...lists });
}
