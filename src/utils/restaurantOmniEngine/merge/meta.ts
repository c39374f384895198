/** The shop's header and marks: each field by itself, the later change wins. */

import { withoutBlanks } from "../../../shared/given.ts";
import { later } from "../../../shared/stamps.ts";
import type { RestaurantMeta } from "../types.ts";

type Field = Exclude<keyof RestaurantMeta, "changedAt">;

/** The admin PIN's hash and what belongs to it: never one without the others. */
export const pinFields = [
  "adminSecurityPinHash",
  "adminSecurityPinLength",
  "adminSecurityPinUpdatedAt",
  "adminSecurityPinUpdatedBy",
] as const;

/** What staff's own work changes in the header: the drawer was cleared, the day begun anew. */
export const dayMarks = ["gallaClearedAtIso", "dayStartCutoffIso", "dayStartCutoffDateKey"] as const;

/** Carried as one, by a time of their own. */
export const fieldsWithOwnTime = new Set<string>([...pinFields, ...dayMarks]);

export const metaFieldsOf = (meta: RestaurantMeta | undefined): Field[] =>
  Object.keys(meta ?? {}).filter((field) => field !== "changedAt") as Field[];

/** When a field was last changed; the marks of drawer and day are times themselves. */
export function metaTimeOf(meta: RestaurantMeta, field: Field): string {
  if (pinFields.some((each) => each === field)) return meta.adminSecurityPinUpdatedAt ?? "";
  return (fieldsWithOwnTime.has(field) ? String(meta[field] ?? "") : meta.changedAt?.[field]) ?? "";
}

/**
 * `undated` says whose value holds where a side does not know when it changed the field: the server takes what
 * arrives, a device keeps its own.
 */
export function joinMeta(
  stored: RestaurantMeta | undefined,
  arrived: RestaurantMeta | undefined,
  undated: "stored" | "arrived",
): RestaurantMeta | undefined {
  if (!arrived || !stored) return stored ?? arrived;
  const joined: RestaurantMeta = { ...stored };
  const changedAt: Record<string, string> = { ...stored.changedAt };

  for (const field of metaFieldsOf(arrived)) {
    if (fieldsWithOwnTime.has(field)) continue;
    const there = stored.changedAt?.[field];
    const here = arrived.changedAt?.[field];
    const isLater = here ? !there || here >= there : undated === "arrived";
    if (!isLater && stored[field] !== undefined) continue;
    Object.assign(joined, { [field]: arrived[field] });
    if (here) changedAt[field] = here;
  }

  joined.gallaClearedAtIso = later(stored.gallaClearedAtIso, arrived.gallaClearedAtIso);
  if ((arrived.dayStartCutoffIso ?? "") > (stored.dayStartCutoffIso ?? "")) {
    joined.dayStartCutoffIso = arrived.dayStartCutoffIso;
    joined.dayStartCutoffDateKey = arrived.dayStartCutoffDateKey;
  }
  // Of two set at one moment every copy takes the same.
  const pinKey = (meta: RestaurantMeta) => `${meta.adminSecurityPinUpdatedAt ?? ""} ${meta.adminSecurityPinHash}`;
  const isWhole = !!arrived.adminSecurityPinUpdatedAt && arrived.adminSecurityPinHash !== undefined;
  const isNewerPin = isWhole && pinKey(arrived) > pinKey(stored);
  if (isNewerPin || (arrived.adminSecurityPinHash && !stored.adminSecurityPinHash)) {
    for (const field of pinFields) Object.assign(joined, { [field]: arrived[field] });
  }
  if (Object.keys(changedAt).length > 0) joined.changedAt = changedAt;
  return withoutBlanks(joined);
}
