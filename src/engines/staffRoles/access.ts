/** What an employee may do at this moment, from his roles and what he was granted beside them. */
import { directoryOf } from "./directoryBook.ts";
import { dangerousPermissions } from "./permissions.ts";
import type { EmployeeProfile, EmployeeStatus } from "./types.ts";

export interface EffectivePermissionSet {
  userId: string;
  employeeId?: string;
  businessId: string;
  status: EmployeeStatus;
  /** The names of the roles that count. */
  roles: string[];
  permissions: string[];
  dangerousPermissions: string[];
  branchScope?: string;
  counterScope?: string;
  hasSuperAdmin: boolean;
  hasOwner: boolean;
  isBlocked: boolean;
  blockedReason?: string;
}

/** Takes an employee's or a user's id. */
export function resolveEffectivePermissions(id: string, businessId: string): EffectivePermissionSet {
  const { employees, roles } = directoryOf(businessId);
  const employee = employees.find(({ employeeId, userId }) => employeeId === id || userId === id);
  if (!employee) {
    const reason = "Employee account record not found in tenant";
    return blocked({ userId: id, businessId, status: "INACTIVE" }, reason);
  }
  const who = identityOf(employee);
  if (employee.status !== "ACTIVE") return blocked(who, `Employee is currently ${employee.status}`);

  const held = employee.assignedRoleIds.flatMap(
    (roleId) => roles.find((role) => role.roleId === roleId && role.status === "ACTIVE") ?? [],
  );
  const isAny = (...types: string[]) => held.some(({ systemRoleType = "" }) => types.includes(systemRoleType));
  const granted = [...held.flatMap(({ permissions }) => permissions), ...(employee.directPermissions ?? [])];
  const permissions = [...new Set(granted)];
  return {
    ...who,
    roles: held.map(({ name }) => name),
    permissions,
    dangerousPermissions: dangerousPermissions(permissions),
    hasSuperAdmin: isAny("SUPER_ADMIN", "ADMIN", "CLIENT_ADMIN"),
    hasOwner: isAny("OWNER", "RESTAURANT_OWNER"),
    isBlocked: false,
  };
}

type Identity = Pick<
  EffectivePermissionSet,
  "userId" | "employeeId" | "businessId" | "status" | "branchScope" | "counterScope"
>;

const identityOf = ({ employeeId, userId, businessId, status, branchId, counterId }: EmployeeProfile): Identity => ({
  userId: userId ?? employeeId,
  employeeId,
  businessId,
  status,
  branchScope: branchId,
  counterScope: counterId,
});

const blocked = (who: Identity, blockedReason: string): EffectivePermissionSet => ({
  ...who,
  roles: [],
  permissions: [],
  dangerousPermissions: [],
  hasSuperAdmin: false,
  hasOwner: false,
  isBlocked: true,
  blockedReason,
});

export interface PermissionCheckResult {
  allowed: boolean;
  reason?: string;
}

/** `scope` names where the action takes place; an employee without a branch or counter of his own works in all. */
export function checkStaffPermission(
  id: string,
  businessId: string,
  permissionId: string,
  scope: { branchId?: string; counterId?: string } = {},
): PermissionCheckResult {
  const rights = resolveEffectivePermissions(id, businessId);
  const denied = (reason: string) => ({ allowed: false, reason });
  if (rights.isBlocked) return denied(rights.blockedReason || "Access blocked");
  if (rights.hasSuperAdmin || rights.hasOwner) return { allowed: true };
  const boundary = (what: "Branch" | "Counter", own: string | undefined, asked: string | undefined) =>
    own && asked && own !== asked
      ? `${what} boundary violation: user is scoped to ${what.toLowerCase()} '${own}' but attempted action in '${asked}'`
      : undefined;
  const violation =
    boundary("Branch", rights.branchScope, scope.branchId) ?? boundary("Counter", rights.counterScope, scope.counterId);
  if (violation) return denied(violation);
  return rights.permissions.includes(permissionId)
    ? { allowed: true }
    : denied(`Missing required permission: ${permissionId}`);
}
