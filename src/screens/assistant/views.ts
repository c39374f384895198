import type { AreaViews } from "../../ui/page/view.ts";

export const assistantViews: AreaViews = {
  "ai-assistant": { load: () => import("./AiCopilotScreen.tsx") },
};
