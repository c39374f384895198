/** Whose changes of the books count: the owner's modules decide, on the device that sends and at the server alike. */
import type { StaffModuleKey } from "../../../shared/staffModules.ts";
import { cashModules, recordLists, rulesOf } from "./listRules.ts";
import { own } from "./marks.ts";
import { dayMarks } from "./meta.ts";
import { type MirrorName, mirrors } from "./mirrors.ts";

const writersOfOthers: Readonly<Record<string, readonly StaffModuleKey[]>> = {
  rawMaterialState: cashModules,
  staffPayrollState: cashModules,
  // And the dishes in them.
  categories: ["MENU_CATEGORIES", "INVENTORY_STOCK"],
} satisfies Record<MirrorName | "categories", readonly StaffModuleKey[]>;

/** Nothing for what everybody may write. */
function writersOf(group: string): readonly StaffModuleKey[] | undefined {
  const writers = rulesOf(group)?.writers ?? own(writersOfOthers, group);
  return writers === "everybody" ? undefined : writers;
}

/** The lists and mirrored books that not everybody may write. */
export const guardedLists = [...recordLists, ...mirrors].filter(writersOf);

/** For a member of the staff, and a key such as "bills/b1" or "rawMaterialState.payments/p1". */
export function mayWrite(key: string, modules: readonly StaffModuleKey[]): boolean {
  const [group = "", field = ""] = key.split("/", 2);
  const has = (wanted: readonly StaffModuleKey[]) => wanted.some((module) => modules.includes(module));
  const isDayMark = dayMarks.some((mark) => mark === field);
  if (group === "restaurantMeta") return field === "changedAt" || (isDayMark && has(cashModules));
  const wanted = writersOf(group.split(".")[0]!);
  return !wanted || has(wanted);
}
