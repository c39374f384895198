/** Businesses that exist only to show and check the system; nothing real is ever kept under their ids. */

const samples = new Set([
  "biz_delhi_retail_01",
  "biz_mumbai_garments_02",
  "biz_bangalore_tech_03",
  "biz_sample_sweets",
  "biz_sweets_demo",
  "biz_pharma_demo",
  "biz_mart_demo",
  "biz_freshmart",
  "biz_tenant_alpha_16",
  "biz_tenant_beta_16",
  "biz_p17_audit_suite_01",
  "biz_p17_foreign_suite_99",
]);

/** Whether a business is a sample: it starts afresh at each load, and only it may be reset by a check. */
export const isDemonstrationBusiness = (businessId: string): boolean =>
  samples.has(businessId) || /^biz_(demo|test|audit|p10b_test)_/.test(businessId);

/** The shop of nobody that the developer mode opens. It has no place on any server. */
export const demoShop = "biz_default_shop";
