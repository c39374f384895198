/** Quick choice among hundreds of suppliers and thousands of products. */
import { type InventoryProductRow, inventoryEngine } from "../../engines/inventory/index.ts";
import { type Supplier, supplierEngine } from "../../engines/parties/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";

/** All active suppliers by name, and the chosen one even when it is no longer active. */
export function findSuppliers(businessId: string, chosen: Supplier | undefined): readonly Supplier[] {
  const { suppliers } = supplierEngine.querySuppliers({ businessId, limit: Number.MAX_SAFE_INTEGER });
  return chosen && chosen.status !== "ACTIVE" ? [chosen, ...suppliers] : suppliers;
}

/** Found by name, company and number. */
export const supplierOption = ({ id, name, companyName, mobile }: Supplier) => ({
  value: id,
  label: [name, companyName !== name && companyName, mobile].filter(Boolean).join(" · "),
});

/** Goods that were only put on the shelf at the counter have no place in a purchase; they come in by the quick entry. */
export const productHint = (businessId: string): string =>
  Object.keys(DukanStoreEngine.getState(businessId).stockOverrides).length > 0
    ? "Counter ka saman Dashboard par Rashan se kharidein, baaki pehle Products & Categories mein jodein."
    : "Pehle Products & Categories mein jodein.";

/** Products with what lies in the shop. What begins with the typed text stands before what only contains it. */
export function findProducts(businessId: string, text: string): InventoryProductRow[] {
  const { products } = inventoryEngine.queryInventoryProducts({ businessId, search: text, limit: 200 });
  const typed = text.toLowerCase();
  const begins = ({ name }: InventoryProductRow) => name.toLowerCase().startsWith(typed);
  return [...products.filter(begins), ...products.filter((product) => !begins(product))].slice(0, 20);
}
