/** What a provider's action does when somebody starts it by hand, and the sentence that it ends with. */
import { GoogleWorkspaceAdapters, IntegrationSyncEngine } from "../../engines/integrations/index.ts";
import { nowMs } from "../../shared/clock.ts";
import { Refused } from "../../shared/refused.ts";

interface Asked {
  businessId: string;
  businessName: string;
  providerId: string;
  actionId: string;
}

const utcDay = (daysAhead = 0): string => new Date(nowMs() + daysAhead * 86_400_000).toISOString().slice(0, 10);

const google: Record<string, ((shop: Pick<Asked, "businessId" | "businessName">) => Promise<string>) | undefined> = {
  google_drive: async ({ businessId, businessName }) => {
    await GoogleWorkspaceAdapters.createBusinessFolderHierarchy(businessId, businessName);
    return "Created Google Drive business folder hierarchy!";
  },
  google_sheets: async (shop) => {
    const invoice = { invoiceNo: "INV-2026-081", date: utcDay(), customerName: "Meena Traders" };
    const amounts = { subtotal: 2500, cgst: 225, sgst: 225, igst: 0, total: 2950, paymentMode: "UPI" };
    await GoogleWorkspaceAdapters.exportSalesRegisterToSheets({ ...shop, salesRecords: [{ ...invoice, ...amounts }] });
    return "Exported latest Sales Register to Google Sheets!";
  },
  google_calendar: async ({ businessId }) => {
    await GoogleWorkspaceAdapters.scheduleCalendarEvent({
      businessId,
      title: "Payment Follow-up: Meena Traders",
      description: "Amount: Rs 12,400 due",
      eventDate: utcDay(3),
    });
    return "Scheduled payment reminder on Google Calendar!";
  },
};

/** Throws the sentence of an action that failed. */
export async function runProviderAction({ providerId, actionId, ...shop }: Asked): Promise<string> {
  const own = google[providerId];
  if (own) return own(shop);
  const { businessId } = shop;
  const asked = { businessId, providerId, actionId, direction: "OUTBOUND", totalRecords: 5 } as const;
  const { status, errorSummary } = await IntegrationSyncEngine.executeJob(IntegrationSyncEngine.createJob(asked).id);
  if (status !== "SUCCESS")
    throw new Refused("ACTION_FAILED", errorSummary ?? `Action ${actionId} was done in part only.`);
  return `Action ${actionId} executed successfully!`;
}
