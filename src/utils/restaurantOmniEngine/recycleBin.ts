/** How the restaurant's deleted records go into the shop's recycle bin, and come back. */
import { DukanStoreEngine, type RecycleBinEntry } from "../dukanStoreEngine/index.ts";
import { changeRestaurant, type Listed } from "./books.ts";
import type { RecordList } from "./merge/listRules.ts";

const lists = {
  RESTAURANT_BILL: "bills",
  MENU_ITEM: "menu",
  RESTAURANT_UDHAAR: "khataCustomers",
  KITCHEN_EXPENSE: "kitchenExpenses",
} as const satisfies Record<string, RecordList>;

export function answerRestores(): void {
  for (const [type, list] of Object.entries(lists)) {
    DukanStoreEngine.registerExternalRestoreHandler(type, (entry) => restore(list, entry));
  }
}

type Binned = keyof typeof lists;

/** Answers null when there is no such record. */
export function moveToRecycleBin<Type extends Binned>(
  businessId: string,
  originalType: Type,
  id: string,
  deletedBy: string,
  describe: (record: Listed<(typeof lists)[Type]>) => Pick<RecycleBinEntry, "title" | "subtitle" | "amount">,
): RecycleBinEntry | null {
  const list = lists[originalType];
  const deleted = changeRestaurant(businessId, (books) => {
    const record = books.find(list, id);
    if (!record) return undefined;
    books.remove(list, id);
    return { ...record, deletedAt: books.now };
  });
  if (!deleted) return null;
  return DukanStoreEngine.pushToRecycleBin(
    { originalId: id, originalType, businessId, ...describe(deleted), deletedBy, payload: deleted },
    businessId,
  );
}

function restore(list: (typeof lists)[keyof typeof lists], entry: RecycleBinEntry): boolean {
  const record = entry.payload as { id?: string } | undefined;
  if (!record?.id) return false;
  const { id } = record;
  changeRestaurant(entry.businessId || DukanStoreEngine.getActiveTenant(), (books) => {
    books.markDeletion(id, { deleted: false });
    // Also one that stands here again has to go to the server, which dropped it.
    const { deletedAt: _, ...kept } = record as { id: string; deletedAt?: string };
    // A clock that ran ahead when it was made has been put right since.
    const restored = Object.fromEntries(
      Object.entries(kept).map(([field, value]) => [
        field,
        /^(created|updated)At$/.test(field) && String(value) > books.now ? books.now : value,
      ]),
    );
    books.put(list, (books.find(list, id) ?? restored) as never);
  });
  return true;
}
