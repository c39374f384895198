/** The staff directory of a business: who works where, what each may do, and who did what about it. */
import type { SeededRoleType } from "./systemRoles.ts";

/** Who acts; written into the log as given. */
export interface StaffActor {
  id: string;
  name: string;
  role: string;
}

export type EmployeeStatus = "ACTIVE" | "INACTIVE" | "SUSPENDED" | "ARCHIVED";

export interface EmployeeProfile {
  employeeId: string;
  businessId: string;
  /** The sign-in user whom the employee stands for. */
  userId?: string;
  employeeCode: string;
  firstName: string;
  lastName: string;
  displayName: string;
  phone: string;
  email: string;
  departmentId?: string;
  designationId?: string;
  designationTitle?: string;
  joiningDate: string;
  employmentType: string;
  status: EmployeeStatus;
  /** Without one: every branch, every counter. */
  branchId?: string;
  counterId?: string;
  managerId?: string;
  assignedRoleIds: string[];
  directPermissions?: string[];
  notes?: string;
  createdAt: string;
  updatedAt: string;
  lastLoginAt?: string;
  lastActiveAt?: string;
}

type Named = "firstName" | "lastName" | "phone" | "email" | "assignedRoleIds";
/**
 * Four of these, employeeCode, displayName, joiningDate and employmentType, are mandatory on
 * EmployeeProfile, so whoever turns a NewEmployee into a profile must fill them when they are left
 * out.
 */
type Optional =
  | "employeeCode"
  | "displayName"
  | "userId"
  | "departmentId"
  | "designationId"
  | "designationTitle"
  | "joiningDate"
  | "employmentType"
  | "branchId"
  | "counterId"
  | "managerId"
  | "directPermissions"
  | "notes";
/**
 * Leaves out employeeId, businessId, status and the four timestamps, so a typed caller cannot name
 * them in a literal: the code that stores the employee has to supply those that the profile
 * requires.
 */
export type NewEmployee = Pick<EmployeeProfile, Named> & Partial<Pick<EmployeeProfile, Optional>>;

export interface EmployeeFilter {
  /**
   * ALL exists only as a filter value; no profile can carry it.
   */
  status?: EmployeeStatus | "ALL";
  departmentId?: string;
  branchId?: string;
  counterId?: string;
  roleId?: string;
  searchQuery?: string;
}

export interface EmployeeRemovalResult {
  /**
   * The literal true leaves this shape no way to report a failure; action tells which of the two
   * outcomes took place.
   */
  success: true;
  action: "ARCHIVED" | "DELETED";
  message: string;
}

export interface StaffDepartment {
  departmentId: string;
  businessId: string;
  code: string;
  name: string;
  description: string;
  isSystem: boolean;
  createdAt: string;
  updatedAt: string;
}

export interface StaffDesignation {
  designationId: string;
  businessId: string;
  title: string;
  /** Higher is more senior. */
  level: number;
  description: string;
  createdAt: string;
  updatedAt: string;
}

/**
 * Wider than the seeded set: SUPER_ADMIN, ADMIN and CLIENT_ADMIN have no entry in
 * SYSTEM_ROLE_PERMISSIONS, so a value of this type must be narrowed before it can index that
 * table.
 */
export type SystemRoleType = SeededRoleType | "SUPER_ADMIN" | "ADMIN" | "CLIENT_ADMIN";

export interface StaffRole {
  roleId: string;
  businessId: string;
  name: string;
  code: string;
  description: string;
  /**
   * A mutable list, unlike the readonly ones in SYSTEM_ROLE_PERMISSIONS, so a seeded list has to
   * be copied to fit here.
   */
  permissions: string[];
  isSystem: boolean;
  systemRoleType?: SystemRoleType;
  /** Only an active role grants anything. */
  status: "ACTIVE" | "INACTIVE";
  createdBy?: string;
  createdAt: string;
  updatedAt: string;
}

export interface EmployeeSession {
  sessionId: string;
  userId: string;
  employeeId: string;
  businessId: string;
  deviceName: string;
  browser: string;
  ipAddress: string;
  location: string;
  loginAt: string;
  lastActiveAt: string;
  /**
   * Kept apart from expiresAt and revokedAt, and the type does not tie the three together: a
   * session can hold true here with an expiresAt already past.
   */
  isActive: boolean;
  expiresAt: string;
  tokenHash: string;
  revokedAt?: string;
  revokedBy?: string;
}

export interface StaffInvitation {
  invitationId: string;
  businessId: string;
  email: string;
  phone?: string;
  fullName: string;
  roleIds: string[];
  departmentId?: string;
  branchId?: string;
  counterId?: string;
  /**
   * There is no state for an invitation that has run out; that can only be read from expiresAt.
   */
  status: "PENDING" | "CANCELLED";
  invitedBy: string;
  invitedAt: string;
  expiresAt: string;
}

export type StaffAuditEventType =
  | "EMPLOYEE_CREATED"
  | "EMPLOYEE_UPDATED"
  | "EMPLOYEE_REACTIVATED"
  | "EMPLOYEE_DEACTIVATED"
  | "EMPLOYEE_SUSPENDED"
  | "EMPLOYEE_ARCHIVED"
  | "ROLE_CREATED"
  | "ROLE_UPDATED"
  | "ROLE_DELETED"
  | "SESSION_REVOKED"
  | "INVITATION_SENT"
  | "INVITATION_CANCELLED";

export interface StaffAuditEntry {
  logId: string;
  timestamp: string;
  businessId: string;
  eventType: StaffAuditEventType;
  actorId: string;
  actorName: string;
  actorRole: string;
  targetEmployeeId?: string;
  targetEmployeeName?: string;
  targetRoleId?: string;
  details: string;
  /**
   * Unknown because an entry may concern an employee, a role, a session or an invitation; a reader
   * has to narrow it first.
   */
  before?: unknown;
  after?: unknown;
}

export interface StaffDirectory {
  employees: EmployeeProfile[];
  departments: StaffDepartment[];
  designations: StaffDesignation[];
  roles: StaffRole[];
  sessions: EmployeeSession[];
  invitations: StaffInvitation[];
  /** Newest first. */
  auditLog: StaffAuditEntry[];
}
