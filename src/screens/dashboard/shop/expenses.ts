/** What was spent in a period, as the dashboard lists it. */
import { useMemo } from "react";
import { type SpendingLine, spendingOf } from "../../../engines/account/spending.ts";
import type { DayKey } from "../../../shared/days.ts";
import { inPeriod, type Period } from "../../../ui/kit/hooks/days.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { DUKAN_STORE_UPDATED_EVENT } from "../../../utils/dukanStoreEngine/index.ts";

export function useExpenses(
  businessId: string,
  period: Period,
  customDay: DayKey,
  today: DayKey,
): readonly SpendingLine[] {
  const lines = useStore(() => spendingOf(businessId), DUKAN_STORE_UPDATED_EVENT);
  return useMemo(
    () => lines.filter(({ createdAt }) => inPeriod(createdAt, period, customDay, today)),
    [lines, period, customDay, today],
  );
}
