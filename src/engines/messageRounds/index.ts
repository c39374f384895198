/**
 * Writes to many customers one after the other, at a pace that leaves the server room for the counter. A round goes on
 * when the page was loaded anew, asks nobody who has paid meanwhile, and knows of each customer what became of his.
 */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { phoneDigits } from "../../shared/phones.ts";
import { whatsAppNotLinked } from "../../shared/whatsapp.ts";
import { callServer, type ServerAnswer } from "../../utils/callServer.ts";
import { inTurn } from "../../utils/documents/index.ts";
import { getPendingUdhaar, hasRealPhone, type PendingUdhaar } from "./pendingUdhaar.ts";
import {
  countLetters,
  isUnderWay,
  noteHead,
  noteLetter,
  noteLetters,
  openRound,
  type RoundHead,
  type RoundKind,
  type RoundLetter,
  readRound,
} from "./roundBook.ts";
import { MESSAGE_ROUND_ENDED_EVENT, type MessageRoundEnd } from "./roundEnd.ts";

export { getPendingUdhaar, hasRealPhone, type PendingUdhaar } from "./pendingUdhaar.ts";
export {
  countLetters,
  isUnderWay,
  MESSAGE_ROUND_UPDATED_EVENT,
  type RoundCount,
  type RoundHead,
  type RoundLetter,
  readRound,
} from "./roundBook.ts";
export { MESSAGE_ROUND_ENDED_EVENT, type MessageRoundEnd } from "./roundEnd.ts";

export interface Reader {
  name: string;
  phone: string;
  message: string;
}

/** Answers how many will be asked; none when nobody can be, or when another round is under way. */
export function remindDebtors(businessId: string): number {
  const debtors = getPendingUdhaar(businessId).filter(hasRealPhone);
  return begin(
    businessId,
    "REMINDERS",
    debtors.map(({ id, name, phone }) => ({ id, name, phone })),
  );
}

export const writeToAll = (businessId: string, readers: readonly Reader[]): number =>
  begin(
    businessId,
    "CAMPAIGN",
    readers.map((reader) => ({ id: reader.phone, ...reader })),
  );

function begin(businessId: string, kind: RoundKind, letters: Parameters<typeof openRound>[2]): number {
  if (letters.length === 0 || isUnderWay(readRound(businessId).head)) return 0;
  openRound(businessId, kind, letters);
  void keepSending(businessId);
  return letters.length;
}

/** Nobody else of this round is written to. */
export const stopRound = (businessId: string): void => giveUp(businessId, "Rok diya gaya.");

function giveUp(businessId: string, reason: string): void {
  noteLetters(businessId, "WAITING", { state: "SKIPPED", reason });
  end(businessId);
}

/** Once more to those whom it did not reach. */
export function repeatFailed(businessId: string): void {
  const { head, letters } = readRound(businessId);
  if (isUnderWay(head) || countLetters(letters).failed === 0) return;
  noteLetters(businessId, "FAILED", { state: "WAITING", reason: "" });
  noteHead(businessId, { endedAt: "" });
  void keepSending(businessId);
}

/** A round that nobody continued for so long belongs to another evening, or came back with an old backup. */
const freshForMs = 30 * 60_000;

/** For a page that was just opened. */
export function continueRound(businessId: string): void {
  const { head } = readRound(businessId);
  if (!isUnderWay(head)) return;
  if (nowMs() - Date.parse(head.lastAt) > freshForMs) giveUp(businessId, "Page band tha.");
  else void keepSending(businessId);
}

/** The rounds that this window works on; another one of the device may work on the same. */
const atWork = new Map<string, symbol>();

/** Leaves the rest to the next time that the shop is open here. */
export const leaveRound = (businessId: string): void => void atWork.delete(businessId);

/** Whoever was at it leaves it to this one: he may be about to go, and only be saving the last round's end. */
async function keepSending(businessId: string): Promise<void> {
  const me = Symbol(businessId);
  atWork.set(businessId, me);
  while (atWork.get(businessId) === me) {
    // One letter a turn: a window that prints must not wait for a whole round.
    const turn = inTurn(`message round ${businessId}`, () => sendNext(businessId));
    const pauseMs = await turn.catch((failure: unknown) => {
      console.error("A round of messages stumbled and goes on:", failure);
      return askAgainSeconds * 1000;
    });
    if (pauseMs === undefined) break;
    await new Promise((resume) => setTimeout(resume, pauseMs));
  }
  if (atWork.get(businessId) === me) atWork.delete(businessId);
}

/** Half of what the server takes from one till; the other half is for its bills. */
const paceMs = 1_000;
const longestWaitMs = 30_000;
const askAgainSeconds = 5;
/** A link that broke mostly comes back by itself. */
const linkBackMs = 60_000;

/** Answers how long to wait for the next one; nothing when there is none. */
async function sendNext(businessId: string): Promise<number | undefined> {
  const { head, letters } = readRound(businessId);
  if (!isUnderWay(head)) return undefined;
  const earlyMs = paceMs - (nowMs() - Date.parse(head.lastAt));
  const isBegun = letters.some(({ state }) => state !== "WAITING");
  if (isBegun && earlyMs > 0 && earlyMs <= paceMs) return earlyMs;

  const letter = letters.find(({ state }) => state === "WAITING");
  if (!letter) {
    end(businessId);
    return undefined;
  }
  const debtor = head.kind === "REMINDERS" ? findDebtor(businessId, letter) : undefined;
  if (head.kind === "REMINDERS" && !debtor) {
    noteLetter(businessId, letter.id, { state: "SKIPPED", reason: "Chuka diya hai." });
    return 0;
  }

  const words = debtor ? reminderOf(debtor) : { phone: phoneDigits(letter.phone), message: letter.message };
  const answer = await callServer<Sent>(debtor ? reminderRoute : messageRoute, {
    businessId,
    body: { ...words, messageKey: `${head.id} ${letter.id}` },
    signal: AbortSignal.timeout(longestWaitMs),
  });
  // Stopped while it was on its way, and another round begun to the same people: they have not had that one's message.
  if (readRound(businessId).head.id !== head.id) return 0;
  return noteAnswer(businessId, letter, answer);
}

function noteAnswer(businessId: string, letter: RoundLetter, answer: ServerAnswer<Sent>): number | undefined {
  const { head, letters } = readRound(businessId);
  if (answer.success && answer.sent) {
    noteLetter(businessId, letter.id, { state: "SENT", reason: "" });
    return paceMs;
  }
  // Stopped while it was on its way.
  if (!isUnderWay(head)) return undefined;
  const { httpStatus } = answer;
  const waitFor = (waitsFor: RoundHead["waitsFor"], seconds: number) => {
    const waitsSince = head.waitsFor === waitsFor ? head.waitsSince : nowIso();
    noteHead(businessId, { waitsFor, waitsSince });
    return seconds * 1000;
  };
  if (httpStatus === 429) return waitFor("LIMIT", Math.max(1, Number(answer.retryAfterSeconds) || 0));
  if (isUnheard(httpStatus)) return waitFor("NETWORK", askAgainSeconds);

  const reason = (answer.success ? answer.error : answer.message) || "WhatsApp message nahi gaya.";
  const isUnlinked = answer.error === whatsAppNotLinked;
  const hasSent = letters.some(({ state }) => state === "SENT");
  const waitedMs = head.waitsFor === "LINK" ? nowMs() - Date.parse(head.waitsSince) : 0;
  if (isUnlinked && hasSent && waitedMs < linkBackMs) return waitFor("LINK", askAgainSeconds);
  const mayNot = [401, 403].includes(httpStatus);
  // Somebody else has signed in at this till: the round waits for a person who may write to customers.
  if (mayNot && hasSent) return undefined;
  if (isUnlinked || mayNot) {
    // What is true of this one is true of all the others.
    noteLetters(businessId, "WAITING", { state: "FAILED", reason });
    end(businessId);
    return undefined;
  }
  noteLetter(businessId, letter.id, { state: "FAILED", reason });
  return paceMs;
}

interface Sent {
  sent?: boolean;
  error?: string;
  retryAfterSeconds?: number;
}

/** Nobody knows whether it went out; asked again with the same key it goes out once. */
const isUnheard = (httpStatus: number): boolean => [0, 502, 503, 504].includes(httpStatus);

export const reminderRoute = "/api/tenants/whatsapp/send-udhaar-reminder";
const messageRoute = "/api/tenants/whatsapp/send-message";

export const reminderOf = ({ phone, name, amount, lastNote }: PendingUdhaar) => ({
  customerPhone: phoneDigits(phone),
  customerName: name,
  pendingAmount: amount,
  lastBillSummary: lastNote,
});

/** As the account stands now: nothing when it was paid. */
export const findDebtor = (businessId: string, { id }: Pick<RoundLetter, "id">): PendingUdhaar | undefined =>
  getPendingUdhaar(businessId).find((debtor) => debtor.id === id);

function end(businessId: string): void {
  noteHead(businessId, { endedAt: nowIso(), waitsFor: "" });
  const { head, letters } = readRound(businessId);
  const detail: MessageRoundEnd = { businessId, kind: head.kind, ...countLetters(letters) };
  raiseEvent(MESSAGE_ROUND_ENDED_EVENT, detail);
}
