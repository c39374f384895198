import type { AreaPages } from "../../ui/view.ts";

export const welcomePages: AreaPages = {
  landing: { load: () => import("./WelcomePage.tsx") },
};
