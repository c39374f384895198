import { inUnit, isMeasured, isStrip } from "../../shared/units.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";

/** The unit that a typed quantity is read by; none for one of the shop's own that it sells in parts, as any number will do. */
export function typedUnit(businessId: string, unit = ""): string {
  if (isMeasured(unit) || isStrip(unit)) return unit;
  const units = productCatalogEngine.getBusinessUnits(businessId);
  return units.some(({ code, allowDecimal }) => allowDecimal && inUnit(1, unit, code) === 1) ? "" : unit;
}
