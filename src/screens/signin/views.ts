import type { AreaViews } from "../../ui/page/view.ts";

export const signInViews: AreaViews = {
  "onboarding-wizard": { load: () => import("./wizard/OnboardingWizard.tsx") },
  "user-profile": { load: () => import("./profile/UserProfileScreen.tsx") },
};
