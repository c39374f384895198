/** The numbered menu that customers order from, and what their answers mean. */
import { asc, eq } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { product, productCategory } from "../../db/schema.ts";
import { groupIndian } from "../../shared/money.ts";
import type { WhatsAppMenuItem } from "../../shared/whatsapp.ts";
import type { MenuDish } from "../../utils/restaurantOmniEngine/types.ts";
import { readBooks } from "../restaurant/snapshots.ts";
import { lines, rule } from "./templates.ts";

/**
 * A dish keeps its number while others sell out: customers order from a menu they received hours ago.
 * What is sold out is not in the list and can't be ordered.
 */
export const getShopMenuForWhatsApp = async (tenantId: string): Promise<WhatsAppMenuItem[]> =>
  (await readShopMenu(tenantId)).menu;

/** With what has run out, for the customer who asks for it all the same. */
export async function readShopMenu(tenantId: string): Promise<Record<"menu" | "soldOut", WhatsAppMenuItem[]>> {
  const dishes: (StoredDish | null)[] = (await readBooks(tenantId, ["menu"])).menu ?? [];
  const linesOf = (isOffered: boolean) =>
    dishes.flatMap((dish, place) =>
      dish && (dish.isAvailable !== false) === isOffered ? [dishLine(dish, place)] : [],
    );
  const menu = linesOf(true);
  const soldOut = linesOf(false);
  // Numbers name dishes even when all have run out; products take them only where there is no dish at all.
  return menu.length + soldOut.length > 0 ? { menu, soldOut } : { menu: await productLines(tenantId), soldOut };
}

/** Older books say `price`, and imported ones may lack what the menu screen always writes. */
type StoredDish = Partial<MenuDish> & { price?: number };

const dishLine = (dish: StoredDish, place: number): WhatsAppMenuItem => ({
  index: place + 1,
  id: String(dish.id ?? `dish_${place + 1}`),
  name: String(dish.name ?? "").trim() || "Item",
  category: String(dish.category ?? "").trim() || "Specials",
  price: Math.max(0, Number(dish.fullPrice || dish.price) || 0),
  isVeg: dish.isVeg !== false,
});

/** An order names a dish by three digits at most. */
const highestNumber = 999;
const listedProducts = 40;

async function productLines(tenantId: string): Promise<WhatsAppMenuItem[]> {
  if (!isDatabaseConfigured) return [];
  const products = await db
    .select({
      id: product.id,
      name: product.name,
      price: product.sellingPrice,
      isActive: product.isActive,
      category: productCategory.name,
    })
    .from(product)
    .leftJoin(productCategory, eq(productCategory.id, product.categoryId))
    .where(eq(product.tenantId, tenantId))
    .orderBy(asc(product.name), asc(product.id))
    .limit(highestNumber)
    .catch((error) => {
      console.error("[WhatsApp] A shop's products could not be read:", (error as Error).cause ?? error);
      return [];
    });
  return products
    .map(({ id, name, price, isActive, category }, place) => ({
      isActive,
      line: { index: place + 1, id, name, category: category || "Catalog", price: Math.max(0, price), isVeg: true },
    }))
    .filter(({ isActive }) => isActive)
    .slice(0, listedProducts)
    .map(({ line }) => line);
}

const listedDishes = 45;

export function formatWhatsAppMenuListMessage(
  shopName: string,
  shopAddress: string,
  contactPhone: string,
  menu: readonly WhatsAppMenuItem[],
): string {
  const categories = new Map<string, string[]>();
  for (const { index, category, isVeg, name, price } of menu.slice(0, listedDishes)) {
    const line = `*${index}.* ${isVeg ? "🟢" : "🔴"} ${name} — *₹${groupIndian(price, "upToThree")}*`;
    categories.set(category, [...(categories.get(category) ?? []), line]);
  }
  return lines(
    `🍽️ *${shopName.toUpperCase()} — LIVE MENU LIST*`,
    shopAddress !== "" && `📍 ${shopAddress}`,
    rule,
    menu.length === 0 && "Menu items are being updated. Please message us what you would like to order!",
    ...[...categories].flatMap(([category, dishes]) => ["", `*📂 ${category.toUpperCase()}*`, ...dishes]),
    "",
    rule,
    "🛒 *Order karne ke liye item number aur qty reply karein:*",
    "Example: `1x2, 3x1` (Item #1 × 2 + Item #3 × 1)",
    contactPhone !== "" && `📞 For Support & Enquiry: ${contactPhone}`,
  );
}

export interface OrderedLine {
  item: WhatsAppMenuItem;
  quantity: number;
}

const pairs = /(?:^|[\s,;])#?(\d{1,3})\s*[xX×*]\s*(\d{1,2})(?=$|[\s,;])/g;
/** "order 2 5"; with any other word behind it ("order 2 baje tak chahiye") it is a question and no order. */
const numbersOnly = /^order\b[\s,;#\d]*$/i;
const rowId = "menu_item_";

/** What a text orders from the menu; the first mention of a dish counts. */
export function parseCustomerOrderSelection(text: string, menu: readonly WhatsAppMenuItem[]): OrderedLine[] {
  const trimmed = text.trim();
  // Our own messages come back when somebody forwards the menu, or when another shop's bot answers this one.
  if (trimmed.includes(rule)) return [];
  const chosen = new Map<string, OrderedLine>();
  const choose = (item: WhatsAppMenuItem | undefined, quantity = 1) => {
    if (item && !chosen.has(item.id)) chosen.set(item.id, { item, quantity: Math.min(50, Math.max(1, quantity)) });
  };
  const numbered = (number: string | undefined) => menu.find(({ index }) => index === Number(number));

  const found = [...trimmed.matchAll(pairs)];
  for (const [, number, quantity] of found) choose(numbered(number), Number(quantity));
  if (found.length === 0 && numbersOnly.test(trimmed)) {
    for (const [number] of trimmed.matchAll(/\b\d{1,3}\b/g)) choose(numbered(number));
  }
  if (chosen.size === 0 && trimmed.startsWith(rowId)) {
    const id = trimmed.slice(rowId.length).trim();
    choose(menu.find((item) => item.id === id));
  }
  return [...chosen.values()];
}
