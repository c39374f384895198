/** Which restaurant a guest's QR code means, and what its header says. */
import { eq, or } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { reportOf } from "../../db/failures.ts";
import { tenant } from "../../db/schema.ts";
import type { RestaurantMeta } from "../../utils/restaurantOmniEngine/types.ts";
import { shopInMemory } from "../accounts/memoryStore.ts";
import { isShopOpen } from "../shops/isShopOpen.ts";
import type { OpenBooks } from "./books/openBooks.ts";
import { type PublicGst, publicGst } from "./guestView.ts";
import { tenantOfSlug, writeSlugIndexEntry } from "./slugs.ts";
import { lookIntoBooks } from "./snapshots.ts";
import { workedOut } from "./workedOut.ts";

export interface PublicRestaurant {
  /** Its books, with the floor read. */
  books: OpenBooks;
  tenantId: string;
  slug: string;
  name: string;
  phone: string | null;
  logoUrl: string | null;
  address: string | null;
  /** What the till adds to a bill, or has in its prices. */
  gst?: PublicGst | undefined;
}

type Shop = typeof tenant.$inferSelect;

/** By its name on the web or its id. A shop in the recycle bin takes no guests. */
export async function resolvePublicRestaurantTenant(slugOrId: string): Promise<PublicRestaurant | undefined> {
  const text = slugOrId.trim();
  if (!text || text.length > 120) return undefined;
  const shop = await findShop(text).catch((error) => {
    console.error("[Restaurant] A guest's restaurant could not be looked up in the database:", reportOf(error).message);
    return undefined;
  });
  if (shop) {
    if (shop.deletedAt) return undefined;
    await writeSlugIndexEntry(shop.slug, shop.id);
    return withHeader(shop.id, shop.slug, shop);
  }
  const tenantId = (await tenantOfSlug(text)) ?? shopInMemory(text) ?? text;
  const found = await withHeader(tenantId, text);
  return found.books.head && (await isShopOpen(tenantId).catch(() => true)) ? found : undefined;
}

async function findShop(text: string): Promise<Shop | undefined> {
  if (!isDatabaseConfigured) return undefined;
  const found = await db.query.tenant.findMany({ where: or(eq(tenant.slug, text), eq(tenant.id, text)), limit: 2 });
  return found.find((shop) => shop.slug === text) ?? found[0];
}

/** What the counter says about itself goes before what the account says. */
async function withHeader(tenantId: string, slug: string, shop?: Shop): Promise<PublicRestaurant> {
  const books = await lookIntoBooks(tenantId, { lists: ["tables"] });
  const headerOf = ({ restaurantMeta }: { restaurantMeta?: RestaurantMeta }) => restaurantMeta ?? {};
  const meta = books.head ? await workedOut(tenantId, books.head, ["restaurantMeta"], headerOf) : {};
  return {
    books,
    tenantId,
    slug: shop ? slug : meta.slug || slug,
    name: meta.name || shop?.tradeName || shop?.legalName || "Quenvo Restaurant",
    phone: meta.phone || shop?.phone || null,
    logoUrl: meta.logoUrl || shop?.logoUrl || null,
    address: meta.address || shop?.address || null,
    gst: publicGst(meta),
  };
}
