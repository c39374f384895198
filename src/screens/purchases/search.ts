/** Quick choice among hundreds of suppliers and thousands of products. */
import { changeSupplier } from "../../engines/account/changeParty.ts";
import { creditors, findSupplier } from "../../engines/account/index.ts";
import { productOfItem } from "../../engines/account/shelf.ts";
import { type InventoryProductRow, inventoryEngine } from "../../engines/inventory/index.ts";
import { type Supplier, type SupplierOutcome, supplierEngine } from "../../engines/suppliers/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import type { PartyActor } from "../../utils/parties/types.ts";
import type { CatalogActor } from "../../utils/productCatalogEngine/index.ts";

/** All active suppliers by name, and the chosen one even when it is no longer active. */
export function findSuppliers(businessId: string, chosen: Supplier | undefined): readonly Supplier[] {
  const suppliers = creditors(businessId).toSorted((a, b) => a.name.localeCompare(b.name));
  return !chosen || suppliers.some(({ id }) => id === chosen.id) ? suppliers : [chosen, ...suppliers];
}

/**
 * Whom only the vendors' khatas know is filed with his first bill, which asks for his mobile. Who stands in the archive
 * and is owed something again leaves it.
 */
export function fileSupplier(businessId: string, id: string, actor: PartyActor): SupplierOutcome {
  const { office, status, taxRegistrationType } = findSupplier(businessId, id) ?? {};
  if (!office) return changeSupplier(businessId, actor, id, { taxRegistrationType });
  if (office.status !== status) supplierEngine.restoreSupplier(businessId, actor, office.id);
  return { success: true, supplier: office };
}

/** Products with what lies in the shop. What begins with the typed text stands before what only contains it. */
export function findProducts(businessId: string, text: string): InventoryProductRow[] {
  const { products } = inventoryEngine.queryInventoryProducts({ businessId, search: text, limit: 200 });
  const typed = text.toLowerCase();
  const begins = ({ name }: InventoryProductRow) => name.toLowerCase().startsWith(typed);
  return [...products.filter(begins), ...products.filter((product) => !begins(product))].slice(0, 20);
}

const onlyCounter = "counter ";

/** Goods that were first put on the shelf at the counter. Whoever chooses one files it with the products. */
export const findCounterGoods = (businessId: string, text: string) =>
  Object.values(DukanStoreEngine.getState(businessId).stockOverrides)
    .filter(
      ({ productId, name, barcode }) => !productId && (isIn(name, text) || (barcode !== undefined && barcode === text)),
    )
    .slice(0, 10)
    .map((item) => ({ ...item, id: onlyCounter + item.id }));

const isIn = (name: string, text: string): boolean => name.toLowerCase().includes(text.trim().toLowerCase());

export function fileCounterGoods(businessId: string, id: string, actor: CatalogActor): string {
  const item = DukanStoreEngine.getState(businessId).stockOverrides[id.slice(onlyCounter.length)];
  return id.startsWith(onlyCounter) && item ? productOfItem(businessId, item, actor) : id;
}
