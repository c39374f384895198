/** How the restaurant's deleted records come back from the shop's recycle bin. */
import { DukanStoreEngine, type RecycleBinEntry } from "../dukanStoreEngine/index.ts";
import { changeBooks } from "./books.ts";
import type { RecordList } from "./merge/lists.ts";

const lists = {
  RESTAURANT_BILL: "bills",
  MENU_ITEM: "menu",
  RESTAURANT_UDHAAR: "khataCustomers",
  KITCHEN_EXPENSE: "kitchenExpenses",
} as const satisfies Record<string, RecordList>;

for (const [type, list] of Object.entries(lists)) {
  DukanStoreEngine.registerExternalRestoreHandler(type, (entry) => restore(list, entry));
}

function restore(list: (typeof lists)[keyof typeof lists], entry: RecycleBinEntry): boolean {
  const record = entry.payload as { id?: string } | undefined;
  if (!record?.id) return false;
  const { id } = record;
  changeBooks(entry.businessId || DukanStoreEngine.getActiveTenant(), (books) => {
    books.markDeletion(id, false);
    // Also one that stands here again has to go to the server, which dropped it.
    const { deletedAt: _, ...restored } = record as { id: string; deletedAt?: string };
    books.put(list, (books.find(list, id) ?? restored) as never);
  });
  return true;
}
