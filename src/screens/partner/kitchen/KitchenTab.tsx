/** The kitchen display: what to cook next, where, and how late it is. Alone on a screen it grows with that screen. */
import { createTheme, MantineThemeProvider, Menu } from "@mantine/core";
import { CircleAlert } from "lucide-react";
import { useMemo, useState } from "react";
import {
  dishesAt,
  isAbout,
  isLate,
  type KitchenOrderTicket,
  restaurantKitchenEngine as kitchen,
} from "../../../engines/partnerKitchen/index.ts";
import { nowMs } from "../../../shared/clock.ts";
import { todayKey } from "../../../shared/days.ts";
import { useTimed } from "../../../ui/kit/hooks/useClock.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { lazyLayer, lazyPart } from "../../../ui/kit/layers/lazyPart.tsx";
import { outletActor } from "../outletActor.ts";
import type { PartnerTabProps } from "../usePartner.ts";
import { KitchenFigures, KitchenTools, StationChips, type View, WallHead } from "./KitchenTools.tsx";
import { KotCard, waitsForOthers } from "./KotCard.tsx";
import styles from "./kitchen.module.css";
import { type Stage, TicketColumns } from "./TicketColumns.tsx";
import { byAge, type Sort, sorts, usedOf } from "./ticketOrder.ts";
import { useKitchen } from "./useKitchen.ts";
import { useTicketSteps } from "./useTicketSteps.ts";
import { useWall } from "./useWall.ts";

/**
 * These three are handed over as functions around import(), so their code is fetched only when
 * such a function is called. The display itself can appear without waiting for them.
 */
const KotDetailModal = lazyLayer(() => import("./KotDetailModal.tsx"));
const KitchenStationConfig = lazyLayer(() => import("./KitchenStationConfig.tsx"));
const KotHistoryPanel = lazyPart(() => import("./KotHistoryPanel.tsx"));

/** Dialogs, menus and lists lie outside the display, and the same wet thumbs press them. */
const wetThumbs = { defaultProps: { className: styles.overKitchen } };
/**
 * Made once, outside the components, so that the provider gets the same object at each drawing.
 * The class has to come through the theme because these parts are drawn by Mantine's own
 * components, also deep inside shared ones.
 */
const kitchenTheme = createTheme({
  components: { ModalContent: wetThumbs, MenuDropdown: wetThumbs, ComboboxDropdown: wetThumbs },
});

/** Without a partner's sign-in somebody cooks all the same, with the rights of the staff. */
const chef = { id: "usr_chef_01", name: "Executive Chef", email: "", role: "RESTAURANT_STAFF" };

/**
 * Only puts the theme around the display. Mantine merges it with the theme outside, so everything
 * not named in it stays as in the rest of the portal.
 */
export default function KitchenTab(props: PartnerTabProps) {
  return (
    <MantineThemeProvider theme={kitchenTheme}>
      <KitchenDisplay {...props} />
    </MantineThemeProvider>
  );
}

/**
 * Holds the whole state of the screen and hands it down. Tickets come from useKitchen, are
 * narrowed by station and search, sorted, and drawn through one `card` function in columns or
 * grid. Steps on a ticket go back through `take`, the same function that the refresh item uses.
 */
function KitchenDisplay({ profile, session, onOpenTestRunner }: PartnerTabProps) {
  const { businessId, id: restaurantId } = profile;
  // Remembered, so that the hooks and dialogs below get the same actor until the session or the
  // profile changes.
  const actor = useMemo(() => outletActor(session, profile, chef), [session, profile]);
  const { stations, tickets, error, dismiss, take } = useKitchen(businessId, restaurantId, actor);
  const isNarrow = useNarrow();
  const [tab, setTab] = useState<View>("KDS");
  // "ALL" stands for no particular station and must match the value of the first chip in
  // StationChips.
  const [stationId, setStationId] = useState("ALL");
  const [search, setSearch] = useState("");
  const [sort, setSort] = useState<Sort>("OLDEST_FIRST");
  const [isGrid, setGrid] = useState(false);
  // A phone shows one column: the first that had something to do, until another is chosen.
  const [chosen, setStage] = useState<Stage>();
  // Looks at all tickets, not at the filtered ones, and in this order: with two queued and one
  // ready it gives "QUEUED".
  const busy = (["PREPARING", "QUEUED", "READY"] as const).find((one) => tickets.some(({ status }) => status === one));
  // React allows a component to set its own state while drawing and starts over at once; `!chosen`
  // keeps that from going round for ever. From then on the column stays put, even when it runs
  // empty, so it doesn't jump away under the cook's hand.
  if (!chosen && busy) setStage(busy);
  // Applies as long as there has been no ticket in any of the three stages and nobody has chosen a
  // column.
  const stage = chosen ?? "PREPARING";
  // An empty string means that no ticket is open. The id also serves as the dialog's key, so
  // another ticket gets a fresh dialog without the state of the one before.
  const [openKotId, setOpenKotId] = useState("");
  const [isConfiguring, setConfiguring] = useState(false);
  const [isWall, setWall] = useWall();
  // Tickets become late by themselves, and the day ends.
  const late = useTimed(() => tickets.filter((kot) => isLate(kot, nowMs())).length, slowly);
  const today = useTimed(todayKey, slowly);
  // biome-ignore lint/correctness/useExhaustiveDependencies: worked out anew with the tickets and with the time
  const stats = useMemo(
    () => kitchen.getKitchenStats(businessId, restaurantId),
    [businessId, restaurantId, tickets, late, today],
  );

  const steps = useTicketSteps(businessId, restaurantId, actor, take);
  // Blanks around the search don't count, and isAbout is given lower case: " Table 4 " becomes
  // "table 4". A search of blanks alone filters nothing.
  const wanted = search.trim().toLowerCase();
  const ownOf = (kot: KitchenOrderTicket) => dishesAt(kot, stationId, stations);
  // A ticket without any dish for the chosen station drops out, whatever the search says.
  const found = tickets.filter((kot) => ownOf(kot).length > 0 && (!wanted || isAbout(kot, wanted)));
  // A function, because the order is worked out in two places: for drawing, and on the timer,
  // where a changed order under SLA_REMAINING has to be noticed without any ticket changing.
  // toSorted returns a new array and leaves `found` alone.
  const sorted = () => found.toSorted(sorts[sort].compare);
  // Their order may change with the time, but seldom does.
  useTimed(() => (sort === "SLA_REMAINING" ? idsOf(sorted()) : ""), slowly);
  const shown = sorted();
  // Tickets that wait for others stay on the screen but can't become the highlighted one.
  const toDo = found.filter((kot) => !waitsForOthers(kot, ownOf(kot)));
  // Chosen among what the filters leave, so a screen set to one station marks that station's next
  // ticket. If nothing is to be done it is undefined and no card is marked.
  const latest = useTimed(() => ticketInFront(toDo, nowMs())?.kotId, slowly);
  // Grid and columns both draw through this function, so a card has the same keys and the same
  // mark in either view.
  const card = (kot: KitchenOrderTicket) => (
    <KotCard
      key={kot.kotId}
      kot={kot}
      stations={stations}
      stationId={stationId}
      isNext={kot.kotId === latest}
      {...steps}
      onOpen={setOpenKotId}
    />
  );

  // Made once and placed either in the wall's head or among the tools. The chosen station is kept
  // here, so it outlasts the change between the two.
  const stationChips = <StationChips stations={stations} value={stationId} onChange={setStationId} />;
  // The wall goes before tab and grid: it shows the columns whatever was chosen, yet leaves both
  // choices alone, so leaving it brings back the earlier view.
  return (
    <section className={styles.kitchen} data-wall={isWall || undefined} aria-label="Kitchen Display System (KDS)">
      {isWall ? (
        <WallHead stats={stats} stationChips={stationChips} onLeave={() => setWall(false)} />
      ) : (
        !isNarrow && <KitchenFigures stats={stats} />
      )}
      {!isWall && (
        <KitchenTools
          tab={tab}
          onTab={setTab}
          stationChips={stationChips}
          search={search}
          onSearch={setSearch}
          sort={sort}
          onSort={setSort}
          isGrid={isGrid}
          onGrid={setGrid}
          onWall={() => setWall(true)}
        >
          <Menu.Item onClick={() => setConfiguring(true)}>Stations & Routing</Menu.Item>
          <Menu.Item onClick={() => void take(() => undefined)}>Refresh Queue</Menu.Item>
          <Menu.Item onClick={onOpenTestRunner}>Phase 11D Test Suite</Menu.Item>
        </KitchenTools>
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
        <TicketColumns tickets={shown} card={card} stage={stage} onStage={setStage} />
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

/** The seconds run in `KotElapsed` alone. */
const slowly = 5000;

/**
 * Joined to one string because equal strings compare as equal, while a new array never equals the
 * last one.
 */
const idsOf = (tickets: readonly KitchenOrderTicket[]) => tickets.map(({ kotId }) => kotId).join(" ");

/** Over its time by most, else the oldest that is cooking, else the oldest that waits: the one red key is there. */
function ticketInFront(shown: readonly KitchenOrderTicket[], now: number): KitchenOrderTicket | undefined {
  // Lateness is judged against the `now` passed in, so all tickets are measured at the same
  // moment.
  const late = shown.filter((kot) => isLate(kot, now));
  // The larger used time comes first: with 20 and 30 the difference is 10 and the 30 goes ahead.
  // Equal values give 0, which counts as false, and then age decides.
  if (late.length) return late.toSorted((a, b) => usedOf(b) - usedOf(a) || byAge(a, b))[0];
  // filter has already made a new array, so sorting in place doesn't disturb the caller's list.
  // With no ticket in that stage the result is undefined, which lets the next stage have its turn.
  const oldest = (status: Stage) => shown.filter((kot) => kot.status === status).sort(byAge)[0];
  return oldest("PREPARING") ?? oldest("QUEUED") ?? oldest("READY");
}
