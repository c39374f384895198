/** One round of messages at a time: to whom, and what became of each. It is saved, so that a reload loses nothing. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { replaced } from "../../shared/lists.ts";
import { defineBackOfficeBook } from "../../utils/books/backOfficeBook.ts";
import { takeStep } from "../../utils/books/bookSteps.ts";

export const MESSAGE_ROUND_UPDATED_EVENT = "tolvenu:message-round-updated";

export type RoundKind = "REMINDERS" | "CAMPAIGN";

export interface RoundLetter {
  /** A debtor's khata, or the number of whoever is written to. */
  id: string;
  name: string;
  phone: string;
  /** A reminder is worded when its turn comes, by what is owed then. */
  message?: string;
  state: "WAITING" | "SENT" | "SKIPPED" | "FAILED";
  /** Why it was skipped or failed. */
  reason?: string;
}

export interface RoundHead {
  id: string;
  kind: RoundKind;
  startedAt: string;
  /** When something last happened. */
  lastAt: string;
  endedAt: string;
  /** Why nothing goes out at the moment. */
  waitsFor: "" | "LIMIT" | "NETWORK" | "LINK";
  waitsSince: string;
}

interface RoundState {
  head: RoundHead;
  letters: readonly RoundLetter[];
}

const noRound: RoundHead = {
  id: "",
  kind: "REMINDERS",
  startedAt: "",
  lastAt: "",
  endedAt: "",
  waitsFor: "",
  waitsSince: "",
};

const book = defineBackOfficeBook<RoundState>({
  area: "message_round",
  backup: { staysHere: "a round is sent by the device that began it" },
  reset: "never",
  updatedEvent: MESSAGE_ROUND_UPDATED_EVENT,
  begin: () => ({ head: noRound, letters: [] }),
});

export const readRound = (businessId: string): RoundState => book.read(businessId);

export const isUnderWay = ({ id, endedAt }: RoundHead): boolean => id !== "" && endedAt === "";

const change = (businessId: string, next: (state: RoundState) => RoundState): void =>
  takeStep(book, businessId, (state) => [next(state), undefined]);

export function openRound(
  businessId: string,
  kind: RoundKind,
  to: readonly Omit<RoundLetter, "state" | "reason">[],
): void {
  const now = nowIso();
  change(businessId, () => ({
    head: { ...noRound, id: newId("round"), kind, startedAt: now, lastAt: now },
    letters: to.map((letter) => ({ ...letter, state: "WAITING" })),
  }));
}

export const noteHead = (businessId: string, changes: Partial<RoundHead>): void =>
  change(businessId, ({ head, letters }) => ({ head: { ...head, lastAt: nowIso(), ...changes }, letters }));

export const noteLetter = (
  businessId: string,
  letterId: string,
  changes: Pick<RoundLetter, "state" | "reason">,
): void =>
  change(businessId, (state) => {
    const { head, letters } = state;
    const known = letters.find(({ id }) => id === letterId);
    if (!known) return state;
    // Whoever is skipped costs the server nothing, and nobody has to wait after him.
    const lastAt = changes.state === "SKIPPED" ? head.lastAt : nowIso();
    return { head: { ...head, lastAt, waitsFor: "" }, letters: replaced(letters, known, { ...known, ...changes }) };
  });

/** All letters of one state at once: asked again, or given up. */
export const noteLetters = (
  businessId: string,
  from: RoundLetter["state"],
  changes: Pick<RoundLetter, "state" | "reason">,
): void =>
  change(businessId, ({ head, letters }) => ({
    head,
    letters: letters.map((letter) => (letter.state === from ? { ...letter, ...changes } : letter)),
  }));

export interface RoundCount {
  total: number;
  waiting: number;
  sent: number;
  skipped: number;
  failed: number;
}

export function countLetters(letters: readonly RoundLetter[]): RoundCount {
  const inState = (state: RoundLetter["state"]) => letters.filter((letter) => letter.state === state).length;
  return {
    total: letters.length,
    waiting: inState("WAITING"),
    sent: inState("SENT"),
    skipped: inState("SKIPPED"),
    failed: inState("FAILED"),
  };
}
