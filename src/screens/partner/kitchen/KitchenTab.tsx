/** The kitchen display: what to cook next, where, and how late it is. Alone on a screen it grows with that screen. */
import { ActionIcon, Menu, Select } from "@mantine/core";
import { CircleAlert, Columns3, Ellipsis, LayoutGrid, Maximize, Minimize, Search } from "lucide-react";
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from "react";
import {
  isAbout,
  isLate,
  type KitchenOrderTicket,
  type KitchenStation,
  type KitchenTicketItem,
  type KotPriority,
  restaurantKitchenEngine as kitchen,
  presentStation,
} from "../../../engines/partnerKitchen/index.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { Figure, FigureLine } from "../../../ui/kit/figures/FigureLine.tsx";
import { useClock } from "../../../ui/kit/hooks/useClock.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { lazyLayer, lazyPart } from "../../../ui/kit/layers/lazyPart.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import { outletActor } from "../outletActor.ts";
import type { PartnerTabProps } from "../usePartner.ts";
import { KotCard } from "./KotCard.tsx";
import styles from "./kitchen.module.css";
import { useKitchen } from "./useKitchen.ts";
import { nextSteps } from "./words.ts";

const KotDetailModal = lazyLayer(() => import("./KotDetailModal.tsx"));
const KitchenStationConfig = lazyLayer(() => import("./KitchenStationConfig.tsx"));
const KotHistoryPanel = lazyPart(() => import("./KotHistoryPanel.tsx"));

/** Without a partner's sign-in somebody cooks all the same, with the rights of the staff. */
const standIn = (businessId: string, restaurantId: string) => ({
  id: "usr_chef_01",
  name: "Executive Chef",
  email: "",
  role: "RESTAURANT_STAFF",
  businessId,
  restaurantId,
});

const stages = [
  { status: "QUEUED", title: "New / Queued", empty: "No queued tickets" },
  { status: "PREPARING", title: "Preparing", empty: "No tickets currently preparing" },
  { status: "READY", title: "Ready for Pickup", empty: "No ready tickets waiting" },
] as const;
type View = "KDS" | "HISTORY";
type Stage = (typeof stages)[number]["status"];

const ranks: Record<KotPriority, number> = { URGENT: 3, HIGH: 2, NORMAL: 1 };
const usedOf = (kot: KitchenOrderTicket) => kitchen.computeKotSlaMetrics(kot).slaPercentUsed;
/** Orders of the same moment are cooked in the order of their numbers. */
const byAge = (a: KitchenOrderTicket, b: KitchenOrderTicket) =>
  a.createdAt.localeCompare(b.createdAt) || a.kotNumber.localeCompare(b.kotNumber);
/** Equal tickets keep the order in which they came. */
const sorts = {
  OLDEST_FIRST: { label: "Oldest First (FIFO)", compare: byAge },
  PRIORITY_FIRST: {
    label: "Priority (Urgent First)",
    compare: (a, b) => ranks[b.priority] - ranks[a.priority] || byAge(a, b),
  },
  SLA_REMAINING: { label: "SLA Remaining", compare: (a, b) => usedOf(b) - usedOf(a) },
  TABLE: { label: "Table Number", compare: (a, b) => (a.tableName ?? "").localeCompare(b.tableName ?? "") },
} satisfies Record<string, { label: string; compare(a: KitchenOrderTicket, b: KitchenOrderTicket): number }>;
type Sort = keyof typeof sorts;

export default function KitchenTab({ profile, session, onOpenTestRunner }: PartnerTabProps) {
  const { businessId, id: restaurantId } = profile;
  const actor = useMemo(() => outletActor(session, profile, standIn), [session, profile]);
  const { stations, tickets, error, dismiss, take } = useKitchen(businessId, restaurantId, actor);
  const isNarrow = useNarrow();
  const [tab, setTab] = useState<View>("KDS");
  const [stationId, setStationId] = useState("ALL");
  const [search, setSearch] = useState("");
  const [sort, setSort] = useState<Sort>("OLDEST_FIRST");
  const [isGrid, setGrid] = useState(false);
  /** A phone has no room for what is typed now and then. */
  const [isSearching, setSearching] = useState(false);
  const [stage, setStage] = useState<Stage>("PREPARING");
  const [openKotId, setOpenKotId] = useState("");
  const [isConfiguring, setConfiguring] = useState(false);
  const [isWall, setWall] = useWall();
  // Which ticket is the latest changes slowly; the seconds run in `KotElapsed` alone.
  const now = useClock(5000);

  // Tickets become late by themselves, and the day ends.
  // biome-ignore lint/correctness/useExhaustiveDependencies: worked out anew with the tickets and with the time
  const stats = useMemo(
    () => kitchen.getKitchenStats(businessId, restaurantId),
    [businessId, restaurantId, tickets, now],
  );
  const average = stats.avgPreparationTimeMinutes ? `${stats.avgPreparationTimeMinutes}m` : "–";

  const who = useRef(actor);
  useEffect(() => {
    who.current = actor;
  });
  const here = useMemo(() => [businessId, restaurantId] as const, [businessId, restaurantId]);
  const guardTaps = useTapGuard();
  const onStep = useCallback(
    (kot: KitchenOrderTicket) => {
      const step = nextSteps[kot.status];
      return step && guardTaps(kot.kotId)
        ? take(() => step.take(kot.kotId, ...here, who.current))
        : Promise.resolve(false);
    },
    [take, here, guardTaps],
  );
  const onDish = useCallback(
    ({ kotId }: KitchenOrderTicket, { kotItemId, status }: KitchenTicketItem) =>
      take(() =>
        kitchen.updateKotItemStatus(kotId, kotItemId, ...here, status === "READY" ? "PREPARING" : "READY", who.current),
      ),
    [take, here],
  );
  const onPriority = useCallback(
    ({ kotId }: KitchenOrderTicket, priority: KotPriority) =>
      take(() => kitchen.updateKotPriority(kotId, ...here, priority, who.current)),
    [take, here],
  );

  const wanted = search.trim().toLowerCase();
  const shown = tickets
    .filter((kot) => isAt(kot, stationId, stations) && (!wanted || isAbout(kot, wanted)))
    .sort(sorts[sort].compare);
  const latest = ticketInFront(shown, now);
  const card = (kot: KitchenOrderTicket) => (
    <KotCard
      key={kot.kotId}
      kot={kot}
      stations={stations}
      stationId={stationId}
      isNext={kot === latest}
      onStep={onStep}
      onDish={onDish}
      onPriority={onPriority}
      onOpen={setOpenKotId}
    />
  );
  const counts = Object.fromEntries(
    stages.map(({ status }) => [status, shown.filter((kot) => kot.status === status).length]),
  ) as Record<Stage, number>;

  const stationChips = (
    <Chips
      items={[
        { value: "ALL", label: "All Stations" },
        ...stations.map(({ stationId: value, name, color }) => ({
          value,
          label: (
            <>
              <i className={styles.dot} style={{ background: color }} />
              {name}
            </>
          ),
        })),
      ]}
      value={stationId}
      onChange={setStationId}
      label="Station"
    />
  );

  return (
    <section className={styles.kitchen} data-wall={isWall || undefined} aria-label="Kitchen Display System (KDS)">
      {isWall ? (
        <header className={styles.wallHead}>
          {stationChips}
          <p>
            <span data-tone={stats.delayedCount ? "due" : undefined}>
              <b>{stats.delayedCount}</b> Delayed (SLA)
            </span>
            <span>
              <b>{average}</b> Avg Prep Time
            </span>
            <span>
              <b>{stats.completedCount}</b> Completed
            </span>
          </p>
          <Key label="Live Operational Mode" isOn onClick={() => setWall(false)}>
            <Minimize size={22} aria-hidden />
          </Key>
        </header>
      ) : (
        !isNarrow && (
          <FigureLine label="Kitchen">
            <Figure loud value={stats.delayedCount} word="Delayed (SLA)" note="Exceeded target time" />
            <Figure value={stats.queuedCount} word="Queued" note="Awaiting preparation" />
            <Figure value={stats.preparingCount} word="Preparing" note="Cooking on stations" />
            <Figure value={stats.readyCount} word="Ready" note="Plated & ready for pickup" />
            <Figure value={average} word="Avg Prep Time" note="Ticket start to ready" />
            <Figure value={stats.completedCount} word="Completed" note="Dispatched today" />
          </FigureLine>
        )
      )}
      {!isWall && (
        <div className={styles.tools} data-history={tab === "HISTORY" || undefined}>
          <Tabs<View>
            items={[
              { value: "KDS", label: "Live Kitchen Display" },
              { value: "HISTORY", label: "Kitchen History & Logs" },
            ]}
            value={tab}
            onChange={setTab}
            label="Kitchen"
          />
          {tab === "KDS" && (
            <>
              {stationChips}
              {(!isNarrow || isSearching) && (
                <>
                  <SearchBox
                    value={search}
                    placeholder="Filter active tickets (KOT#, Table, Dish)..."
                    onChange={setSearch}
                  />
                  <Select
                    aria-label="Sort:"
                    data={Object.entries(sorts).map(([value, { label }]) => ({ value, label }))}
                    value={sort}
                    allowDeselect={false}
                    onChange={(value) => setSort(value as Sort)}
                  />
                </>
              )}
            </>
          )}
          <div className={styles.keys}>
            {tab === "KDS" &&
              (isNarrow ? (
                <Key label="Search and sort" isOn={isSearching} onClick={() => setSearching(!isSearching)}>
                  <Search size={22} aria-hidden />
                </Key>
              ) : (
                <>
                  <Key label="Kanban Board View" isOn={!isGrid} onClick={() => setGrid(false)}>
                    <Columns3 size={22} aria-hidden />
                  </Key>
                  <Key label="Dense Grid View" isOn={isGrid} onClick={() => setGrid(true)}>
                    <LayoutGrid size={22} aria-hidden />
                  </Key>
                  <Key label="Live Operational Mode" onClick={() => setWall(true)}>
                    <Maximize size={22} aria-hidden />
                  </Key>
                </>
              ))}
            <Menu position="bottom-end">
              <Menu.Target>
                <ActionIcon variant="subtle" color="gray" size={56} aria-label="Kitchen tools">
                  <Ellipsis size={22} aria-hidden />
                </ActionIcon>
              </Menu.Target>
              <Menu.Dropdown>
                <Menu.Item onClick={() => setConfiguring(true)}>Stations & Routing</Menu.Item>
                <Menu.Item onClick={() => void take(() => undefined)}>Refresh Queue</Menu.Item>
                <Menu.Item onClick={onOpenTestRunner}>Phase 11D Test Suite</Menu.Item>
              </Menu.Dropdown>
            </Menu>
          </div>
        </div>
      )}
      {error && (
        <p className={styles.error} role="alert">
          <CircleAlert size={18} aria-hidden /> {error}
          <button type="button" onClick={dismiss}>
            Dismiss
          </button>
        </p>
      )}
      {tab === "HISTORY" && !isWall ? (
        <KotHistoryPanel {...{ businessId, restaurantId, stations }} onOpen={setOpenKotId} />
      ) : isGrid && !isWall ? (
        <div className={styles.grid}>
          {shown.length ? shown.map(card) : <p className={styles.none}>No active kitchen tickets in queue</p>}
        </div>
      ) : (
        <>
          {isNarrow && (
            <Chips<Stage>
              items={stages.map(({ status: value, title: label }) => ({ value, label }))}
              counts={counts}
              value={stage}
              onChange={setStage}
              label="Stage"
              tight
            />
          )}
          <div className={styles.columns}>
            {stages
              .filter(({ status }) => !isNarrow || status === stage)
              .map(({ status, title, empty }) => (
                <section key={status} data-stage={status}>
                  <h2>
                    {title} <span>{counts[status]}</span>
                  </h2>
                  <div className={styles.tickets}>
                    {counts[status] ? (
                      shown.filter((kot) => kot.status === status).map(card)
                    ) : (
                      <p className={styles.none}>{empty}</p>
                    )}
                  </div>
                </section>
              ))}
          </div>
        </>
      )}
      {openKotId && (
        <KotDetailModal
          key={openKotId}
          kotId={openKotId}
          businessId={businessId}
          restaurantId={restaurantId}
          actor={actor}
          onClose={() => setOpenKotId("")}
        />
      )}
      {isConfiguring && (
        <KitchenStationConfig
          businessId={businessId}
          restaurantId={restaurantId}
          actor={actor}
          onClose={() => setConfiguring(false)}
        />
      )}
    </section>
  );
}

interface KeyProps {
  label: string;
  isOn?: boolean;
  onClick(): void;
  children: ReactNode;
}

const Key = ({ label, isOn, onClick, children }: KeyProps) => (
  <ActionIcon
    variant="subtle"
    color="gray"
    size={56}
    title={label}
    aria-label={label}
    aria-pressed={isOn}
    onClick={onClick}
  >
    {children}
  </ActionIcon>
);

const isAt = (kot: KitchenOrderTicket, stationId: string, stations: readonly KitchenStation[]): boolean =>
  stationId === "ALL" ||
  kot.stationId === stationId ||
  kot.items.some((dish) => presentStation(stations, dish).stationId === stationId);

/** Over its time by most, else the oldest that is cooking, else the oldest that waits: the one red key is there. */
function ticketInFront(shown: readonly KitchenOrderTicket[], now: number): KitchenOrderTicket | undefined {
  const late = shown.filter((kot) => isLate(kot, now));
  if (late.length) return late.toSorted((a, b) => usedOf(b) - usedOf(a) || byAge(a, b))[0];
  const oldest = (status: Stage) => shown.filter((kot) => kot.status === status).sort(byAge)[0];
  return oldest("PREPARING") ?? oldest("QUEUED") ?? oldest("READY");
}

/** The display alone on the screen, as far as the browser allows. Leaving the full screen leaves this as well. */
function useWall(): [isWall: boolean, setWall: (isWall: boolean) => void] {
  const [isWall, setWall] = useState(false);
  useEffect(() => {
    if (!isWall) return;
    const left = () => !document.fullscreenElement && setWall(false);
    const escaped = ({ key }: KeyboardEvent) => key === "Escape" && !document.fullscreenElement && setWall(false);
    document.documentElement.requestFullscreen?.().catch(() => undefined);
    document.addEventListener("fullscreenchange", left);
    document.addEventListener("keydown", escaped);
    return () => {
      document.removeEventListener("fullscreenchange", left);
      document.removeEventListener("keydown", escaped);
      if (document.fullscreenElement) document.exitFullscreen().catch(() => undefined);
    };
  }, [isWall]);
  return [isWall, setWall];
}

const doubleTapMs = 400;

/**
 * A ticket leaves its place with the first tap, and the second one of a wet thumb would fall on the ticket that took it.
 * Answers whether a tap is meant for this ticket.
 */
function useTapGuard(): (kotId: string) => boolean {
  const last = useRef({ kotId: "", at: 0 });
  return useCallback((kotId) => {
    const at = performance.now();
    const isSecond = at - last.current.at < doubleTapMs;
    if (!isSecond) last.current = { kotId, at };
    return !isSecond;
  }, []);
}
