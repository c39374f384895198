/** The first answers to postings, by the keys under which they were asked for. */
import { nowIso } from "../../shared/clock.ts";
import { defineRecordList } from "./recordList.ts";
import type { KnownAnswers } from "./replayable.ts";

interface KeptAnswer {
  id: string;
  result: unknown;
  createdAt: string;
}

const answers = defineRecordList<KeptAnswer>({
  prefix: "tolvenu_answers_v1_",
  backup: { staysHere: "the second press comes from the device of the first" },
  reset: "never",
});

/** A key lives as long as a dialog is open; what was answered a month ago is asked by nobody again. */
const mostAnswers = 500;

export interface AnswersOfBusiness<Result> extends KnownAnswers<Result> {
  /** For a posting that was undone: its key may book anew. */
  forget(key: string): void;
}

/** Operations whose callers may use one key for several of them name themselves. */
export function answersOf<Result>(businessId: string, operation = ""): AnswersOfBusiness<Result> {
  const idOf = (key: string) => `${operation}_${key}`;
  const others = (id: string) => answers.read(businessId).filter((answer) => answer.id !== id);
  return {
    find: (key) => answers.read(businessId).find(({ id }) => id === idOf(key))?.result as Result | undefined,
    keep: (key, result) => {
      const answer = { id: idOf(key), result, createdAt: nowIso() };
      answers.advance(businessId, [...others(answer.id), answer].slice(-mostAnswers));
    },
    forget: (key) => void answers.advance(businessId, others(idOf(key))),
  };
}
