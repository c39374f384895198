import { ActionIcon, Button, Menu } from "@mantine/core";
import { CalendarPlus, CalendarX, Ellipsis, ReceiptText } from "lucide-react";
import { memo, useDeferredValue, useMemo } from "react";
import { formatInr } from "../../shared/money.ts";
import { countOf } from "../../shared/words.ts";
import { useBusinessDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useSavedToast } from "../../ui/page/useSavedToast.ts";
import type { OpenView } from "../../ui/page/view.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { billFigures, billsOfPeriod, isPending } from "./bills/billFigures.ts";
import type { Layer } from "./RestaurantTouchPos.tsx";

interface CounterToolsProps {
  businessId: string;
  tableId: string | undefined;
  isBooked: boolean;
  editsMenu: boolean;
  onOpen(layer: Layer): void;
  onQrCards(): void;
  openView: OpenView;
}

/** The day's takings and what is needed now and then, in the page bar; one more dish does not draw it anew. */
export const CounterTools = memo(function CounterTools(props: CounterToolsProps) {
  const { businessId, tableId, isBooked, editsMenu, onOpen, onQrCards, openView } = props;
  const isNarrow = useNarrow();
  const sayWhenSaved = useSavedToast(3500, "pos");
  // Looking through years of bills waits until the settled table is on the screen.
  const bills = useDeferredValue(
    useStore(() => RestaurantOmniEngine.getBills(businessId), RESTAURANT_OMNI_UPDATED_EVENT),
  );
  // Yesterday's takings do not greet whoever opens the counter in the morning.
  const { today } = useBusinessDay();
  const day = useMemo(() => {
    const { counted, sales } = billFigures(billsOfPeriod(bills, "today", "", today));
    return { counted, sales, pending: bills.filter(isPending).length };
  }, [bills, today]);
  const takings = [
    countOf(day.counted, "bill"),
    formatInr(day.sales, "whole"),
    day.pending > 0 && `${day.pending} pending`,
  ];

  const release = () => {
    if (!tableId) return;
    RestaurantOmniEngine.releaseTableBooking(businessId, tableId);
    void sayWhenSaved("Table booking released -> Vacant!");
  };
  const booking = isBooked
    ? { label: "Release", icon: <CalendarX size={18} aria-hidden />, onClick: release }
    : { label: "Reserve", icon: <CalendarPlus size={18} aria-hidden />, onClick: () => onOpen("reserve") };
  return (
    <>
      <Button
        variant="subtle"
        color="gray"
        px="xs"
        leftSection={<ReceiptText size={18} aria-hidden />}
        onClick={() => onOpen("bills")}
      >
        {isNarrow ? takings[0] : takings.filter(Boolean).join(" · ")}
      </Button>
      {!isNarrow && (
        <Button variant="subtle" color="gray" px="xs" leftSection={booking.icon} onClick={booking.onClick}>
          {booking.label}
        </Button>
      )}
      <Menu position="bottom-end">
        <Menu.Target>
          <ActionIcon variant="subtle" color="gray" size={44} aria-label="More">
            <Ellipsis size={20} aria-hidden />
          </ActionIcon>
        </Menu.Target>
        <Menu.Dropdown>
          {isNarrow && <Menu.Item onClick={booking.onClick}>{`${booking.label} table`}</Menu.Item>}
          <Menu.Item onClick={() => onOpen("onlineOrder")}>Zomato / Swiggy order</Menu.Item>
          <Menu.Item onClick={() => onOpen("kitchen")}>Kitchen tickets</Menu.Item>
          <Menu.Divider />
          {editsMenu && <Menu.Item onClick={() => onOpen("addDish")}>Add dish</Menu.Item>}
          {editsMenu && <Menu.Item onClick={() => onOpen("addCategory")}>Add category</Menu.Item>}
          <Menu.Item onClick={() => onOpen("addTable")}>Add table</Menu.Item>
          <Menu.Item onClick={onQrCards}>Table QR codes</Menu.Item>
          <Menu.Divider />
          <Menu.Item onClick={() => openView("restaurant-tables")}>Table Management</Menu.Item>
          <Menu.Item onClick={() => openView("restaurant-menu")}>Menu & Stock</Menu.Item>
          <Menu.Item onClick={() => openView("sales-invoices")}>Bills & Recycle Bin</Menu.Item>
        </Menu.Dropdown>
      </Menu>
    </>
  );
});
