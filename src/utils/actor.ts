/** Who is at the till, in the words of each book: one person, three label forms. */
import { isAdminRoleCode } from "../shared/staffModules.ts";
import { type AuthUser, getCurrentUser } from "./authSession.ts";

export type ActorRole = "OWNER" | "CO_ADMIN" | "STAFF";

export interface CurrentActor {
  /** The signed-in user's id; absent when nobody is signed in. */
  id?: string;
  name: string;
  role: ActorRole;
  /** The role code as stored, such as "STAFF_WAITER". */
  roleCode: string;
  /** On bills and cash entries: "Admin (Asha)", "Waiter (Ravi)". */
  label: string;
  /** Beside a restaurant's tickets and bills: "Primary Admin", "Waiter". */
  roleLabel: string;
  /** In the activity log, where staff without a title appear under their role code. */
  activityLabel: string;
}

/** A till where nobody is signed in belongs to the owner; a signed-in person without a known role is staff. */
export function currentActor(user: AuthUser | null = getCurrentUser()): CurrentActor {
  const roleCode = text(user?.role);
  const role = actorRole(user, roleCode);
  const title = text(user?.staffTitle);
  const name = text(user?.fullName) || text(user?.name) || "Shop Owner";
  const roleLabel = { OWNER: "Primary Admin", CO_ADMIN: title || "Co-Admin", STAFF: title || "Staff" }[role];
  return {
    id: user?.id || undefined,
    name,
    role,
    roleCode,
    label: `${role === "OWNER" ? "Admin" : roleLabel} (${name})`,
    roleLabel,
    activityLabel: role === "STAFF" ? title || roleCode || "Staff" : roleLabel,
  };
}

function actorRole(user: AuthUser | null, roleCode: string): ActorRole {
  if (!user) return "OWNER";
  if (!isAdminRoleCode(roleCode)) return "STAFF";
  return roleCode.toUpperCase() === "CO_ADMIN" ? "CO_ADMIN" : "OWNER";
}

const text = (value: unknown): string => (typeof value === "string" ? value.trim() : "");
