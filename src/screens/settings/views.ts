import type { AreaViews } from "../../ui/page/view.ts";

export const settingsViews: AreaViews = {
  settings: { load: () => import("./SettingsScreen.tsx") },
};
