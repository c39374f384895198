import type { AreaViews } from "../../ui/page/view.ts";

export const whatsAppViews: AreaViews = {
  "whatsapp-connect": { load: () => import("./WhatsAppConnectHub.tsx") },
};
