import { asc, eq } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { tenantMember } from "../../db/schema.ts";

interface Member {
  role: { code: string } | null;
}

/** Of a shop's members, oldest first: its first owner, else whoever came first. */
export const findShopOwner = <M extends Member>(memberships: readonly M[]): M | undefined =>
  memberships.find(({ role }) => role?.code === "OWNER") ?? memberships[0];

/** The person whom the server writes to about a shop; without a database it knows nobody. */
export async function readShopOwner(tenantId: string) {
  if (!isDatabaseConfigured) return undefined;
  const memberships = await db.query.tenantMember.findMany({
    where: eq(tenantMember.tenantId, tenantId),
    with: { user: true, role: true },
    orderBy: asc(tenantMember.createdAt),
  });
  return findShopOwner(memberships)?.user;
}
