import { NativeSelect, Textarea, TextInput } from "@mantine/core";
import { useState } from "react";
import { AnswerRow, AnswerRows } from "../../../ui/kit/fields/AnswerRows.tsx";
import { PhotoField } from "../../../ui/kit/fields/PhotoField.tsx";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import type { Form } from "../../../ui/kit/hooks/useForm.ts";
import { type Brand, PRODUCT_PLACEHOLDER_IMAGE } from "../../../utils/productCatalogEngine/index.ts";
import { InField } from "./InField.tsx";
import styles from "./Products.module.css";
import { type ProductFields, proposedSku } from "./productForm.ts";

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

interface ProductAnswersProps {
  form: Form<ProductFields>;
  brands: readonly Brand[];
  isNew: boolean;
  /** Of a product that has no rate of its own. */
  usualGstRate: number | undefined;
  isTaxInAllPrices: boolean;
}

/** What most products leave as it is: each row says its answer, and opens to change it. */
export function ProductAnswers({ form, brands, isNew, usualGstRate, isTaxInAllPrices }: ProductAnswersProps) {
  const { values } = form;
  const isTaxInPrice = isTaxInAllPrices || values.isInclusiveOfTax;
  return (
    <AnswerRows>
      <AnswerRow
        label="GST Tax Configuration"
        value={taxInWords({ ...values, isInclusiveOfTax: isTaxInPrice }, usualGstRate)}
      >
        <NativeSelect label="Tax Treatment" data={treatments} {...form.field("taxType")} />
        <TextInput label="HSN / SAC Code" inputMode="numeric" {...form.field("hsnCode")} />
        {values.taxType === "TAXABLE" && (
          <NativeSelect
            label="GST Rate Slab (%)"
            data={[
              ...(usualGstRate === undefined ? [] : [{ value: "", label: `Dukan ka usual (${usualGstRate}%)` }]),
              ...withOwnRate(values.gstRate),
            ]}
            {...form.field("gstRate")}
          />
        )}
        <SwitchField
          label={`Selling Price is Inclusive of GST Tax Amount${isTaxInAllPrices ? " (dukan ke sab daam)" : ""}`}
          {...form.tick("isInclusiveOfTax")}
          checked={isTaxInPrice}
          disabled={isTaxInAllPrices}
        />
      </AnswerRow>
      <AnswerRow label="SKU Code" value={values.sku || "Apne aap banega"}>
        <TextInput
          aria-label="SKU Code"
          placeholder="SKU-SWEET-001"
          className={styles.capitals}
          rightSectionWidth={112}
          rightSection={<InField onClick={() => form.set({ sku: proposedSku(values.name) })}>Auto Generate</InField>}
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
  );
}

/** "5% GST, price me shamil · HSN 210690" */
function taxInWords({ taxType, gstRate, isInclusiveOfTax, hsnCode }: ProductFields, usualGstRate = 0): string {
  const percent = gstRate ? `${gstRate}% GST` : `${usualGstRate}% GST, dukan ka usual`;
  const rate = taxType === "TAXABLE" ? percent : taxType === "TAX_EXEMPT" ? "Tax Exempt" : "Zero Rated";
  return `${rate}${isInclusiveOfTax ? ", price me shamil" : ""}${hsnCode && ` · HSN ${hsnCode}`}`;
}

/** A rate that came from elsewhere, such as 3% on gold, stays what it is. */
const withOwnRate = (rate: string) =>
  !rate || slabs.some(({ value }) => value === rate) ? slabs : [...slabs, { value: rate, label: `${rate}% GST` }];

function ProductPhoto({ value, onChange }: { value: string; onChange(imageUrl: string): void }) {
  const [error, setError] = useState("");
  return (
    <>
      <Refusal>{error}</Refusal>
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
