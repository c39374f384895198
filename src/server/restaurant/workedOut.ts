/** What many guests ask for and few people change, such as a menu, worked out once for each change of the books. */
import type { Books } from "./books/pieces.ts";
import type { Head } from "./books/types.ts";
import { readBooks } from "./snapshots.ts";

const kept = new Map<string, { from: string; value: unknown }>();
const mostKept = 500;

/** `lists` are what it is made from; a change of any of them makes it anew, also one that another server took. */
export async function workedOut<T>(
  shop: string,
  head: Head,
  lists: readonly ("menu" | "photos" | "categories" | "restaurantMeta")[],
  make: (books: Books) => T,
): Promise<T> {
  const key = `${shop} ${lists}`;
  const from = [head.storeId, ...lists.map((list) => head.lists[list])].join();
  const there = kept.get(key);
  kept.delete(key);
  const value = there?.from === from ? (there.value as T) : make(await readBooks(shop, lists, head));
  kept.set(key, { from, value });
  if (kept.size > mostKept) kept.delete(kept.keys().next().value!);
  return value;
}
