/** How much each provider was used in a month. */
import { nowIso } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { roundHalfUp } from "../../shared/money.ts";
import { monthlyKeyOf } from "./keys.ts";
import { memory } from "./memory.ts";
import type { IntegrationUsageRecord } from "./types.ts";

/**
 * Whatever is left out counts as 0, so a caller names only what it has used.
 */
interface Usage {
  businessId: string;
  providerId: string;
  apiCalls?: number;
  syncs?: number;
  messages?: number;
  exports?: number;
  storageBytes?: number;
}

const thisMonth = (): string => todayKey().slice(0, 7);
const megabyte = 1_048_576;

export const IntegrationUsageTracker = {
  // Adds to what the month already holds instead of replacing it: 6 calls and then 1 more make 7.
  // The first use in a month finds no earlier record and starts from 0. The id is built from
  // business, provider and month, so it stays the same while the counts grow.
  recordUsage(used: Usage): IntegrationUsageRecord {
    const { businessId, providerId, apiCalls = 0, syncs = 0, messages = 0, exports = 0, storageBytes = 0 } = used;
    const month = thisMonth();
    const key = monthlyKeyOf(businessId, providerId, month);
    const before = memory.now.usage.get(key);
    const record: IntegrationUsageRecord = {
      id: `usg_${businessId}_${providerId}_${month}`,
      businessId,
      providerId,
      month,
      apiCallsCount: (before?.apiCallsCount ?? 0) + apiCalls,
      syncsCount: (before?.syncsCount ?? 0) + syncs,
      messagesSentCount: (before?.messagesSentCount ?? 0) + messages,
      exportsGeneratedCount: (before?.exportsGeneratedCount ?? 0) + exports,
      storageBytesUsed: (before?.storageBytesUsed ?? 0) + storageBytes,
      lastActivityAt: nowIso(),
    };
    memory.now.usage.set(key, record);
    // A copy goes out, so that a caller who changes it does not change the stored counts.
    return { ...record };
  },

  // The month has to match exactly, and the default is worked out anew at each call. With no use
  // in that month the list is empty.
  getUsageForBusiness: (businessId: string, month = thisMonth()): IntegrationUsageRecord[] =>
    [...memory.now.usage.values()]
      .filter((record) => record.businessId === businessId && record.month === month)
      .map((record) => ({ ...record })),

  // Covers the current month over all providers of the business. Bytes are summed before they are
  // divided and rounded: three files of 40,000 bytes come to about 0.11 MB and show as 0.1, while
  // rounding each one first would give 0.
  getAggregatedStats(businessId: string) {
    const records = IntegrationUsageTracker.getUsageForBusiness(businessId);
    const total = (countOf: (record: IntegrationUsageRecord) => number) =>
      records.reduce((sum, record) => sum + countOf(record), 0);
    return {
      totalApiCalls: total(({ apiCallsCount }) => apiCallsCount),
      totalMessages: total(({ messagesSentCount }) => messagesSentCount),
      totalExports: total(({ exportsGeneratedCount }) => exportsGeneratedCount),
      totalStorageMb: roundHalfUp(total(({ storageBytesUsed }) => storageBytesUsed) / megabyte, 1),
    };
  },
};
