import { Refused } from "../../shared/refused.ts";
/** Who may open which report. A role is read in any case of letters, a right exactly as it is written. */

export type ReportRight =
  | "reports.view"
  | `${"sales" | "purchase" | "inventory" | "expense" | "payment" | "customer" | "receivables"}.report.view`
  | `${"supplier" | "payables" | "ledger"}.report.view`;

const runTheShop = new Set(["SUPER_ADMIN", "ADMIN", "CLIENT_ADMIN", "OWNER", "MANAGER", "ACCOUNTANT"]);
const ofBillers = ["reports.view", "sales.report.view", "customer.report.view", "inventory.report.view"];
const others: Readonly<Record<string, readonly string[] | undefined>> = {
  STAFF_BILLER: ofBillers,
  BILLER: ofBillers,
  VIEWER: ["reports.view"],
};

export function hasReportPermission(
  role: string | undefined,
  right: ReportRight | (string & {}) = "reports.view",
): boolean {
  const code = String(role ?? "").toUpperCase();
  return runTheShop.has(code) || (Object.hasOwn(others, code) && others[code]!.includes(right));
}

export function assertReportPermission(role: string | undefined, right: ReportRight = "reports.view"): void {
  if (hasReportPermission(role, right)) return;
  throw new Refused("PERMISSION_DENIED", `PERMISSION_DENIED: User role "${role}" does not have "${right}" permission.`);
}

/** `ownBusinessId` is the caller's. */
export function assertSameTenant(businessId: string | undefined, ownBusinessId: string | undefined): void {
  if (businessId && businessId === ownBusinessId) return;
  throw new Refused(
    "PERMISSION_DENIED",
    `TENANT_ISOLATION_VIOLATION: Cross-tenant report access denied for business ${ownBusinessId ?? ""}.`,
  );
}
