/** What the signed-in person may open, and the stamp they leave on tickets and bills. */
import { nowIso } from "../../shared/clock.ts";
import {
  ALL_STAFF_MODULE_KEYS,
  getDefaultViewForModules,
  isAdminRoleCode,
  type StaffAccessLevel,
  type StaffModuleKey,
  sanitizeAllowedModules,
} from "../../shared/staffModules.ts";
import { type ActorRole, currentActor } from "../actor.ts";
import { type AuthUser, getCurrentUser } from "../apiBase.ts";

export interface AccessLevelMeta {
  label: string;
  shortLabel: string;
  roleTitle: string;
  description: string;
  allowedSummary: string;
  restrictedSummary: string;
}

const accessLevels: Record<StaffAccessLevel, AccessLevelMeta> = {
  CO_ADMIN: {
    label: "Co-Admin (Partner)",
    shortLabel: "Co-Admin",
    roleTitle: "Co-Admin (Partner)",
    description:
      "Full Partner Admin sharing the same live shop data, Dashboard, Billing, Expenses, Galla & Reports (max 3 total Admins per shop).",
    allowedSummary: "Full Admin Operations + Shared Live Shop Data",
    restrictedSummary: "Only Primary Owner can manage Co-Admin accounts",
  },
  CHEF_KITCHEN: {
    label: "Kitchen Chef",
    shortLabel: "Chef / Kitchen",
    roleTitle: "Chef / Kitchen Staff",
    description:
      "Dedicated Chef Kitchen Dashboard showing live KOTs with Table, Waiter Name, Notes & 1-tap Prepare -> Ready.",
    allowedSummary: "Live Kitchen KOT Display & Order Bump",
    restrictedSummary: "Only Admin-checked modules are visible",
  },
  WAITER: {
    label: "Waiter / Captain",
    shortLabel: "Waiter",
    roleTitle: "Waiter Staff",
    description:
      "Mobile-friendly Waiter App: Tap Table (Vacant/Busy/Booked), pick Half/Full dishes + cooking notes & send KOT.",
    allowedSummary: "Table Floor, Order Taking & Send KOT (with Waiter Name)",
    restrictedSummary: "Only Admin-checked modules are visible",
  },
  MANAGER: {
    label: "Manager",
    shortLabel: "Manager",
    roleTitle: "Manager",
    description: "Floor & Operations Manager with customizable module permissions.",
    allowedSummary: "Custom Admin-Selected Modules (Billing, Kitchen, Stock, Reports)",
    restrictedSummary: "Staff Password/Permission setup remains Owner-only",
  },
  HELPER: {
    label: "Helper",
    shortLabel: "Helper",
    roleTitle: "Helper",
    description: "Helper / Support account with strict Admin-checked screens only.",
    allowedSummary: "Custom Admin-Selected Screens",
    restrictedSummary: "All unchecked screens hidden & blocked",
  },
  CASHIER: {
    label: "Cashier",
    shortLabel: "Cashier",
    roleTitle: "Cashier Staff",
    description:
      "Cashier Dashboard for POS Bill Creation, Udhaar Khata Entry & Recovery, and Daily Expense (Kharcha) entry.",
    allowedSummary: "Touch POS Billing, Udhaar Khata & Daily Expense Entry",
    restrictedSummary: "Only Admin-checked modules are visible",
  },
};

export const getAccessLevelMeta = (accessLevel: unknown): AccessLevelMeta =>
  Object.hasOwn(accessLevels, String(accessLevel))
    ? accessLevels[accessLevel as StaffAccessLevel]
    : accessLevels.CASHIER;

/** The owner and unknown codes have no level. */
export function parseStaffAccessFromRoleCode(roleCode: unknown): StaffAccessLevel | undefined {
  const code = String(roleCode ?? "")
    .trim()
    .toUpperCase();
  if (code === "" || code === "OWNER") return undefined;
  if (code.includes("CO_ADMIN")) return "CO_ADMIN";
  if (code.includes("CHEF") || code.includes("KOT")) return "CHEF_KITCHEN";
  if (code.includes("WAITER")) return "WAITER";
  if (code.includes("MANAGER")) return "MANAGER";
  if (code.includes("HELPER")) return "HELPER";
  return code.includes("CASHIER") || code.includes("BILLING") || code.startsWith("STAFF_") ? "CASHIER" : undefined;
}

export interface ActiveStaffSession {
  mode: "OWNER" | "STAFF";
  isCoAdmin: boolean;
  isPrimaryOwner: boolean;
  staffId: string;
  staffName: string;
  staffIdentifier: string;
  role: string;
  staffTitle: string;
  accessLevel: StaffAccessLevel | "OWNER";
  staffRoleKind: StaffAccessLevel | "OWNER";
  allowedModules: StaffModuleKey[];
  defaultView: string;
  hideOwnerProfit: boolean;
  hideDeleteAndRecycleBin: boolean;
  hideSupplierPayments: boolean;
  canAccessBilling: boolean;
  canAccessKot: boolean;
  canAccessStock: boolean;
  canAccessKhata: boolean;
  canAccessExpenseEntry: boolean;
  loggedInAt: string;
}

let last: { signedIn: string; session: ActiveStaffSession } | undefined;

/** The same object until somebody else signs in or the person's rights change, so that screens can compare it. */
export function getActiveSession(): ActiveStaffSession {
  const user = getCurrentUser();
  const signedIn = JSON.stringify(user);
  if (last?.signedIn !== signedIn) last = { signedIn, session: sessionOf(user) };
  return last.session;
}

function sessionOf(user: AuthUser | null): ActiveStaffSession {
  const { role } = currentActor(user);
  const isAdmin = role !== "STAFF";
  const level = isAdmin ? "OWNER" : staffLevel(user?.role);
  const allowedModules = isAdmin
    ? [...ALL_STAFF_MODULE_KEYS]
    : sanitizeAllowedModules(user?.allowedModules, user?.role);
  const may = (...keys: StaffModuleKey[]) => keys.some((key) => allowedModules.includes(key));
  const texts = {
    OWNER: { name: "Store Admin (Owner)", role: "OWNER", title: "Primary Admin (Owner)" },
    CO_ADMIN: { name: "Co-Admin", role: "CO_ADMIN", title: user?.staffTitle || "Co-Admin" },
    STAFF: {
      name: "Staff Member",
      role: user?.staffTitle || getAccessLevelMeta(level).roleTitle,
      title: user?.staffTitle || getAccessLevelMeta(level).label,
    },
  }[role];

  return {
    mode: isAdmin ? "OWNER" : "STAFF",
    isCoAdmin: role === "CO_ADMIN",
    isPrimaryOwner: role === "OWNER",
    staffId: user?.id || "owner",
    staffName: user?.fullName || user?.name || texts.name,
    staffIdentifier: user?.email || user?.phoneNumber || "",
    role: texts.role,
    staffTitle: texts.title,
    accessLevel: role === "CO_ADMIN" ? "CO_ADMIN" : level,
    staffRoleKind: level,
    allowedModules,
    defaultView: isAdmin ? "dashboard" : getDefaultViewForModules(allowedModules, level),
    hideOwnerProfit: !may("REPORTS_CLOSING"),
    hideDeleteAndRecycleBin: !isAdmin,
    hideSupplierPayments: !may("RAW_MATERIALS"),
    canAccessBilling: may("POS_BILLING"),
    canAccessKot: may("KDS_KITCHEN"),
    canAccessStock: may("INVENTORY_STOCK", "MENU_CATEGORIES"),
    canAccessKhata: may("CUSTOMERS_KHATA"),
    canAccessExpenseEntry: may("PAYMENTS_EXPENSES"),
    loggedInAt: nowIso(),
  };
}

/** A code that names no level still belongs to staff: only known admin codes are admins. */
const staffLevel = (roleCode: unknown): StaffAccessLevel => {
  const level = parseStaffAccessFromRoleCode(roleCode);
  return level && !isAdminRoleCode(level) ? level : "CASHIER";
};

export const hasModuleAccess = (moduleKey: StaffModuleKey): boolean =>
  getActiveSession().allowedModules.includes(moduleKey);

export interface ActorAttribution {
  actorId: string;
  actorName: string;
  actorRole: ActorRole;
  roleLabel: string;
  displayLabel: string;
}

export function getCurrentActorAttribution(): ActorAttribution {
  const { id, name, role, roleLabel, label } = currentActor();
  return {
    actorId: id ?? role.toLowerCase(),
    actorName: name,
    actorRole: role,
    roleLabel,
    displayLabel: label,
  };
}
