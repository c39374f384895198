import { defineRecordList } from "../../utils/books/recordList.ts";

export interface MarginRecord {
  id: string;
  itemName: string;
  /** The bill's number, or an IMEI, chassis or batch number. */
  identifier: string;
  category?: string;
  purchaseDate: string;
  soldDate?: string;
  purchasePrice: number;
  refurbishmentCost: number;
  laborCost: number;
  totalCostToDealer: number;
  sellingPrice: number;
  netProfit: number;
  profitMarginPercent: number;
  customerName?: string;
  status: "SOLD" | "IN_STOCK";
}

export const MARGINS_UPDATED_EVENT = "tolvenu:margins-updated";
/** What was written down by hand; margins of bills follow from the bills. */
export const addedMargins = defineRecordList<MarginRecord>({
  prefix: "tolvenu_margin_records_v1_",
  updatedEvent: MARGINS_UPDATED_EVENT,
  backup: "shop",
  reset: "never",
});
