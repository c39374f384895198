import type { AiRequestContext } from "./types.ts";

export type Asker = Pick<AiRequestContext, "userRole" | "permissions">;

/** Whoever runs the shop may ask everything; others need one of the keys. */
export function hasAiPermission({ userRole, permissions }: Asker, required: readonly string[]): boolean {
  if (/ADMIN|OWNER/.test(userRole.toUpperCase())) return true;
  return required.length > 0 && (permissions.includes("*") || required.some((key) => permissions.includes(key)));
}

/** Those that show what the shop sells in a day. */
export const seesTurnover = (asker: Asker): boolean =>
  hasAiPermission(asker, ["reports.view", "analytics.view", "reports.financial.view"]);
