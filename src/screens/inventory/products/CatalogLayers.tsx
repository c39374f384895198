import { purchaseEngine } from "../../../engines/purchases/index.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { getGstBillingConfig, gstTermsOf } from "../../../utils/gstBilling.ts";
import { productCatalogEngine as catalog } from "../../../utils/productCatalogEngine/index.ts";
import { CategoryManagerModal } from "./CategoryManagerModal.tsx";
import { ProductDetailDrawer } from "./ProductDetailDrawer.tsx";
import { ProductFormModal } from "./ProductFormModal.tsx";
import { UnitManagerModal } from "./UnitManagerModal.tsx";
import type { Catalog } from "./useCatalog.ts";

type CatalogLayersProps = { products: Catalog } & Pick<ViewProps, "businessId" | "actor">;

/** The product that is looked at, its form, and the lists of categories and units. */
export function CatalogLayers({ products, businessId, actor }: CatalogLayersProps) {
  const { shown, form, manager, categories, units } = products;
  const gst = gstTermsOf(getGstBillingConfig(businessId));
  return (
    <>
      {shown && (
        <ProductDetailDrawer
          product={shown}
          onClose={() => products.show(undefined)}
          onEdit={products.edit}
          onArchive={products.setAside}
          onRestore={products.bringBack}
        />
      )}
      {form && (
        <ProductFormModal
          initialProduct={form.product}
          barcode={form.barcode}
          categories={categories}
          brands={catalog.getBusinessBrands(businessId)}
          units={units}
          isTaxInCost={purchaseEngine.hasTaxInCost(businessId, form.product?.id ?? "")}
          usualGstRate={gst.slabPercent}
          isTaxInAllPrices={gst.isInPrice}
          currentProduct={() => form.product && catalog.getProductById(businessId, form.product.id)}
          onSubmit={products.submit(form.product)}
          onClose={() => products.openForm(undefined)}
          onOpenCategoryManager={() => products.openManager("categories")}
          onOpenUnitManager={() => products.openManager("units")}
        />
      )}
      {manager === "categories" && (
        <CategoryManagerModal
          categories={categories}
          onCreateCategory={(input) => catalog.createCategory(businessId, input, actor)}
          onArchiveCategory={(categoryId) => catalog.archiveCategory(businessId, categoryId, actor)}
          onClose={() => products.openManager(undefined)}
        />
      )}
      {manager === "units" && (
        <UnitManagerModal
          units={units}
          onCreateCustomUnit={(input) => catalog.createUnit(businessId, input, actor)}
          onClose={() => products.openManager(undefined)}
        />
      )}
    </>
  );
}
