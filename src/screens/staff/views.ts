import type { AreaViews } from "../../ui/page/view.ts";

export const staffViews: AreaViews = {
  staff: { load: () => import("./StaffManagerScreen.tsx") },
};
