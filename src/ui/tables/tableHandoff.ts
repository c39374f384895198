/** The table that a screen sends its user to: the restaurant's billing screen opens it and forgets it. */
import { safeStorage } from "../../utils/safeStorage.ts";
import { takenOnce } from "../kit/oneShot.ts";

const keyOf = (businessId: string): string => `zr_pos_target_table_${businessId}`;

export const tableHandoff = {
  /** Call it right before opening `sales-pos`. */
  put(businessId: string, tableId: string): void {
    safeStorage.setItem(keyOf(businessId), tableId);
  },
  take: takenOnce((businessId: string): string | undefined => {
    const tableId = safeStorage.getItem(keyOf(businessId));
    if (tableId === null) return undefined;
    safeStorage.removeItem(keyOf(businessId));
    return tableId || undefined;
  }),
};
