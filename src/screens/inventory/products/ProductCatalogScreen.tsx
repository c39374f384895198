/** What the shop sells, with prices, units, tax and barcodes. */
import { ActionIcon, Button } from "@mantine/core";
import { Archive, ArchiveRestore, Download, Eye, Layers, Pencil, Plus, Ruler } from "lucide-react";
import { useState } from "react";
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";
import { ChoiceField } from "../../../ui/kit/fields/ChoiceField.tsx";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { useScanner, useScannerOnPage } from "../../../ui/kit/fields/scanner.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useDirectory } from "../../../ui/kit/hooks/useDirectory.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { type Column, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../../ui/kit/lists/Directory.tsx";
import { downloadJson } from "../../../ui/page/download.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import {
  productCatalogEngine as catalog,
  PRODUCT_CATALOG_UPDATED_EVENT,
  type Product,
  type ProductChanges,
  type ProductInput,
  type ProductQuery,
} from "../../../utils/productCatalogEngine/index.ts";
import { CategoryManagerModal } from "./CategoryManagerModal.tsx";
import { ProductDetailDrawer } from "./ProductDetailDrawer.tsx";
import { ProductFormModal } from "./ProductFormModal.tsx";
import styles from "./Products.module.css";
import { marginOf, priceText } from "./productFigures.ts";
import { UnitManagerModal } from "./UnitManagerModal.tsx";

const pageSize = 8;

const everything = { search: "", categoryId: "", taxType: "ALL", status: "ALL" };

const orders = [
  { value: "updatedAt_desc", label: "Newest First" },
  { value: "name_asc", label: "Name (A-Z)" },
  { value: "sellingPrice_desc", label: "Price (High to Low)" },
  { value: "sellingPrice_asc", label: "Price (Low to High)" },
  { value: "sku_asc", label: "SKU Order" },
];

export default function ProductCatalogScreen({ businessId, actor }: ViewProps) {
  const { profile } = useIndustry();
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

  const categories = catalog.getBusinessCategories(businessId);
  const units = catalog.getBusinessUnits(businessId);
  const { answer } = list;
  const counterItems = DukanStoreEngine.getStockItemsForIndustry(profile, businessId).length;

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
      ? catalog.updateProduct(businessId, product.id, input, actor)
      : catalog.createProduct(businessId, input, actor);
    if (outcome.success) void say(`Product "${outcome.product.name}" ${product ? "updated" : "created"} successfully.`);
    return outcome;
  };

  const edit = (product: Product) => {
    setShown(undefined);
    setForm({ product });
  };
  const setAside = (product: Product) => {
    const outcome = catalog.archiveProduct(businessId, product.id, actor);
    if (!outcome.success) return toast.error(outcome.error || "Failed to archive product.");
    if (shown?.id === product.id) setShown(undefined);
    void say(`Product "${product.name}" safely archived.`);
  };
  const bringBack = (product: Product) => {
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
            onClick={() => setManager("categories")}
          >
            Categories ({categories.length})
          </Button>
          <Button variant="default" leftSection={<Ruler size={18} aria-hidden />} onClick={() => setManager("units")}>
            Units ({units.length})
          </Button>
          <Button variant="default" leftSection={<Download size={18} aria-hidden />} onClick={exportCatalog}>
            Export Catalog
          </Button>
          <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setForm({})}>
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
          value={order}
          onChange={(value) => value && setOrder(value)}
        />
      }
      label="Products"
      columns={columns({ onShow: setShown, onEdit: edit, onArchive: setAside, onRestore: bringBack })}
      rows={answer.products}
      keyOf={({ id }) => id}
      onOpen={setShown}
      pageText={`Showing page ${list.page} of ${answer.totalPages} (${answer.totalCount} total items)`}
      empty={{
        text: "No products found matching your filter criteria.",
        hint: counterItems
          ? `Counter par jode gaye items (${counterItems}) Inventory & Stock mein hain.`
          : "Try clearing filters or add your first product item.",
        actionLabel: "Create New Product Item",
        onAction: () => setForm({}),
      }}
    >
      {shown && (
        <ProductDetailDrawer
          product={shown}
          onClose={() => setShown(undefined)}
          onEdit={edit}
          onArchive={setAside}
          onRestore={bringBack}
        />
      )}
      {form && (
        <ProductFormModal
          initialProduct={form.product}
          barcode={form.barcode}
          categories={categories}
          brands={catalog.getBusinessBrands(businessId)}
          units={units}
          currentProduct={() => form.product && catalog.getProductById(businessId, form.product.id)}
          onSubmit={submit(form.product)}
          onClose={() => setForm(undefined)}
          onOpenCategoryManager={() => setManager("categories")}
          onOpenUnitManager={() => setManager("units")}
        />
      )}
      {manager === "categories" && (
        <CategoryManagerModal
          categories={categories}
          onCreateCategory={(input) => catalog.createCategory(businessId, input, actor)}
          onArchiveCategory={(categoryId) => catalog.archiveCategory(businessId, categoryId, actor)}
          onClose={() => setManager(undefined)}
        />
      )}
      {manager === "units" && (
        <UnitManagerModal
          units={units}
          onCreateCustomUnit={(input) => catalog.createUnit(businessId, input, actor)}
          onClose={() => setManager(undefined)}
        />
      )}
    </Directory>
  );
}

const statusTones: Readonly<Record<Product["status"], BadgeTone>> = {
  ACTIVE: "green",
  INACTIVE: "yellow",
  ARCHIVED: "red",
};

interface RowActions {
  onShow(product: Product): void;
  onEdit(product: Product): void;
  onArchive(product: Product): void;
  onRestore(product: Product): void;
}

const columns = ({ onShow, onEdit, onArchive, onRestore }: RowActions): Column<Product>[] => [
  {
    key: "name",
    label: "Item Details",
    phone: "name",
    cell: ({ name, imageUrl, taxConfig }) => (
      <NameCell icon={<img src={imageUrl} alt="" loading="lazy" />} name={name}>
        {taxConfig.hsnCode && `HSN: ${taxConfig.hsnCode}`}
      </NameCell>
    ),
  },
  {
    key: "sku",
    label: "SKU / Barcode",
    phone: "hidden",
    cell: ({ sku, barcode }) => (
      <>
        {sku}
        <span className={styles.two}>{barcode}</span>
      </>
    ),
  },
  {
    key: "category",
    label: "Category",
    cell: ({ categoryName, brandName }) => (
      <>
        {categoryName}
        {brandName && <span className={styles.two}>{brandName}</span>}
      </>
    ),
  },
  {
    key: "unit",
    label: "Unit",
    phone: "hidden",
    cell: ({ unitCode, allowDecimalQty }) => (
      <>
        {unitCode}
        <span className={styles.two}>{allowDecimalQty ? "Decimal" : "Integer"}</span>
      </>
    ),
  },
  {
    key: "cost",
    label: "Cost Price",
    number: true,
    phone: "hidden",
    cell: ({ purchasePrice }) => priceText(purchasePrice),
  },
  {
    key: "price",
    label: "Selling Price & Margin",
    number: true,
    phone: "amount",
    cell: (product) => {
      const { percent, isHealthy } = marginOf(product);
      return (
        <>
          <b>{priceText(product.sellingPrice)}</b>
          <span className={styles.margin} data-low={isHealthy ? undefined : ""}>
            {percent}% Margin
          </span>
        </>
      );
    },
  },
  { key: "mrp", label: "MRP", number: true, phone: "hidden", cell: ({ mrp }) => priceText(mrp) },
  {
    key: "tax",
    label: "Tax Slab",
    phone: "hidden",
    tight: true,
    cell: ({ taxConfig }) => (taxConfig.taxType === "TAXABLE" ? `${taxConfig.gstRate}% GST` : taxConfig.taxType),
  },
  {
    key: "status",
    label: "Status",
    phone: "badge",
    cell: ({ status }) => <StateBadge tone={statusTones[status]}>{status}</StateBadge>,
  },
  {
    key: "tools",
    label: "Actions",
    phone: "hidden",
    width: "9rem",
    cell: (product) => (
      <ActionIcon.Group>
        <IconTool label="View Product Drawer" of={product.name} icon={Eye} onClick={() => onShow(product)} />
        <IconTool label="Edit Product" of={product.name} icon={Pencil} onClick={() => onEdit(product)} />
        {product.status === "ACTIVE" ? (
          <IconTool label="Archive Product" of={product.name} icon={Archive} onClick={() => onArchive(product)} />
        ) : (
          <IconTool
            label="Restore Product"
            of={product.name}
            icon={ArchiveRestore}
            onClick={() => onRestore(product)}
          />
        )}
      </ActionIcon.Group>
    ),
  },
];
