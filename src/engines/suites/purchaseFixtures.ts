/** A supplier and a product of one's own for the suites that buy and send back. */
import { nowMs } from "../../shared/clock.ts";
import { type ProductInput, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { type SupplierActor, type SupplierInput, supplierEngine } from "../suppliers/index.ts";
import { fixtureMobile } from "./fixtures.ts";

/** Keeps names and numbers apart from those of earlier runs. */
export const suffix = (): string => String(nowMs()).slice(-4);

/** Its id, or the one that names no record when it is refused; the cases then fail at their first step. */
export function fixtureSupplier(
  businessId: string,
  actor: SupplierActor,
  input: Pick<SupplierInput, "name" | "customSupplierCode"> & Partial<SupplierInput>,
  fallbackId: string,
): string {
  const outcome = supplierEngine.createSupplier(businessId, actor, {
    supplierType: "BUSINESS",
    groupId: "grp_default",
    mobile: fixtureMobile(),
    creditLimit: 100000,
    creditDays: 30,
    ...input,
  });
  return outcome.success ? outcome.supplier.id : fallbackId;
}

export function fixtureProduct(
  businessId: string,
  actor: SupplierActor,
  input: Pick<ProductInput, "name" | "sku" | "barcode">,
  fallbackId: string,
): string {
  const taxConfig = { taxType: "TAXABLE", hsnCode: "8471", gstRate: 18, isInclusiveOfTax: false } as const;
  const prices = { purchasePrice: 100, sellingPrice: 150, mrp: 180 };
  const where = { categoryId: "cat_general", unitId: "unit_pcs", taxConfig };
  const outcome = productCatalogEngine.createProduct(businessId, { ...input, ...where, ...prices }, actor);
  return outcome.success ? outcome.product.id : fallbackId;
}
