import { NativeSelect, TextInput } from "@mantine/core";
import { changeCounterItem } from "../../../engines/account/shelf.ts";
import { purchaseEngine } from "../../../engines/purchases/index.ts";
import { parseAmount } from "../../../shared/money.ts";
import { isService, unitsOfTrade } from "../../../shared/units.ts";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import { CostField } from "../../../ui/shop/CostField.tsx";
import type { StockItem } from "../../../utils/dukanStoreEngine/index.ts";
import { productCatalogEngine } from "../../../utils/productCatalogEngine/index.ts";

interface CounterItemFormProps {
  businessId: string;
  item: StockItem;
  onClose(): void;
}

/** A dearer packet, a slip of the finger: what the counter charges from the next bill on. */
export function CounterItemForm({ businessId, item, onClose }: CounterItemFormProps) {
  const { profile } = useIndustry();
  const sayWhenSaved = useSavedToast(3500, "inventory");
  // Where the thing is among the products, they say how it is taxed.
  const filed = item.productId && productCatalogEngine.getProductById(businessId, item.productId)?.taxConfig.gstRate;
  const isTaxInCost = purchaseEngine.hasTaxInCost(businessId, item.productId ?? "");
  const form = useForm(
    {
      name: item.name,
      price: String(item.sellingRate),
      cost: String(item.buyingRate),
      unit: item.unit,
      category: item.category,
      barcode: item.barcode ?? "",
      gst: String(filed ?? item.gstRate ?? ""),
    },
    ({ name, price }) => ({
      name: !name.trim() && "Naam likhein.",
      price: parseAmount(price) <= 0 && "Price likhein.",
    }),
  );
  return (
    <FormDialog
      title={item.name}
      subtitle="Agle bill se yahi chalega. Purane bill waise hi rehte hain."
      width={440}
      columns={2}
      form={form}
      saveLabel="Save"
      onSave={({ price, cost, gst, barcode, ...words }) => {
        const { name } = changeCounterItem(businessId, item, {
          ...words,
          sellingRate: parseAmount(price),
          buyingRate: parseAmount(cost),
          barcode: barcode.trim() || undefined,
          gstRate: gst === "" ? undefined : Number(gst),
        });
        void sayWhenSaved(`${name} saved`);
      }}
      onClose={onClose}
    >
      <div data-wide="">
        <TextInput label="Item name" autoComplete="off" {...form.field("name")} />
      </div>
      <MoneyField label="Price" autoFocus {...form.field("price")} />
      <NativeSelect
        label="Unit"
        data={[...new Set([...unitsOfTrade(profile.units), item.unit])]}
        {...form.field("unit")}
      />
      {!isService(form.values.unit) && (
        <CostField label="Buying price" isTaxInCost={isTaxInCost} {...form.field("cost")} />
      )}
      <NativeSelect
        label="GST"
        description={filed === undefined ? undefined : "Products & Categories mein badlein"}
        disabled={filed !== undefined}
        data={[
          { value: "", label: "Dukan ka usual" },
          ...[...new Set([0, 5, 12, 18, 28, ...(filed === undefined ? [] : [Number(filed)])])].map((rate) => ({
            value: String(rate),
            label: `${rate}%`,
          })),
        ]}
        {...form.field("gst")}
      />
      <TextInput label="Category" autoComplete="off" {...form.field("category")} />
      <div data-wide="">
        <TextInput label="Barcode" autoComplete="off" {...form.field("barcode")} />
      </div>
    </FormDialog>
  );
}
