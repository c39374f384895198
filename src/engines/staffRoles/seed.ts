/** What a business's staff directory begins with: its departments, titles and roles, and five sample people. */
import { nowIso } from "../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { type SeededRoleType, SYSTEM_ROLE_PERMISSIONS, SYSTEM_ROLE_TYPES } from "./systemRoles.ts";
import type { EmployeeProfile, StaffDirectory } from "./types.ts";

/**
 * The order counts: departmentIdOf puts a department's place in this list into its id. An entry
 * added in the middle would change the ids of those after it, so new ones belong at the end.
 */
const departments: [code: string, name: string, description: string][] = [
  ["MANAGEMENT", "Executive & Management", "Business owners and executive administration"],
  ["SALES", "Sales & Retail POS", "Counter billing, cashiering, and sales representatives"],
  ["ACCOUNTS", "Finance & Accounts", "Bookkeeping, tax reconciliation, and financial auditing"],
  ["INVENTORY", "Warehouse & Inventory", "Stockkeeping, receiving, and inventory audits"],
  ["PURCHASE", "Procurement & Purchase", "Vendor coordination and purchase orders"],
  ["OPERATIONS", "Operations & General", "Store operations and facility support"],
  ["HR", "Human Resources", "Staff recruiting, onboarding, and record keeping"],
  ["KITCHEN", "Kitchen & Culinary", "Restaurant chefs, cooks, and kitchen staff"],
  ["SERVICE", "Customer Service", "Floor service, waitstaff, and customer relations"],
  ["DELIVERY", "Logistics & Delivery", "Fleet delivery drivers and dispatchers"],
];

/**
 * The place in this list becomes the number in designationId, so order matters here too. Employees
 * refer to a designation by its title and not by that id. Levels run from 2 to 10, with the owner
 * at the top.
 */
const designations: [title: string, level: number, description: string][] = [
  ["Business Owner", 10, "Primary business proprietor"],
  ["Store General Manager", 8, "Overall branch and store operations manager"],
  ["Head Accountant", 7, "Chief bookkeeper and tax specialist"],
  ["Assistant Accountant", 5, "Daily ledger entry and vouchers"],
  ["Lead Cashier", 4, "Senior billing counter specialist"],
  ["Retail Cashier", 3, "Point of sale counter operator"],
  ["Sales Executive", 3, "Customer relationship and quotations"],
  ["Inventory Supervisor", 5, "Warehouse stock controller"],
  ["Purchase Executive", 4, "Supplier ordering and goods receipt"],
  ["Head Chef", 6, "Kitchen culinary manager"],
  ["Line Cook", 3, "Kitchen station operator"],
  ["Delivery Partner", 2, "Order dispatch and field delivery"],
];

/**
 * The short form of a sample employee, from which seedDirectory works out the ids, names, address
 * and times of a full profile.
 */
interface SamplePerson {
  userId: string;
  code: string;
  firstName: string;
  mailbox: string;
  /**
   * Has to be a code from the departments list. The type does not check this, and an unknown code
   * would give an id ending in 0 that matches no department.
   */
  department: string;
  title: string;
  joined: string;
  /**
   * Limited by its type to the seeded roles, so the id built from it meets a role in the same
   * directory.
   */
  role: SeededRoleType;
  /**
   * How long before the moment of seeding the last login is set; lastActiveAt is the moment
   * itself.
   */
  hoursAgo: number;
  branchId?: string;
  counterId?: string;
}

/**
 * The owner must stay first, because seedDirectory writes the opening log entry in the name of the
 * first employee. The position also gives the number in the employeeId and the last digit of the
 * phone number. The userIds are what isSampleEmployee looks for.
 */
const samplePeople: readonly SamplePerson[] = [
  {
    userId: "user_owner_01",
    code: "EMP-001",
    firstName: "Demo",
    mailbox: "owner",
    department: "MANAGEMENT",
    title: "Business Owner",
    joined: "2024-01-01",
    role: "OWNER",
    hoursAgo: 1,
  },
  {
    userId: "user_mgr_01",
    code: "MGR-001",
    firstName: "Sample",
    mailbox: "manager",
    department: "MANAGEMENT",
    title: "Store General Manager",
    joined: "2024-02-01",
    role: "MANAGER",
    hoursAgo: 2,
    branchId: "branch_main",
  },
  {
    userId: "user_cashier_01",
    code: "CASH-001",
    firstName: "Trial",
    mailbox: "cashier",
    department: "SALES",
    title: "Retail Cashier",
    joined: "2024-03-15",
    role: "CASHIER",
    hoursAgo: 4,
    branchId: "branch_main",
    counterId: "counter_01",
  },
  {
    userId: "user_acc_01",
    code: "ACC-001",
    firstName: "Practice",
    mailbox: "accounts",
    department: "ACCOUNTS",
    title: "Head Accountant",
    joined: "2024-04-01",
    role: "ACCOUNTANT",
    hoursAgo: 24,
  },
  {
    userId: "user_inv_01",
    code: "INV-001",
    firstName: "Model",
    mailbox: "inventory",
    department: "INVENTORY",
    title: "Inventory Supervisor",
    joined: "2024-05-10",
    role: "INVENTORY_STAFF",
    hoursAgo: 48,
  },
];

/** One of the five, whom nobody has made a person of the shop yet. */
export const isSampleEmployee = ({ userId, email, createdAt, updatedAt }: EmployeeProfile): boolean =>
  email.endsWith("@example.com") && createdAt === updatedAt && samplePeople.some((person) => person.userId === userId);

/** A sample person works in no real shop, and keeps no code from those who do. */
export const isOfTheShop = (employee: EmployeeProfile): boolean =>
  isDemonstrationBusiness(employee.businessId) || !isSampleEmployee(employee);

/** "SALES_STAFF" reads "Sales Staff". */
export const formatRoleCodeLabel = (code: string): string =>
  code
    .split("_")
    .map((word) => word.slice(0, 1).toUpperCase() + word.slice(1).toLowerCase())
    .join(" ");

/**
 * Used both for the roles and for the people who hold them, so the two ids agree: for business
 * "b1", "INVENTORY_STAFF" gives "role_b1_inventory_staff".
 */
const roleIdOf = (businessId: string, code: string): string => `role_${businessId}_${code.toLowerCase()}`;
/**
 * Adds the department's place, counted from one: "SALES" is second in the list, so business "b1"
 * gets "dep_b1_sales_2".
 */
const departmentIdOf = (businessId: string, code: string): string =>
  `dep_${businessId}_${code.toLowerCase()}_${departments.findIndex(([known]) => known === code) + 1}`;

/**
 * Builds a whole new directory in memory and returns it; storing it is left to the caller. Ids
 * contain the businessId and depend on nothing random, so seeding the same business twice gives
 * the same ids and only the times differ.
 */
export function seedDirectory(businessId: string): StaffDirectory {
  const at = nowIso();
  // Both times come from one reading of the clock and must be equal: isSampleEmployee takes a
  // profile whose updatedAt differs from its createdAt for a person of the shop.
  const made = { createdAt: at, updatedAt: at };
  const employees = samplePeople.map((person, index): EmployeeProfile => {
    // The label function also suits a mailbox name: "cashier" becomes "Cashier".
    const lastName = formatRoleCodeLabel(person.mailbox);
    // The first person gets a number padded to "001". Branch and counter are spread in only when
    // given, so the owner's profile has no branchId key at all. The last login is counted back
    // from `at`: 4 hours for the cashier, 48 for the inventory supervisor.
    return {
      employeeId: `emp_${businessId}_${String(index + 1).padStart(3, "0")}`,
      businessId,
      userId: person.userId,
      employeeCode: person.code,
      firstName: person.firstName,
      lastName,
      displayName: `${person.firstName} ${lastName}`,
      phone: `+91 90000 0000${index + 1}`,
      email: `${person.firstName.toLowerCase()}.${person.mailbox}@example.com`,
      departmentId: departmentIdOf(businessId, person.department),
      designationTitle: person.title,
      joiningDate: person.joined,
      employmentType: "FULL_TIME",
      status: "ACTIVE",
      ...(person.branchId && { branchId: person.branchId }),
      ...(person.counterId && { counterId: person.counterId }),
      assignedRoleIds: [roleIdOf(businessId, person.role)],
      ...made,
      lastLoginAt: new Date(Date.parse(at) - person.hoursAgo * 60 * 60 * 1000).toISOString(),
      lastActiveAt: at,
    };
  });
  // The assertion holds because samplePeople is a fixed list that is not empty.
  const owner = employees[0]!;
  // Sessions and invitations begin empty, while the audit log begins with one entry for the owner.
  return {
    employees,
    departments: departments.map(([code, name, description]) => ({
      departmentId: departmentIdOf(businessId, code),
      businessId,
      code,
      name,
      description,
      isSystem: true,
      ...made,
    })),
    designations: designations.map(([title, level, description], index) => ({
      designationId: `des_${businessId}_${index + 1}`,
      businessId,
      title,
      level,
      description,
      ...made,
    })),
    roles: SYSTEM_ROLE_TYPES.map((code) => {
      // The name is derived from the code: "INVENTORY_STAFF" is shown as "Inventory Staff".
      const name = formatRoleCodeLabel(code);
      // The permissions are copied, so that no two businesses share an array with each other or
      // with the constant.
      return {
        roleId: roleIdOf(businessId, code),
        businessId,
        name,
        code,
        description: `Default system role for ${name}`,
        permissions: [...SYSTEM_ROLE_PERMISSIONS[code]],
        isSystem: true,
        systemRoleType: code,
        status: "ACTIVE",
        ...made,
      };
    }),
    sessions: [],
    invitations: [],
    auditLog: [
      {
        logId: `log_${businessId}_init`,
        timestamp: at,
        businessId,
        eventType: "EMPLOYEE_CREATED",
        actorId: owner.userId!,
        actorName: owner.displayName,
        actorRole: "OWNER",
        targetEmployeeId: owner.employeeId,
        targetEmployeeName: owner.displayName,
        details: "Initial system owner profile and standard role matrix initialized",
      },
    ],
  };
}
