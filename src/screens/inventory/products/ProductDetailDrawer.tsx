import { Button } from "@mantine/core";
import { Archive, ArchiveRestore, Pencil } from "lucide-react";
import { purchaseEngine } from "../../../engines/purchases/index.ts";
import { dmy } from "../../../shared/days.ts";
import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { SidePanel } from "../../../ui/kit/layers/SidePanel.tsx";
import { getGstBillingConfig, gstTermsOf } from "../../../utils/gstBilling.ts";
import type { Product } from "../../../utils/productCatalogEngine/index.ts";
import styles from "./Products.module.css";
import { marginOf, priceText } from "./productFigures.ts";

interface ProductDetailDrawerProps {
  product: Product;
  onClose(): void;
  onEdit(product: Product): void;
  onArchive(product: Product): void;
  onRestore(product: Product): void;
}

/** One product in full, as it was when it was opened. */
export function ProductDetailDrawer({ product, onClose, onEdit, onArchive, onRestore }: ProductDetailDrawerProps) {
  const { status, barcode, unitCode, taxConfig, priceHistory } = product;
  const { profit, percent, isHealthy } = marginOf(product);
  const isActive = status === "ACTIVE";
  const isTaxInPrice = taxConfig.isInclusiveOfTax || gstTermsOf(getGstBillingConfig(product.businessId)).isInPrice;
  return (
    <SidePanel
      title={product.name}
      beside={
        <>
          {product.sku} <StateBadge tone={isActive ? "green" : "red"}>{status}</StateBadge>
        </>
      }
      icon={<img src={product.imageUrl} alt="" />}
      tools={
        <>
          <Button leftSection={<Pencil size={18} aria-hidden />} onClick={() => onEdit(product)}>
            Edit Product Details
          </Button>
          {isActive ? (
            <Button
              variant="subtle"
              color="gray"
              leftSection={<Archive size={18} aria-hidden />}
              onClick={() => onArchive(product)}
            >
              Archive
            </Button>
          ) : (
            <Button
              variant="default"
              leftSection={<ArchiveRestore size={18} aria-hidden />}
              onClick={() => onRestore(product)}
            >
              Restore Product
            </Button>
          )}
        </>
      }
      onClose={onClose}
    >
      <div className={styles.parts}>
        <section aria-label="Financial & Pricing Breakdown">
          <PageTitle section title="Financial & Pricing Breakdown" />
          <StatStrip label="Prices">
            <StatCard
              label="Purchase Price"
              value={priceText(product.purchasePrice)}
              lines={[purchaseEngine.hasTaxInCost(product.businessId, product.id) ? "Inclusive GST" : "Excl. GST"]}
            />
            <StatCard
              label="Selling Price"
              value={priceText(product.sellingPrice)}
              lines={[isTaxInPrice ? "Inclusive GST" : "Excl. GST"]}
            />
            <StatCard label="MRP" value={priceText(product.mrp)} lines={["Max Retail Price"]} />
            <StatCard
              label="Unit Profit Margin"
              value={`${percent}% Margin`}
              tone={isHealthy ? "paid" : "warn"}
              lines={[`Gross Profit ${priceText(profit)} per ${unitCode}`]}
            />
          </StatStrip>
        </section>

        <section aria-label="GST Tax Configuration">
          <PageTitle section title="GST Tax Configuration" />
          <Details
            items={[
              ["Tax Treatment:", taxConfig.taxType],
              ["Barcode / EAN:", barcode],
              ["HSN / SAC Code:", taxConfig.hsnCode || "—"],
              ["GST Rate Slab:", `${taxConfig.gstRate}%`],
              ...(taxConfig.taxType === "TAXABLE"
                ? ([
                    ["CGST", `${taxConfig.cgstRate}%`],
                    ["SGST", `${taxConfig.sgstRate}%`],
                    ["IGST", `${taxConfig.igstRate}%`],
                  ] as const)
                : []),
              ["Category", product.categoryName],
              ["Unit of Measure", `${unitCode} ${product.allowDecimalQty ? "(Decimal)" : "(Integer)"}`],
            ]}
          />
        </section>

        <section aria-label="Price Change History">
          <PageTitle section title={`Price Change History (${priceHistory.length})`} />
          {priceHistory.length === 0 && <p>No price modifications recorded yet. Original prices intact.</p>}
          <ul className={styles.rows}>
            {priceHistory.map((change) => (
              <li key={change.id}>
                <span className={styles.words}>
                  <b>Changed by {change.changedByUserName}</b>
                  <span className={styles.two}>
                    {dmy(change.changedAt)} · {change.reason}
                  </span>
                </span>
                <span>
                  Selling: ₹{change.oldSellingPrice} → ₹{change.newSellingPrice}
                  <span className={styles.two}>
                    MRP: ₹{change.oldMrp} → ₹{change.newMrp}
                  </span>
                </span>
              </li>
            ))}
          </ul>
        </section>

        {isDemonstrationBusiness(product.businessId) && (
          <section aria-label="Inventory & POS Integration">
            <PageTitle
              section
              title="Inventory & POS Integration"
              badge={<StateBadge>COMING IN PHASE 5B</StateBadge>}
              line="Future POS registers, stock ledger inwarding, batch expiry, reorder point alerts, and sales velocity metrics will directly consume this item record."
            />
          </section>
        )}
      </div>
    </SidePanel>
  );
}
