/** A mock-up of the operators' console. Its businesses are invented, and every change ends with the view. */
import { Button, Textarea } from "@mantine/core";
import { useState } from "react";
import { nowMs } from "../../../shared/clock.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { badgeColumn, type Column, DataTable, nameColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import styles from "./Mockups.module.css";
import { type ConsoleTenant, sampleTenants } from "./sampleTenants.ts";

/**
 * What the banner shows while a support session runs. It lives in the component's state alone.
 */
interface SupportImpersonationSession {
  sessionId: string;
  adminEmail: string;
  targetBusinessId: string;
  targetBusinessName: string;
  startedAt: string;
  /**
   * A phrase for display and not a time. The banner lowers its case, so "In 30 Minutes" reads
   * "ends in 30 minutes". No timer is tied to it, and the session lasts until End Session is
   * pressed, another one replaces it or the view closes.
   */
  expiresAt: string;
  /**
   * Has no false: an ended session is undefined in the state, not an inactive record.
   */
  isActive: true;
  reason: string;
}

const supportDesk = "support@tolvenu.example";
/**
 * The chips and the filter type both come from this array, so a status added here appears in both.
 * "ALL" is a choice of the filter only and not a status that a business can have.
 */
const statuses = ["ALL", "ACTIVE", "SUSPENDED"] as const;
type StatusFilter = (typeof statuses)[number];

/**
 * Kept outside the component, since no column depends on its state and the array then stays the
 * same between renders.
 */
const columns: readonly Column<ConsoleTenant>[] = [
  nameColumn("name", "Business", ({ legalName, businessId }) => [legalName, businessId]),
  { key: "owner", label: "Owner", cell: ({ ownerName }) => ownerName },
  { key: "sales", label: "Sales", number: true, phone: "amount", cell: ({ salesCount }) => salesCount },
  badgeColumn("status", "Status", ({ status }) => [status, status === "ACTIVE" ? "green" : "red"]),
];

/**
 * Three things are open independently here: a business in the detail panel, the dialog that asks
 * for a reason, and a running session in the banner. The path leads from a table row to the panel,
 * from its support button to the dialog, and from there to the session.
 */
export function SuperAdminControlCenterMock() {
  // Starts from the samples and is replaced, never changed in place, so the samples stay as they
  // were and a newly opened view begins with them again.
  const [tenants, setTenants] = useState(sampleTenants);
  const [search, setSearch] = useState("");
  const [status, setStatus] = useState<StatusFilter>("ALL");
  // Keeps the id and not the record, so the panel shows the new status right after a suspension.
  const [openId, open] = useState<string>();
  // The dialog is open exactly while this is set, and it holds the business for which the reason
  // is being asked.
  const [target, askReason] = useState<ConsoleTenant>();
  const [reason, setReason] = useState("");
  // There is room for one session: starting another replaces the first in the banner.
  const [session, setSession] = useState<SupportImpersonationSession>();

  const sought = search.toLowerCase();
  // A business must match the search in at least one of four texts and also fit the status chip.
  // With nothing typed, the status alone decides. The record's status is reached through the rest
  // object because unpacking it by name would hide the chip's state of the same name, and the
  // comparison would then test the value against itself.
  const listed = tenants.filter(
    ({ legalName, ownerName, businessId, email, ...tenant }) =>
      [legalName, ownerName, businessId, email].some((text) => text.toLowerCase().includes(sought)) &&
      (status === "ALL" || tenant.status === status),
  );
  // Searches all businesses and not the listed ones, so the panel stays open when the search or
  // the chip hides the row. That happens when a business is suspended under the "ACTIVE" filter:
  // it leaves the table, but can still be reactivated from the panel.
  const shown = tenants.find(({ id }) => id === openId);
  // Counts over all businesses, so the figures at the top don't move with the search or the chip.
  // The result is turned into text for the card.
  const countOf = (wanted: ConsoleTenant["status"]) => String(tenants.filter((one) => one.status === wanted).length);

  // The status unpacked here is that of the business and hides the filter's state inside this
  // function.
  const toggleTenantSuspension = ({ id, status, legalName }: ConsoleTenant) => {
    // Taken from the status before the change, so it can choose both the new status and the
    // message: a suspended business is on its way back, an active one is being suspended.
    const isBack = status === "SUSPENDED";
    // Copies only the business with this id and passes the others on as they are. The new array is
    // what makes React draw the table, the counts and the panel again.
    setTenants(tenants.map((one) => (one.id === id ? { ...one, status: isBack ? "ACTIVE" : "SUSPENDED" } : one)));
    showToast(
      isBack ? `Reactivated ${legalName}. Access restored.` : `Suspended ${legalName}. User sessions revoked.`,
      "success",
    );
  };
  const startSupportImpersonation = ({ businessId, legalName }: ConsoleTenant) => {
    // A reason of nothing but spaces counts as none. The dialog then stays open, and no session or
    // message appears. The trimming serves this test only, and the session keeps the text as it
    // was typed.
    if (!reason.trim()) return;
    // The id ends with the last six digits of the clock in milliseconds, so 1700000123456 gives
    // "imp_sess_123456". These digits come round again after 1,000,000 ms, about 17 minutes, which
    // is enough for a label in the banner but not for a key.
    setSession({
      sessionId: `imp_sess_${String(nowMs()).slice(-6)}`,
      adminEmail: supportDesk,
      targetBusinessId: businessId,
      targetBusinessName: legalName,
      startedAt: new Date(nowMs()).toLocaleTimeString(),
      expiresAt: "In 30 Minutes",
      isActive: true,
      reason,
    });
    // Closes the dialog, and the next line empties the field, so that the next session needs a
    // reason of its own. Both run only after the test above has passed.
    askReason(undefined);
    setReason("");
    showToast(`Initiated audited support impersonation for ${legalName}.`, "success");
  };

  return (
    <section className={styles.page}>
      <PageTitle
        title="Super Admin Control Center"
        badge={<StateBadge>Mock-up</StateBadge>}
        line="Sample businesses. Nothing here reaches a real shop, and every change ends when this view closes."
      />
      {session && (
        <div className={styles.session} role="status">
          <p>
            <b>Support session: {session.targetBusinessName}</b>
            {session.adminEmail} since {session.startedAt}, ends {session.expiresAt.toLowerCase()}. Reason:{" "}
            {session.reason} <small>{session.sessionId}</small>
          </p>
          <Button variant="default" onClick={() => setSession(undefined)}>
            End Session
          </Button>
        </div>
      )}
      <StatStrip label="Businesses">
        <StatCard label="All Tenants" value={String(tenants.length)} />
        <StatCard label="Active" value={countOf("ACTIVE")} tone="paid" />
        <StatCard label="Suspended" value={countOf("SUSPENDED")} />
      </StatStrip>
      <div className={styles.tools}>
        <Chips<StatusFilter> label="Status" items={statuses} value={status} onChange={setStatus} />
        <SearchBox value={search} placeholder="Business, owner, id, e-mail" onChange={setSearch} />
      </div>
      <div className={styles.columns}>
        <DataTable
          label="Businesses"
          columns={columns}
          rows={listed}
          keyOf={({ id }) => id}
          selectedKey={openId}
          onOpen={({ id }) => open(id)}
          empty={<EmptyText>No business fits.</EmptyText>}
        />
        {shown ? (
          <section className={styles.detail}>
            <h2>{shown.legalName}</h2>
            <dl>
              <dt>Trade name</dt>
              <dd>{shown.tradeName}</dd>
              <dt>Owner</dt>
              <dd>
                {shown.ownerName}, {shown.phone}, {shown.email}
              </dd>
              <dt>Signed up</dt>
              <dd>{shown.signupDate}</dd>
              <dt>Last sign-in</dt>
              <dd>{shown.lastLogin}</dd>
              <dt>Uses</dt>
              <dd>
                {shown.usersCount} users, {shown.productsCount} products, {shown.salesCount} sales
              </dd>
            </dl>
            <Button variant="default" onClick={() => askReason(shown)}>
              Login as Client (Support)
            </Button>
            <Button
              variant="outline"
              color={shown.status === "ACTIVE" ? "red" : "gray"}
              onClick={() => toggleTenantSuspension(shown)}
            >
              {shown.status === "ACTIVE" ? "Suspend" : "Reactivate"}
            </Button>
          </section>
        ) : (
          <EmptyText hint="Its details, its status and a support session open here.">Choose a business</EmptyText>
        )}
      </div>
      {target && (
        <Dialog
          title="Audited Support Impersonation"
          subtitle={target.legalName}
          onClose={() => askReason(undefined)}
          footer={<Button onClick={() => startSupportImpersonation(target)}>Start Session</Button>}
        >
          <Textarea
            label="Support reason"
            description="It is noted with your address, the business and the time."
            data-autofocus
            value={reason}
            onChange={(event) => setReason(event.currentTarget.value)}
          />
        </Dialog>
      )}
    </section>
  );
}
