import type { AreaViews } from "../../ui/page/view.ts";

export const printingViews: AreaViews = {
  hardware: { load: () => import("./hardware/HardwareManagerScreen.tsx") },
};
