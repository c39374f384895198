/*
 * Adds to or takes from the stock of one product at one location, in two steps: the first save
 * shows a summary to confirm, the second posts the movement. One calculation of the new stock
 * serves the check, the preview figures and the summary, so they agree. When the engine refuses,
 * the form returns to editing with the reason.
 */
import { NativeSelect, Textarea } from "@mantine/core";
import { useState } from "react";
import {
  STOCK_ADJUSTMENT_REASONS,
  type StockAdjustmentType,
  inventoryEngine as stock,
} from "../../../engines/inventory/index.ts";
import { parseAmount, roundHalfUp } from "../../../shared/money.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { QuantityField } from "../../../ui/kit/fields/QuantityField.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog, keepOpen } from "../../../ui/kit/layers/FormDialog.tsx";
import type { Product } from "../../../utils/productCatalogEngine/index.ts";
import { LocationSelect } from "./LocationSelect.tsx";
import styles from "./Stock.module.css";

/**
 * Shared by the adjustment, opening stock and ledger dialogs, so that the inventory screen can
 * render any of them through one element.
 */
export interface StockDialogProps {
  businessId: string;
  product: Product;
  actor: { id: string; name: string };
  /**
   * Called after the engine has accepted a movement. The screen answers it with a toast and leaves
   * the dialog open; closing goes through onClose.
   */
  onSuccess(): void;
  onClose(): void;
}

/**
 * Quantity and cost stay text while being typed and go through parseAmount wherever a number is
 * needed.
 */
interface Fields {
  locationId: string;
  action: StockAdjustmentType;
  quantity: string;
  unitCost: string;
  reason: string;
  notes: string;
}

export function StockAdjustmentModal({ businessId, product, actor, onSuccess, onClose }: StockDialogProps) {
  const { unitCode } = product;
  // False while editing, true once the summary is shown. It also switches the button labels and
  // what cancelling does: in review, cancel goes back to editing instead of leaving the dialog.
  const [isReview, setReview] = useState(false);
  const { negativeStockPolicy, defaultLocationId } = stock.getInventoryConfig(businessId);
  // Takes the fields as an argument instead of reading the form, because the validator below needs
  // it before the form exists.
  const newStockOf = ({ locationId, action, quantity }: Fields) => {
    const current = stock.stockAt(businessId, product.id, locationId);
    // The typed quantity carries no sign; the action supplies it. With 10 in stock, removing 4
    // gives a change of -4 and a new stock of 6.
    const change = parseAmount(quantity) * (action === "INCREASE" ? 1 : -1);
    // Rounding clears the noise of binary fractions: 0.3 less 0.1 comes out as 0.19999999999999998
    // and should read 0.2. It also keeps such noise from deciding whether the result is below
    // zero.
    return { current, after: roundHalfUp(current + change, 6) };
  };
  const start: Fields = {
    locationId: defaultLocationId,
    action: "DECREASE",
    quantity: "1",
    unitCost: String(product.purchasePrice || 0),
    reason: "PHYSICAL_COUNT",
    notes: "",
  };
  // A field's entry is its error text, or false when there is nothing to say.
  const form = useForm<Fields>(start, (typed) => {
    // Only removals can be blocked. With 4 in stock, removing 6 gives -2 and is refused under the
    // blocking policy; adding 3 to a stock of -5 also ends below zero, at -2, but passes because
    // it brings the stock nearer to balance.
    const isBlocked =
      typed.action === "DECREASE" && newStockOf(typed).after < 0 && negativeStockPolicy === "BLOCK_NEGATIVE_STOCK";
    // Written as "not greater than zero" so that NaN is refused too, since any comparison with it
    // is false. The policy message comes second and therefore speaks only about a valid quantity.
    // Notes made of spaces count as empty.
    return {
      quantity: !(parseAmount(typed.quantity) > 0)
        ? "Adjustment quantity must be greater than zero."
        : isBlocked &&
          `Cannot execute adjustment. Business policy "${negativeStockPolicy}" blocks negative stock levels.`,
      notes:
        typed.reason === "OTHER" &&
        !typed.notes.trim() &&
        "Please provide notes explaining the reason for this adjustment.",
    };
  });
  const { values } = form;
  // Worked out from the values now in the form, so the three figures follow each change of
  // quantity, action or location.
  const { current, after } = newStockOf(values);
  const { action, quantity } = values;

  const save = (typed: Fields) => {
    // The first save writes nothing: it turns the review on and keeps the dialog open. Dropping
    // this branch would post the movement without the confirmation.
    if (!isReview) {
      setReview(true);
      return keepOpen;
    }
    // The product's name and SKU are sent beside its id. Blank notes become a standard text such
    // as "Manual stock adjustment (decrease)"; with the reason OTHER that cannot happen, as the
    // validator insists on notes.
    const outcome = stock.createStockAdjustment({
      businessId,
      productId: product.id,
      productName: product.name,
      productSku: product.sku,
      locationId: typed.locationId,
      adjustmentType: typed.action,
      quantity: parseAmount(typed.quantity),
      unitCost: parseAmount(typed.unitCost),
      reason: typed.reason,
      notes: typed.notes.trim() || `Manual stock adjustment (${typed.action.toLowerCase()})`,
      createdByUserId: actor.id,
      createdByUserName: actor.name,
    });
    // A refusal leaves the review, so the values can be corrected and must be confirmed anew
    // before the next attempt.
    if (outcome.success) onSuccess();
    else setReview(false);
    // True on success, otherwise a text to show; the last one stands in when the engine gives no
    // reason.
    return outcome.success || outcome.error || "Failed to record stock adjustment.";
  };

  return (
    <FormDialog
      title="Stock Adjustment"
      subtitle={`${product.name} · ${product.sku}`}
      form={form}
      columns={2}
      saveLabel={isReview ? "Confirm & Post Movement" : "Review Adjustment"}
      cancelLabel={isReview ? "Back to Edit" : "Cancel"}
      onCancel={isReview ? () => setReview(false) : undefined}
      onSave={save}
      onClose={onClose}
    >
      <div data-wide>
        <StatStrip label="Stock" small="row">
          <StatCard label="Current Stock" value={`${current} ${unitCode}`} />
          <StatCard label="Adjustment" value={`${action === "INCREASE" ? "+" : "-"}${parseAmount(quantity)}`} />
          <StatCard label="Calculated New" value={`${after} ${unitCode}`} tone={after < 0 ? "due" : "plain"} />
        </StatStrip>
      </div>
      {isReview && (
        <p data-wide className={styles.review} role="status">
          <b>Confirm Stock Adjustment</b>
          You are about to post an immutable stock movement: {action} {parseAmount(quantity)} {unitCode} for "
          {product.name}". Previous stock {current} will become {after}.
        </p>
      )}
      <div data-wide>
        <ChoiceButtons
          label="Adjustment Action"
          items={[
            { value: "INCREASE", label: "Add Stock" },
            { value: "DECREASE", label: "Remove Stock" },
          ]}
          value={action}
          onChange={(chosen) => form.set({ action: chosen, quantity })}
        />
      </div>
      <QuantityField
        label={`Quantity (${unitCode})`}
        required
        autoFocus
        whole={!product.allowDecimalQty}
        {...form.field("quantity")}
      />
      <MoneyField label="Unit Cost Price (₹)" required {...form.field("unitCost")} />
      <NativeSelect
        label="Reason Code"
        data={STOCK_ADJUSTMENT_REASONS.map(({ value, label }) => ({ value, label }))}
        {...form.field("reason")}
      />
      <LocationSelect label="Store Location" mark="(Default)" businessId={businessId} {...form.field("locationId")} />
      <Textarea
        data-wide
        label="Audit Notes"
        description="Optional / Required for 'Other'"
        placeholder="Detail reason for manual stock level adjustment..."
        rows={2}
        {...form.field("notes")}
      />
    </FormDialog>
  );
}
