import type { AreaViews } from "../../ui/view.ts";

export const settingsViews: AreaViews = {
  settings: { load: () => import("./SettingsScreen.tsx") },
};
