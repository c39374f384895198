import { Select, TextInput } from "@mantine/core";
import { ScanBarcode } from "lucide-react";
import { useState } from "react";
import { parseAmount } from "../../../shared/money.ts";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { useScanner } from "../../../ui/kit/fields/scanner.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { type FieldErrors, useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { CostField } from "../../../ui/shop/CostField.tsx";
import type {
  Brand,
  Product,
  ProductCategory,
  ProductChanges,
  ProductInput,
  ProductOutcome,
  UnitOfMeasure,
} from "../../../utils/productCatalogEngine/index.ts";
import { InField } from "./InField.tsx";
import { ProductAnswers } from "./ProductAnswers.tsx";
import styles from "./Products.module.css";
import { marginOf, priceText } from "./productFigures.ts";
import {
  fieldsOfProduct,
  joinEdits,
  newProductFields,
  type ProductFields,
  productInputOf,
  proposedBarcode,
} from "./productForm.ts";

interface ProductFormModalProps {
  initialProduct?: Product | undefined;
  /** A scanned code that no product has yet. */
  barcode?: string | undefined;
  categories: readonly ProductCategory[];
  brands: readonly Brand[];
  units: readonly UnitOfMeasure[];
  isTaxInCost: boolean;
  /** Percent; goods without a rate of their own follow it. */
  usualGstRate: number;
  /** As the shop has set it, whatever is said of a single product. */
  isTaxInAllPrices: boolean;
  /** The product as it stands now; somebody else may have saved it since the form was opened. */
  currentProduct(): Product | undefined;
  onSubmit(input: ProductInput & ProductChanges): ProductOutcome;
  onClose(): void;
  onOpenCategoryManager(): void;
  onOpenUnitManager(): void;
}

/** The last choice of a list leads to a new one. */
const another = "+";

const rules = (typed: ProductFields): FieldErrors<ProductFields> => ({
  name: !typed.name.trim() && "Product name is required.",
  categoryId: !typed.categoryId && "Category selection is required.",
  unitId: !typed.unitId && "Unit of measurement is required.",
  purchasePrice: typed.purchasePrice === "" && "Price likhein, ya 0.",
  sellingPrice: typed.sellingPrice === "" && "Price likhein, ya 0.",
});

export function ProductFormModal(props: ProductFormModalProps) {
  const { initialProduct, categories, brands, units } = props;
  const isNew = !initialProduct;
  const isNarrow = useNarrow();
  const [opened, setOpened] = useState(() =>
    initialProduct ? fieldsOfProduct(initialProduct) : newProductFields(categories[0]?.id, units[0]?.id, props.barcode),
  );
  const form = useForm<ProductFields>(opened, rules);
  const { isUsualRate, gstRate } = initialProduct?.taxConfig ?? {};
  const usualGstRate = isNew ? props.usualGstRate : isUsualRate && gstRate;
  const { values } = form;
  const unit = units.find(({ id }) => id === values.unitId);
  const prices = { purchasePrice: parseAmount(values.purchasePrice), sellingPrice: parseAmount(values.sellingPrice) };
  const { profit, percent, isHealthy } = marginOf(prices);
  const hearScanner = useScanner((barcode) => form.set({ barcode }));

  const save = (typed: ProductFields) => {
    const current = initialProduct && props.currentProduct();
    const now = current ? fieldsOfProduct(current) : opened;
    const { fields, conflicts } = joinEdits(opened, typed, now);
    if (Object.keys(conflicts).length > 0) {
      setOpened(now);
      form.refuse(conflicts);
      return "Someone else has saved this product meanwhile.";
    }
    const outcome = props.onSubmit(productInputOf(fields, isNew, usualGstRate));
    if (!outcome.success && outcome.errorCode === "DUPLICATE_SKU") form.refuse({ sku: "Already in use." });
    if (!outcome.success && outcome.errorCode === "DUPLICATE_BARCODE") form.refuse({ barcode: "Already in use." });
    return outcome;
  };

  const { onChange: chooseCategory, ...category } = form.field("categoryId");
  const { onChange: chooseUnit, ...unitField } = form.field("unitId");
  const unitCode = unit?.code ?? "unit";
  const badge = <StateBadge tone={isHealthy ? "green" : "yellow"}>{percent}% Gross Margin</StateBadge>;

  return (
    <FormDialog
      title={isNew ? "Add New Product to Catalog" : `Edit Product: ${initialProduct.name}`}
      subtitle={
        !isNarrow
          ? isNew
            ? "Create a master product item with SKU, unit, and GST tax settings"
            : "Update pricing, barcodes, and tax configurations"
          : undefined
      }
      form={form}
      saveLabel={isNew ? "Create Product Item" : "Save Product Changes"}
      onSave={save}
      onClose={props.onClose}
      total={{
        label: <span className={styles.withBadge}>Calculated Profit Margin {!isNarrow && badge}</span>,
        note: isNarrow
          ? `per ${unitCode} · ${percent}% Gross Margin`
          : `${priceText(prices.sellingPrice)} − ${priceText(prices.purchasePrice)} per ${unitCode}`,
        amount: profit,
        paise: true,
      }}
      answers={
        <ProductAnswers
          form={form}
          brands={brands}
          isNew={isNew}
          usualGstRate={usualGstRate}
          isTaxInAllPrices={props.isTaxInAllPrices}
        />
      }
    >
      <div className={styles.scanned} onKeyDownCapture={hearScanner}>
        <TextInput
          data-wide
          label="Product Name"
          required
          data-autofocus
          placeholder="e.g. Desi Ghee Gulab Jamun (1kg Box)"
          {...form.field("name")}
        />
        <TextInput
          data-wide={isNarrow || undefined}
          label="Barcode / EAN"
          placeholder="8901234567890"
          leftSection={<ScanBarcode size={18} aria-hidden />}
          rightSectionWidth={84}
          rightSection={
            <InField label="Generate Barcode" onClick={() => form.set({ barcode: proposedBarcode() })}>
              Generate
            </InField>
          }
          {...form.field("barcode")}
        />
        <Select
          label="Category"
          required
          searchable={categories.length > 8}
          placeholder="Category chunein"
          data={[
            ...categories.map(({ id, name, parentName }) => ({
              value: id,
              label: parentName ? `${parentName} → ${name}` : name,
            })),
            { value: another, label: "+ Category" },
          ]}
          {...category}
          onChange={(id) => (id === another ? props.onOpenCategoryManager() : id && chooseCategory(id))}
        />
        <Select
          label="Base Unit"
          required
          data={[
            ...units.map(({ id, name, code }) => ({ value: id, label: `${name} (${code})` })),
            { value: another, label: "Custom Units" },
          ]}
          renderOption={({ option }) => {
            const offered = units.find(({ id }) => id === option.value);
            if (!offered) return option.label;
            return `${option.label} • ${offered.allowDecimal ? "Decimal Supported" : "Whole Number Only"}`;
          }}
          comboboxProps={{ width: "max-content", position: "bottom-start" }}
          {...unitField}
          onChange={(id) => (id === another ? props.onOpenUnitManager() : id && chooseUnit(id))}
        />
        <p className={styles.note}>
          Quantity Format:{" "}
          <b>
            {unit?.allowDecimal
              ? "Decimal Quantities Allowed (e.g. 1.25 KG)"
              : "Discrete Integers Only (e.g. 1, 2 PCS)"}
          </b>
          <small>
            {unit?.allowDecimal
              ? "Essential for weighed items, fabric rolls, or bulk liquids."
              : "Ideal for discrete box items, pre-packed tins, or serial items."}
          </small>
        </p>
        <div data-wide className={styles.triple}>
          <CostField label="Purchase Price" required isTaxInCost={props.isTaxInCost} {...form.field("purchasePrice")} />
          <MoneyField label="Selling Price" required {...form.field("sellingPrice")} />
          <MoneyField label="MRP" {...form.field("mrp")} />
        </div>
      </div>
    </FormDialog>
  );
}
