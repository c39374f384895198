/*
 * Decides whether somebody may take one of the register's actions. One function answers with a
 * permission, for callers such as the masks that go on either way; the other turns a "no" into a
 * refusal and stands first in what needs the right. Super admins pass by role, everybody else by
 * the permissions they carry.
 */
import { refuse } from "../../../utils/legal/rights.ts";
import { denied, type Permission, type PlatformActor } from "../actors.ts";

const needed = {
  view: "data_governance.view",
  manage: "data_governance.manage",
  retention_manage: "retention.manage",
  erasure_approve: "erasure.approve",
} as const;

export type DataGovernanceAction = keyof typeof needed;

export const DATA_GOVERNANCE_PERMISSIONS: readonly string[] = Object.values(needed);

export function checkPermission(actor: PlatformActor | undefined, action: DataGovernanceAction): Permission {
  if (actor?.role === "SUPER_ADMIN") return { allowed: true };
  // Only the table's own keys count, so a name inherited by every object, such as `toString`,
  // finds no permission. An unknown action is then denied to all but super admins.
  const permission = Object.hasOwn(needed, action) ? needed[action] : undefined;
  if (permission && actor?.permissions?.includes(permission)) return { allowed: true };
  return denied(`Requires ${permission ?? action} permission.`);
}

export function demand(actor: PlatformActor, action: DataGovernanceAction, sentence: string): void {
  if (!checkPermission(actor, action).allowed) refuse("UNAUTHORIZED", sentence);
}

/** People whom the suite tries the engine with. */
export const sampleGovernanceActors = {
  officer: {
    id: "usr_gov_admin_01",
    name: "Governance Officer",
    role: "SUPER_ADMIN",
    permissions: DATA_GOVERNANCE_PERMISSIONS,
  },
  clerk: { id: "usr_clerk_02", name: "Counter Staff", role: "CASHIER", permissions: ["sales.pos.access"] },
} satisfies Record<string, PlatformActor>;
