/** Checks that look at one business look at this one, also in a real shop: the platform's state, not the shop's. */
export const sampleBusiness = "biz_delhi_retail_01";
