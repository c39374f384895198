/** An order taken at the counter or on the phone: the menu at the left, the guest's order with its live price at the right. */
import { useState } from "react";
import { type MenuItem, PARTNER_MENU_EVENT, restaurantMenuEngine } from "../../../engines/partnerMenu/index.ts";
import {
  type CreateRestaurantOrderInput,
  type OrderActor,
  orderAndSave,
  type RestaurantOrder,
  restaurantOrderEngine,
} from "../../../engines/partnerOrders/index.ts";
import { newId } from "../../../shared/ids.ts";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { BottomBar } from "../../../ui/kit/layers/BottomBar.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { LeaveQuestion } from "../../../ui/kit/layers/LeaveQuestion.tsx";
import { Catalogue } from "./Catalogue.tsx";
import { ConfigureDish } from "./ConfigureDish.tsx";
import { type Guest, OrderBill } from "./OrderBill.tsx";
import styles from "./orders.module.css";
import { type CartLine, mustBeChosen, useCart } from "./useCart.ts";

interface PosNewOrderProps {
  businessId: string;
  restaurantId: string;
  actor: OrderActor;
  onClose(): void;
  /**
   * Called instead of onClose once the order is placed, so the parent has to take this dialog away
   * itself.
   */
  onOrderCreated(order: RestaurantOrder): void;
}

/**
 * Both the name filled in at the start and the mark by which seatOf knows a walk-in, so the two
 * uses have to stay the same text.
 */
const walkIn = "Walk-in Guest";
const anyPhone = "9000000000";
/**
 * Complete enough to place an order as it stands; only dishes have to be added.
 */
const nextGuest: Guest = { way: "DINE_IN", table: "Table 1", name: walkIn, phone: anyPhone };

export default function PosNewOrderModal(props: PosNewOrderProps) {
  const { businessId, restaurantId, actor, onClose, onOrderCreated } = props;
  const outlet = [businessId, restaurantId] as const;
  const isNarrow = useNarrow();
  const menu = useStore(() => restaurantMenuEngine.getRestaurantMenuItems(...outlet), PARTNER_MENU_EVENT);
  const addons = useStore(() => restaurantMenuEngine.getRestaurantMenuAddons(...outlet), PARTNER_MENU_EVENT);
  // Menu and add-ons are handed in so that the cart is checked again when either changes under an
  // open order.
  const cart = useCart(businessId, restaurantId, menu, addons);
  const [guest, setGuest] = useState(nextGuest);
  // A dish alone means a new line; a dish with a line means that the choices of that line are
  // being changed.
  const [configured, setConfigured] = useState<{ dish: MenuItem; line?: CartLine }>();
  const [isCartOpen, setCartOpen] = useState(false);
  const [isLeaving, setLeaving] = useState(false);
  /** A second press, or one after the answer was lost, means the same order. */
  const [idempotencyKey] = useState(() => newId("order"));
  const { isBusy, error, save } = useSaving();

  const place = async () => {
    // Filled from inside the callback, since the result of save is used only as a yes or no and
    // the new order has to get out another way.
    let order: RestaurantOrder | undefined;
    const isPlaced = await save(async () => {
      const answer = await orderAndSave(() =>
        restaurantOrderEngine.createRestaurantOrder({
          businessId,
          restaurantId,
          orderSource: "POS",
          ...seatOf(guest),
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
    // Both are asked for: an order in hand does not count unless the save went through. After a
    // failure the dialog stays, with the cart, the guest and the same key ready for another try,
    // and the bill gets the error.
    if (isPlaced && order) onOrderCreated(order);
  };

  // Zero stands for an empty cart, which has no check at all, and for one the engine finds
  // invalid. Otherwise it is the engine's grand total, not a sum made here.
  const total = cart.checked?.isValid ? cart.checked.pricingSnapshot.grandTotal : 0;
  // Counts pieces and not lines: two of one dish and one of another make 3. It also decides
  // whether closing needs a question and whether the phone's order button can be pressed.
  const pieces = cart.lines.reduce((sum, { quantity }) => sum + quantity, 0);
  // A dish with variants or customisation groups goes through ConfigureDish first. Others go
  // straight in, and pressing the same one twice gives one line with quantity 2.
  const catalogue = (
    <Catalogue
      menu={menu}
      outlet={outlet}
      lines={cart.lines}
      onAdd={(dish) => (mustBeChosen(dish) ? setConfigured({ dish }) : cart.addPlain(dish))}
    />
  );
  const bill = (
    <OrderBill
      cart={cart}
      guest={guest}
      onGuest={setGuest}
      menu={menu}
      addons={addons}
      isBusy={isBusy}
      error={error}
      onChoices={(dish, line) => setConfigured({ dish, line })}
      onPlace={() => void place()}
      onBack={isNarrow ? () => setCartOpen(false) : undefined}
    />
  );

  // Closing an empty order leaves at once; with pieces in it, LeaveQuestion comes first and only
  // its onLeave calls onClose.
  return (
    <Dialog
      title="Point of Sale & New Order"
      subtitle={isNarrow ? undefined : "Quick Restaurant Order Creator & Price Snapshot Engine"}
      width={1200}
      flush
      busy={isBusy}
      onClose={() => (pieces > 0 ? setLeaving(true) : onClose())}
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
            // Changing keeps the line's id and quantity, so a line of 3 stays at 3 with the new
            // choices. Adding makes a new line of 1, even if another line has the same choices.
            if (configured.line) cart.change(configured.line.id, choice);
            else cart.addChosen(configured.dish, choice);
            setConfigured(undefined);
          }}
          onClose={() => setConfigured(undefined)}
        />
      )}
      {isLeaving && (
        <LeaveQuestion title="This order is not placed yet" onLeave={onClose} onStay={() => setLeaving(false)} />
      )}
    </Dialog>
  );
}

/** Nobody at the counter has to type a name, a number or a table. */
function seatOf({ way, table, name, phone }: Guest): Partial<CreateRestaurantOrderInput> {
  // The guest's state keeps its table when the way changes, so the table is left out here for
  // anything but dine-in.
  const isAtTable = way === "DINE_IN";
  // A name of blanks alone becomes the walk-in name, and isWalkIn follows from the name only: a
  // guest who leaves just a phone number still counts as a walk-in.
  const customerName = name.trim() || walkIn;
  // The table's id is made from its name: "Table 1" is lowered to "table 1", the gap becomes an
  // underscore, and the result is "tbl_table_1". Renaming a table therefore changes its id.
  return {
    fulfillmentType: way,
    tableId: isAtTable ? `tbl_${table.toLowerCase().replace(/\s+/g, "_")}` : undefined,
    tableName: isAtTable ? table : undefined,
    customer: { customerName, phone: phone.trim() || anyPhone, isWalkIn: customerName === walkIn },
  };
}
