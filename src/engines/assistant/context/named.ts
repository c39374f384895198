import { oncePerVersion } from "../../../shared/lists.ts";
import { isQuestionWord } from "../intents.ts";

const wordsOf = (text: string): string[] =>
  text
    .toLowerCase()
    .normalize("NFC")
    .match(/[\p{L}\p{M}\d]{3,}/gu) ?? [];
const wordsOfName = oncePerVersion((record: { name: string }) => new Set(wordsOf(record.name)));

/** Whom or what a question names: "Ravi ka udhaar", "chawal kitna bacha hai". Several when the name fits all of them. */
export function namedIn<T extends { name: string }>(question: string, records: readonly T[]): T[] {
  const asked = wordsOf(question).filter((word) => !isQuestionWord(word));
  if (asked.length === 0) return [];
  let most = 1;
  let found: T[] = [];
  for (const record of records) {
    const words = wordsOfName(record);
    const count = asked.filter((word) => words.has(word)).length;
    if (count < most) continue;
    if (count > most) found = [];
    most = count;
    found.push(record);
  }
  return found;
}
