/**
 * The payroll register on this device, and its way to the server: what the server has not confirmed is kept,
 * sent again with growing pauses, and shown as not synced until then.
 */
import { nowIso } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { cleanBizId, newId } from "../../shared/ids.ts";
import { getStoredAuthToken } from "../../utils/apiBase.ts";
import { type Step, takeStep } from "../../utils/books/bookSteps.ts";
import { callServer } from "../../utils/callServer.ts";
import { callLimit, defineBook, inTurn } from "../../utils/documents/index.ts";
import {
  asPayroll,
  blankPayroll,
  mergePayrolls,
  type SalaryPayment,
  type StaffPayrollState,
} from "../../utils/payroll/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { undoPayout } from "../payoutExpenses.ts";

export const STAFF_PAYROLL_UPDATED_EVENT = "zr-staff-payroll-updated";

export interface LocalPayroll extends StaffPayrollState {
  /**
   * The changes that the server has not confirmed, each with its time; "" means that it may lack any record.
   * One by one, because another window may change something while this one is sending.
   */
  unsent?: Readonly<Record<string, string>>;
}

const book = defineBook<LocalPayroll>({
  keyOf: (businessId) => `zr_${cleanBizId(businessId)}_staff_payroll_v1`,
  isKey: (key) => /^zr_.+_staff_payroll_v1$/.test(key),
  blank: blankPayroll,
  backup: "shop",
  reset: "never",
  complete: (found, businessId) => {
    const { unsent } = found as Partial<LocalPayroll>;
    const payroll = asPayroll({ ...found, staffList: found.staffList ?? [] }, businessId) ?? blankPayroll(businessId);
    return unsent ? { ...payroll, unsent } : payroll;
  },
});

book.subscribe((businessId) => raiseEvent(STAFF_PAYROLL_UPDATED_EVENT, { businessId }));

export const readPayroll = (businessId: string): LocalPayroll => book.read(businessId);

/** Changes the register as of a moment; every record that the step changes carries that moment as `updatedAt`. */
export function changePayroll<Result>(
  businessId: string,
  step: (payroll: LocalPayroll, at: string) => ReturnType<Step<LocalPayroll, Result>>,
): Result {
  const at = nowIso();
  const result = store(businessId, (payroll) => {
    const [after, answer] = step(payroll, at);
    if (after === payroll) return [payroll, answer];
    return [{ ...after, unsent: { ...payroll.unsent, [newId("change")]: at } }, answer];
  });
  sendSoon(businessId);
  return result;
}

const handedOver = new Set<string>();

function store<Result>(businessId: string, step: Step<LocalPayroll, Result>): Result {
  // The restaurant sees what was deleted by comparing with what it got last, so it gets the state before that too.
  if (!handedOver.has(businessId)) handOver(businessId);
  handedOver.add(businessId);
  const result = takeStep(book, businessId, step);
  handOver(businessId);
  return result;
}

/**
 * Salaries are paid from the restaurant's drawer and stand in its closing report. Attendance does neither, and years
 * of it would burden every exchange of its devices.
 */
function handOver(businessId: string): void {
  const { nextSlipNumber, staffList, payments } = book.read(businessId);
  RestaurantOmniEngine.syncStaffPayrollState(businessId, { businessId, nextSlipNumber, staffList, payments });
}

/** Starts a new shop's register; nothing is sent. */
export const startBlankPayroll = (businessId: string): StaffPayrollState =>
  store(businessId, () => [{ ...blankPayroll(businessId), unsent: {} }, blankPayroll(businessId)]);

/** A slip that was never paid leaves no petty expense. */
export function undoSalary(businessId: string, payment: SalaryPayment, deletedBy?: string): void {
  const { slipNumber: number, staffName: person, createdAt } = payment;
  undoPayout(businessId, { number, person, category: "STAFF_SALARY", createdAt }, payment, deletedBy);
}

// ---- the server ----

const timers = new Map<string, ReturnType<typeof setTimeout>>();
const refusals = new Map<string, string>();
const pausesMs = [5_000, 20_000, 60_000, 300_000];

export interface PayrollSyncStatus {
  isSynced: boolean;
  /** Why the server does not have the last changes, when it said so. */
  message?: string;
}

export const payrollSyncStatus = (businessId: string): PayrollSyncStatus => ({
  isSynced: unsentOf(businessId).length === 0,
  message: refusals.get(businessId),
});

const unsentOf = (businessId: string): [change: string, at: string][] =>
  Object.entries(book.read(businessId).unsent ?? {});

function sendSoon(businessId: string, afterMs = 250, failures = 0): void {
  if (!getStoredAuthToken()) return;
  clearTimeout(timers.get(businessId));
  const timer = setTimeout(() => void send(businessId, failures), afterMs);
  (timer as { unref?(): void }).unref?.();
  timers.set(businessId, timer);
}

if (typeof window !== "undefined") {
  // Back in the network: what waited for the next try goes now.
  window.addEventListener("online", () => {
    for (const businessId of timers.keys()) sendSoon(businessId);
  });
}

async function send(businessId: string, failures: number): Promise<void> {
  timers.delete(businessId);
  const changes = unsentOf(businessId);
  if (changes.length === 0) return;
  // The clock may have been set back between them; the oldest time covers all.
  const [oldest] = changes.map(([, at]) => at).sort();
  const body = { state: changedSince(book.read(businessId), oldest!), isBrief: true };
  const answer = await askPayroll("/sync", businessId, body);
  if (answer.success) {
    refusals.delete(businessId);
    const sent = new Set(changes.map(([change]) => change));
    const left = unsentOf(businessId).filter(([change]) => !sent.has(change));
    takeStep(book, businessId, (payroll) => [{ ...payroll, unsent: Object.fromEntries(left) }, undefined]);
    // What changed while this was under way goes with the next one.
    if (left.length > 0) sendSoon(businessId);
    return;
  }
  refusals.set(businessId, answer.message);
  raiseEvent(STAFF_PAYROLL_UPDATED_EVENT, { businessId });
  if (isForGood(answer.httpStatus)) return;
  sendSoon(businessId, pausesMs[Math.min(failures, pausesMs.length - 1)], failures + 1);
}

/** The server joins by record, so only what it may not know has to travel. */
function changedSince(payroll: LocalPayroll, since: string): StaffPayrollState {
  const isNew = ({ updatedAt = "" }: { updatedAt?: string }) => updatedAt >= since;
  const { businessId, nextSlipNumber, staffList, attendanceMarks, payments, deletedIds = {} } = payroll;
  return {
    businessId,
    nextSlipNumber,
    staffList: staffList.filter(isNew),
    attendanceMarks: attendanceMarks.filter(isNew),
    payments: payments.filter(isNew),
    deletedIds: Object.fromEntries(Object.entries(deletedIds).filter(([, { at }]) => at >= since)),
  };
}

/** One window at a time: each would put the money of a payment deleted elsewhere back into the drawer. */
export const hydratePayroll = (businessId: string): Promise<StaffPayrollState> =>
  inTurn(`payroll ${businessId}`, () => hydrate(businessId));

/** Joins the server's register with this device's, as it stands when the answer arrives. */
async function hydrate(businessId: string): Promise<StaffPayrollState> {
  if (!getStoredAuthToken()) return book.read(businessId);
  const { state } = await askPayroll("", businessId);
  const theirs = asPayroll(state, businessId);
  if (theirs) joinWith(businessId, theirs);
  // Also when the server did not answer: a page opened without internet must not wait for the next change.
  if (unsentOf(businessId).length > 0) sendSoon(businessId);
  return book.read(businessId);
}

function joinWith(businessId: string, theirs: StaffPayrollState): void {
  const deleted = store(businessId, (own) => {
    const merged = mergePayrolls(own, theirs);
    const isAllSent = Object.keys(own.unsent ?? {}).length === 0;
    const unsent = isAllSent && hasMore(merged, theirs) ? { [newId("change")]: "" } : own.unsent;
    const kept = new Set(merged.payments.map(({ id }) => id));
    return [{ ...merged, unsent }, own.payments.filter(({ id }) => !kept.has(id))];
  });
  // Deleted on another device, but the money was taken out of this one's drawer.
  for (const payment of deleted) undoSalary(businessId, payment, "Another device");
}

/** Whether the server lacks a record of this device, for instance of a register that was never sent. */
function hasMore(merged: StaffPayrollState, theirs: StaffPayrollState): boolean {
  return (["staffList", "attendanceMarks", "payments"] as const).some((list) => {
    const known = new Set(theirs[list].map(({ id }) => id));
    return merged[list].some(({ id }) => !known.has(id));
  });
}

const notSynced = "Payroll is not synced yet.";

/**
 * A connection that died without a word must not keep the other windows from asking for good; years of attendance
 * take a minute over a weak one.
 */
const longestCallMs = 180_000;

const askPayroll = (path: string, businessId: string, body?: object) =>
  callServer<{ state?: unknown }>(`/api/tenants/staff-payroll${path}`, {
    businessId,
    body,
    signal: callLimit(longestCallMs),
    refused: notSynced,
    lost: notSynced,
  });

/** A refusal stays one until somebody else signs in or changes it; a busy or failing server may take it later. */
const isForGood = (httpStatus: number): boolean => httpStatus >= 400 && httpStatus < 500 && httpStatus !== 429;
