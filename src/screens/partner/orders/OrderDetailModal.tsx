/** One order in full, with the step that its state allows. It follows the stored order, whoever moves it on. */
import { Button, TextInput } from "@mantine/core";
import { type ReactNode, useRef, useState } from "react";
import {
  restaurantOrderEngine as engine,
  type OrderActor,
  orderAndSave,
  type RestaurantOrder,
  type RestaurantOrderItem,
} from "../../../engines/partnerOrders/index.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { InkKey, KeyRow, MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { refusalIn, useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { restMs, restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { paise, spaced, vegKinds } from "../food.ts";
import styles from "./orders.module.css";
import { statusTones, stepOf } from "./stages.ts";

interface OrderDetailProps {
  order: RestaurantOrder;
  /**
   * Whose role decides which keys appear, and who is passed along with a step or a changed note.
   */
  actor: OrderActor;
  onClose(): void;
  /** Asks for the reason of a rejection or cancellation. */
  onReason(kind: "REJECT" | "CANCEL"): void;
}

/**
 * Works out from the order which step comes next and which keys the actor's role allows, and draws
 * the footer from that. Nothing of the order is copied into state here, so when a new order object
 * comes in, badge, keys and sums follow together.
 */
export default function OrderDetailModal({ order, actor, onClose, onReason }: OrderDetailProps) {
  const { orderId, businessId, restaurantId, orderNumber, orderStatus, pricingSnapshot } = order;
  const isNarrow = useNarrow();
  // For the steps alone: it feeds the dialog's busy state and error. The notes have a saving of
  // their own, so their refusal appears beside the note fields.
  const { isBusy, error, save } = useSaving();
  const step = stepOf(order);
  // An order without a next step is finished one way or another, and can no longer be cancelled
  // from here.
  const isOpen = step !== undefined;
  // The permission names are taken from the engine's own signature, so a misspelt one does not
  // compile.
  const may = (permission: Parameters<typeof engine.checkOrderPermission>[1]) =>
    engine.checkOrderPermission(actor.role, permission);
  // Minus infinity lets the first press through, whenever it comes, as the time since then is
  // infinite. A ref suits it because the value must outlast the drawings in between and needs none
  // itself.
  const steppedAt = useRef(Number.NEGATIVE_INFINITY);
  // Takes the step that was on the key when it was pressed, and leaves the dialog open so that the
  // following step can be taken from the same spot.
  const goOn = async () => {
    // The key turns into the next step's; the second press of two does not mean that one.
    if (!step || performance.now() - steppedAt.current < restMs) return;
    // Set before the saving starts, not after it, so that a second press during the wait is
    // measured against the first.
    steppedAt.current = performance.now();
    restSpot();
    // The inner function answers undefined when the step went through and a text when it did not.
    // The refusal found in the answer comes first, and the step's own failure text fills in where
    // there is none.
    await save(async () => {
      const answer = await orderAndSave(() => step.take(orderId, businessId, restaurantId, actor));
      return answer.success ? undefined : (refusalIn(answer) ?? step.failed);
    });
  };

  // Rejecting is for an order just placed, cancelling for one still open, each with its own
  // permission, so a placed order may offer both. The filter removes what does not apply: the
  // narrow footer goes by the length of this list and would otherwise draw an empty row.
  const breakOff = [
    orderStatus === "PLACED" && may("orders.reject") && (
      <InkKey key="reject" onClick={() => onReason("REJECT")}>
        Reject Order
      </InkKey>
    ),
    isOpen && may("orders.cancel") && (
      <InkKey key="cancel" onClick={() => onReason("CANCEL")}>
        Cancel Order
      </InkKey>
    ),
  ].filter(Boolean);
  // Where there is no step, or the role may not take it, Close stands in its place, so the footer
  // has a key in either case. Only the step key asks for the focus.
  const next =
    step && may(step.permission) ? (
      <MainButton autoFocus onClick={() => void goOn()}>
        {step.fullLabel}
      </MainButton>
    ) : (
      <InkKey onClick={onClose}>Close</InkKey>
    );

  // In a narrow window the keys that break the order off get a row above the main one; otherwise
  // they share a row with it, the main key last.
  return (
    <Dialog
      title={
        <>
          {orderNumber} <StateBadge tone={statusTones[orderStatus]}>{orderStatus}</StateBadge>
        </>
      }
      subtitle={`${spaced(order.fulfillmentType)} · ${order.orderSource} · Placed on ${dateTimeText(order.createdAt)}`}
      width={940}
      flush
      busy={isBusy}
      error={error}
      onClose={onClose}
      footer={
        <TotalsBox
          inline={!isNarrow}
          paise
          label="Grand Total"
          note={`PAYMENT: ${order.paymentStatus}`}
          total={pricingSnapshot.grandTotal}
        >
          {isNarrow ? (
            <>
              {breakOff.length > 0 && <KeyRow>{breakOff}</KeyRow>}
              <KeyRow>{next}</KeyRow>
            </>
          ) : (
            <KeyRow>
              {breakOff}
              {next}
            </KeyRow>
          )}
        </TotalsBox>
      }
    >
      <div className={styles.detail}>
        <div>
          <Lines items={order.items} />
          <Sums order={order} />
        </div>
        <aside>
          <Fact title="Customer & Seating">
            <b>{order.customerSnapshot.customerName}</b>{" "}
            {order.customerSnapshot.isWalkIn && <StateBadge>Walk-in</StateBadge>}
            <br />
            {order.customerSnapshot.phone}
            {order.tableName && ` · ${order.tableName}`}
          </Fact>
          <Fact title="Outlet Info">
            <b>{order.restaurantSnapshot.restaurantName}</b>
            <br />
            {order.restaurantSnapshot.address}
          </Fact>
          <Notes order={order} actor={actor} />
          <Timeline order={order} />
        </aside>
      </div>
    </Dialog>
  );
}

/**
 * The content sits in a div because the notes put paragraphs and a form in here, which a paragraph
 * may not contain.
 */
const Fact = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.fact}>
    <h3>{title}</h3>
    <div>{children}</div>
  </section>
);

function Lines({ items }: { items: readonly RestaurantOrderItem[] }) {
  // Counts portions, not lines: two lines with quantities 2 and 3 read "Order Items (2)" and
  // "Total Units: 5". Add-ons are not counted.
  const units = items.reduce((sum, { quantity }) => sum + quantity, 0);
  return (
    <section>
      <h3 className={styles.linesHead}>
        Order Items ({items.length}) <span>Total Units: {units}</span>
      </h3>
      <ul className={styles.lines}>
        {items.map((item) => (
          <li key={item.orderItemId}>
            <VegMark kind={vegKinds[item.foodType] ?? "veg"} label={item.foodType} />
            <div>
              <b>
                {item.itemName} {item.variantName && <StateBadge>{item.variantName}</StateBadge>} × {item.quantity}
              </b>
              {item.customizations.map(({ groupId, optionId, groupName, optionName, price }, at) => (
                <small key={`${groupId} ${optionId} ${at}`}>
                  {groupName}: {optionName}
                  {price > 0 && ` (+${paise(price)})`}
                </small>
              ))}
              {item.addons.map(({ addonId, name, quantity, totalPrice }) => (
                <small key={addonId}>
                  Add-on: {name} × {quantity} (+{paise(totalPrice)})
                </small>
              ))}
              {item.notes && <small>Note: "{item.notes}"</small>}
            </div>
            <span className={styles.amount}>
              <b>{paise(item.lineTotal)}</b>
              <small>@ {paise(item.unitPrice)} each</small>
            </span>
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * Shows the stored amounts of the order without calculating anew, so the sums stay those the order
 * was saved with.
 */
function Sums({ order: { pricingSnapshot, taxSnapshot } }: { order: RestaurantOrder }) {
  const { subtotal, discountAmount, discountType, discountValue, packagingCharge, deliveryCharge, grandTotal } =
    pricingSnapshot;
  const { cgstAmount, sgstAmount } = taxSnapshot;
  // A row that does not apply is false and keeps its place in the list until drawing skips it. A
  // percentage names its value, as in "Discount (10%)", while other types read "Fixed". The two
  // charges may be absent, hence the test for undefined before the comparison with 0.
  const rows: readonly (readonly [name: string, text: string] | false)[] = [
    ["Items Subtotal", paise(subtotal)],
    discountAmount > 0 && [
      `Discount (${discountType === "PERCENTAGE" ? `${discountValue}%` : "Fixed"})`,
      `-${paise(discountAmount)}`,
    ],
    ["GST (5% Inclusive)", `CGST: ${paise(cgstAmount)} + SGST: ${paise(sgstAmount)}`],
    packagingCharge !== undefined && packagingCharge > 0 && ["Packaging Charges", paise(packagingCharge)],
    deliveryCharge !== undefined && deliveryCharge > 0 && ["Delivery Charges", paise(deliveryCharge)],
    ["Grand Total", paise(grandTotal)],
  ];
  // The row's name is also its React key, so two rows must not bear the same name.
  return (
    <dl className={styles.sums}>
      {rows.map(
        (row) =>
          row && (
            <div key={row[0]}>
              <dt>{row[0]}</dt>
              <dd>{row[1]}</dd>
            </div>
          ),
      )}
    </dl>
  );
}

/**
 * Switches between reading and editing in place. The customer's note stands above both and can
 * only be read; the kitchen and the internal note can be changed.
 */
function Notes({ order, actor }: Pick<OrderDetailProps, "order" | "actor">) {
  const { orderId, businessId, restaurantId, notes } = order;
  const [isEditing, setEditing] = useState(false);
  // A missing note becomes an empty text, because React wants a text from the start in a field
  // whose value it controls.
  const [kitchenNote, setKitchenNote] = useState(notes.kitchenNote ?? "");
  const [restaurantNote, setRestaurantNote] = useState(notes.restaurantNote ?? "");
  const { isBusy, error, save } = useSaving();
  // Sends both notes together, even if just one was touched. The form closes only after a
  // successful save; a refusal leaves it open with the typed text and shows the reason under the
  // fields.
  const store = async () => {
    const isSaved = await save(() =>
      orderAndSave(() =>
        engine.updateRestaurantOrderNotes(orderId, businessId, restaurantId, actor, { kitchenNote, restaurantNote }),
      ),
    );
    if (isSaved) setEditing(false);
  };
  // The customer's note counts too, though it is drawn elsewhere: with it alone on the order, the
  // line about no notes would be untrue.
  const isEmpty = !notes.customerNote && !notes.kitchenNote && !notes.restaurantNote;
  return (
    <Fact title="Order & Kitchen Notes">
      {notes.customerNote && <p>Customer Note: "{notes.customerNote}"</p>}
      {isEditing ? (
        <form
          className={styles.notes}
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew. Going
            // through submit lets Enter in a field save as well as the key does.
            event.preventDefault();
            void store();
          }}
        >
          <TextInput
            label="Kitchen Instructions:"
            placeholder="e.g. Extra spicy, no onions..."
            autoFocus
            value={kitchenNote}
            onChange={(event) => setKitchenNote(event.currentTarget.value)}
          />
          <TextInput
            label="Restaurant Internal Note:"
            placeholder="e.g. Regular VIP customer..."
            value={restaurantNote}
            onChange={(event) => setRestaurantNote(event.currentTarget.value)}
          />
          <Refusal>{error}</Refusal>
          <span className={styles.noteKeys}>
            <Button variant="default" onClick={() => setEditing(false)}>
              Cancel
            </Button>
            <Button type="submit" variant="default" loading={isBusy}>
              Save Notes
            </Button>
          </span>
        </form>
      ) : (
        <>
          {notes.kitchenNote && <p>Kitchen Note: {notes.kitchenNote}</p>}
          {notes.restaurantNote && <p>Internal Note: {notes.restaurantNote}</p>}
          {isEmpty && <p>No notes attached to this order.</p>}
          <Button variant="subtle" color="accent" px={0} onClick={() => setEditing(true)}>
            Edit Notes
          </Button>
        </>
      )}
    </Fact>
  );
}

/**
 * Made once for the module, as building a formatter costs far more than using it. It gives the
 * time with seconds but no date, in the time zone of the device.
 */
const clock = new Intl.DateTimeFormat("en-IN", { timeStyle: "medium" });

/**
 * The entries appear in the order in which they are stored; nothing is sorted here. A reason for
 * rejection or cancellation stands below the list, when the order carries one.
 */
const Timeline = ({ order: { timeline, rejectionReason, cancelReason } }: { order: RestaurantOrder }) => (
  <Fact title={`Order Lifecycle Timeline (${timeline.length} Events)`}>
    <ol className={styles.timeline}>
      {timeline.map(({ entryId, status, timestamp, actorName, actorRole, note }) => (
        <li key={entryId}>
          <b>{status}</b> {clock.format(new Date(timestamp))}
          <small>
            by {actorName} ({actorRole}){note && `: "${note}"`}
          </small>
        </li>
      ))}
    </ol>
    {rejectionReason && <p className={styles.refusal}>Rejection Reason: {rejectionReason}</p>}
    {cancelReason && <p className={styles.refusal}>Cancellation Reason: {cancelReason}</p>}
  </Fact>
);
