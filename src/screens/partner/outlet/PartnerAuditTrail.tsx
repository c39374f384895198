/*
 * Draws the audit events of one outlet as a table. The events are read from the engine through
 * useStore, tied to PARTNER_UPDATED_EVENT, and the column list turns each one into cells. Nothing
 * is sorted, filtered or changed on the way, so the order of the rows is the one the engine gives.
 */
import { History } from "lucide-react";
import {
  PARTNER_UPDATED_EVENT,
  type RestaurantAuditEvent,
  type RestaurantPartnerProfile,
  restaurantEngine,
} from "../../../engines/partner/index.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import styles from "./outlet.module.css";

/**
 * Kept outside the component, as no cell needs anything but its own event; the array stays the
 * same from render to render.
 */
const columns: readonly Column<RestaurantAuditEvent>[] = [
  { key: "action", label: "Action", cell: ({ action }) => <b>{action}</b>, tight: true, phone: "name" },
  { key: "by", label: "By", cell: ({ actorEmail, actorRole }) => `by ${actorEmail} (${actorRole})` },
  {
    key: "details",
    label: "Details",
    // An event without metadata leaves the cell empty. Otherwise the whole object is written out
    // as JSON on one line, so whatever is put into metadata is visible here.
    cell: ({ metadata }) => metadata && <span className={styles.json}>{JSON.stringify(metadata)}</span>,
  },
  {
    key: "time",
    label: "Time",
    cell: ({ timestamp }) => dateTimeText(timestamp),
    tight: true,
    phone: "time",
  },
];

/** Who did what to this outlet, newest first. */
export default function PartnerAuditTrail({ profile }: { profile: RestaurantPartnerProfile }) {
  // Both ids are needed, the business first and then the outlet. The title's count is the length
  // of this same list, so it agrees with the rows.
  const events = useStore(
    () => restaurantEngine.getRestaurantAuditLogs(profile.businessId, profile.id),
    PARTNER_UPDATED_EVENT,
  );
  return (
    <div className={styles.form}>
      <PageTitle
        section
        title={`Restaurant Audit Trail (${events.length} Events)`}
        line="Tamper-evident record of all profile changes, KYC updates, and operational status transitions."
      />
      <DataTable
        label="Restaurant Audit Trail"
        columns={columns}
        rows={events}
        keyOf={({ id }) => id}
        empty={<EmptyText icon={<History size={24} />}>No audit events recorded yet.</EmptyText>}
      />
    </div>
  );
}
