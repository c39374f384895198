/** An order taken at the counter or on the phone: the menu at the left, the guest's order with its live price at the right. */
import { Button, Select, TextInput } from "@mantine/core";
import { ArrowLeft, Trash2 } from "lucide-react";
import { memo, useEffect, useMemo, useRef, useState } from "react";
import { type MenuItem, PARTNER_MENU_EVENT, restaurantMenuEngine } from "../../../engines/partnerMenu/index.ts";
import {
  type OrderActor,
  orderAndSave,
  type RestaurantOrder,
  restaurantOrderEngine,
} from "../../../engines/partnerOrders/index.ts";
import { newId } from "../../../shared/ids.ts";
import { formatInr } from "../../../shared/money.ts";
import { TileGrid } from "../../../ui/bills/ItemTile.tsx";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { NumberField } from "../../../ui/kit/fields/NumberField.tsx";
import { QtyStepper } from "../../../ui/kit/fields/QtyStepper.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { focusTile, TileKeys } from "../../../ui/kit/fields/TileKeys.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { BottomBar } from "../../../ui/kit/layers/BottomBar.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { paise, spaced, vegKinds } from "../food.ts";
import { ConfigureDish } from "./ConfigureDish.tsx";
import styles from "./orders.module.css";
import { type CartLine, mustBeChosen, useCart } from "./useCart.ts";

interface PosNewOrderProps {
  businessId: string;
  restaurantId: string;
  actor: OrderActor;
  onClose(): void;
  onOrderCreated(order: RestaurantOrder): void;
}

type Way = "DINE_IN" | "TAKEAWAY" | "DELIVERY";
const ways: readonly Way[] = ["DINE_IN", "TAKEAWAY", "DELIVERY"];
const walkIn = "Walk-in Guest";

export default function PosNewOrderModal(props: PosNewOrderProps) {
  const { businessId, restaurantId, actor, onClose, onOrderCreated } = props;
  const outlet = [businessId, restaurantId] as const;
  const isNarrow = useNarrow();
  const menu = useStore(() => restaurantMenuEngine.getRestaurantMenuItems(...outlet), PARTNER_MENU_EVENT);
  const addons = useStore(() => restaurantMenuEngine.getRestaurantMenuAddons(...outlet), PARTNER_MENU_EVENT);
  const cart = useCart(businessId, restaurantId);
  const [guest, setGuest] = useState({ way: "DINE_IN" as Way, table: "Table 1", name: walkIn, phone: "9000000000" });
  const [configured, setConfigured] = useState<{ dish: MenuItem; line?: CartLine }>();
  const [isCartOpen, setCartOpen] = useState(false);
  /** A second press, or one after the answer was lost, means the same order. */
  const [idempotencyKey] = useState(() => newId("order"));
  const { isBusy, error, save } = useSaving();
  const dishes = useMemo(() => new Map(menu.map((dish) => [dish.itemId, dish])), [menu]);

  const add = (dish: MenuItem) => (mustBeChosen(dish) ? setConfigured({ dish }) : cart.addPlain(dish));
  const place = async () => {
    const { way, table, name, phone } = guest;
    let order: RestaurantOrder | undefined;
    const isPlaced = await save(async () => {
      const answer = await orderAndSave(() =>
        restaurantOrderEngine.createRestaurantOrder({
          businessId,
          restaurantId,
          orderSource: "POS",
          fulfillmentType: way,
          tableId: way === "DINE_IN" ? `tbl_${table.toLowerCase().replace(/\s+/g, "_")}` : undefined,
          tableName: way === "DINE_IN" ? table : undefined,
          customer: {
            customerName: name.trim() || walkIn,
            phone: phone.trim() || "9000000000",
            isWalkIn: !name.trim() || name.trim() === walkIn,
          },
          items: cart.lines,
          discountType: cart.discountType,
          discountValue: cart.discountValue,
          idempotencyKey,
          actor,
        }),
      );
      order = answer.order;
      return answer;
    });
    if (isPlaced && order) onOrderCreated(order);
  };

  const total = cart.checked?.isValid ? cart.checked.pricingSnapshot.grandTotal : 0;
  const pieces = cart.lines.reduce((sum, { quantity }) => sum + quantity, 0);
  const catalogue = <Catalogue menu={menu} outlet={outlet} counts={countsOf(cart.lines)} onAdd={add} />;
  const bill = (
    <section className={styles.bill} aria-label="Order">
      {isNarrow && (
        <Button variant="subtle" color="gray" leftSection={<ArrowLeft size={18} />} onClick={() => setCartOpen(false)}>
          Menu
        </Button>
      )}
      <div className={styles.billBody}>
        <div className={styles.guest}>
          <ChoiceButtons<Way>
            label="Fulfillment"
            items={ways.map((value) => ({ value, label: spaced(value) }))}
            value={guest.way}
            onChange={(way) => setGuest({ ...guest, way })}
          />
          {guest.way === "DINE_IN" && (
            <TextInput
              label="Table / Seat:"
              placeholder="e.g. Table 4"
              value={guest.table}
              onFocus={(event) => event.currentTarget.select()}
              onChange={(event) => setGuest({ ...guest, table: event.currentTarget.value })}
            />
          )}
          <TextInput
            aria-label="Guest Name"
            placeholder="Guest Name"
            autoComplete="off"
            value={guest.name}
            onFocus={(event) => event.currentTarget.select()}
            onChange={(event) => setGuest({ ...guest, name: event.currentTarget.value })}
          />
          <TextInput
            aria-label="Phone Number"
            placeholder="Phone Number"
            type="tel"
            autoComplete="off"
            value={guest.phone}
            onFocus={(event) => event.currentTarget.select()}
            onChange={(event) => setGuest({ ...guest, phone: event.currentTarget.value })}
          />
        </div>
        <div className={styles.cart}>
          {cart.lines.length === 0 && (
            <EmptyText hint="Select dishes from the catalog to build an order.">Cart is currently empty</EmptyText>
          )}
          {cart.lines.map((line) => (
            <Line
              key={line.id}
              line={line}
              dish={dishes.get(line.itemId)}
              addonName={(addonId) => addons.find((addon) => addon.addonId === addonId)?.name ?? "Add-on"}
              onChange={(dish) => setConfigured({ dish, line })}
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
      <Totals cart={cart} isBusy={isBusy} onPlace={() => void place()} />
    </section>
  );

  return (
    <Dialog
      title="Point of Sale & New Order"
      subtitle={isNarrow ? undefined : "Quick Restaurant Order Creator & Price Snapshot Engine"}
      width={1200}
      flush
      busy={isBusy}
      onClose={onClose}
    >
      {isNarrow ? (
        <div className={styles.single}>
          {isCartOpen ? bill : catalogue}
          {!isCartOpen && (
            <BottomBar
              summary={`${pieces} in the order`}
              total={total}
              onOpen={() => setCartOpen(true)}
              openLabel="Open the order"
              action={
                <MainButton disabled={pieces === 0} onClick={() => setCartOpen(true)}>
                  Order →
                </MainButton>
              }
            />
          )}
        </div>
      ) : (
        <div className={styles.sides}>
          {catalogue}
          {bill}
        </div>
      )}
      {configured && (
        <ConfigureDish
          dish={configured.dish}
          addons={addons.filter(({ isActive }) => isActive)}
          chosen={configured.line}
          onChoose={(choice) => {
            if (configured.line) cart.change(configured.line.id, choice);
            else cart.addChosen(configured.dish, choice);
            setConfigured(undefined);
          }}
          onClose={() => setConfigured(undefined)}
        />
      )}
    </Dialog>
  );
}

function countsOf(lines: readonly CartLine[]): ReadonlyMap<string, number> {
  const counts = new Map<string, number>();
  for (const { itemId, quantity } of lines) counts.set(itemId, (counts.get(itemId) ?? 0) + quantity);
  return counts;
}

interface CatalogueProps {
  menu: readonly MenuItem[];
  outlet: readonly [businessId: string, restaurantId: string];
  counts: ReadonlyMap<string, number>;
  onAdd(dish: MenuItem): void;
}

function Catalogue({ menu, outlet, counts, onAdd }: CatalogueProps) {
  const isNarrow = useNarrow();
  const categories = useStore(() => restaurantMenuEngine.getRestaurantMenuCategories(...outlet), PARTNER_MENU_EVENT);
  const [categoryId, setCategoryId] = useState("ALL");
  const [search, setSearch] = useState("");
  const panel = useRef<HTMLElement>(null);
  const searchBox = useRef<HTMLInputElement>(null);
  const latestAdd = useRef(onAdd);
  useEffect(() => {
    latestAdd.current = onAdd;
  });
  const [addDish] = useState(() => (dish: MenuItem) => latestAdd.current(dish));

  const wanted = search.trim().toLowerCase();
  const shown = menu.filter(
    (dish) =>
      dish.isActive &&
      dish.isAvailable &&
      dish.availabilityStatus === "AVAILABLE" &&
      (categoryId === "ALL" || dish.categoryId === categoryId) &&
      (!wanted || `${dish.name}\n${dish.description}`.toLowerCase().includes(wanted)),
  );
  return (
    <section ref={panel} className={styles.catalogue} aria-label="Menu">
      <div className={styles.head}>
        <SearchBox
          ref={searchBox}
          // On a phone it would bring up the keyboard over the dishes.
          autoFocus={!isNarrow}
          value={search}
          placeholder="Search catalog items..."
          onChange={setSearch}
          onEnter={() => focusTile(panel.current, shown[0]?.name)}
        />
        <Chips
          label="Category"
          value={categoryId}
          onChange={setCategoryId}
          items={[
            { value: "ALL", label: `All Items (${menu.length})` },
            ...categories.map(({ categoryId: value, name: label }) => ({ value, label })),
          ]}
        />
      </div>
      <TileKeys className={styles.tiles} search={searchBox}>
        {shown.length === 0 && <EmptyText>No dish on sale matches.</EmptyText>}
        <TileGrid label="Dishes" min="10.5rem">
          {shown.map((dish) => (
            <Dish key={dish.itemId} dish={dish} count={counts.get(dish.itemId) ?? 0} onAdd={addDish} />
          ))}
        </TileGrid>
      </TileKeys>
    </section>
  );
}

interface DishProps {
  dish: MenuItem;
  count: number;
  onAdd(dish: MenuItem): void;
}

const Dish = memo(({ dish, count, onAdd }: DishProps) => (
  <article className={styles.dish} data-picked={count > 0 || undefined} aria-label={dish.name}>
    <p className={styles.dishHead}>
      <VegMark kind={vegKinds[dish.foodType]} />
      <span className={styles.kind}>{mustBeChosen(dish) ? "Customizable" : "Standard"}</span>
      {count > 0 && <b>×{count}</b>}
    </p>
    <button type="button" title="Add to Cart" onClick={() => onAdd(dish)}>
      {dish.name}
    </button>
    <p className={styles.dishText}>{dish.shortDescription || dish.description}</p>
    <p className={styles.dishFoot}>
      <b>{formatInr(dish.price)}</b> <span>+ Add to Cart</span>
    </p>
  </article>
));

interface LineProps {
  line: CartLine;
  dish: MenuItem | undefined;
  addonName(addonId: string): string;
  onChange(dish: MenuItem): void;
  onStep(by: 1 | -1): void;
  onQuantity(quantity: number): void;
  onRemove(): void;
}

function Line({ line, dish, addonName, onChange, onStep, onQuantity, onRemove }: LineProps) {
  const name = dish?.name ?? "No longer on the menu";
  const size = dish?.variants?.find(({ variantId }) => variantId === line.variantId)?.name;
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

type Cart = ReturnType<typeof useCart>;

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

function Totals({ cart: { checked }, isBusy, onPlace }: { cart: Cart; isBusy: boolean; onPlace(): void }) {
  if (!checked) return null;
  if (!checked.isValid) {
    return (
      <p className={styles.refused} role="alert">
        {checked.error}
      </p>
    );
  }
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
