/** The order as it grows: for whom, what, at which price, and the key that places it. */
import { Button, Select, TextInput } from "@mantine/core";
import { ArrowLeft, Trash2 } from "lucide-react";
import type { MenuAddon, MenuItem } from "../../../engines/partnerMenu/index.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { NumberField } from "../../../ui/kit/fields/NumberField.tsx";
import { QtyStepper } from "../../../ui/kit/fields/QtyStepper.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { paise, spaced } from "../food.ts";
import styles from "./orders.module.css";
import type { CartLine, useCart } from "./useCart.ts";

/**
 * Taken from the hook itself, so a change in what useCart returns shows up here as a type error
 * instead of leaving a second description behind.
 */
type Cart = ReturnType<typeof useCart>;
type Way = "DINE_IN" | "TAKEAWAY" | "DELIVERY";
/**
 * The keys stand in the order of this array, and their labels are made from the same values by
 * spaced, so a new way needs an entry here as well as in the type.
 */
const ways: readonly Way[] = ["DINE_IN", "TAKEAWAY", "DELIVERY"];

/** Who orders, and where the food goes. */
export interface Guest {
  way: Way;
  /**
   * Asked for only with DINE_IN. A switch to another way copies the guest and leaves this text in
   * place, so whoever reads it should look at the way first.
   */
  table: string;
  name: string;
  phone: string;
}

interface OrderBillProps {
  cart: Cart;
  guest: Guest;
  /**
   * Receives a whole new guest, not just the field that changed: the fields spread the old guest
   * and replace one entry.
   */
  onGuest(guest: Guest): void;
  menu: readonly MenuItem[];
  addons: readonly MenuAddon[];
  isBusy: boolean;
  /**
   * The refusal from placing the order. What is wrong with the cart itself comes from cart.checked
   * and is shown by Totals, so the two can stand there at once.
   */
  error: string | undefined;
  /** Opens the choices of a line. */
  onChoices(dish: MenuItem, line: CartLine): void;
  onPlace(): void;
  /** Where the menu is not in sight beside it. */
  onBack?(): void;
}

/**
 * Keeps no state of its own: the guest goes up through onGuest, and lines and discount go to the
 * cart. A line holds just ids, so the dish and the add-on names are looked up in menu and addons
 * on each drawing. The stepper passes a function of the quantity before, while a typed number
 * passes one that ignores it and replaces the quantity.
 */
export function OrderBill(props: OrderBillProps) {
  const { cart, guest, onGuest, menu, addons, isBusy, error, onChoices, onPlace, onBack } = props;
  return (
    <section className={styles.bill} aria-label="Order">
      {onBack && (
        <Button variant="subtle" color="gray" leftSection={<ArrowLeft size={18} />} onClick={onBack}>
          Menu
        </Button>
      )}
      <div className={styles.billBody}>
        <GuestFields guest={guest} onChange={onGuest} />
        <div className={styles.cart}>
          {cart.lines.length === 0 && (
            <EmptyText hint="Select dishes from the catalog to build an order.">Cart is currently empty</EmptyText>
          )}
          {cart.lines.map((line) => (
            <Line
              key={line.id}
              line={line}
              dish={menu.find(({ itemId }) => itemId === line.itemId)}
              addonName={(addonId) => addons.find((addon) => addon.addonId === addonId)?.name ?? "Add-on"}
              onChange={(dish) => onChoices(dish, line)}
              onStep={(by) => cart.setQuantity(line.id, (before) => before + by)}
              onQuantity={(quantity) => cart.setQuantity(line.id, () => quantity)}
              onRemove={() => cart.remove(line.id)}
            />
          ))}
        </div>
        {cart.lines.length > 0 && <Discount cart={cart} />}
      </div>
      {error && (
        <p className={styles.refused} role="alert">
          {error}
        </p>
      )}
      <Totals cart={cart} isBusy={isBusy} onPlace={onPlace} />
    </section>
  );
}

const GuestFields = ({ guest, onChange }: { guest: Guest; onChange(guest: Guest): void }) => (
  <div className={styles.guest}>
    <ChoiceButtons<Way>
      label="Fulfillment"
      items={ways.map((value) => ({ value, label: spaced(value) }))}
      value={guest.way}
      onChange={(way) => onChange({ ...guest, way })}
    />
    {guest.way === "DINE_IN" && (
      <TextInput
        label="Table / Seat:"
        placeholder="e.g. Table 4"
        value={guest.table}
        onFocus={(event) => event.currentTarget.select()}
        onChange={(event) => onChange({ ...guest, table: event.currentTarget.value })}
      />
    )}
    <TextInput
      aria-label="Guest Name"
      placeholder="Guest Name"
      autoComplete="off"
      value={guest.name}
      onFocus={(event) => event.currentTarget.select()}
      onChange={(event) => onChange({ ...guest, name: event.currentTarget.value })}
    />
    <TextInput
      aria-label="Phone Number"
      placeholder="Phone Number"
      type="tel"
      autoComplete="off"
      value={guest.phone}
      onFocus={(event) => event.currentTarget.select()}
      onChange={(event) => onChange({ ...guest, phone: event.currentTarget.value })}
    />
  </div>
);

interface LineProps {
  line: CartLine;
  /**
   * Undefined when the line's itemId is not found in the menu. The line still stands in the bill
   * then, and can be counted up or down and removed.
   */
  dish: MenuItem | undefined;
  addonName(addonId: string): string;
  onChange(dish: MenuItem): void;
  /**
   * A difference, not a new quantity: the bill adds it to what the cart holds, so 3 and -1 give 2.
   */
  onStep(by: 1 | -1): void;
  onQuantity(quantity: number): void;
  onRemove(): void;
}

/**
 * Turns the ids of a cart line into readable text with the help of the dish. Without a dish the
 * choices cannot be opened, as there is nothing to choose from, so the name key is disabled while
 * the stepper and the remove key go on working.
 */
function Line({ line, dish, addonName, onChange, onStep, onQuantity, onRemove }: LineProps) {
  const name = dish?.name ?? "No longer on the menu";
  // Undefined for a dish without variants or a line without one, and then the brackets after the
  // name are left out too.
  const size = dish?.variants?.find(({ variantId }) => variantId === line.variantId)?.name;
  // Choices come first, then add-ons, then the note. A line with one choice, two portions of
  // cheese and a note reads: Spice: Hot · +Cheese (×2) · "no onions". The filter drops a missing
  // or empty note, so no separator is left dangling, and an empty list gives way to the hint
  // "Add-ons, note".
  const details = [
    ...(line.customizations ?? []).map(({ groupId, optionId }) => {
      const group = dish?.customizationGroups?.find((one) => one.groupId === groupId);
      return `${group?.name}: ${group?.options.find((option) => option.optionId === optionId)?.name}`;
    }),
    ...(line.addons ?? []).map(({ addonId, quantity }) => `+${addonName(addonId)} (×${quantity})`),
    line.notes && `"${line.notes}"`,
  ].filter(Boolean);
  return (
    <div className={styles.line}>
      <button type="button" title="Choices, add-ons and note" disabled={!dish} onClick={() => dish && onChange(dish)}>
        <b>
          {name}
          {size && ` (${size})`}
        </b>
        <small>{details.join(" · ") || "Add-ons, note"}</small>
      </button>
      <QtyStepper qty={line.quantity} label={name} onStep={onStep} onType={onQuantity} />
      <IconTool label="Remove" of={name} icon={Trash2} onClick={onRemove} />
    </div>
  );
}

/**
 * The value field exists only once a type other than NONE is chosen, and its sign follows the
 * type: ₹ before a flat amount, % after a percentage. Mantine types the selected value as possibly
 * null, which is why NONE stands in for it although deselecting is turned off.
 */
const Discount = ({ cart }: { cart: Cart }) => (
  <div className={styles.discount}>
    <Select
      label="Discount:"
      data={[
        { value: "NONE", label: "None" },
        { value: "PERCENTAGE", label: "Percentage (%)" },
        { value: "FIXED", label: "Flat (₹)" },
      ]}
      value={cart.discountType}
      allowDeselect={false}
      onChange={(type) => cart.setDiscountType(type ?? "NONE")}
    />
    {cart.discountType !== "NONE" && (
      <NumberField
        decimals={2}
        placeholder="Value"
        autoFocus
        value={cart.discount}
        onChange={cart.setDiscount}
        prefix={cart.discountType === "FIXED" ? "₹" : undefined}
        suffix={cart.discountType === "PERCENTAGE" ? "%" : undefined}
      />
    )}
  </div>
);

/**
 * Has three faces: nothing while there is no check result, the reason while the cart is invalid,
 * and otherwise the sums with the key that places the order.
 */
function Totals({ cart: { checked }, isBusy, onPlace }: { cart: Cart; isBusy: boolean; onPlace(): void }) {
  if (!checked) return null;
  // The message takes the place of the key, so an order that fails the check cannot be placed from
  // here, by click or by F8. The test also tells TypeScript that the snapshots below exist.
  if (!checked.isValid) {
    return (
      <p className={styles.refused} role="alert">
        {checked.error}
      </p>
    );
  }
  // These amounts come finished from the check and are not worked out again here. A discount of 0
  // adds no row, so such a bill shows just the subtotal and the GST above its total.
  const { subtotal, discountAmount, grandTotal } = checked.pricingSnapshot;
  return (
    <TotalsBox
      paise
      label="Grand Total"
      total={grandTotal}
      rows={[
        ["Subtotal", paise(subtotal)],
        ...(discountAmount > 0 ? [["Discount", `-${paise(discountAmount)}`] as const] : []),
        ["GST (5% Inclusive)", paise(checked.taxSnapshot.totalTaxAmount)],
      ]}
    >
      <MainButton shortcut="F8" busy={isBusy} onClick={onPlace}>
        Place Restaurant Order ({paise(grandTotal)})
      </MainButton>
    </TotalsBox>
  );
}
