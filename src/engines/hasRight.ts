/**
 * Who may do what in the back office. Those who run the shop may do all; a biller only what the area's own list allows;
 * nobody else anything.
 */
const runTheShop = new Set(["CLIENT_ADMIN", "OWNER", "MANAGER", "ACCOUNTANT"]);

export function hasRight<Right extends string>(
  role: string | undefined,
  right: Right,
  ofBillers: readonly NoInfer<Right>[],
): boolean {
  const code = String(role ?? "").toUpperCase();
  return runTheShop.has(code) || (code === "STAFF_BILLER" && ofBillers.includes(right));
}
