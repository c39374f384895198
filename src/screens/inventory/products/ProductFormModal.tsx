import { NativeSelect, Select, Textarea, TextInput } from "@mantine/core";
import { ScanBarcode } from "lucide-react";
import { useState } from "react";
import { parseAmount } from "../../../shared/money.ts";
import { AnswerRow, AnswerRows } from "../../../ui/kit/fields/AnswerRows.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { PhotoField } from "../../../ui/kit/fields/PhotoField.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { useScanner } from "../../../ui/kit/fields/scanner.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { type FieldErrors, useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import {
  type Brand,
  PRODUCT_PLACEHOLDER_IMAGE,
  type Product,
  type ProductCategory,
  type ProductChanges,
  type ProductInput,
  type ProductOutcome,
  type UnitOfMeasure,
} from "../../../utils/productCatalogEngine/index.ts";
import styles from "./Products.module.css";
import { marginOf, priceText } from "./productFigures.ts";
import {
  fieldsOfProduct,
  joinEdits,
  newProductFields,
  type ProductFields,
  productInputOf,
  proposedBarcode,
  proposedSku,
} from "./productForm.ts";

interface ProductFormModalProps {
  initialProduct?: Product | undefined;
  /** A scanned code that no product has yet. */
  barcode?: string | undefined;
  categories: readonly ProductCategory[];
  brands: readonly Brand[];
  units: readonly UnitOfMeasure[];
  /** The product as it stands now; somebody else may have saved it since the form was opened. */
  currentProduct(): Product | undefined;
  onSubmit(input: ProductInput & ProductChanges): ProductOutcome;
  onClose(): void;
  onOpenCategoryManager(): void;
  onOpenUnitManager(): void;
}

const slabs = [
  ["0", "0% GST"],
  ["5", "5% GST (2.5% CGST + 2.5% SGST)"],
  ["12", "12% GST (6% CGST + 6% SGST)"],
  ["18", "18% GST (9% CGST + 9% SGST)"],
  ["28", "28% GST (14% CGST + 14% SGST)"],
].map(([value = "", label = ""]) => ({ value, label }));

const treatments = [
  { value: "TAXABLE", label: "Taxable (Standard GST)" },
  { value: "TAX_EXEMPT", label: "Tax Exempt (Nil Rate)" },
  { value: "ZERO_RATED", label: "Zero Rated (Export Item)" },
];

/** The last choice of a list leads to a new one. */
const another = "+";

const rules = (typed: ProductFields): FieldErrors<ProductFields> => ({
  name: !typed.name.trim() && "Product name is required.",
  categoryId: !typed.categoryId && "Category selection is required.",
  unitId: !typed.unitId && "Unit of measurement is required.",
  purchasePrice: typed.purchasePrice === "" && "Price likhein, ya 0.",
  sellingPrice: typed.sellingPrice === "" && "Price likhein, ya 0.",
  mrp: typed.mrp === "" && "Price likhein, ya 0.",
});

export function ProductFormModal(props: ProductFormModalProps) {
  const { initialProduct, categories, brands, units } = props;
  const isNew = !initialProduct;
  const isNarrow = useNarrow();
  const [opened, setOpened] = useState(() =>
    initialProduct ? fieldsOfProduct(initialProduct) : newProductFields(categories[0]?.id, units[0]?.id, props.barcode),
  );
  const form = useForm<ProductFields>(opened, rules);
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
    const outcome = props.onSubmit(productInputOf(fields, isNew));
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
      {...(!isNarrow && {
        subtitle: isNew
          ? "Create a master product item with SKU, unit, and GST tax settings"
          : "Update pricing, barcodes, and tax configurations",
      })}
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
        <AnswerRows>
          <AnswerRow label="GST Tax Configuration" value={taxInWords(values)}>
            <NativeSelect label="Tax Treatment" data={treatments} {...form.field("taxType")} />
            <TextInput label="HSN / SAC Code" placeholder="210690" inputMode="numeric" {...form.field("hsnCode")} />
            {values.taxType === "TAXABLE" && (
              <NativeSelect label="GST Rate Slab (%)" data={withOwnRate(values.gstRate)} {...form.field("gstRate")} />
            )}
            <SwitchField label="Selling Price is Inclusive of GST Tax Amount" {...form.tick("isInclusiveOfTax")} />
          </AnswerRow>
          <AnswerRow label="SKU Code" value={values.sku || "Apne aap banega"}>
            <TextInput
              aria-label="SKU Code"
              placeholder="SKU-SWEET-001"
              className={styles.capitals}
              rightSectionWidth={112}
              rightSection={
                <InField onClick={() => form.set({ sku: proposedSku(values.name) })}>Auto Generate</InField>
              }
              {...form.field("sku")}
            />
          </AnswerRow>
          <AnswerRow
            label="Brand / Manufacturer"
            value={brands.find(({ id }) => id === values.brandId)?.name ?? "No Specific Brand"}
          >
            <NativeSelect
              aria-label="Brand / Manufacturer (Optional)"
              data={[
                { value: "", label: "-- No Specific Brand --" },
                ...brands.map(({ id, name, code }) => ({ value: id, label: `${name} (${code})` })),
              ]}
              {...form.field("brandId")}
            />
          </AnswerRow>
          <AnswerRow label="Description" value={values.description || "Nahi likha"}>
            <Textarea
              aria-label="Description"
              rows={2}
              placeholder="Detailed product specification or ingredients description..."
              {...form.field("description")}
            />
          </AnswerRow>
          {!isNew && (
            <AnswerRow label="Reason for Price Change (Audit Log)" value={values.priceChangeReason || "Nahi likha"}>
              <TextInput
                aria-label="Reason for Price Change (Audit Log)"
                placeholder="e.g. Vendor raw material cost increase or seasonal discount"
                {...form.field("priceChangeReason")}
              />
            </AnswerRow>
          )}
          <AnswerRow
            label="Product Image"
            value={values.imageUrl && values.imageUrl !== PRODUCT_PLACEHOLDER_IMAGE ? "Photo hai" : "Photo nahi hai"}
          >
            <ProductPhoto value={values.imageUrl} onChange={(imageUrl) => form.set({ imageUrl })} />
          </AnswerRow>
        </AnswerRows>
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
          <MoneyField label="Purchase Price" required {...form.field("purchasePrice")} />
          <MoneyField label="Selling Price" required {...form.field("sellingPrice")} />
          <MoneyField label="MRP" required {...form.field("mrp")} />
        </div>
      </div>
    </FormDialog>
  );
}

/** "5% GST, price me shamil · HSN 210690" */
function taxInWords({ taxType, gstRate, isInclusiveOfTax, hsnCode }: ProductFields): string {
  const rate = taxType === "TAXABLE" ? `${gstRate}% GST` : taxType === "TAX_EXEMPT" ? "Tax Exempt" : "Zero Rated";
  return `${rate}${isInclusiveOfTax ? ", price me shamil" : ""} · HSN ${hsnCode || "210690"}`;
}

/** A rate that came from elsewhere, such as 3% on gold, stays what it is. */
const withOwnRate = (rate: string) =>
  slabs.some(({ value }) => value === rate) ? slabs : [...slabs, { value: rate, label: `${rate}% GST` }];

const InField = ({ label, onClick, children }: { label?: string; onClick(): void; children: string }) => (
  <button type="button" className={styles.inField} aria-label={label} onClick={onClick}>
    {children}
  </button>
);

function ProductPhoto({ value, onChange }: { value: string; onChange(imageUrl: string): void }) {
  const [error, setError] = useState("");
  return (
    <>
      {error && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
      <PhotoField
        label="Upload Image File (Max 2.0MB)"
        value={value}
        preview={value && <img className={styles.photo} src={value} alt="Preview" />}
        largest={{
          bytes: 2 * 1024 * 1024,
          error: "Selected image exceeds the maximum 2.0MB limit. Please upload a smaller image.",
        }}
        onChange={(photo) => {
          setError("");
          onChange(photo ?? "");
        }}
        onError={setError}
      />
      <p className={styles.hint}>
        Supported formats: PNG, JPG, WEBP. Maximum file size: 2.0MB. High-resolution photos are automatically resized
        for POS fast caching.
      </p>
    </>
  );
}
