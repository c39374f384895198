/** The text facade over everything the page keeps; none of its operations ever throws. */
import { offerAsDefaultStore, ordinaryStore } from "./documents/ordinaryStore.ts";
import { allKeys, readText, removeText, writeText } from "./documents/texts.ts";

export const safeStorage = {
  getItem: (key: string): string | null => readText(key),
  setItem: (key: string, value: unknown): void => writeText(key, String(value)),
  removeItem: (key: string): void => removeText(key),
  clear: (): void => {
    for (const key of allKeys()) removeText(key);
    ordinaryStore.clear();
  },
  key: (index: number): string | null => allKeys()[index] ?? null,
  get length(): number {
    return allKeys().length;
  },
};

offerAsDefaultStore(safeStorage);
