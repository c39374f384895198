/**
 * The staff directory: employees with their roles, what each role allows, sessions, invitations and the log of it all.
 * It shares no records with the payroll or with the staff logins, which decide who may really sign in.
 */
import { checkStaffPermission, resolveEffectivePermissions } from "./access.ts";
import { appendStaffAuditLog, directoryOf, getStaffAuditLog, resetStaffRbacEngine } from "./directoryBook.ts";
import {
  archiveEmployee,
  changeEmployeeStatus,
  createEmployee,
  deleteOrArchiveEmployee,
  getEmployeeById,
  getEmployees,
  updateEmployee,
} from "./employees.ts";
import { cancelInvitation, getInvitations, inviteStaffMember } from "./invitations.ts";
import {
  createCustomRole,
  createDepartment,
  deleteCustomRole,
  getDepartments,
  getDesignations,
  getRoleById,
  getRoles,
  updateCustomRole,
} from "./roles.ts";
import { formatRoleCodeLabel } from "./seed.ts";
import {
  createStaffSession,
  expireStaleStaffSessions,
  getStaffSessions,
  revokeAllEmployeeSessions,
  revokeStaffSession,
  rotateStaffSession,
  validateStaffSession,
} from "./sessions.ts";

export type { EffectivePermissionSet, PermissionCheckResult } from "./access.ts";
export { STAFF_ROLES_UPDATED_EVENT } from "./directoryBook.ts";
export { PERMISSION_CATALOGUE, type PermissionDefinition } from "./permissions.ts";
export { isOfTheShop, isSampleEmployee } from "./seed.ts";
export { STAFF_SESSION_IDLE_TIMEOUT_MS, STAFF_SESSION_MAX_AGE_MS } from "./sessions.ts";
export { SYSTEM_ROLE_PERMISSIONS } from "./systemRoles.ts";
export type * from "./types.ts";

export const StaffRbacEngine = {
  /** Every operation does it; a screen may want the directory before anything else. */
  ensureStaffRbacSeed: (businessId: string): void => void directoryOf(businessId),
  resetStaffRbacEngine,

  getEmployees,
  getAllStaff: (businessId: string) => getEmployees(businessId),
  getEmployeeById,
  createEmployee,
  updateEmployee,
  changeEmployeeStatus,
  archiveEmployee,
  deleteOrArchiveEmployee,

  getDepartments,
  getDesignations,
  createDepartment,

  getRoles,
  getAllRoles: getRoles,
  getRoleById,
  createCustomRole,
  updateCustomRole,
  deleteCustomRole,
  formatRoleCodeLabel,

  resolveEffectivePermissions,
  checkStaffPermission,

  createStaffSession,
  validateStaffSession,
  rotateStaffSession,
  revokeStaffSession,
  revokeAllEmployeeSessions,
  getStaffSessions,
  expireStaleStaffSessions,

  inviteStaffMember,
  getInvitations,
  cancelInvitation,

  appendStaffAuditLog,
  getStaffAuditLog,
};
