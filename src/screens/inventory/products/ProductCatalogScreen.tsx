/** What the shop sells, with prices, units, tax and barcodes. */
import { Button } from "@mantine/core";
import { Download, Layers, Plus, Ruler } from "lucide-react";
import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";
import { ChoiceField } from "../../../ui/kit/fields/ChoiceField.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Directory } from "../../../ui/kit/lists/Directory.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { CatalogLayers } from "./CatalogLayers.tsx";
import styles from "./Products.module.css";
import { productColumns } from "./productColumns.tsx";
import { useCatalog } from "./useCatalog.ts";

const orders = [
  { value: "updatedAt_desc", label: "Newest First" },
  { value: "name_asc", label: "Name (A-Z)" },
  { value: "sellingPrice_desc", label: "Price (High to Low)" },
  { value: "sellingPrice_asc", label: "Price (Low to High)" },
  { value: "sku_asc", label: "SKU Order" },
];

export default function ProductCatalogScreen({ businessId, actor }: ViewProps) {
  const { profile } = useIndustry();
  const products = useCatalog({ businessId, actor });
  const { list, categories, units } = products;
  const { answer } = list;
  const counterItems = DukanStoreEngine.getStockItemsForIndustry(profile, businessId).length;

  return (
    <Directory
      title="Product Catalog & Master Items"
      badge={isDemonstrationBusiness(businessId) && <StateBadge>Phase 5A Active</StateBadge>}
      line="Centralized item master, barcoded SKUs, category hierarchy, decimal units, and GST tax slabs"
      actions={
        <>
          <Button
            variant="default"
            leftSection={<Layers size={18} aria-hidden />}
            onClick={() => products.openManager("categories")}
          >
            Categories ({categories.length})
          </Button>
          <Button
            variant="default"
            leftSection={<Ruler size={18} aria-hidden />}
            onClick={() => products.openManager("units")}
          >
            Units ({units.length})
          </Button>
          <Button variant="default" leftSection={<Download size={18} aria-hidden />} onClick={products.exportCatalog}>
            Export Catalog
          </Button>
          <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => products.openForm({})}>
            Add Product
          </Button>
        </>
      }
      list={list}
      search="Search name, SKU, barcode, HSN..."
      filters={{
        categoryId: [["", "All Categories"], ...categories.map(({ id, name }) => [id, name] as const)],
        taxType: [
          ["ALL", "All Tax Slabs"],
          ["TAXABLE", "Taxable (GST)"],
          ["TAX_EXEMPT", "Tax Exempt"],
          ["ZERO_RATED", "Zero Rated"],
        ],
        status: [
          ["ALL", "Active Products"],
          ["ACTIVE", "ACTIVE Only"],
          ["INACTIVE", "INACTIVE Only"],
          ["ARCHIVED", "ARCHIVED Items"],
        ],
      }}
      tools={
        <ChoiceField
          className={styles.order}
          aria-label="Sort"
          data={orders}
          value={products.order}
          onChange={(value) => value && products.setOrder(value)}
        />
      }
      label="Products"
      columns={productColumns({
        onShow: products.show,
        onEdit: products.edit,
        onArchive: products.setAside,
        onRestore: products.bringBack,
      })}
      rows={answer.products}
      keyOf={({ id }) => id}
      onOpen={products.show}
      pageText={`Showing page ${list.page} of ${answer.totalPages} (${answer.totalCount} total items)`}
      empty={{
        text: "No products found matching your filter criteria.",
        hint: counterItems
          ? `Counter par jode gaye items (${counterItems}) Inventory & Stock mein hain.`
          : "Try clearing filters or add your first product item.",
        actionLabel: "Create New Product Item",
        onAction: () => products.openForm({}),
      }}
    >
      <CatalogLayers products={products} businessId={businessId} actor={actor} />
    </Directory>
  );
}
