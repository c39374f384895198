import { Button } from "@mantine/core";
import { useEffect, useState } from "react";
import { SUPPLIER_EVENTS } from "../../../engines/account/supplierKhata.ts";
import { creditors, payablesOfShop } from "../../../engines/account/suppliers.ts";
import { KitchenInventoryEngine } from "../../../engines/rawMaterials/kitchenInventoryEngine.ts";
import { RawMaterialSupplierEngine } from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { STAFF_PAYROLL_UPDATED_EVENT, StaffPayrollEngine } from "../../../engines/staff/staffPayrollEngine.ts";
import { supplierEngine } from "../../../engines/suppliers/index.ts";
import type { DayKey } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import { spanText } from "../../../ui/kit/hooks/days.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import type { OpenView } from "../../../ui/page/view.ts";
import { StaffPresenceMonitor } from "../../../ui/staff/StaffPresenceMonitor.tsx";
import { CounterStaffEngine, STAFF_SESSION_UPDATED_EVENT } from "../../../utils/counterStaffEngine/index.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngine/session.ts";
import styles from "../Dashboard.module.css";
import { Fold } from "../Fold.tsx";
import { accountsShown, staffFigures, supplierFigures } from "./ledgers.ts";

interface VendorsAndStaffProps {
  businessId: string;
  day: BusinessDay;
  session: ActiveStaffSession;
  openView: OpenView;
}

/** What the shop owes: to its vendors and, for the owner's eyes, to its staff. */
export function VendorsAndStaff({ businessId, day, session, openView }: VendorsAndStaffProps) {
  const isOwner = session.mode === "OWNER";
  if (!isOwner && !session.allowedModules.includes("RAW_MATERIALS")) return null;
  return (
    <Fold label="Vendor aur staff" line="Kisko kitna dena hai, kaun kaam par hai">
      <Owed businessId={businessId} day={day.selected} isOwner={isOwner} openView={openView} />
    </Fold>
  );
}

interface OwedProps {
  businessId: string;
  day: DayKey;
  isOwner: boolean;
  openView: OpenView;
}

function Owed({ businessId, day, isOwner, openView }: OwedProps) {
  useFreshStaffBooks(businessId, isOwner);
  return (
    <>
      <div className={styles.pair}>
        <SupplierCard businessId={businessId} day={day} onOpen={() => openView("raw-materials")} />
        {isOwner && <StaffCard businessId={businessId} day={day} onOpen={() => openView("staff")} />}
      </div>
      {isOwner && <StaffPresenceMonitor businessId={businessId} compact onOpenFullLog={() => openView("staff")} />}
    </>
  );
}

/** The cards show what this device knows; what the server knows besides is fetched when they open. */
function useFreshStaffBooks(businessId: string, isOwner: boolean): void {
  const [, redraw] = useState(0);
  useEffect(() => {
    let isOpen = true;
    const keepWhatIsKnown = () => undefined;
    const show = () => isOpen && redraw((count) => count + 1);
    void StaffPayrollEngine.hydrateFromServer(businessId).then(show, keepWhatIsKnown);
    if (isOwner) void CounterStaffEngine.fetchVerifiedStaff(businessId).then(show, keepWhatIsKnown);
    return () => {
      isOpen = false;
    };
  }, [businessId, isOwner]);
}

interface CardProps {
  businessId: string;
  day: DayKey;
  onOpen(): void;
}

function SupplierCard({ businessId, day, onOpen }: CardProps) {
  const { profile } = useIndustry();
  const { figures, due, vendors } = useStore(() => {
    const owed = creditors(businessId).toSorted((a, b) => b.due - a.due);
    return {
      figures: supplierFigures(
        RawMaterialSupplierEngine.getState(businessId),
        KitchenInventoryEngine.getState(businessId),
        supplierEngine.exportSupplierSnapshot(businessId).ledgers,
        day,
      ),
      due: payablesOfShop(businessId).total,
      vendors: owed.slice(0, accountsShown).map(({ id, name, groupName, due }) => ({ id, name, groupName, due })),
    };
  }, SUPPLIER_EVENTS);
  return (
    <section className={styles.section}>
      <PageTitle
        section
        title="Supplier Denadari & Payment Ledger"
        line={`Date ${profile.purchases}: ${formatInr(figures.boughtThatDay)} · Vendor Paid: ${formatInr(figures.paidThatDay)}`}
      >
        <Button variant="subtle" color="accent" onClick={onOpen}>
          Open Ledger
        </Button>
      </PageTitle>
      <StatStrip small="row" label="Suppliers">
        <StatCard label="Purchased" value={formatInr(figures.purchased)} />
        <StatCard label="Paid" value={formatInr(figures.paid)} tone="paid" />
        <StatCard label="Remaining Due" value={formatInr(due)} tone="due" />
      </StatStrip>
      <div>
        {vendors.map((vendor) => (
          <ListRow
            key={vendor.id}
            isOwnName
            name={[vendor.name, vendor.groupName && `(${vendor.groupName})`].filter(Boolean).join(" ")}
            amount={`Due ${formatInr(Math.max(0, vendor.due))}`}
            amountTone={vendor.due > 0 ? "due" : undefined}
          />
        ))}
      </div>
    </section>
  );
}

function StaffCard({ businessId, day, onOpen }: CardProps) {
  const { figures, rows, logins } = useStore(() => {
    const register = StaffPayrollEngine.getPeriodRegisterSummary(businessId, "MONTHLY", day);
    const accounts = CounterStaffEngine.getCachedVerifiedStaff(businessId);
    const counterStaff = CounterStaffEngine.getStaffList(businessId);
    return {
      figures: staffFigures(register, StaffPayrollEngine.getState(businessId), accounts, counterStaff, day),
      rows: register.slice(0, accountsShown),
      logins: accounts.length,
    };
  }, [STAFF_PAYROLL_UPDATED_EVENT, STAFF_SESSION_UPDATED_EVENT]);
  return (
    <section className={styles.section}>
      <PageTitle
        section
        title="Staff Attendance & Salary Ledger"
        line={`Present: ${figures.presentCount} / ${figures.staffCount} Staff (${logins} Logins)`}
      >
        <Button variant="subtle" color="accent" onClick={onOpen}>
          Open Staff
        </Button>
      </PageTitle>
      <StatStrip small="row" label="Staff">
        <StatCard label="Total Earned" value={formatInr(figures.earned)} />
        <StatCard label="Paid / Adv" value={formatInr(figures.paid)} tone="paid" />
        <StatCard label="Baki Salary" value={formatInr(figures.due)} tone="due" />
      </StatStrip>
      <div>
        {rows.map(({ staff, netRemainingPayable }) => (
          <ListRow
            key={staff.id}
            name={`${staff.name} (${staff.roleLabel})`}
            amount={`Due ${formatInr(netRemainingPayable)}`}
            amountTone={netRemainingPayable > 0 ? "due" : undefined}
          />
        ))}
      </div>
      {figures.payouts.length > 0 && (
        <div>
          <h3 className={styles.caption}>Recent Salary / Advance Payouts (Auto-Deducted)</h3>
          {figures.payouts.map((payout) => (
            <ListRow
              key={payout.id}
              isOwnName
              name={payout.staffName}
              beside={`· ${payout.note}`}
              details={[spanText(payout.date, payout.date), payout.time].filter(Boolean).join(" · ")}
              badge={
                <StateBadge tone={payout.isOnline ? "yellow" : "green"}>
                  {payout.isOnline ? "UPI / Bank" : "Cash / Galla"}
                </StateBadge>
              }
              amount={formatInr(-payout.amount)}
            />
          ))}
        </div>
      )}
    </section>
  );
}
