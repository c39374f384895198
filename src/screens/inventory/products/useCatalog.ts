import { useState } from "react";
import { changeProduct } from "../../../engines/account/shelf.ts";
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { useScanner, useScannerOnPage } from "../../../ui/kit/fields/scanner.ts";
import { useDirectory } from "../../../ui/kit/hooks/useDirectory.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { downloadJson } from "../../../ui/page/download.ts";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import {
  productCatalogEngine as catalog,
  PRODUCT_CATALOG_UPDATED_EVENT,
  type Product,
  type ProductChanges,
  type ProductInput,
  type ProductQuery,
} from "../../../utils/productCatalogEngine/index.ts";

const pageSize = 8;

const everything = { search: "", categoryId: "", taxType: "ALL", status: "ALL" };

export type Catalog = ReturnType<typeof useCatalog>;

/** The products that the filters leave, the one that is looked at or typed, and what is done with them. */
export function useCatalog({ businessId, actor }: Pick<ViewProps, "businessId" | "actor">) {
  const [order, setOrder] = useState("updatedAt_desc");
  const [sortBy, sortOrder] = order.split("_") as [ProductQuery["sortBy"], ProductQuery["sortOrder"]];
  const queryOf = (criteria: typeof everything) =>
    ({ businessId, sortBy, sortOrder, ...criteria }) as Omit<ProductQuery, "page" | "limit">;
  const list = useDirectory(
    everything,
    ({ page, ...criteria }) => catalog.queryProducts({ ...queryOf(criteria), page, limit: pageSize }),
    PRODUCT_CATALOG_UPDATED_EVENT,
  );
  const [form, setForm] = useState<{ product?: Product; barcode?: string }>();
  const [shown, setShown] = useState<Product>();
  const [manager, setManager] = useState<"categories" | "units">();
  const say = useSavedToast(4000, "products");
  const toast = useToast(4000, "products");

  useScannerOnPage(
    useScanner((code) => {
      const known = catalog
        .searchProducts({ businessId, search: code })
        .products.find(({ barcode }) => barcode === code);
      if (known) setShown(known);
      else setForm({ barcode: code });
    }),
  );

  const submit = (product: Product | undefined) => (input: ProductInput & ProductChanges) => {
    const outcome = product
      ? changeProduct(businessId, product.id, input, actor)
      : catalog.createProduct(businessId, input, actor);
    if (outcome.success) void say(`Product "${outcome.product.name}" ${product ? "updated" : "created"} successfully.`);
    return outcome;
  };

  const edit = (product: Product) => {
    setShown(undefined);
    setForm({ product });
  };
  const setAside = (product: Product) => {
    // The second tap would undo the first.
    restSpot();
    const outcome = catalog.archiveProduct(businessId, product.id, actor);
    if (!outcome.success) return toast.error(outcome.error || "Failed to archive product.");
    if (shown?.id === product.id) setShown(undefined);
    void say(`Product "${product.name}" safely archived.`);
  };
  const bringBack = (product: Product) => {
    restSpot();
    const outcome = catalog.restoreProduct(businessId, product.id, actor);
    if (!outcome.success) return toast.error(outcome.error || "Failed to restore product.");
    if (shown?.id === product.id) setShown(undefined);
    void say(`Product "${product.name}" restored to active status.`);
  };

  const exportCatalog = () => {
    const { products } = catalog.queryProducts({ ...queryOf(list.criteria), limit: Number.MAX_SAFE_INTEGER });
    downloadJson(`Product_Catalog_${businessId}_${nowMs()}.json`, {
      businessId,
      exportedAt: nowIso(),
      productsCount: products.length,
      products: products.map((product) => ({
        id: product.id,
        name: product.name,
        sku: product.sku,
        barcode: product.barcode,
        category: product.categoryName,
        unit: product.unitCode,
        purchasePrice: product.purchasePrice,
        sellingPrice: product.sellingPrice,
        mrp: product.mrp,
        gstRate: product.taxConfig.gstRate,
        status: product.status,
      })),
    });
    toast.success("Product catalog exported securely as JSON file.");
  };

  return {
    list,
    order,
    setOrder,
    categories: catalog.getBusinessCategories(businessId),
    units: catalog.getBusinessUnits(businessId),
    shown,
    show: setShown,
    form,
    openForm: setForm,
    manager,
    openManager: setManager,
    submit,
    edit,
    setAside,
    bringBack,
    exportCatalog,
  };
}
