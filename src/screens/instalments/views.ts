import type { AreaViews } from "../../ui/page/view.ts";

export const instalmentViews: AreaViews = {
  "emi-manager": { load: () => import("./EmiManagerScreen.tsx") },
  "emi-device-lock": { load: () => import("./EmiDeviceLockScreen.tsx") },
};
