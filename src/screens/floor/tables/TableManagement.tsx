/** The floor of a restaurant: every table with its state, its zone and its booking. */
import { ActionIcon, Button } from "@mantine/core";
import { Plus, QrCode } from "lucide-react";
import { type ReactNode, useCallback, useState } from "react";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { useClock } from "../../../ui/kit/hooks/useClock.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { PageTools } from "../../../ui/kit/layers/PageTools.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { useStaffSession } from "../../../ui/staff/useStaffSession.ts";
import { AddTableForm, type NewTable } from "../../../ui/tables/AddTableForm.tsx";
import { RestaurantBillingNav } from "../../../ui/tables/RestaurantBillingNav.tsx";
import { TableQrCardsModal } from "../../../ui/tables/TableQrCardsModal.tsx";
import { useRestaurantPull } from "../../../ui/tables/useRestaurantPull.ts";
import {
  RESTAURANT_OMNI_UPDATED_EVENT,
  RestaurantOmniEngine,
  type RestaurantTableSlot,
  resolveTableFloorZone,
  TABLE_FLOOR_ZONES,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { FloorCard } from "./FloorCard.tsx";
import { countTables, isListed, type StatusFilter } from "./floorFilter.ts";
import { ReserveDialog } from "./ReserveDialog.tsx";
import styles from "./TableManagement.module.css";

const noticeMs = 2600;

export default function TableManagement({ businessId, shop, tenantSlug, openView }: ViewProps) {
  const allSlots = useStore(() => RestaurantOmniEngine.getState(businessId).tables, RESTAURANT_OMNI_UPDATED_EVENT);
  useRestaurantPull(businessId);
  const isNarrow = useNarrow();
  const now = useClock(30_000);
  const session = useStaffSession();
  const isWaiter =
    session.mode === "STAFF" && (session.staffRoleKind === "WAITER" || !session.allowedModules.includes("POS_BILLING"));
  const say = useSavedToast(noticeMs, "tables");

  const [status, setStatus] = useState<StatusFilter>("ALL");
  const [zone, setZone] = useState("ALL");
  const [isAdding, setAdding] = useState(false);
  const [reserving, setReserving] = useState<RestaurantTableSlot>();
  /** The table whose code is shown first; "" begins with the first one. */
  const [qrTableId, setQrTableId] = useState<string>();

  const tables = allSlots.filter(({ slotType }) => slotType === "TABLE");
  const listed = tables.filter((slot) => isListed(slot, { status, zone }));

  const open = useCallback(
    ({ id }: RestaurantTableSlot) => openView(isWaiter ? "waiter-app" : "sales-pos", { tableId: id }),
    [openView, isWaiter],
  );
  const release = useCallback(
    (slot: RestaurantTableSlot) => {
      RestaurantOmniEngine.releaseTableBooking(businessId, slot.id);
      void say(`${slot.label} released back to Vacant.`);
    },
    [businessId, say],
  );
  const move = useCallback(
    (slot: RestaurantTableSlot, to: string) => {
      RestaurantOmniEngine.updateTableZone(businessId, slot.id, to);
      void say(`${slot.label} moved to ${to}`);
    },
    [businessId, say],
  );
  const showQr = useCallback((slot: RestaurantTableSlot) => setQrTableId(slot.id), []);
  const add = ({ label, ...place }: NewTable) => {
    const added = RestaurantOmniEngine.addTable(businessId, { ...place, ...(label && { label }) });
    setAdding(false);
    return say(`${added.label} (${resolveTableFloorZone(added)}) added cleanly!`);
  };

  const shopName = shop.businessName || "Restaurant";
  return (
    <>
      {!isWaiter && (
        <PageTools>
          <Tool icon={<QrCode size={18} aria-hidden />} label="Table QR Codes" onClick={() => setQrTableId("")} />
          <Tool
            icon={<Plus size={18} aria-hidden />}
            label="Add Table"
            isOpen={isAdding}
            onClick={() => setAdding(!isAdding)}
          />
        </PageTools>
      )}
      {!isWaiter && <RestaurantBillingNav activeTab="restaurant-tables" onNavigate={openView} />}
      <div className={styles.page}>
        <div className={styles.head}>
          <PageTitle
            section={isNarrow}
            title={`${shopName} · Table Management`}
            line="Live Vacant, Busy / Occupied & Booked / Reserved tracking · Auto-releases to Vacant on bill settle"
          />
          <StatStrip small="row" label="Tables by state">
            <StatCard label="Total Tables" value={tables.length} />
            <StatCard label="Busy / Occupied" value={countTables(tables, "BUSY")} tone="due" />
            <StatCard label="Booked / Reserved" value={countTables(tables, "BOOKED")} />
            <StatCard label="Vacant (Khali)" value={countTables(tables, "VACANT")} tone="paid" />
          </StatStrip>
        </div>
        {isAdding && (
          <section className={styles.adding} aria-label="New table">
            <AddTableForm zones={TABLE_FLOOR_ZONES} zone={zone === "ALL" ? undefined : zone} onSave={add} />
          </section>
        )}
        <div>
          <Chips
            label="Dining zone"
            items={[
              { value: "ALL", label: `All Zones (${tables.length})` },
              ...TABLE_FLOOR_ZONES.map((one) => ({ value: one, label: `${one} (${countTables(tables, "ALL", one)})` })),
            ]}
            value={zone}
            onChange={setZone}
          />
          <Chips<StatusFilter>
            label="Table status"
            items={[
              { value: "ALL", label: "All" },
              { value: "VACANT", label: "Vacant" },
              { value: "BUSY", label: "Busy / Occupied" },
              { value: "BOOKED", label: "Booked / Reserved" },
            ]}
            counts={{
              ALL: tables.length,
              VACANT: countTables(tables, "VACANT"),
              BUSY: countTables(tables, "BUSY"),
              BOOKED: countTables(tables, "BOOKED"),
            }}
            value={status}
            onChange={setStatus}
          />
        </div>
        {listed.length === 0 && <EmptyText>Yahan abhi koi table nahi hai.</EmptyText>}
        <section className={styles.floor} aria-label="Tables">
          {listed.map((slot) => (
            <FloorCard
              key={slot.id}
              slot={slot}
              now={now}
              isWaiter={isWaiter}
              onOpen={open}
              onReserve={setReserving}
              onRelease={release}
              onMove={move}
              onQr={showQr}
            />
          ))}
        </section>
      </div>
      {reserving && (
        <ReserveDialog
          businessId={businessId}
          slot={reserving}
          onBooked={(guest) => void say(`${reserving.label} marked Booked / Reserved for ${guest}!`)}
          onClose={() => setReserving(undefined)}
        />
      )}
      <TableQrCardsModal
        isOpen={qrTableId !== undefined}
        onClose={() => setQrTableId(undefined)}
        businessId={businessId}
        businessName={shopName}
        businessLogoUrl={shop.logoUrl}
        tenantSlug={tenantSlug}
        tables={allSlots}
        initialTableId={qrTableId || undefined}
      />
    </>
  );
}

interface ToolProps {
  icon: ReactNode;
  label: string;
  /** For a tool that opens and closes something. */
  isOpen?: boolean;
  onClick(): void;
}

/** A phone's page bar has room for the icon alone. */
function Tool({ icon, label, isOpen, onClick }: ToolProps) {
  const look = { variant: "subtle", color: "gray", "aria-expanded": isOpen, onClick } as const;
  return useNarrow() ? (
    <ActionIcon {...look} size={44} aria-label={label}>
      {icon}
    </ActionIcon>
  ) : (
    <Button {...look} leftSection={icon}>
      {label}
    </Button>
  );
}
