/** The platform's one administrator record: its password and how its operator is reached. */
import { eq } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../../db/client.ts";
import { platformAdminConfig } from "../../../db/schema.ts";
import { nowMs } from "../../../shared/clock.ts";
import { settings } from "../../settings.ts";

type Row = typeof platformAdminConfig.$inferSelect;
export type AdminSecurity = Pick<Row, "pinHash" | "adminEmail" | "adminPhone">;

/** The addresses whose holders run the platform. */
export const authorizedEmails = (): string[] => [
  ...new Set([settings.superAdminEmail, settings.adminRecoveryEmail].filter(Boolean)),
];
export const isAuthorizedEmail = (email: string): boolean => authorizedEmails().includes(email.toLowerCase());

const recordId = "default";
const blank = (): AdminSecurity => ({
  pinHash: null,
  adminEmail: settings.superAdminEmail,
  adminPhone: settings.superAdminPhone || null,
});
/** All there is without a database. */
let inMemory: AdminSecurity | undefined;

/** Throws when the database cannot be read: a blank record would let in whoever knows the start-up password. */
export async function getAdminSecurityConfig(): Promise<AdminSecurity> {
  if (!isDatabaseConfigured) {
    inMemory ??= blank();
    return inMemory;
  }
  const row = await db.query.platformAdminConfig.findFirst({ where: eq(platformAdminConfig.id, recordId) });
  return row
    ? { ...row, adminEmail: settings.superAdminEmail, adminPhone: row.adminPhone || blank().adminPhone }
    : blank();
}

/** Throws when the database refuses: what was not stored must not look stored. */
export async function saveAdminSecurityConfig(patch: Partial<AdminSecurity>): Promise<void> {
  if (!isDatabaseConfigured) {
    inMemory = { ...(inMemory ?? blank()), ...patch };
    return;
  }
  const changes = { ...patch, adminEmail: settings.superAdminEmail, updatedAt: new Date(nowMs()) };
  await db
    .insert(platformAdminConfig)
    .values({ ...blank(), ...changes, id: recordId })
    .onConflictDoUpdate({ target: platformAdminConfig.id, set: changes });
}
