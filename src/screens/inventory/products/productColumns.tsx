import { ActionIcon } from "@mantine/core";
import { Archive, ArchiveRestore, Eye, Pencil } from "lucide-react";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import type { BadgeTone } from "../../../ui/kit/figures/StateBadge.tsx";
import { badgeColumn, type Column, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import type { Product } from "../../../utils/productCatalogEngine/index.ts";
import styles from "./Products.module.css";
import { marginOf, priceText } from "./productFigures.ts";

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

export const productColumns = ({ onShow, onEdit, onArchive, onRestore }: RowActions): Column<Product>[] => [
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
    tight: true,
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
  badgeColumn("status", "Status", ({ status }) => [status, statusTones[status]]),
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
