export type OfflineQueueType = "BILL" | "EXPENSE" | "KHATA_DEBIT" | "KHATA_PAYMENT" | "STOCK_UPDATE" | "STAFF_ADVANCE";

export interface OfflineQueueItem {
  queueId: string;
  tenantId: string;
  type: OfflineQueueType;
  label: string;
  createdAt: string;
  payload: Record<string, unknown>;
}
