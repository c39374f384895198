import { isDatabaseConfigured } from "../../db/client.ts";
import { PostgresRepositoryAdapter } from "../../db/repositories/index.ts";

const shops = new PostgresRepositoryAdapter("tenant");

/**
 * Whether the server still works for a shop of its own accord: not for one in the recycle bin, nor for one that
 * has left only files behind. Without a database nobody can say, and every shop counts as open.
 */
export async function isShopOpen(tenantId: string): Promise<boolean> {
  if (!isDatabaseConfigured) return true;
  const shop = await shops.findById(tenantId);
  return shop !== null && !shop.deletedAt;
}
