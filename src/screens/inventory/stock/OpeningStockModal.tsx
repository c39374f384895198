/*
 * Records the quantity and cost a product starts with at one location. The location picked in the
 * form decides which balance is read, and that balance decides whether the fields are open or
 * locked. Saving turns the typed text into numbers and hands them to the engine, whose outcome
 * becomes the dialog's answer.
 */
import { Textarea } from "@mantine/core";
import { inventoryEngine as stock } from "../../../engines/inventory/index.ts";
import { parseAmount, roundPaise } from "../../../shared/money.ts";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { QuantityField } from "../../../ui/kit/fields/QuantityField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { LocationSelect } from "./LocationSelect.tsx";
import styles from "./Stock.module.css";
import type { StockDialogProps } from "./StockAdjustmentModal.tsx";

export function OpeningStockModal({ businessId, product, actor, onSuccess, onClose }: StockDialogProps) {
  const { unitCode } = product;
  // Numbers are kept as typed text and parsed only where they are used. The form starts at the
  // first location listed, so the business must have at least one; the exclamation mark only
  // satisfies the compiler. A product without a purchase price starts at "0".
  const form = useForm({
    locationId: stock.getStockLocations(businessId)[0]!.id,
    quantity: "100",
    unitCost: String(product.purchasePrice || 0),
    notes: "Opening stock established during inventory setup",
  });
  const { values } = form;
  // Follows the location in the form, so picking another store reads that store's balance on the
  // next render.
  const balance = stock.getStockBalance(businessId, product.id, values.locationId);
  // Locks quantity, cost and notes but not the location select, which stays usable so that a store
  // still without opening stock can be chosen.
  const isSet = balance.openingStockRecorded;

  const save = ({ locationId, quantity, unitCost, notes }: typeof values) => {
    // Disabled fields do not stop the form from being saved, so the refusal is repeated here
    // before the engine is called.
    if (isSet) {
      const what = "Opening stock has already been submitted for this item at this location.";
      return `${what} Use Stock Adjustment for post-setup updates.`;
    }
    const outcome = stock.recordOpeningStock({
      businessId,
      productId: product.id,
      productName: product.name,
      productSku: product.sku,
      locationId,
      quantity: parseAmount(quantity),
      unitCode,
      unitCost: parseAmount(unitCost),
      notes: notes.trim(),
      createdByUserId: actor.id,
      createdByUserName: actor.name,
    });
    // Success is reported upwards only after the engine has accepted the record, so a refusal
    // raises no toast.
    if (outcome.success) onSuccess();
    // Gives true on success, otherwise the engine's own text, and the general sentence when the
    // engine gives none.
    return outcome.success || outcome.error || "Failed to record opening stock.";
  };

  // The total is worked out from the typed values on each render: 100 units at 12.5 show 1250.
  // Once opening stock is recorded it shows 0, because nothing more can be added from here.
  return (
    <FormDialog
      title="Establish Opening Stock"
      subtitle={`${product.name} (${product.sku})`}
      form={form}
      columns={2}
      saveLabel="Record Opening Stock"
      onSave={save}
      onClose={onClose}
      total={{
        label: "Total Opening Stock Valuation",
        amount: isSet ? 0 : roundPaise(parseAmount(values.quantity) * parseAmount(values.unitCost)),
        paise: true,
      }}
    >
      {isSet ? (
        <p data-wide className={styles.review} role="status">
          <b>Opening Stock Already Setup</b>
          Opening stock was previously recorded ({balance.openingStock} {unitCode}). Opening stock cannot be overwritten
          once set to maintain audit integrity. Please use Stock Adjustment instead.
        </p>
      ) : (
        <p data-wide className={styles.note}>
          Opening stock creates an immutable ledger entry establishing initial inventory quantity and cost valuation
          before commercial trading begins.
        </p>
      )}
      <QuantityField
        label={`Opening Quantity (${unitCode})`}
        required
        autoFocus
        disabled={isSet}
        whole={!product.allowDecimalQty}
        {...form.field("quantity")}
      />
      <MoneyField label="Unit Purchase Price (₹)" required disabled={isSet} {...form.field("unitCost")} />
      <div data-wide>
        <LocationSelect
          label="Store / Warehouse Location"
          mark="(Default Store)"
          businessId={businessId}
          {...form.field("locationId")}
        />
      </div>
      <Textarea data-wide label="Setup Notes / Reference" rows={2} disabled={isSet} {...form.field("notes")} />
    </FormDialog>
  );
}
