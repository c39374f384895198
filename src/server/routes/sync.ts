/** Pages hand in here what they noted while the network was away; each entry is acknowledged once. */
import { nowIso } from "../../shared/clock.ts";
import { wholeBooks } from "../http/body.ts";
import { Reply, type Route } from "../http/route.ts";
import { deposit, type Receipt } from "../sync/receipts.ts";

const longestBatch = 200;

export const syncRoutes: Route[] = [
  {
    method: "POST",
    path: "/api/sync/batch",
    guard: "tenant",
    largestBody: wholeBooks,
    handle: async ({ body, tenant }) => {
      const serverTime = nowIso();
      const items = Array.isArray(body.items) ? body.items.slice(0, longestBatch) : [];
      const receipts = items
        .map((item) => toReceipt(item, tenant.tenantId, serverTime))
        .filter(({ queueId }) => queueId !== "");
      if (receipts.length === 0) return { syncedIds: [], duplicateIds: [], syncedCount: 0, serverTime };
      try {
        const { syncedIds, duplicateIds } = await deposit(receipts);
        return { syncedIds, duplicateIds, syncedCount: syncedIds.length, serverTime };
      } catch (error) {
        console.error("[Sync] Receipts could not be written:", (error as Error).message);
        return new Reply(500, { success: false, error: "Offline batch sync failed" });
      }
    },
  },
];

function toReceipt(item: unknown, tenantId: string, syncedAt: string): Receipt {
  const { queueId, type, label, createdAt, payload } = (item ?? {}) as Record<string, unknown>;
  return {
    queueId: text(queueId).slice(0, 500),
    tenantId,
    type: text(type).slice(0, 40) || "UNKNOWN",
    label: text(label).slice(0, 200) || "Offline Entry",
    createdAt: text(createdAt) || syncedAt,
    syncedAt,
    payload: typeof payload === "object" && payload ? payload : {},
  };
}

const text = (value: unknown): string =>
  typeof value === "string" || typeof value === "number" ? String(value).trim() : "";
