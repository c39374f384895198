import type { MenuDish } from "../../utils/restaurantOmniEngine/types.ts";

/** By name or category; `text` is trimmed and in lower case. A dish from an old backup may have no category. */
export const isDishFound = ({ name, category }: Pick<MenuDish, "name" | "category">, text: string): boolean =>
  name.toLowerCase().includes(text) || (category ?? "").toLowerCase().includes(text);
