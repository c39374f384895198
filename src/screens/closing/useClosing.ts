import { useEffect, useMemo, useRef } from "react";
import { computeCounterClosingSummary, computeLocalClosingSummary, soldOn } from "../../engines/closing/index.ts";
import {
  RAW_MATERIAL_SUPPLIERS_UPDATED_EVENT,
  RawMaterialSupplierEngine,
} from "../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { STAFF_PAYROLL_UPDATED_EVENT, StaffPayrollEngine } from "../../engines/staff/staffPayrollEngine.ts";
import type { DayKey } from "../../shared/days.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useServer } from "../../ui/page/useServer.ts";
import { lastDays } from "../../ui/reports/DayBars.tsx";
import type { DailyClosingReport, LocalClosingSummary } from "../../utils/closing/index.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";

export type ShownClosing = LocalClosingSummary | (DailyClosingReport & Partial<LocalClosingSummary>);

const events = [
  RESTAURANT_OMNI_UPDATED_EVENT,
  RAW_MATERIAL_SUPPLIERS_UPDATED_EVENT,
  STAFF_PAYROLL_UPDATED_EVENT,
  DUKAN_STORE_UPDATED_EVENT,
];

/** The closing of a day: this device's own, unless the server has heard of more bills. */
export function useClosing(businessId: string, day: DayKey, today: DayKey, isRestaurant: boolean) {
  // Books are values that never change: the same ones mean that nothing was booked since.
  const books = useStore(
    () => [
      RestaurantOmniEngine.getState(businessId),
      RawMaterialSupplierEngine.getState(businessId),
      StaffPayrollEngine.getState(businessId),
      DukanStoreEngine.getState(businessId),
    ],
    events,
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the engines read the books that are named here
  const own = useMemo(
    () => (isRestaurant ? computeLocalClosingSummary : computeCounterClosingSummary)(businessId, day),
    [businessId, day, isRestaurant, books],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the engines read the books that are named here
  const sold = useMemo(
    () => lastDays(today, 14, (one) => soldOn(businessId, one, isRestaurant)),
    [businessId, today, isRestaurant, books],
  );
  const path = isRestaurant ? `/api/tenants/closing-report?date=${encodeURIComponent(day)}` : undefined;
  const { answer: fetched, refresh: refreshReport } = useServer<{ report: DailyClosingReport }>(path, businessId);
  const { answer: archive, refresh: refreshArchive } = useServer<{ dates: DayKey[] }>(
    "/api/tenants/closing-report/archive",
    businessId,
  );
  // With another day chosen, or a new one begun, the server may know more as well.
  const seen = useRef({ day, today });
  useEffect(() => {
    if (seen.current.day === day && seen.current.today === today) return;
    if (seen.current.day === day) void refreshReport();
    seen.current = { day, today };
    void refreshArchive();
  }, [day, today, refreshReport, refreshArchive]);

  const report = fetched?.report;
  const shown: ShownClosing = report && report.billsCount > own.billsCount ? report : own;
  // The server may have heard of more bills of the day that is shown.
  const days = sold.map((one) => (one.day === day ? { day, amount: shown.billedSales } : one));
  return { closing: shown, days, savedDays: Array.isArray(archive?.dates) ? archive.dates : [] };
}
