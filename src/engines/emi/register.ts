/** Reads and changes the instalment contracts of this device. What is late follows from the clock and is never saved. */
import { nowMs } from "../../shared/clock.ts";
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { randomNumber } from "../../shared/ids.ts";
import { prepend, replaced } from "../../shared/lists.ts";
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
  unlockDevice,
} from "../../utils/emi/index.ts";
import { everybody, register } from "./registerBook.ts";

export { EMI_UPDATED_EVENT } from "./registerBook.ts";

type Contracts = readonly EmiContract[];

const loadContracts = (): Contracts => register.read(everybody);

/** A contract as it stood when somebody last looked, and until when that holds. */
const shown = new WeakMap<EmiContract, { contract: EmiContract; from: number; until: number }>();

function asOfNow(stored: EmiContract, now: number): EmiContract {
  const known = shown.get(stored);
  if (known && known.from <= now && now < known.until) return known.contract;
  const contract = refreshed(known?.contract ?? stored, now);
  shown.set(stored, { contract, from: now, until: freshUntil(contract, now) });
  return contract;
}

/** Newest first; the contracts of one shop, or all of this device. */
function getContracts(tenantId?: string): Contracts {
  const now = nowMs();
  const all = loadContracts();
  return (tenantId === undefined ? all : all.filter((contract) => contract.tenantId === tenantId)).map((contract) =>
    asOfNow(contract, now),
  );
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

/** Every operation that changes something throws a `Refused` with a sentence, and then has changed nothing. */
export const EmiEngine = {
  loadContracts,
  getContracts,

  getContractById: (id: string): EmiContract | undefined => {
    const found = find(id);
    return found && asOfNow(found, nowMs());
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
    metricsOf(getContracts(tenantId), month, toLocalDateKey),

  /** What comes from the server only adds a contract that this device lacks: here are payments that it never heard of. */
  upsertContract: (contract: EmiContract): EmiContract => find(contract.id) ?? addContract(contract),

  /** Given to a customer on paper, so nobody on this device has it yet. */
  drawReceiptNumber(): string {
    const used = new Set(loadContracts().flatMap(({ receipts = [] }) => receipts.map(({ id }) => id)));
    return randomNumber("RCP-EMI-", 4, (number) => used.has(number));
  },
};
