import type { AreaViews } from "../../ui/page/view.ts";

export const settingsViews: AreaViews = {
  "backup-data": { load: () => import("./backup/BackupRestoreScreen.tsx") },
  settings: { load: () => import("./SettingsScreen.tsx") },
};
