/** The embedded database's own thread: does what `ThreadedPostgres` asks, one message for each statement. */
import { parentPort, workerData } from "node:worker_threads";
import type { Transaction } from "@electric-sql/pglite";
import { EmbeddedPostgres } from "./embeddedPostgres.ts";
import { DatabaseUnreachable } from "./failures.ts";
import { asBytes, asText, bytesIn, jsonIn } from "./longText.ts";

export interface Question {
  id: number;
  act: "start" | "query" | "begin" | "commit" | "rollback" | "close";
  /** "begin" opens it under this number. */
  transaction?: number;
  statement?: Statement;
}

export interface Statement {
  text: string;
  values?: unknown[];
  rowMode?: "array" | "object";
  /** Types whose values the asker takes as the database writes them. */
  readAsText: number[];
}

export interface Answer {
  id: number;
  result?: unknown;
  failure?: Failure;
}

/** What an error says of itself: one that travels between threads would keep its message alone. */
export interface Failure {
  isUnreachable: boolean;
  message: string;
  /** Such as `code`, `severity` and `constraint`. */
  fields: Record<string, string>;
}

interface OpenTransaction {
  query: Transaction["query"];
  commit(): void;
  rollBack(reason: Error): void;
  ended: Promise<void>;
}

const port = parentPort!;
const database = new EmbeddedPostgres(workerData as string);
const transactions = new Map<number, OpenTransaction>();

port.on("message", async (question: Question) => {
  const answer: Answer = { id: question.id };
  const handedOver: ArrayBuffer[] = [];
  try {
    answer.result = await take(question, handedOver);
  } catch (error) {
    answer.failure = failureOf(error as Error);
  }
  port.postMessage(answer, handedOver);
});

function take({ act, transaction, statement }: Question, handedOver: ArrayBuffer[]): Promise<unknown> {
  const openOne = () => {
    const open = transactions.get(transaction!);
    if (!open) throw new DatabaseUnreachable("The database was started anew inside this transaction.");
    return open;
  };
  if (act === "query") return query(transaction === undefined ? database : openOne(), statement!, handedOver);
  if (act === "begin") return begin(transaction!);
  if (act === "commit" || act === "rollback") {
    const open = openOne();
    transactions.delete(transaction!);
    return act === "commit" ? commit(open) : rollBack(open);
  }
  return act === "start" ? database.start().then(() => undefined) : database.close();
}

async function query(
  on: Pick<OpenTransaction, "query">,
  { text, values, rowMode, readAsText }: Statement,
  handedOver: ArrayBuffer[],
) {
  const parsers = Object.fromEntries(readAsText.map((type) => [type, (value: string) => value]));
  const results = await on.query(text, values?.map(asText), { rowMode, parsers });
  for (const [row, place] of jsonIn(results)) {
    row[place] = asBytes(row[place]);
    handedOver.push(...bytesIn([row[place]]));
  }
  return results;
}

/** Answers when its turn has come; it then stays open, and all others wait, until the asker ends it. */
function begin(transaction: number): Promise<void> {
  return new Promise((begun, failed) => {
    const ended: Promise<void> = database.transaction(
      ({ query }) =>
        new Promise<void>((commit, rollBack) => {
          transactions.set(transaction, { query, commit, rollBack, ended });
          begun();
        }),
    );
    ended.catch(failed);
  });
}

function commit({ commit, ended }: OpenTransaction): Promise<void> {
  commit();
  return ended;
}

async function rollBack({ rollBack, ended }: OpenTransaction): Promise<void> {
  const givenUp = new Error("Given up.");
  rollBack(givenUp);
  await ended.catch((error) => {
    if (error !== givenUp) throw error;
  });
}

function failureOf(error: Error): Failure {
  const told = ["code", "severity", "constraint", "detail", "table", "column"] as const;
  const fields = told.flatMap((name) => {
    const value = (error as Partial<Record<(typeof told)[number], unknown>>)[name];
    return typeof value === "string" ? [[name, value]] : [];
  });
  return {
    isUnreachable: error instanceof DatabaseUnreachable,
    message: error.message,
    fields: Object.fromEntries(fields),
  };
}
