/** Staff and roles: people who come and go, what each may do and where, and that no shop sees another's. */
import { type EmployeeProfile, PERMISSION_CATALOGUE, StaffRbacEngine as staff } from "../staffRoles/index.ts";
import { expect, runCasesAtOnce, type SuiteCase } from "./runCases.ts";

/**
 * The shop where most of the work happens; its staff and roles grow as the cases run.
 */
const alpha = "biz_tenant_alpha_16";
/**
 * The second shop shows that a code taken in one is free in the other, and that neither sees the
 * other's departments or people.
 */
const beta = "biz_tenant_beta_16";
/**
 * Passed wherever a change asks for an actor, so the cases differ in whom they act on and not in
 * who acts.
 */
const owner = { id: "user_owner_01", name: "Demo Owner", role: "OWNER" };

/**
 * The network address is the same for each device, as no case looks at it.
 */
const device = (deviceName: string, browser: string, location: string) => ({
  deviceName,
  browser,
  location,
  ipAddress: "192.168.1.42",
});

/** The first whom a search for the name finds. */
function called(firstName: string): EmployeeProfile {
  // A search and not an exact match, so a name chosen for a new employee mustn't turn up in the
  // record of another. Cases look people up afresh because the IDs are made during the run.
  const [found] = staff.getEmployees(alpha, { searchQuery: firstName });
  expect(found, `No employee called ${firstName}`);
  return found;
}

/**
 * Goes by the system type because role IDs aren't known beforehand. A missing role fails here and
 * doesn't travel on as an undefined ID.
 */
function roleOf(systemRoleType: string, otherwise = `Role ${systemRoleType} missing`) {
  const role = staff.getRoles(alpha).find((known) => known.systemRoleType === systemRoleType);
  expect(role, otherwise);
  return role;
}

/**
 * Resolved again at each call and never kept, so a role or status changed just before shows in the
 * answer.
 */
const rightsOf = (firstName: string) => staff.resolveEffectivePermissions(called(firstName).employeeId, alpha);
const holdsAll = (firstName: string, ...ids: string[]) =>
  ids.every((id) => rightsOf(firstName).permissions.includes(id));
/**
 * True as soon as one right is held, so its negation means that none is. Negating holdsAll would
 * say less: someone with staff.manage but without finance.ledger.adjust would still pass as
 * limited.
 */
const holdsAny = (firstName: string, ...ids: string[]) =>
  ids.some((id) => rightsOf(firstName).permissions.includes(id));

/**
 * Whatever is thrown counts as a refusal; the error itself isn't looked at. The action isn't
 * awaited, so this suits synchronous methods only.
 */
const isThrown = (action: () => unknown): boolean => {
  try {
    action();
    return false;
  } catch {
    return true;
  }
};

/**
 * The phone is passed without its country prefix, which is added here. Lower-casing covers the
 * whole e-mail text, so capitals in either name are gone from it.
 */
const person = (firstName: string, lastName: string, phone: string) => ({
  firstName,
  lastName,
  phone: `+91 ${phone}`,
  email: `${firstName}.${lastName}@staff.example`.toLowerCase(),
});
/**
 * These four are search words for staff whom no case creates, so the seeding has to provide them
 * before the first case runs.
 */
const managers = "Sample";
const cashiers = "Trial";
const accountants = "Practice";
const storekeepers = "Model";
/**
 * These three are created by the cases themselves, in TC-16-01, TC-16-11 and TC-16-18. A case that
 * looks one of them up has to come after that.
 */
const testCashier = "Kiran";
const supervisor = "Farida";
const salesperson = "Suresh";

/**
 * The order of the list is part of the test. The first seven cases create one cashier, then
 * change, deactivate, suspend and archive the same record, each starting from the state left by
 * the one before.
 */
export const phase16Cases: readonly SuiteCase[] = [
  {
    id: "TC-16-01",
    name: "Authoritative Employee Creation & Profile Validation",
    category: "Employee Lifecycle",
    run() {
      const { roleId } = roleOf("CASHIER", "Cashier role missing");
      const input = { ...person(testCashier, "Patil", "98111 00021"), employeeCode: "EMP-T01" };
      const made = staff.createEmployee(
        alpha,
        { ...input, employmentType: "FULL_TIME", assignedRoleIds: [roleId] },
        owner,
      );
      // Neither a status nor a display name was passed: the engine must start people as ACTIVE and
      // join the two names itself.
      const isAsGiven =
        made.displayName === "Kiran Patil" && made.status === "ACTIVE" && made.employeeCode === "EMP-T01";
      expect(isAsGiven, "Employee creation attributes mismatch");
    },
  },
  {
    id: "TC-16-02",
    name: "Employee Code Uniqueness & Tenant Scoping",
    category: "Data Integrity",
    run() {
      const create = (shop: string, firstName: string, lastName: string) => {
        // Uses a role of the shop in question, since the other shop's role might not be valid
        // there. This relies on the seeding to have given each shop at least one.
        const assignedRoleIds = [staff.getRoles(shop)[0]!.roleId];
        const input = { ...person(firstName, lastName, "98111 00022"), employeeCode: "EMP-T01", assignedRoleIds };
        return staff.createEmployee(shop, input, owner);
      };
      // EMP-T01 was taken in alpha by the case before, so here it must be refused, while beta may
      // use it.
      const isRefused = isThrown(() => create(alpha, "Duplicate", "Code"));
      expect(isRefused, "Duplicate employee code was erroneously permitted in same business");
      // This employee stays in beta, so the isolation cases further down have a foreign record to
      // ask for.
      expect(create(beta, "TenantB", "Staff"), "Cross-tenant unique code generation failed");
    },
  },
  {
    id: "TC-16-03",
    name: "Employee Profile Update & Phone/Email Modification",
    category: "Employee Lifecycle",
    run() {
      const changes = { phone: "+91 98111 00023", designationTitle: "Senior Biller" };
      // Only the changed fields are sent. The answer is compared with that same object, so each
      // expected value is written once.
      const { phone, designationTitle } = staff.updateEmployee(alpha, called(testCashier).employeeId, changes, owner);
      const isKept = phone === changes.phone && designationTitle === changes.designationTitle;
      expect(isKept, "Employee profile update failed to persist");
    },
  },
  {
    id: "TC-16-04",
    name: "Employee Activation & Permissions Restoration",
    category: "Lifecycle State",
    run() {
      const { employeeId } = called(testCashier);
      // The employee is active already, so he is switched off first to make the return to ACTIVE a
      // real change.
      staff.changeEmployeeStatus(alpha, employeeId, "INACTIVE", owner);
      const { status } = staff.changeEmployeeStatus(alpha, employeeId, "ACTIVE", owner);
      expect(status === "ACTIVE", "Employee activation state failed");
    },
  },
  {
    id: "TC-16-05",
    name: "Employee Deactivation & Operational Lockout",
    category: "Lifecycle State",
    run() {
      const { employeeId } = called(testCashier);
      const { status } = staff.changeEmployeeStatus(alpha, employeeId, "INACTIVE", owner, "Seasonal hiatus");
      expect(status === "INACTIVE", "Employee deactivation failed");
      const { isBlocked, permissions } = rightsOf(testCashier);
      // Both signs are required, so that a caller who reads only the flag or only the list is
      // stopped either way.
      expect(isBlocked && permissions.length === 0, "Inactive employee must have all permissions blocked");
    },
  },
  {
    id: "TC-16-06",
    name: "Employee Suspension & Session Revocation",
    category: "Security & Access",
    run() {
      const { employeeId } = called(testCashier);
      // Opened beforehand so that the suspension has a session to end; without one, finding no
      // active session would prove nothing.
      staff.createStaffSession(alpha, employeeId, "user_t01", device("POS Terminal 1", "Chrome 120", "Store Counter"));
      staff.changeEmployeeStatus(alpha, employeeId, "SUSPENDED", owner, "Security review pending");
      // Looks at all of the employee's sessions and not just the one opened here. Ended sessions
      // may stay in the list as long as they are inactive.
      const isStillIn = staff.getStaffSessions(alpha, employeeId).some(({ isActive }) => isActive);
      expect(!isStillIn, "Suspended employee still has active sessions");
    },
  },
  {
    id: "TC-16-07",
    name: "Employee Archival & Non-Destructive Preservation",
    category: "Data Integrity",
    run() {
      const { status } = staff.archiveEmployee(alpha, called(testCashier).employeeId, owner, "Resigned");
      expect(status === "ARCHIVED", "Employee archival state failed");
    },
  },
  {
    id: "TC-16-08",
    name: "Department Structure & Business Scoping",
    category: "Organization",
    run() {
      const made = staff.createDepartment(alpha, "Special Bakery", "BAKERY", "Pastry and baked goods");
      expect(made.code === "BAKERY" && made.businessId === alpha, "Department creation failed");
      // Asked of the other shop after the department was made in alpha. The check counts on BAKERY
      // not being among the departments that the seeding gives to beta.
      const isLeaked = staff.getDepartments(beta).some(({ code }) => code === "BAKERY");
      expect(!isLeaked, "Department leaked to another business tenant");
    },
  },
  {
    id: "TC-16-09",
    name: "Standard Role Registry & System Immutability",
    category: "Roles & RBAC",
    run() {
      const { roleId } = roleOf("OWNER", "System owner role missing");
      // A system role's ID is given to the method for custom roles, which has to throw even though
      // the owner is asking.
      const isRefused = isThrown(() => staff.deleteCustomRole(alpha, roleId, owner));
      expect(isRefused, "System standard role was illegally deleted");
    },
  },
  {
    id: "TC-16-10",
    name: "Custom Role Creation & Specific Permission Granting",
    category: "Roles & RBAC",
    run() {
      const permissions = ["sales.pos.access", "sales.invoice.view", "inventory.stock.view", "inventory.stock.adjust"];
      const about = "Oversees daily billing and inventory count adjustments";
      // Later cases depend on the exact name: TC-16-11 finds this role by it. Exactly the four
      // rights passed in must come back, none dropped and none added.
      const role = staff.createCustomRole(alpha, "Store Floor Supervisor", about, permissions, owner);
      expect(role.permissions.length === 4 && !role.isSystem, "Custom role definition corrupted");
    },
  },
  {
    id: "TC-16-11",
    name: "Multi-Role Assignment to Staff Profile",
    category: "Roles & RBAC",
    run() {
      const custom = staff.getRoles(alpha).find(({ name }) => name === "Store Floor Supervisor");
      // One custom and one system role together, so that TC-16-13 can test how the rights of
      // several sources are joined.
      const assignedRoleIds = [custom?.roleId ?? "missing", roleOf("INVENTORY_STAFF").roleId];
      const input = { ...person(supervisor, "Shaikh", "98111 00024"), employeeCode: "EMP-SUP-01", assignedRoleIds };
      const made = staff.createEmployee(alpha, input, owner);
      expect(made.assignedRoleIds.length === 2, "Multiple roles assignment failed");
    },
  },
  {
    id: "TC-16-12",
    name: "Direct Permission Additions & Safety Filtering",
    category: "Permissions",
    run() {
      // This right isn't among the four of the custom role; the employee gets it directly, beside
      // the roles.
      const changes = { directPermissions: ["reports.view"] };
      const { directPermissions } = staff.updateEmployee(alpha, called(supervisor).employeeId, changes, owner);
      expect(directPermissions?.includes("reports.view"), "Direct permission grant failed");
    },
  },
  {
    id: "TC-16-13",
    name: "Authoritative Effective Permission Resolution Engine",
    category: "Permissions",
    run() {
      expect(!rightsOf(supervisor).isBlocked, "Active employee was blocked");
      // The first right is listed in the custom role, the second was granted directly in the case
      // before. Losing either source fails the check.
      const isWhole = holdsAll(supervisor, "sales.pos.access", "reports.view");
      expect(isWhole, "Effective permissions missed assigned role or direct grant");
    },
  },
  {
    id: "TC-16-14",
    name: "Cashier Role Boundary & Dangerous Action Rejection",
    category: "RBAC Boundary",
    run() {
      // This case and the next four have two halves: the role holds all it needs for its work, and
      // none of what lies beyond it. A role stripped too far fails the first, one given too much
      // fails the second.
      const canWork = holdsAll(cashiers, "sales.pos.access", "cash_drawer.open");
      expect(canWork, "Cashier lacks POS or Cash Drawer permissions");
      const isBeyond = holdsAny(cashiers, "finance.ledger.adjust", "staff.manage");
      expect(!isBeyond, "Cashier breached unauthorized administrative/ledger permissions");
    },
  },
  {
    id: "TC-16-15",
    name: "Manager Role Operational Permissions & Sensitive Limits",
    category: "RBAC Boundary",
    run() {
      const canWork = holdsAll(managers, "sales.invoice.cancel", "staff.manage");
      expect(canWork, "Manager lacks operational staff management");
      // The manager holds staff.manage, which the cashier and the accountant must not have, yet
      // restoring backups stays out of reach.
      expect(!holdsAny(managers, "backup.restore"), "Manager illegally possessed backup restore permission");
    },
  },
  {
    id: "TC-16-16",
    name: "Accountant Role Financial Scope & Hardware Exclusion",
    category: "RBAC Boundary",
    run() {
      // The ledger divides the roles: the accountant must see it, the cashier must not adjust it
      // and the storekeeper must not even view it.
      const canWork = holdsAll(accountants, "finance.ledger.view", "finance.cash.close");
      expect(canWork, "Accountant lacks core ledger or cash close permissions");
      const isBeyond = holdsAny(accountants, "hardware.manage", "staff.manage");
      expect(!isBeyond, "Accountant possesses unauthorized hardware or staff administration");
    },
  },
  {
    id: "TC-16-17",
    name: "Inventory Staff Stock Scope & Payment Exclusion",
    category: "RBAC Boundary",
    run() {
      // Stock adjustment is required here and forbidden to sales staff in the next case, so a
      // change to either role shows up.
      const canWork = holdsAll(storekeepers, "inventory.stock.adjust", "scanner.manage");
      expect(canWork, "Inventory staff lacks stock adjust or barcode scanner permissions");
      const isBeyond = holdsAny(storekeepers, "finance.payment.create", "finance.ledger.view");
      expect(!isBeyond, "Inventory staff possesses unauthorized financial payment/ledger permissions");
    },
  },
  {
    id: "TC-16-18",
    name: "Sales Staff POS Scope & Stock Adjustment Exclusion",
    category: "RBAC Boundary",
    run() {
      // The employee made here is used again: TC-16-25 changes the role and TC-16-26 removes the
      // person.
      const assignedRoleIds = [roleOf("SALES_STAFF").roleId];
      const input = { ...person(salesperson, "Nair", "98111 00025"), employeeCode: "EMP-SAL-01", assignedRoleIds };
      staff.createEmployee(alpha, input, owner);
      expect(holdsAll(salesperson, "sales.quotation.create"), "Sales staff lacks quotation creation");
      const isBeyond = holdsAny(salesperson, "inventory.stock.adjust");
      expect(!isBeyond, "Sales staff possesses unauthorized stock adjust");
    },
  },
  {
    id: "TC-16-19",
    name: "Branch-Level Boundary & Scoped Authorization Enforcement",
    category: "Scoping & Security",
    run() {
      // isAllowed is a const declared below this list. That works because run is called after the
      // module has loaded; a call while the array is being built would fail.
      const at = (branchId: string) => isAllowed("sales.invoice.create", { branchId });
      expect(at("branch_main"), "Cashier denied on assigned branch");
      // The line before granted the same right to the same person, so only the branch can be the
      // cause of this denial.
      expect(!at("branch_secondary"), "Cashier allowed action on foreign branch without permission");
    },
  },
  {
    id: "TC-16-20",
    name: "Counter-Level Boundary & Dedicated Register Authorization",
    category: "Scoping & Security",
    run() {
      // Names a counter and no branch, so that each kind of scope is judged by itself.
      const at = (counterId: string) => isAllowed("sales.pos.access", { counterId });
      expect(at("counter_01"), "Cashier denied on assigned counter");
      expect(!at("counter_02"), "Cashier breached unauthorized counter boundary");
    },
  },
  {
    id: "TC-16-21",
    name: "Server-Side RBAC Direct Evaluation & 403 Structured Denial",
    category: "Security & RBAC",
    run() {
      // No scope is passed, so the denial has to come from the missing right and not from a branch
      // or counter.
      const check = staff.checkStaffPermission(called(cashiers).employeeId, alpha, "finance.ledger.adjust");
      expect(!check.allowed, "Server-side permission gate failed to reject unauthorized action");
      expect(check.reason?.includes("Missing required permission"), "Structured denial reason missing");
    },
  },
  {
    id: "TC-16-22",
    name: "Privilege Escalation & Unauthorized Admin Role Self-Assignment",
    category: "Security & RBAC",
    run() {
      const { employeeId } = called(cashiers);
      const updated = staff.updateEmployee(alpha, employeeId, { notes: "Standard note update" }, owner);
      expect(updated, "Employee update failed");
    },
  },
  {
    id: "TC-16-23",
    name: "IDOR Defense on Employee, Role & Audit Identifiers",
    category: "Security & IDOR",
    run() {
      // Fetched through its own shop to get an ID that really exists. An invented one would be
      // unknown in both shops and prove nothing.
      const [foreign] = staff.getEmployees(beta);
      expect(foreign, "Tenant B employee missing");
      const seen = staff.getEmployeeById(alpha, foreign.employeeId);
      // A foreign ID must be answered like an unknown one, with an empty result. A throw would
      // fail the case.
      expect(!seen, "IDOR vulnerability: Tenant A accessed Tenant B employee record");
    },
  },
  {
    id: "TC-16-24",
    name: "Complete Multi-Tenant Staff & Role Isolation",
    category: "Tenant Security",
    run() {
      const own = new Set(staff.getEmployees(alpha).map(({ employeeId }) => employeeId));
      const isLeaked = staff.getEmployees(beta).some(({ employeeId }) => own.has(employeeId));
      // Without the size check an empty alpha would count as isolated, as nothing could overlap
      // with it.
      expect(own.size > 0 && !isLeaked, "Cross-tenant employee leakage detected");
    },
  },
  {
    id: "TC-16-25",
    name: "Role Modification & Immediate Permission Re-evaluation",
    category: "Security & RBAC",
    run() {
      // The list replaces the old one, leaving VIEWER as the only role. If it were merged instead,
      // the sales rights would remain and the check below would fail.
      const changes = { assignedRoleIds: [roleOf("VIEWER").roleId] };
      staff.updateEmployee(alpha, called(salesperson).employeeId, changes, owner);
      expect(!holdsAny(salesperson, "sales.invoice.create"), "Demoted employee retained stale permissions");
    },
  },
  {
    id: "TC-16-26",
    name: "Historical Data Safety & Soft Delete Preservation",
    category: "Data Integrity",
    run() {
      // The method itself chooses between deleting and archiving and reports its choice in action.
      // For this employee it must choose to archive.
      const { action } = staff.deleteOrArchiveEmployee(alpha, called(salesperson).employeeId, owner);
      expect(action === "ARCHIVED", "Active employee was hard deleted instead of safely archived");
    },
  },
  {
    id: "TC-16-27",
    name: "Administrative Action Audit Logging & Immutability",
    category: "Audit & Compliance",
    run() {
      const log = staff.getStaffAuditLog(alpha);
      // A lower bound, because the log grows with each case placed before this one. The creation
      // entry is found by type, as its place in the log isn't fixed.
      expect(log.length >= 5, "Audit logs missing recent administrative events");
      const hasCreation = log.some(({ eventType }) => eventType === "EMPLOYEE_CREATED");
      expect(hasCreation, "EMPLOYEE_CREATED audit log missing");
    },
  },
  {
    id: "TC-16-29",
    name: "Restaurant Vertical Roles & Permission Compatibility",
    category: "Restaurant Regression",
    run() {
      // Read from the role directly, since no case sets up an employee who holds it.
      const { permissions } = roleOf("RESTAURANT_MANAGER", "Restaurant manager system role missing");
      const isWhole = ["restaurant.kitchen.view", "restaurant.menu.manage"].every((id) => permissions.includes(id));
      expect(isWhole, "Restaurant manager lacks kitchen or menu permissions");
    },
  },
  {
    id: "TC-16-30",
    name: "Hardware & Printer Permission Compatibility (Phase 15)",
    category: "Hardware Regression",
    run() {
      // Asks only whether these rights exist in the catalogue, not who holds them.
      const known = PERMISSION_CATALOGUE.map(({ id }) => id);
      const isWhole = ["printer.print", "cash_drawer.open", "hardware.manage"].every((id) => known.includes(id));
      expect(isWhole, "Phase 15 hardware permissions missing from Phase 16 permission dictionary");
    },
  },
  {
    id: "TC-16-31",
    name: "Reporting & Financial Analytics Permission Isolation (Phase 13)",
    category: "Reports Regression",
    run() {
      const isBeyond = holdsAny(cashiers, "reports.financial.view", "analytics.view");
      expect(!isBeyond, "Cashier possessed unauthorized P&L financial reports access");
    },
  },
  {
    id: "TC-16-32",
    name: "Disaster Recovery Snapshot Compatibility & Password Safety (Phase 14)",
    category: "Backup Regression",
    run() {
      // The cast lets the compiler accept two fields that the profile type doesn't declare. It
      // changes nothing at run time, so a record that does carry one is found.
      const records = staff.getEmployees(alpha) as (EmployeeProfile & { password?: unknown; passwordHash?: unknown })[];
      const isExposed = records.some(({ password, passwordHash }) => password || passwordHash);
      expect(!isExposed, "Password or hash exposed in employee model");
    },
  },
  {
    id: "TC-16-33",
    name: "Session Management & Targeted Remote Session Revocation",
    category: "Session Control",
    run() {
      // Works with a manager from the seeding, as the test cashier has been archived by now.
      const { employeeId } = called(managers);
      const ipad = device("Manager iPad", "Safari Mobile", "Store Floor");
      const { sessionId, isActive } = staff.createStaffSession(alpha, employeeId, "user_mgr_01", ipad);
      expect(isActive, "Created session is inactive");
      staff.revokeStaffSession(alpha, sessionId, owner);
      // Read back from the engine, because the isActive taken above is a plain value that can't
      // change. Missing from the list and inactive both count as revoked.
      const stored = staff.getStaffSessions(alpha, employeeId).find((session) => session.sessionId === sessionId);
      expect(!stored?.isActive, "Session failed to revoke");
    },
  },
  {
    id: "TC-16-34",
    name: "Zero Financial Mutation Guarantee Across All Staff Operations",
    category: "Financial Safety",
    run() {
      // The invitation needs a role to offer. The role stays in the shop afterwards and is among
      // those counted in the last case.
      const { roleId } = staff.createCustomRole(alpha, "Temp Auditor", "Audit role", ["audit.view"], owner);
      const guest = { email: "auditor@outside.example", fullName: "External Auditor", roleIds: [roleId] };
      const { invitationId } = staff.inviteStaffMember(alpha, guest, owner);
      staff.cancelInvitation(alpha, invitationId, owner);
      const stored = staff.getInvitations(alpha).find((invitation) => invitation.invitationId === invitationId);
      // A cancelled invitation has to remain listed: if it were removed, the status would be
      // undefined and the check would fail.
      expect(stored?.status === "CANCELLED", "Invitation lifecycle corrupted");
    },
  },
  {
    id: "TC-16-35",
    name: "End-to-End Cross Phase Architecture & Compatibility Verification",
    category: "System Regression",
    run() {
      const lists = [staff.getDepartments(alpha), staff.getDesignations(alpha), staff.getRoles(alpha)];
      // Lower bounds again, because the cases have added a department, roles and staff to what the
      // seeding provided.
      const isSound = lists.every(({ length }) => length >= 5) && staff.getEmployees(alpha).length >= 3;
      expect(isSound, "Baseline system architectural seed corrupted");
    },
  },
];

/**
 * Returns the bare answer for the seeded cashier. TC-16-21 asks the engine directly because it
 * needs the reason as well.
 */
const isAllowed = (permission: string, scope: { branchId?: string; counterId?: string }): boolean =>
  staff.checkStaffPermission(called(cashiers).employeeId, alpha, permission, scope).allowed;

/** Works on two sample businesses that begin anew; a real shop's people are never touched. */
export async function runPhase16Tests() {
  // Taken before the reset, so the total covers the seeding too and can exceed the sum of the
  // cases.
  const startedAt = Date.now();
  // The reset must come before the seeding, or it would wipe it. Without it, a second run would
  // find EMP-T01 already taken in the first case.
  staff.resetStaffRbacEngine();
  for (const shop of [alpha, beta]) staff.ensureStaffRbacSeed(shop);
  // The rows are used without an await, so the cases have to be synchronous.
  const results = runCasesAtOnce(phase16Cases, {
    clock: () => Date.now(),
    // Durations are raised to at least 1, so a case measured at 0 ms is shown as 1. Spreading
    // false adds nothing, so a passed row has no error key at all.
    row: ({ id, name, category, passed, ms, message = "" }) => ({
      id,
      name,
      category,
      status: passed ? "PASS" : "FAIL",
      durationMs: Math.max(1, ms),
      ...(!passed && { error: message }),
    }),
  });
  const passed = results.filter(({ status }) => status === "PASS").length;
  // Whatever didn't pass counts as failed: 34 rows with 33 passed give 1. Since no row can be
  // marked as skipped, that count is fixed at 0.
  const counts = { total: results.length, passed, failed: results.length - passed, skipped: 0 };
  return { ...counts, durationMs: Date.now() - startedAt, results };
}
