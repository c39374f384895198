import { type ReactNode, useCallback, useEffect, useMemo, useState } from "react";
import { type IndustryType, resolveIndustryType } from "../../../config/industryRegistry/counter.ts";
import { safeStorage } from "../../../utils/safeStorage.ts";
import { describeIndustry, IndustryContext } from "../useIndustry.ts";

export const ACTIVE_INDUSTRY_STORAGE_KEY = "quenvo_active_industry";
export const ACTIVE_TENANT_ID_STORAGE_KEY = "quenvo_active_tenant_id";

export function IndustryProvider({ children, initialIndustry }: { children: ReactNode; initialIndustry?: string }) {
  const [category, setCategory] = useState(
    () => initialIndustry || safeStorage.getItem(ACTIVE_INDUSTRY_STORAGE_KEY) || "SWEETS_BAKERY_FOOD",
  );

  const setIndustry = useCallback((chosen: string): IndustryType => {
    const industry = resolveIndustryType(chosen);
    setCategory(chosen);
    safeStorage.setItem(ACTIVE_INDUSTRY_STORAGE_KEY, industry);
    return industry;
  }, []);

  useEffect(() => {
    if (initialIndustry) setIndustry(initialIndustry);
  }, [initialIndustry, setIndustry]);

  const value = useMemo(
    () =>
      describeIndustry(category, {
        setIndustry,
        syncTenantIndustry: (businessId, chosen) => {
          safeStorage.setItem(ACTIVE_TENANT_ID_STORAGE_KEY, businessId);
          return setIndustry(chosen);
        },
      }),
    [category, setIndustry],
  );
  return <IndustryContext value={value}>{children}</IndustryContext>;
}
