/** Starting over: a blank business, and the owner's clearing of test data. */
import { changeRestaurant, putBooks } from "./books.ts";
import { createInitialState } from "./floor.ts";
import { own } from "./merge/marks.ts";
import { resetBooks } from "./merge/reset.ts";
import type { RestaurantResetOptions } from "./payloads.ts";
import { pushServerImmediate } from "./sync.ts";
import type { RestaurantOmniState } from "./types.ts";

/** Replaces whatever the business had: its callers use it for a shop without records. */
export function ensureCleanBlankTenant(businessId: string): RestaurantOmniState {
  const id = String(businessId ?? "").trim();
  const blank = createInitialState(id || "default");
  if (id) putBooks(id, blank);
  return blank;
}

/** Called after the server has cleared its copy; the clearing travels, so that no other device brings anything back. */
export function resetRestaurantTestData(businessId: string, options: RestaurantResetOptions = {}): RestaurantOmniState {
  const state = changeRestaurant(businessId, (books) => {
    books.forgetDays();
    const reset = resetBooks(books.state, options, books.now);
    for (const field of Object.keys(books.state)) {
      if (!(field in reset)) delete books.state[field as keyof RestaurantOmniState];
    }
    const deletedBefore = books.state.deletedIds;
    books.recountKhata(books.state.khataCustomers.map((account) => account.id));
    Object.assign(books.state, reset);
    for (const [id, mark] of Object.entries(reset.deletedIds ?? {})) {
      if (mark !== own(deletedBefore, id)) books.mark(`deletedIds/${id}`);
    }
    const { billNumbers: _, ...device } = books.device();
    books.state.deviceSync = device;
    books.mark("clearedLists/");
    books.mark("categories/");
    for (const slot of reset.tables) books.mark(`tables/${slot.id}`);
    return books.state;
  });
  pushServerImmediate(businessId);
  return state;
}
