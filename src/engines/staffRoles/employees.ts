/** The people of the directory: they come, change, leave, and stay on record. */

import { nowIso } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { Refused } from "../../shared/refused.ts";
import { aboutEmployee, directoryOf, logDeed } from "./directoryBook.ts";
import { isOfTheShop } from "./seed.ts";
import { revokeAllEmployeeSessions } from "./sessions.ts";
import type {
  EmployeeFilter,
  EmployeeProfile,
  EmployeeRemovalResult,
  EmployeeStatus,
  NewEmployee,
  StaffActor,
  StaffAuditEventType,
} from "./types.ts";

export const getEmployees = (businessId: string, filter: EmployeeFilter = {}): EmployeeProfile[] =>
  directoryOf(businessId).employees.filter((employee) => matches(employee, filter));

function matches(employee: EmployeeProfile, filter: EmployeeFilter): boolean {
  const { status, roleId, searchQuery } = filter;
  if (status && status !== "ALL" && employee.status !== status) return false;
  if (roleId && !employee.assignedRoleIds.includes(roleId)) return false;
  const places = ["departmentId", "branchId", "counterId"] as const;
  if (places.some((place) => filter[place] && employee[place] !== filter[place])) return false;
  if (!searchQuery) return true;
  const sought = searchQuery.toLowerCase();
  const { displayName, employeeCode, email, designationTitle = "", phone } = employee;
  const texts = [displayName, employeeCode, email, designationTitle].map((text) => text.toLowerCase());
  return [...texts, phone].some((text) => text.includes(sought));
}

export const getEmployeeById = (businessId: string, employeeId: string): EmployeeProfile | null =>
  directoryOf(businessId).employees.find((employee) => employee.employeeId === employeeId) ?? null;

function employeeIn(businessId: string, employeeId: string): EmployeeProfile {
  const employee = getEmployeeById(businessId, employeeId);
  if (!employee) throw new Refused("NOT_FOUND", `Employee '${employeeId}' not found.`);
  return employee;
}

const plainCode = (code = ""): string => code.trim().toUpperCase();
const hasCode = (employee: EmployeeProfile, code: string): boolean =>
  isOfTheShop(employee) && plainCode(employee.employeeCode) === code;
const fullName = (firstName: string, lastName: string): string => `${firstName} ${lastName}`.trim();

export function createEmployee(businessId: string, input: NewEmployee, actor: StaffActor): EmployeeProfile {
  const { employees, roles } = directoryOf(businessId);
  const employeeCode = plainCode(input.employeeCode) || `EMP-${String(employees.length + 1).padStart(3, "0")}`;
  if (employees.some((employee) => hasCode(employee, employeeCode))) {
    throw new Refused("ALREADY_EXISTS", `Employee code '${employeeCode}' is already registered in this business.`);
  }
  const unknown = input.assignedRoleIds.find((id) => !roles.some(({ roleId }) => roleId === id));
  if (unknown) throw new Refused("NOT_FOUND", `Role '${unknown}' not found or does not belong to this business.`);

  const at = nowIso();
  const employee: EmployeeProfile = {
    ...input,
    employeeId: newId(`emp_${businessId}`, 4),
    businessId,
    employeeCode,
    displayName: input.displayName || fullName(input.firstName, input.lastName),
    joiningDate: input.joiningDate || todayKey(),
    employmentType: input.employmentType || "FULL_TIME",
    status: "ACTIVE",
    assignedRoleIds: [...input.assignedRoleIds],
    directPermissions: [...(input.directPermissions ?? [])],
    createdAt: at,
    updatedAt: at,
  };
  employees.push(employee);
  logDeed(businessId, actor, {
    eventType: "EMPLOYEE_CREATED",
    ...aboutEmployee(employee),
    details: `Created employee ${employee.displayName} (${employeeCode}) with roles: ${input.assignedRoleIds.join(", ")}`,
    after: { ...employee },
  });
  return employee;
}

export function updateEmployee(
  businessId: string,
  employeeId: string,
  changes: Partial<EmployeeProfile>,
  actor: StaffActor,
): EmployeeProfile {
  const before = employeeIn(businessId, employeeId);
  const { employees } = directoryOf(businessId);
  const employeeCode = plainCode(changes.employeeCode) || before.employeeCode;
  const isTaken = (employee: EmployeeProfile) => employee !== before && hasCode(employee, employeeCode);
  if (employeeCode !== before.employeeCode && employees.some(isTaken)) {
    throw new Refused("ALREADY_EXISTS", `Employee code '${changes.employeeCode}' already exists.`);
  }
  const { firstName, lastName } = changes;
  const isRenamed = firstName !== undefined || lastName !== undefined;
  const newName = isRenamed ? fullName(firstName ?? before.firstName, lastName ?? before.lastName) : before.displayName;
  const after: EmployeeProfile = {
    ...before,
    ...changes,
    employeeId,
    businessId,
    employeeCode,
    displayName: changes.displayName || newName,
    updatedAt: nowIso(),
  };
  employees[employees.indexOf(before)] = after;
  logDeed(businessId, actor, {
    eventType: "EMPLOYEE_UPDATED",
    ...aboutEmployee(after),
    details: `Updated employee profile for ${after.displayName} (${employeeCode})`,
    before: { ...before },
    after: { ...after },
  });
  return after;
}

const eventOf: Readonly<Record<EmployeeStatus, StaffAuditEventType>> = {
  ACTIVE: "EMPLOYEE_REACTIVATED",
  INACTIVE: "EMPLOYEE_DEACTIVATED",
  SUSPENDED: "EMPLOYEE_SUSPENDED",
  ARCHIVED: "EMPLOYEE_ARCHIVED",
};

export function changeEmployeeStatus(
  businessId: string,
  employeeId: string,
  status: EmployeeStatus,
  actor: StaffActor,
  reason?: string,
): EmployeeProfile {
  const employee = employeeIn(businessId, employeeId);
  const before = employee.status;
  employee.status = status;
  employee.updatedAt = nowIso();
  if (status === "SUSPENDED" || status === "ARCHIVED") revokeAllEmployeeSessions(businessId, employeeId, actor);
  logDeed(businessId, actor, {
    eventType: eventOf[status] ?? "EMPLOYEE_UPDATED",
    ...aboutEmployee(employee),
    details: `Changed employee status from ${before} to ${status}.${reason ? ` Reason: ${reason}` : ""}`,
    before: { status: before },
    after: { status, reason },
  });
  return employee;
}

export const archiveEmployee = (
  businessId: string,
  employeeId: string,
  actor: StaffActor,
  reason = "Archived by administrator",
): EmployeeProfile => changeEmployeeStatus(businessId, employeeId, "ARCHIVED", actor, reason);

/** Whoever has worked here stays on record. */
export function deleteOrArchiveEmployee(
  businessId: string,
  employeeId: string,
  actor: StaffActor,
): EmployeeRemovalResult {
  const employee = employeeIn(businessId, employeeId);
  const { displayName, employeeCode, lastLoginAt, assignedRoleIds } = employee;
  if (lastLoginAt || assignedRoleIds.length > 0) {
    archiveEmployee(businessId, employeeId, actor, "Soft-archived to preserve historical transaction audit integrity");
    const message = `Employee ${displayName} has historical activity and has been safely ARCHIVED rather than permanently deleted.`;
    return { success: true, action: "ARCHIVED", message };
  }
  const { employees } = directoryOf(businessId);
  employees.splice(employees.indexOf(employee), 1);
  logDeed(businessId, actor, {
    eventType: "EMPLOYEE_UPDATED",
    ...aboutEmployee(employee),
    details: `Permanently removed employee record ${displayName} (${employeeCode})`,
  });
  return { success: true, action: "DELETED", message: `Employee ${displayName} was successfully deleted.` };
}
