import { STAFF_ROLE_PRESETS, type StaffAccessLevel, type StaffModuleKey } from "../../shared/staffModules.ts";

interface Rights {
  accessLevel: StaffAccessLevel;
  staffTitle: string;
  modules: StaffModuleKey[];
}

/** Another role brings its title. A login that exists keeps what its owner has ticked, unless it was a partner's. */
export function rightsAfterRoleChange(
  key: string | null,
  { accessLevel, modules }: Pick<Rights, "accessLevel" | "modules">,
  isNew = false,
): Partial<Rights> {
  const preset = STAFF_ROLE_PRESETS.find((known) => known.key === key);
  if (!preset) return {};
  // A partner may open everything; as a waiter he begins with what waiters open.
  const wasPartner = accessLevel === "CO_ADMIN" && preset.key !== "CO_ADMIN";
  const startsAnew = isNew || wasPartner;
  return {
    accessLevel: preset.key,
    staffTitle: preset.roleTitle,
    modules: startsAnew ? [...preset.defaultModules] : modules,
  };
}
