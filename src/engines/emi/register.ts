/** Reads and changes the instalment contracts of this device. What is late follows from the clock and is never saved. */
import { nowMs } from "../../shared/clock.ts";
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { randomNumber } from "../../shared/ids.ts";
import { oncePerVersion, prepend, replaced } from "../../shared/lists.ts";
import { phoneKey } from "../../shared/phones.ts";
import { type Refusal, Refused } from "../../shared/refused.ts";
import {
  collectOn,
  type DeviceChanged,
  type EmiCollected,
  type EmiContract,
  type EmiContractInput,
  type EmiMetrics,
  type EmiOverdueEntry,
  type EmiPayment,
  emiMessages,
  freshUntil,
  type KioskLock,
  lockDevice,
  metricsOf,
  newContract,
  overdueOf,
  refreshed,
  spanOfMonth,
  unlockDevice,
} from "../../utils/emi/index.ts";
import { everybody, register } from "./registerBook.ts";

export { EMI_UPDATED_EVENT } from "./registerBook.ts";

type Contracts = readonly EmiContract[];

const loadContracts = (): Contracts => register.read(everybody);

/** What somebody saw when he last looked, and how long that holds. */
interface Seen<What> {
  seen: What;
  from: number;
  until: number;
}
const isFresh = ({ from, until }: Seen<unknown>, now: number): boolean => from <= now && now < until;

const contractsSeen = new WeakMap<EmiContract, Seen<EmiContract>>();

function asOfNow(stored: EmiContract, now: number): Seen<EmiContract> {
  const known = contractsSeen.get(stored);
  if (known && isFresh(known, now)) return known;
  const seen = refreshed(known?.seen ?? stored, now);
  const next = { seen, from: now, until: freshUntil(seen, now) };
  contractsSeen.set(stored, next);
  return next;
}

/** Nobody looks through all contracts again while neither they nor a day have changed. */
const lists = oncePerVersion((_: Contracts) => new Map<string | undefined, Seen<Contracts>>());

/** Newest first; the contracts of one shop, or all of this device. */
function getContracts(tenantId?: string): Contracts {
  const now = nowMs();
  const all = loadContracts();
  const known = lists(all).get(tenantId);
  if (known && isFresh(known, now)) return known.seen;
  const own = tenantId === undefined ? all : all.filter((contract) => contract.tenantId === tenantId);
  let until = Number.POSITIVE_INFINITY;
  const seen = own.map((contract) => {
    const shown = asOfNow(contract, now);
    until = Math.min(until, shown.until);
    return shown.seen;
  });
  lists(all).set(tenantId, { seen, from: now, until });
  return seen;
}

const find = (id: string): EmiContract | undefined => loadContracts().find((contract) => contract.id === id);

function change<Answer extends { success: true; contract: EmiContract }>(
  found: EmiContract | undefined,
  missing: string,
  step: (contract: EmiContract) => Answer | Refusal,
): Answer {
  if (!found) throw new Refused("UNKNOWN", missing);
  const answer = step(found);
  if (!answer.success) throw new Refused(answer.errorCode, answer.message);
  if (answer.contract !== found) register.advance(everybody, replaced(loadContracts(), found, answer.contract));
  return answer;
}

function addContract(contract: EmiContract): EmiContract {
  register.advance(everybody, prepend(contract, loadContracts()));
  return contract;
}

/** The plan as changed, in the place of its stored self. */
export function putPlan(contract: EmiContract): EmiContract {
  register.advance(everybody, replaced(loadContracts(), find(contract.id)!, contract));
  return contract;
}

interface Called {
  name: string;
  mobile: string;
}

/** Reminders must not go to whoever has a customer's old number. What was typed for a plan alone stays. */
export function renameInPlans(tenantId: string, ids: readonly string[], old: Called, now: Called): void {
  const oldPhone = phoneKey(old.mobile);
  for (const contract of loadContracts()) {
    if (contract.tenantId !== tenantId || !ids.includes(contract.customerId)) continue;
    const { customerName, customerPhone } = contract;
    const renamed = {
      ...contract,
      customerName: customerName === old.name ? now.name : customerName,
      customerPhone: phoneKey(customerPhone) === oldPhone ? now.mobile : customerPhone,
    };
    register.advance(everybody, replaced(loadContracts(), contract, renamed));
  }
}

/** Every operation that changes something throws a `Refused` with a sentence, and then has changed nothing. */
export const EmiEngine = {
  loadContracts,
  getContracts,

  getContractById: (id: string): EmiContract | undefined => {
    const found = find(id);
    return found && asOfNow(found, nowMs()).seen;
  },

  getContractsByCustomer: (customerId: string): Contracts =>
    getContracts().filter((contract) => contract.customerId === customerId),

  createContract: (input: EmiContractInput): EmiContract =>
    addContract(newContract(input, nowMs(), (time) => toLocalDateKey(time))),

  collectInstallment(payment: Omit<EmiPayment, "receiptNumber"> & { receiptNumber?: string }): EmiCollected {
    const { installmentId, receiptNumber = EmiEngine.drawReceiptNumber() } = payment;
    const found = loadContracts().find(({ installments }) => installments.some(({ id }) => id === installmentId));
    return change(found, emiMessages.noInstallment(installmentId), (contract) =>
      collectOn(contract, { ...payment, receiptNumber }, nowMs()),
    );
  },

  triggerKioskLock: (contractId: string, lock: KioskLock = {}): EmiContract =>
    change(find(contractId), emiMessages.noContract(contractId), (contract) => lockDevice(contract, lock, nowMs()))
      .contract,

  triggerUnlock: (contractId: string, reason?: string): EmiContract =>
    change<DeviceChanged>(find(contractId), emiMessages.noContract(contractId), (contract) =>
      unlockDevice(contract, reason, nowMs()),
    ).contract,

  getOverdueList: (tenantId?: string): EmiOverdueEntry[] => overdueOf(getContracts(tenantId)),

  getMetrics: (tenantId?: string, month: string = todayKey().slice(0, 7)): EmiMetrics =>
    metricsOf(getContracts(tenantId), spanOfMonth(month)),

  /** What comes from the server only adds a contract that this device lacks: here are payments that it never heard of. */
  upsertContract: (contract: EmiContract): EmiContract => find(contract.id) ?? addContract(contract),

  /** Given to a customer on paper, so nobody on this device has it yet. */
  drawReceiptNumber(): string {
    const used = new Set(loadContracts().flatMap(({ receipts = [] }) => receipts.map(({ id }) => id)));
    return randomNumber("RCP-EMI-", (number) => used.has(number));
  },
};
