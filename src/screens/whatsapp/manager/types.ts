import type {
  WhatsAppAccount,
  WhatsAppActor,
  WhatsAppAuditLog,
  WhatsAppMessage,
  WhatsAppOverviewStats,
  WhatsAppTemplate,
} from "../../../engines/whatsappBusiness/index.ts";
import type { Toasts } from "../../../ui/kit/hooks/useToast.ts";
import type { Customer } from "../../../utils/customerEngine/index.ts";

/** What every tab of the console looks at. */
export interface Manager {
  businessId: string;
  branchId: string | undefined;
  actor: WhatsAppActor;
  say: Toasts;
  stats: WhatsAppOverviewStats;
  accounts: readonly WhatsAppAccount[];
  templates: readonly WhatsAppTemplate[];
  messages: readonly WhatsAppMessage[];
  auditLogs: readonly WhatsAppAuditLog[];
  customers: readonly Customer[];
}
