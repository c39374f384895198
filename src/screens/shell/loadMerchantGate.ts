/** One function for whoever fetches the merchant's screens ahead and whoever shows them. */
export const loadMerchantGate = () => import("./MerchantGate.tsx");
