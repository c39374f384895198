import {
  STAFF_MODULES,
  STAFF_ROLE_PRESETS,
  type StaffAccessLevel,
  type StaffModuleKey,
} from "../../shared/staffModules.ts";
import { useIndustry } from "../../ui/page/useIndustry.ts";

const atTables: ReadonlySet<string> = new Set(["KDS_KITCHEN", "TABLES", "WAITER", "CHEF_KITCHEN"]);

/** What a shop without tables opens by the same right. */
const shopTexts: Partial<Record<StaffModuleKey, { label: string; hindiHint: string }>> = {
  MENU_CATEGORIES: { label: "Products & Categories", hindiHint: "Items, prices & categories" },
};

/** The rights and roles that this trade has. Whoever is a waiter already stays one in sight. */
export function useStaffTrade() {
  const { isRestaurant } = useIndustry();
  const isOffered = ({ key }: { key: string }) => isRestaurant || !atTables.has(key);
  return {
    modules: STAFF_MODULES.filter(isOffered).map((module) =>
      isRestaurant ? module : { ...module, ...shopTexts[module.key] },
    ),
    rolesFor: (level: StaffAccessLevel) =>
      STAFF_ROLE_PRESETS.filter((role) => role.key === level || isOffered(role)).map(({ key, label }) => ({
        value: key,
        label,
      })),
    /** What nobody can see ticked is not given: a grocer's helper would begin in an empty kitchen. */
    offered: (keys: readonly StaffModuleKey[]) => keys.filter((key) => isOffered({ key })),
  };
}
