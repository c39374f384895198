/** Weddings, parties and bulk orders: what was booked, what it costs, and what the host still owes. */
import { Button } from "@mantine/core";
import { PartyPopper, Plus } from "lucide-react";
import { useCallback, useMemo, useState } from "react";
import { bookEventOrderInTurn, receiveEventPayment } from "../../../engines/account/eventOrderMoney.ts";
import { todayKey } from "../../../shared/days.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import {
  type EventOrder,
  type EventOrderUpdates,
  RESTAURANT_OMNI_UPDATED_EVENT,
  RestaurantOmniEngine,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { BookingCard, type EventLayer } from "./BookingCard.tsx";
import { BookingForm } from "./BookingForm.tsx";
import styles from "./Events.module.css";
import { advanceOf, type EventFields, eventOfFields, fieldsOfEvent, missingIn, newEventFields } from "./eventFields.ts";
import { type EventFilter, eventTotals, findEvents } from "./eventRules.ts";
import { eventWords } from "./eventWords.ts";
import { type EventPaymentInput, PaymentDialog } from "./PaymentDialog.tsx";
import { useGrowingList } from "./useGrowingList.ts";

export default function EventCateringOrders({ businessId, shop, industry, actor }: ViewProps) {
  const orders = useStore(() => RestaurantOmniEngine.getEventOrders(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  const [filter, setFilter] = useState<EventFilter>("ALL");
  const [search, setSearch] = useState("");
  const [layer, setLayer] = useState<EventLayer>();
  const say = useSavedToast(3500, "events");
  const today = todayKey();
  const totals = useMemo(() => eventTotals(orders, today), [orders, today]);
  const shown = useMemo(() => findEvents(orders, filter, search, today), [orders, filter, search, today]);
  const { count, end } = useGrowingList();
  const slipShop = useMemo(() => ({ name: shop.businessName, phone: shop.ownerMobile }), [shop]);
  const open = useCallback((next: EventLayer) => setLayer(next), []);
  const close = () => setLayer(undefined);
  const bookNew = () => setLayer({ is: "form" });

  const isRestaurant = industry === "RESTAURANT_CAFE_KESTRAVA";
  const words = eventWords(isRestaurant);
  const bookkeeping = useMemo(() => ({ actor, isRestaurant }), [actor, isRestaurant]);
  const book = useCallback(
    <Result,>(entry: () => Result) => bookEventOrderInTurn(businessId, bookkeeping, entry),
    [businessId, bookkeeping],
  );
  const change = useCallback(
    ({ id }: EventOrder, updates: EventOrderUpdates) =>
      book(() => RestaurantOmniEngine.updateEventOrder(businessId, id, updates)),
    [book, businessId],
  );

  /** As it stands now; another window may have taken money for it since the dialog opened. */
  const present = (order: EventOrder) => orders.find(({ id }) => id === order.id) ?? order;

  const save = async (fields: EventFields, order?: EventOrder) => {
    const event = missingIn(fields) ?? eventOfFields(fields, words);
    if (typeof event === "string") return event;
    if (order) {
      const updated = await change(order, event);
      close();
      if (updated) void say(`Updated ${updated.bookingNumber} (${updated.hostName}) cleanly!`);
      return undefined;
    }
    const { bookingNumber, hostName, advancePaid } = await book(() =>
      RestaurantOmniEngine.createEventOrder(businessId, { ...event, ...advanceOf(fields) }),
    );
    close();
    void say(`Booked ${bookingNumber} for ${hostName} · Advance ${formatInr(advancePaid)} synced to Cash/UPI!`);
    return undefined;
  };
  const receive = async (order: EventOrder, payment: EventPaymentInput) => {
    const isAdvance = order.totalPaid === 0;
    const answer = await receiveEventPayment(businessId, bookkeeping, order, { ...payment, isAdvance });
    if (!answer.success) return answer;
    close();
    const { bookingNumber, remainingBalance } = answer.order;
    void say(
      `Received ${formatInr(payment.amount)} (${payment.mode}) for ${bookingNumber} · Baaki ${formatInr(remainingBalance)}`,
    );
    return undefined;
  };

  return (
    <div className={styles.screen}>
      <PageTitle title={words.title} line={words.line}>
        <Button leftSection={<Plus size={18} aria-hidden />} aria-label="+ New Shaadi / Party Order" onClick={bookNew}>
          New Shaadi / Party Order
        </Button>
      </PageTitle>
      <StatStrip label="Bookings">
        <StatCard
          label="Total Event Bookings"
          value={totals.count}
          lines={[countOf(totals.upcoming, "Upcoming Event")]}
        />
        <StatCard label="Total Event Bill Value" value={formatInr(totals.billed)} lines={[words.confirmed]} />
        <StatCard
          label="Advance & Received (Aaya)"
          value={formatInr(totals.paid)}
          tone="paid"
          lines={["Synced into Cash / UPI"]}
        />
        <StatCard
          label="Remaining Balance Due (Baaki)"
          value={formatInr(totals.due)}
          tone={totals.due > 0 ? "due" : "plain"}
          lines={["Pending event collection"]}
        />
      </StatStrip>
      <div className={styles.find}>
        <SearchBox value={search} placeholder={words.search} onChange={setSearch} />
        <Chips<EventFilter>
          label="Bookings"
          value={filter}
          onChange={setFilter}
          items={[
            { value: "ALL", label: `All Bookings (${orders.length})` },
            { value: "UPCOMING", label: `Upcoming (${totals.upcoming})` },
            { value: "DUE", label: "Balance Due" },
            { value: "COMPLETED", label: "Completed" },
          ]}
        />
      </div>
      {shown.length === 0 && (
        <EmptyText
          icon={<PartyPopper />}
          hint={words.noneHint}
          actionLabel="+ Book First Event Order"
          onAction={bookNew}
        >
          {words.none}
        </EmptyText>
      )}
      {shown.slice(0, count).map((order) => (
        <BookingCard key={order.id} order={order} shop={slipShop} words={words} onOpen={open} onChange={change} />
      ))}
      {shown.length > count && <div key={count} ref={end} className={styles.end} />}

      {layer?.is === "form" && (
        <BookingForm
          bookingNumber={layer.order?.bookingNumber}
          fields={layer.order ? fieldsOfEvent(layer.order, today) : newEventFields(today, words.units[0])}
          words={words}
          dishes={RestaurantOmniEngine.getState(businessId).menu}
          onSave={(fields) => save(fields, layer.order)}
          onClose={close}
        />
      )}
      {layer?.is === "payment" && (
        <PaymentDialog
          order={present(layer.order)}
          onSave={(payment) => receive(present(layer.order), payment)}
          onClose={close}
        />
      )}
      {layer?.is === "cancel" && (
        <Confirm
          danger
          title={`Cancel ${layer.order.bookingNumber} (${layer.order.hostName})?`}
          message={refundNote(present(layer.order))}
          confirmLabel="Paisa Wapas, Cancel Booking"
          cancelLabel="Rehne Dein"
          onCancel={close}
          onConfirm={async () => {
            await change(layer.order, { status: "CANCELLED" });
            close();
          }}
        />
      )}
      {layer?.is === "delete" && (
        <Confirm
          danger
          title={`Delete event booking ${layer.order.bookingNumber} (${layer.order.hostName})?`}
          message={deletionNote(present(layer.order))}
          confirmLabel="Delete Booking"
          onCancel={close}
          onConfirm={async () => {
            await book(() => RestaurantOmniEngine.deleteEventOrder(businessId, layer.order.id));
            close();
          }}
        />
      )}
    </div>
  );
}

/** Money goes back the way it came. Who is told of the whole sum takes that out of the drawer. */
const refundNote = (order: EventOrder): string =>
  `${formatInr(order.totalPaid)} wapas dena hai, jis tarah mila tha: galla se ${formatInr(cashFor(order))} nikla maana jayega.`;

const cashFor = ({ payments }: EventOrder): number =>
  sumOf(payments, ({ mode, amount }) => (mode === "CASH" ? amount : 0));

const deletionNote = (order: EventOrder): string =>
  order.totalPaid > 0
    ? `${formatInr(order.totalPaid)} received for it leaves the closing too, and ${formatInr(cashFor(order))} of it the galla.`
    : "The booking and its menu are removed on every device.";
