/** The system roles, one row for each code, shared by all shops and made when first needed. */
import { and, eq, isNull } from "drizzle-orm";
import { db } from "../../db/client.ts";
import { role } from "../../db/schema.ts";
import type { RoleCode } from "../../shared/staffModules.ts";

export type Role = typeof role.$inferSelect;

export async function ensureRole(wanted: { code: RoleCode; name: string; description: string }): Promise<Role> {
  const find = () => db.query.role.findFirst({ where: and(isNull(role.tenantId), eq(role.code, wanted.code)) });
  const found = await find();
  if (found) return found;
  // A unique index keeps two simultaneous first uses to one row.
  await db
    .insert(role)
    .values({ ...wanted, isSystemRole: true })
    .onConflictDoNothing();
  return (await find())!;
}

export const ensureOwnerRole = (): Promise<Role> =>
  ensureRole({
    code: "OWNER",
    name: "Shop Owner",
    description: "Primary shop owner with full billing and inventory control.",
  });
