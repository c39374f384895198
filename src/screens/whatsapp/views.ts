import type { AreaViews } from "../../ui/page/view.ts";

export const whatsAppViews: AreaViews = {
  whatsapp: { load: () => import("./WhatsAppManagerScreen.tsx") },
  "whatsapp-connect": { load: () => import("./WhatsAppConnectHub.tsx") },
};
