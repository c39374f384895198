import { KHATA_EVENTS } from "../../../engines/account/khata.ts";
import { getPendingUdhaar, type PendingUdhaar } from "../../../engines/messageRounds/index.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";

/** Whoever owes something at this moment, largest amount first. */
export const useDebtors = (businessId: string): PendingUdhaar[] =>
  useStore(() => getPendingUdhaar(businessId), KHATA_EVENTS);
