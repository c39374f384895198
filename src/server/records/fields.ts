/**
 * What a record's fields accept from outside. Each reads one value of a body and refuses what it can't take, so that
 * nothing unreadable reaches a balance or a stock figure.
 */
import { refuse } from "../http/route.ts";

export interface Field<Value = unknown> {
  read(value: unknown, name: string): Value;
  /** What a new record gets when the body lacks the field or leaves it empty; `record` holds the fields above it. */
  standard(record: Record<string, unknown>): Value;
  /** Whether a later change may empty the field. */
  isOptional: boolean;
}

export type Fields = { readonly [name: string]: Field | undefined };

/** All fields of a new record. */
export function readFields(body: Record<string, unknown>, fields: Fields): Record<string, unknown> {
  const record: Record<string, unknown> = {};
  for (const [name, field] of Object.entries(fields)) {
    record[name] = isEmpty(body[name]) ? field!.standard(record) : field!.read(body[name], name);
  }
  return record;
}

type Standard<Value> = Value | ((record: Record<string, unknown>) => Value);
const standardOf = <Value>(standard: Standard<Value>) =>
  standard instanceof Function ? standard : () => standard as Value;

/** A text that every record has. */
export const text = (standard: Standard<string> = ""): Field<string> => ({
  read: readText,
  standard: standardOf(standard),
  isOptional: false,
});
export const optionalText: Field<string | null> = { read: readText, standard: () => null, isOptional: true };

/** A number that every record has. */
export const amount = (standard: Standard<number> = 0): Field<number> => ({
  read: readNumber,
  standard: standardOf(standard),
  isOptional: false,
});
/** 0 says that there is none. */
export const optionalAmount: Field<number | null> = {
  read: (value, name) => readNumber(value, name) || null,
  standard: () => null,
  isOptional: true,
};

export const optionalTime: Field<Date | null> = { read: readTime, standard: () => null, isOptional: true };

export const flag = (standard: boolean): Field<boolean> => ({
  read: (value, name) => (typeof value === "boolean" ? value : unreadable(name, "true or false")),
  standard: () => standard,
  isOptional: false,
});

export const list: Field<unknown[]> = {
  read: (value, name) => (Array.isArray(value) ? value : unreadable(name, "a list")),
  standard: () => [],
  isOptional: false,
};

/** An empty input of a form says the same as a missing one. */
export const isEmpty = (value: unknown): boolean =>
  value === undefined || value === null || (typeof value === "string" && value.trim() === "");

export function unreadable(name: string, what: string): never {
  refuse(400, "VALIDATION_ERROR", `"${name}" must be ${what}.`);
}

const longestText = 2_000;

function readText(value: unknown, name: string): string {
  if (typeof value !== "string" && typeof value !== "number") unreadable(name, "a text");
  const text = String(value);
  return text.length > longestText ? unreadable(name, `a text of at most ${longestText} characters`) : text;
}

/** Far beyond any shop's figures, and still exact to the paisa. */
export const largestNumber = 1e12;

function readNumber(value: unknown, name: string): number {
  const number = typeof value === "number" || (typeof value === "string" && value.trim()) ? Number(value) : Number.NaN;
  return Math.abs(number) <= largestNumber ? number : unreadable(name, "a number");
}

function readTime(value: unknown, name: string): Date {
  const time = new Date(typeof value === "string" || typeof value === "number" ? value : Number.NaN);
  return Number.isNaN(time.getTime()) ? unreadable(name, "a date") : time;
}
