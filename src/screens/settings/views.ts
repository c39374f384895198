import type { AreaViews } from "../../ui/page/view.ts";

export const settingsViews: AreaViews = {
  "backup-data": { load: () => import("./backup/BackupRestoreScreen.tsx") },
  "help-support": { load: () => import("./help/HelpSupportScreen.tsx") },
  settings: { load: () => import("./SettingsScreen.tsx") },
};
