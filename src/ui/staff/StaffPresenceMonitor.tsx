/** The owner's window on the shop's people: who is on which screen, what each of them did, and today's tally. */
import { Button } from "@mantine/core";
import { RefreshCw } from "lucide-react";
import { useCallback, useEffect, useRef, useState } from "react";
import { time12 } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import {
  STAFF_ACTIVITY_UPDATED_EVENT,
  StaffActivityEngine,
  type StaffActivityEntry,
  type StaffPresenceRecord,
} from "../../utils/staffActivityEngine.ts";
import { ChoiceField } from "../kit/fields/ChoiceField.tsx";
import { type BadgeTone, StateBadge } from "../kit/figures/StateBadge.tsx";
import { relativeTime } from "../kit/hooks/days.ts";
import { useBusinessDay } from "../kit/hooks/useBusinessDay.ts";
import { useClock } from "../kit/hooks/useClock.ts";
import { useStore } from "../kit/hooks/useStore.ts";
import { PageTitle } from "../kit/layers/PageHeader.tsx";
import styles from "./StaffPresenceMonitor.module.css";
import { scoreText, staffScoreboard } from "./staffScoreboard.ts";

interface StaffPresenceMonitorProps {
  businessId: string;
  /** Beside other things: the newest few entries, and a way to all of them. */
  compact?: boolean;
  onOpenFullLog?(): void;
}

/** In the order of the filter; the colour carries the kind of action. */
export const STAFF_ACTIVITY_BADGES: Readonly<Record<string, readonly [label: string, tone: BadgeTone]>> = {
  BILL_CREATED: ["Bill Created", "green"],
  KOT_SENT: ["KOT Sent", "yellow"],
  KOT_READY: ["KOT Ready", "yellow"],
  KOT_SERVED: ["KOT Served", "green"],
  ORDER_REDUCED: ["Order Reduced", "red"],
  UDHAAR_ADDED: ["Udhaar Added", "red"],
  UDHAAR_RECOVERED: ["Udhaar Recovered", "blue"],
  EXPENSE_ADDED: ["Expense Added", "yellow"],
  SUPPLIER_PAYOUT: ["Supplier Payout", "blue"],
  SALARY_PAYOUT: ["Salary Payout", "blue"],
  LOGIN: ["Staff Login", "blue"],
  SCREEN_VIEW: ["Active Screen", "gray"],
};

const badgeOf = (actionType: string) =>
  (Object.hasOwn(STAFF_ACTIVITY_BADGES, actionType) && STAFF_ACTIVITY_BADGES[actionType]) ||
  STAFF_ACTIVITY_BADGES.SCREEN_VIEW!;

const refreshMs = 8_000;

export function StaffPresenceMonitor({ businessId, compact, onOpenFullLog }: StaffPresenceMonitorProps) {
  const { presence, isLoading, refresh } = usePresenceList(businessId);
  const online = presence.filter(({ isOnline }) => isOnline).length;
  return (
    <section className={styles.monitor}>
      <PageTitle
        section
        title="Live Staff Activity & Presence Monitor"
        badge={<StateBadge tone={online ? "green" : "gray"}>{online} Online</StateBadge>}
        line="Kisne Kya Kiya & Abhi Kaun Kya Kar Raha Hai — Real-time team visibility"
      >
        {compact && onOpenFullLog && (
          <Button variant="subtle" color="accent" onClick={onOpenFullLog}>
            Open Full Staff Monitor
          </Button>
        )}
        <Button
          variant="subtle"
          color="gray"
          leftSection={<RefreshCw size={18} aria-hidden className={isLoading ? styles.turning : undefined} />}
          onClick={refresh}
        >
          Refresh
        </Button>
      </PageTitle>
      <Presence people={presence} />
      <Scoreboard businessId={businessId} />
      <ActivityLog businessId={businessId} rows={compact ? 10 : 100} />
    </section>
  );
}

function usePresenceList(businessId: string) {
  const [presence, setPresence] = useState<readonly StaffPresenceRecord[]>([]);
  const [isLoading, setLoading] = useState(false);
  /** Answers for another shop, or after the panel has closed, are dropped. */
  const shown = useRef("");
  const refresh = useCallback(async () => {
    setLoading(true);
    const snapshot = await StaffActivityEngine.fetchSnapshot(businessId);
    if (shown.current !== businessId) return;
    setPresence(snapshot.presence);
    setLoading(false);
  }, [businessId]);

  useEffect(() => {
    shown.current = businessId;
    setPresence([]);
    void refresh();
    const timer = setInterval(() => document.visibilityState !== "hidden" && void refresh(), refreshMs);
    return () => {
      shown.current = "";
      clearInterval(timer);
    };
  }, [businessId, refresh]);
  return { presence, isLoading, refresh: () => void refresh() };
}

function Presence({ people }: { people: readonly StaffPresenceRecord[] }) {
  return (
    <div className={styles.part}>
      <h3>Active Team Presence (Abhi Kaun Kya Kar Raha Hai)</h3>
      {people.length === 0 && (
        <p className={styles.quiet}>
          No live staff sessions detected yet. Staff presence appears here automatically as soon as any team member
          opens the app.
        </p>
      )}
      <div className={styles.people}>
        {people.map((person) => (
          <article key={person.staffId} className={styles.person} data-online={person.isOnline || undefined}>
            <p>
              <i className={styles.dot} aria-hidden /> <b>{person.staffName}</b> <StateBadge>{person.role}</StateBadge>
            </p>
            <p className={styles.quiet}>
              {person.isOnline ? "Online Now" : `Last seen ${relativeTime(person.lastSeenAt)}`} · Viewing{" "}
              <b>{person.currentScreen}</b>
            </p>
          </article>
        ))}
      </div>
    </div>
  );
}

function Scoreboard({ businessId }: { businessId: string }) {
  const { today } = useBusinessDay(); // a new day begins with an empty board
  const rows = useStore(
    () => staffScoreboard(RestaurantOmniEngine.getState(businessId), DukanStoreEngine.getState(businessId), today),
    [DUKAN_STORE_UPDATED_EVENT, RESTAURANT_OMNI_UPDATED_EVENT],
  );
  if (rows.length === 0) return null;
  return (
    <div className={styles.part}>
      <h3>Today's Admin / Staff Scoreboard (Kis Admin / Staff Ne Kitna Kaam Kiya)</h3>
      <ul className={styles.scores}>
        {rows.map((row) => (
          <li key={row.label}>
            <b>{row.label}</b> {scoreText(row)}
            {row.expensesTotal > 0 && <span className={styles.spent}> Kharcha {formatInr(row.expensesTotal)}</span>}
          </li>
        ))}
      </ul>
    </div>
  );
}

function ActivityLog({ businessId, rows }: { businessId: string; rows: number }) {
  useClock(15_000); // "42s ago" grows older
  const activities = useStore(() => StaffActivityEngine.getCachedActivities(businessId), STAFF_ACTIVITY_UPDATED_EVENT);
  const [person, setPerson] = useState("ALL");
  const [action, setAction] = useState("ALL");
  const people = [...new Set(activities.map(({ staffName }) => staffName).filter(Boolean))];
  const shown = activities
    .filter((entry) => person === "ALL" || entry.staffName === person)
    .filter((entry) => action === "ALL" || entry.actionType === action)
    .slice(0, rows);
  return (
    <div className={styles.part}>
      <div className={styles.filters}>
        <ChoiceField
          label="Filter Admin / Staff:"
          data={[
            { value: "ALL", label: `All Admins & Staff (${people.length})` },
            ...people.filter((name) => name !== "ALL").map((name) => ({ value: name, label: name })),
          ]}
          value={person}
          allowDeselect={false}
          onChange={(value) => setPerson(value ?? "ALL")}
        />
        <ChoiceField
          label="Action:"
          data={[
            { value: "ALL", label: "All Actions" },
            ...Object.entries(STAFF_ACTIVITY_BADGES).map(([value, [label]]) => ({ value, label })),
          ]}
          value={action}
          allowDeselect={false}
          onChange={(value) => setAction(value ?? "ALL")}
        />
      </div>
      {activities.length === 0 && (
        <p className={styles.quiet}>
          Abhi tak koi staff activity log nahi hui hai. Bills, KOTs, Udhaar entries aur Payouts yahan real-time
          dikhenge.
        </p>
      )}
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: without a mouse the list is scrolled from here */}
      <div className={styles.log} tabIndex={0}>
        {shown.map((entry) => (
          <LogRow key={entry.id} entry={entry} />
        ))}
      </div>
    </div>
  );
}

function LogRow({ entry }: { entry: StaffActivityEntry }) {
  const [label, tone] = badgeOf(entry.actionType);
  const amount = Number(entry.amount);
  return (
    <div className={styles.entry}>
      <div className={styles.words}>
        <p className={styles.who}>
          <b translate="no">{entry.staffName}</b> <StateBadge>{entry.role}</StateBadge>{" "}
          <StateBadge tone={tone}>{label}</StateBadge>
          {entry.tableOrRef && <StateBadge>{entry.tableOrRef}</StateBadge>}
        </p>
        <p className={styles.quiet}>{entry.actionSummary}</p>
      </div>
      <div className={styles.when}>
        {amount > 0 && <b>{formatInr(amount)}</b>}
        <span className={styles.quiet}>
          {relativeTime(entry.timestamp)}
          <span className={styles.clock}> · {time12(entry.timestamp)}</span>
        </span>
      </div>
    </div>
  );
}
