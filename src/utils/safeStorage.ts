/** The text facade over everything the page keeps; none of its operations ever throws. */

const memoryStore = new Map<string, string>();

export const safeStorage = {
  getItem: (key: string): string | null => memoryStore.get(key) ?? null,
  setItem: (key: string, value: unknown): void => void memoryStore.set(key, String(value)),
  removeItem: (key: string): void => void memoryStore.delete(key),
  clear: (): void => memoryStore.clear(),
  key: (index: number): string | null => [...memoryStore.keys()][index] ?? null,
  get length(): number {
    return memoryStore.size;
  },
};
