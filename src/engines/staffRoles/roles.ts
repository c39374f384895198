/** Departments and roles. The system's own roles stay as they are; a business adds its own beside them. */

import { nowIso } from "../../shared/clock.ts";
import { Refused } from "../../shared/refused.ts";
import { directoryOf, logDeed, momentId, saveDirectory } from "./directoryBook.ts";
import { knownPermissions } from "./permissions.ts";
import type { StaffActor, StaffDepartment, StaffDesignation, StaffRole } from "./types.ts";

/**
 * The list is copied, so sorting or trimming it leaves the directory alone; the departments in it
 * are still the directory's own.
 */
export const getDepartments = (businessId: string): StaffDepartment[] => [...directoryOf(businessId).departments];
export const getDesignations = (businessId: string): StaffDesignation[] => [...directoryOf(businessId).designations];

export function createDepartment(
  businessId: string,
  name: string,
  typedCode: string,
  description: string,
): StaffDepartment {
  const { departments } = directoryOf(businessId);
  // Codes are compared and stored in capitals, so a typed "sales" is refused beside the seeded
  // "SALES".
  const code = typedCode.toUpperCase();
  if (departments.some((department) => department.code === code)) {
    throw new Refused("ALREADY_EXISTS", `Department code '${code}' already exists.`);
  }
  const at = nowIso();
  const taken = departments.map(({ departmentId }) => departmentId);
  const department: StaffDepartment = {
    departmentId: momentId(`dep_${businessId}`, taken),
    businessId,
    code,
    name,
    description,
    isSystem: false,
    createdAt: at,
    updatedAt: at,
  };
  departments.push(department);
  // There is no actor here and no deed is logged, so the directory is saved directly.
  saveDirectory(businessId);
  return department;
}

/** The system's roles first, then the business's own. */
export const getRoles = (businessId: string): StaffRole[] => [...directoryOf(businessId).roles];
/**
 * Turns the undefined of an unsuccessful find into null; customRole below builds its NOT_FOUND
 * refusal on that.
 */
export const getRoleById = (businessId: string, roleId: string): StaffRole | null =>
  directoryOf(businessId).roles.find((role) => role.roleId === roleId) ?? null;

/**
 * Capitals and outer blanks do not make a different name: "cashier " is the same as "Cashier".
 */
const sameName = (a: string, b: string): boolean => a.trim().toLowerCase() === b.trim().toLowerCase();

export function createCustomRole(
  businessId: string,
  name: string,
  description: string,
  permissions: readonly string[],
  actor: StaffActor,
): StaffRole {
  const { roles } = directoryOf(businessId);
  // System roles are in this list too, so a custom role cannot take one of their names.
  if (roles.some((role) => sameName(role.name, name))) {
    throw new Refused("ALREADY_EXISTS", `A role named '${name}' already exists in this business.`);
  }
  const at = nowIso();
  const taken = roles.map(({ roleId }) => roleId);
  // Each character of the name that is neither a letter nor a digit becomes one underscore in the
  // code, so "Floor Lead" gives "FLOOR_LEAD"; letters of other scripts are kept. Permission ids
  // outside the catalogue are dropped without a refusal.
  const role: StaffRole = {
    roleId: momentId(`custom_role_${businessId}`, taken),
    businessId,
    name: name.trim(),
    code: name.replace(/[^\p{L}\p{N}]/gu, "_").toUpperCase(),
    description: description.trim(),
    permissions: knownPermissions(permissions),
    isSystem: false,
    status: "ACTIVE",
    createdBy: actor.id,
    createdAt: at,
    updatedAt: at,
  };
  roles.push(role);
  // The log gets a copy of the role, since later updates write to the role object itself.
  logDeed(businessId, actor, {
    eventType: "ROLE_CREATED",
    targetRoleId: role.roleId,
    details: `Created custom role '${role.name}' with ${role.permissions.length} permissions`,
    after: { ...role },
  });
  return role;
}

export type RoleChanges = Partial<Pick<StaffRole, "name" | "description" | "permissions" | "status">>;

export function updateCustomRole(
  businessId: string,
  roleId: string,
  { name, description, permissions, status }: RoleChanges,
  actor: StaffActor,
): StaffRole {
  // Throws for an unknown or a system role before anything is changed.
  const role = customRole(
    businessId,
    roleId,
    "System standard roles cannot be renamed or deleted. Create a custom role instead.",
  );
  // Must be copied before the assignments below, or the log would show the new values on both
  // sides. A shallow copy is enough, because permissions is replaced and not altered in place.
  const before = { ...role };
  if (name && !sameName(name, role.name)) {
    const isUsed = directoryOf(businessId).roles.some((other) => other !== role && sameName(other.name, name));
    // Thrown before the first field is written, so a refused rename leaves the whole role as it
    // was.
    if (isUsed) throw new Refused("ALREADY_EXISTS", `Role name '${name}' is already in use.`);
    role.name = name.trim();
  }
  // An empty description is a real change and clears the text, whereas an empty name is ignored.
  // An empty permissions array also counts, and takes every permission away.
  if (description !== undefined) role.description = description.trim();
  if (permissions) role.permissions = knownPermissions(permissions);
  if (status) role.status = status;
  role.updatedAt = nowIso();
  logDeed(businessId, actor, {
    eventType: "ROLE_UPDATED",
    targetRoleId: roleId,
    details: `Updated custom role '${role.name}' (${role.permissions.length} active permissions)`,
    before,
    after: { ...role },
  });
  return role;
}

export function deleteCustomRole(businessId: string, roleId: string, actor: StaffActor): true {
  const role = customRole(businessId, roleId, "System roles cannot be deleted.");
  const { roles, employees } = directoryOf(businessId);
  // Employees are counted whatever their status, so an inactive holder also keeps the role from
  // being deleted.
  const holders = employees.filter(({ assignedRoleIds }) => assignedRoleIds.includes(roleId)).length;
  if (holders > 0) {
    throw new Refused(
      "INVALID",
      `Cannot delete role '${role.name}' because it is assigned to ${holders} staff member(s). Reassign them first.`,
    );
  }
  // Cuts the role out of the directory's own array; customRole returned the very object held
  // there, so indexOf finds it.
  roles.splice(roles.indexOf(role), 1);
  const details = `Deleted custom role '${role.name}'`;
  logDeed(businessId, actor, { eventType: "ROLE_DELETED", targetRoleId: roleId, details });
  return true;
}

/**
 * The shared gate of update and delete: existence is checked first, then the system flag, with the
 * caller's own wording for the second refusal.
 */
function customRole(businessId: string, roleId: string, refusal: string): StaffRole {
  const role = getRoleById(businessId, roleId);
  if (!role) throw new Refused("NOT_FOUND", `Role '${roleId}' not found.`);
  if (role.isSystem) throw new Refused("INVALID", refusal);
  return role;
}
