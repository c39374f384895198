/** How the dashboard speaks of petty expenses. */
import { useMemo } from "react";
import type { DayKey } from "../../../shared/days.ts";
import { inPeriod, type Period } from "../../../ui/kit/hooks/days.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import {
  DUKAN_STORE_UPDATED_EVENT,
  DukanStoreEngine,
  type PettyExpense,
} from "../../../utils/dukanStoreEngine/index.ts";

const sources: Readonly<Record<string, string>> = { OWNER_PERSONAL: "Owner Pocket", UPI: "UPI" };

export const sourceLabel = ({ paymentSource }: PettyExpense): string => sources[paymentSource] ?? "Gallay Ka Cash";

export function useExpenses(
  businessId: string,
  period: Period,
  customDay: DayKey,
  today: DayKey,
): readonly PettyExpense[] {
  const expenses = useStore(() => DukanStoreEngine.getState(businessId).expenses, DUKAN_STORE_UPDATED_EVENT);
  return useMemo(
    () => expenses.filter(({ createdAt }) => inPeriod(createdAt, period, customDay, today)),
    [expenses, period, customDay, today],
  );
}
