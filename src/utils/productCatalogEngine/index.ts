/** The catalog: what each business sells, at which price and tax, filed by category, brand and unit. */
import { exportCatalogSnapshot, importCatalogSnapshot, readCatalog } from "./catalogBook.ts";
import {
  archiveCategory,
  createCategory,
  createUnit,
  getBusinessBrands,
  getBusinessCategories,
  getBusinessUnits,
} from "./filing.ts";
import {
  applyWeightedAverageCost,
  archiveProduct,
  createProduct,
  getBusinessProducts,
  getProductById,
  queryProducts,
  restoreProduct,
  searchProducts,
  setProductStocks,
  setUsualGstRate,
  updateProduct,
} from "./products.ts";

export { PRODUCT_PLACEHOLDER_IMAGE, SYSTEM_UNITS } from "../../data/productCatalogData.ts";
export { PRODUCT_CATALOG_UPDATED_EVENT } from "./catalogBook.ts";
export { isKeptInStock } from "./productRules.ts";
export type * from "./types.ts";

export const productCatalogEngine = {
  queryProducts,
  searchProducts,
  getBusinessProducts,
  getProductById,
  /** Nothing for another business's product: each catalog is its own. */
  getTenantProductById: getProductById,

  createProduct,
  updateProduct,
  archiveProduct,
  restoreProduct,
  applyWeightedAverageCost,
  setProductStocks,
  setUsualGstRate,

  getBusinessCategories,
  createCategory,
  archiveCategory,
  getBusinessBrands,
  getBusinessUnits,
  createUnit,

  getCatalogAuditLogs: (businessId: string) => readCatalog(businessId).auditLogs,
  exportCatalogSnapshot,
  importCatalogSnapshot,
};
