/**
 * What a person does with instalments at a screen. The windows take turns; the server's register hears of it first, and
 * whatever it answers, the page's own books decide: contract and money are on disk together, or nothing was done.
 */
import { nowMs } from "../../shared/clock.ts";
import { dueChangedText } from "../../shared/khata.ts";
import { formatInr } from "../../shared/money.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { bookAndSave } from "../../utils/books/bookAndSave.ts";
import { callServer, type ServerAnswer } from "../../utils/callServer.ts";
import { callLimit, inTurn } from "../../utils/documents/index.ts";
import {
  collectOn,
  type EmiContract,
  type EmiContractInput,
  type EmiPayment,
  emiMessages,
  type KioskLock,
  lockDevice,
  unlockDevice,
} from "../../utils/emi/index.ts";
import { findPerson } from "../account/people.ts";
import { moveInstalment, takeOver } from "./billPlans.ts";
import { EmiEngine } from "./register.ts";

export interface InstallmentCollection extends EmiPayment {
  contractId: string;
  /** What the screen said was paid so far: when another window has collected meanwhile, the amount is asked for again. */
  shownPaid: number;
}

export interface CollectedAndSaved {
  success: true;
  installmentNumber: number;
  receiptNumber: string;
  isUnlocked: boolean;
  /** Whether the server's register has it too. */
  isOnServer: boolean;
}

/** With `server: "ask"` the shop's other devices can learn of it. */
interface Asking {
  server: "ask" | "leave out";
}

export function collectInstallmentAndSave(
  businessId: string,
  { contractId, shownPaid, ...payment }: InstallmentCollection,
  { server }: Asking,
): Promise<CollectedAndSaved | Refusal> {
  const { installmentId, paidAmount, paymentMethod, applyLateFine, waiveFine, notes, receiptNumber } = payment;
  return inTurn(turnOf(businessId), async () => {
    const contract = EmiEngine.getContractById(contractId);
    if (contract?.tenantId !== businessId) return refused("UNKNOWN", emiMessages.noContract(contractId));
    const isKnown = contract.receipts?.some(({ id }) => id === receiptNumber);
    if (!isKnown && contract.totalPaid !== shownPaid) {
      const paid = formatInr(contract.totalPaid);
      return refused("CHANGED", `Is plan par ab tak ${paid} jama hai. Rakam dobara dekhein.`);
    }
    const tried = collectOn(contract, payment, nowMs());
    if (!tried.success) return tried;
    const answer = await askServer(server, businessId, "collect-installment", {
      installmentId,
      paidAmount,
      paymentMethod,
      applyLateFine,
      waiveFine,
      notes,
      receiptNumber,
    });
    if (answer.isRefused) return answer.refusal;

    return bookAndSave(businessId, `emi ${receiptNumber}`, (): CollectedAndSaved => {
      const { installment, isUnlocked, isRepeated } = EmiEngine.collectInstallment(payment);
      const money = { amount: paidAmount, method: paymentMethod, paymentId: installmentId, reference: receiptNumber };
      if (!isRepeated) moveInstalment(contract, "Kisht", money);
      const { installmentNumber } = installment;
      return { success: true, installmentNumber, receiptNumber, isUnlocked, isOnServer: answer.isAccepted };
    });
  });
}

export interface ContractSaved {
  success: true;
  contract: EmiContract;
  isOnServer: boolean;
}

/**
 * The server writes down the same contract under the same id, also when its answer is lost. `key` is the form's: sent a
 * second time it makes no second contract. With `takesUdhaar` the plan collects what its bill has put into the khata;
 * `shownDue` is what the form said is owed there, as another window may have made the same plan meanwhile.
 */
export function createContractAndSave(
  input: Omit<EmiContractInput, "id">,
  key: string,
  { server, takesUdhaar, shownDue }: Asking & { takesUdhaar?: boolean; shownDue?: number | undefined },
): Promise<ContractSaved | Refusal> {
  const { tenantId, customerId } = input;
  const id = `emi_cnt_${key.replace(/^form_/, "")}`;
  return inTurn(turnOf(tenantId), async () => {
    const due = findPerson(tenantId, customerId)?.due ?? 0;
    if (takesUdhaar && shownDue !== undefined && due !== shownDue && !EmiEngine.getContractById(id)) {
      return refused("DUES_CHANGED", dueChangedText(due));
    }
    const answer = await askServer<{ contract: EmiContract }>(server, tenantId, "contracts", { ...input, id });
    if (answer.isRefused) return answer.refusal;
    return bookAndSave(tenantId, undefined, (): ContractSaved => {
      const known = EmiEngine.getContractById(id);
      const sent = answer.isAccepted ? EmiEngine.upsertContract(answer.contract) : undefined;
      const contract = known ?? sent ?? EmiEngine.createContract({ ...input, id });
      const made = takesUdhaar && !known ? takeOver(contract) : contract;
      return { success: true, contract: made, isOnServer: answer.isAccepted };
    });
  });
}

export const lockAndSave = (
  businessId: string,
  contractId: string,
  lock: KioskLock,
): Promise<ContractSaved | Refusal> =>
  changeDevice(
    businessId,
    contractId,
    "trigger-kiosk-lock",
    { ...lock },
    {
      tryOut: (contract) => lockDevice(contract, lock, nowMs()),
      change: () => EmiEngine.triggerKioskLock(contractId, lock),
    },
  );

export const unlockAndSave = (
  businessId: string,
  contractId: string,
  reason: string,
): Promise<ContractSaved | Refusal> =>
  changeDevice(
    businessId,
    contractId,
    "trigger-unlock",
    { reason },
    {
      tryOut: (contract) => unlockDevice(contract, reason, nowMs()),
      change: () => EmiEngine.triggerUnlock(contractId, reason),
    },
  );

function changeDevice(
  businessId: string,
  contractId: string,
  route: string,
  body: object,
  /** The server may not have heard that a plan is settled, so it is asked only for what would do here. */
  { tryOut, change }: { tryOut(contract: EmiContract): { success: true } | Refusal; change(): EmiContract },
): Promise<ContractSaved | Refusal> {
  return inTurn(turnOf(businessId), async () => {
    const contract = EmiEngine.getContractById(contractId);
    if (contract?.tenantId !== businessId) return refused("UNKNOWN", emiMessages.noContract(contractId));
    const tried = tryOut(contract);
    if (!tried.success) return tried;
    const answer = await askServer("ask", businessId, route, { contractId, ...body });
    if (answer.isRefused) return answer.refusal;
    return bookAndSave(businessId, undefined, (): ContractSaved => {
      return { success: true, contract: change(), isOnServer: answer.isAccepted };
    });
  });
}

const turnOf = (businessId: string) => `emi ${businessId}`;
const longestMs = 6000;

type Asked<Answer> =
  | ({ isRefused: false; isAccepted: true } & Answer)
  | { isRefused: false; isAccepted: false }
  | { isRefused: true; refusal: Refusal };

/**
 * A server that does not answer, is starting anew or has never heard of the contract keeps nobody from paying: the page
 * then books by itself. A refusal holds.
 */
async function askServer<Answer extends object = Record<never, never>>(
  server: Asking["server"],
  businessId: string,
  route: string,
  body: object,
): Promise<Asked<Answer>> {
  if (server === "leave out") return { isRefused: false, isAccepted: false };
  const answer: ServerAnswer<Answer & { isUnknown?: true }> = await callServer(`/api/emi/${route}`, {
    businessId,
    body,
    signal: callLimit(longestMs),
  });
  if (answer.success) return { ...answer, isRefused: false, isAccepted: true };
  const { httpStatus, message, error = "REFUSED", isUnknown } = answer;
  const isWithoutWord = httpStatus === 0 || httpStatus === 429 || httpStatus >= 500;
  if (isWithoutWord || isUnknown) return { isRefused: false, isAccepted: false };
  return { isRefused: true, refusal: refused(error, message) };
}
