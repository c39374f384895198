import type { PurchasePaymentTerms, PurchaseReturnStatus, PurchaseStatus } from "../../engines/purchases/index.ts";
import type { BadgeTone } from "../../ui/kit/figures/StateBadge.tsx";

export const statusTones: Readonly<Record<PurchaseStatus, BadgeTone>> = {
  DRAFT: "yellow",
  PENDING: "yellow",
  COMPLETED: "green",
  CANCELLED: "gray",
  FAILED: "red",
};

export const termsTones: Readonly<Record<PurchasePaymentTerms, BadgeTone>> = {
  CASH: "green",
  CREDIT: "yellow",
  PARTIAL: "blue",
};

export const returnTones: Readonly<Record<PurchaseReturnStatus, BadgeTone>> = {
  DRAFT: "yellow",
  COMPLETED: "green",
  CANCELLED: "yellow",
  VOIDED: "red",
  FAILED: "red",
};
