/*
 * Feeds the lines of the bill into an entry grid and writes changes back to the bill's form. Lines
 * hold just a product id, so name, unit and earlier rate are looked up while rendering. Amounts
 * are not worked out here: they are read from the totals the bill already carries, matched by
 * position. Picked and scanned goods go to the bill's own `add` and `scan`, which decide whether a
 * line is new or counts one more.
 */
import { purchaseEngine } from "../../../engines/purchases/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { isMeasured } from "../../../shared/units.ts";
import { EntryGrid } from "../../../ui/kit/fields/EntryGrid.tsx";
import { findCounterGoods, findProducts } from "../search.ts";
import type { PurchaseBill } from "./usePurchaseBill.ts";

/** What was bought: typed line by line, found by name or scanned. */
export function BillLines({ bill }: { bill: PurchaseBill }) {
  const { businessId, form, totals, productOf, add, scan } = bill;
  const { lines } = form.values;
  // A column's `key` doubles as the name of the line field it edits, since a change is written as
  // `[column]: value`; renaming one means renaming the other. `totalOf` finds a line's amount by
  // its index, so the engine's items must stay in the order of `lines`.
  return (
    <EntryGrid
      label="Saman"
      lines={lines}
      keyOf={({ key }) => key}
      nameOf={({ productId }) => productOf(productId)?.name ?? `Product ${productId}`}
      unitOf={({ productId }) => productOf(productId)?.unitCode ?? "PCS"}
      columns={[
        {
          key: "quantity",
          label: "Qty",
          width: 5,
          unit: ({ productId }) => {
            const { unitCode = "PCS", allowDecimalQty } = productOf(productId) ?? {};
            // The product's own unit stands when being measured and allowing decimals agree.
            // Otherwise the decimals decide: a measured unit without decimals shows "PCS", an
            // unmeasured one with decimals shows nothing.
            return isMeasured(unitCode) === !!allowDecimalQty ? unitCode : allowDecimalQty ? "" : "PCS";
          },
          value: ({ quantity }) => quantity,
        },
        {
          key: "unitCost",
          label: "Rate",
          width: 10.25,
          decimals: 2,
          value: ({ unitCost }) => unitCost,
          before: ({ productId }) => {
            const product = productOf(productId);
            // An earlier rate of 0 becomes undefined, as does a product that is not found, so no
            // rate of zero is offered as a comparison.
            return (product && purchaseEngine.rateBefore(businessId, product)) || undefined;
          },
        },
        {
          key: "discountValue",
          label: "Discount",
          width: 5.5,
          optional: true,
          value: ({ discountValue = 0 }) => discountValue,
        },
        { key: "taxRate", label: "GST", width: 4.5, suffix: "%", value: ({ taxRate = 0 }) => taxRate },
      ]}
      onChange={(key, column, value) =>
        form.set({ lines: lines.map((line) => (line.key === key ? { ...line, [column]: value } : line)) })
      }
      onRemove={(key) => form.set({ lines: lines.filter((line) => line.key !== key) })}
      totalOf={(line) => formatInr(totals.items[lines.indexOf(line)]?.lineTotal ?? 0, "paise")}
      search={{
        placeholder: "Naam likhein ya barcode scan karein",
        nothingHint: "Pehle Products & Categories mein jodein.",
        // Catalogue products come before counter goods. Both end up in one list, told apart by id
        // alone, and `add` files a picked counter item before it looks the product up.
        find: (text) => [
          ...findProducts(businessId, text).map((row) =>
            choice(row.id, row.name, row.unitCode, row.currentStock, purchaseEngine.rateBefore(businessId, row)),
          ),
          ...findCounterGoods(businessId, text).map(({ id, name, unit, buyingRate, availableQty }) =>
            choice(id, name, unit, availableQty, buyingRate),
          ),
        ],
        onPick: add,
        onScan: scan,
      }}
    />
  );
}

const choice = (id: string, name: string, unit: string, stock: number, rate: number) => ({
  id,
  name,
  unit,
  notes: [`Stock ${stock}`, `pehle ${formatInr(rate, "paise")}`],
});
