/** What stands above the tickets: the figures of the day, the stations, and the tools. */
import { ActionIcon, Menu, Select } from "@mantine/core";
import { Columns3, Ellipsis, LayoutGrid, Maximize, Minimize, Search } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { KitchenStation, restaurantKitchenEngine } from "../../../engines/partnerKitchen/index.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { Figure, FigureLine } from "../../../ui/kit/figures/FigureLine.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import styles from "./kitchen.module.css";
import { type Sort, sorts } from "./ticketOrder.ts";

/**
 * Taken from what the engine's method returns, so a figure renamed or dropped there shows up here
 * as a type error.
 */
type KitchenStats = ReturnType<typeof restaurantKitchenEngine.getKitchenStats>;
export type View = "KDS" | "HISTORY";

/**
 * A time of 0 is shown as a dash, not as "0m"; 12 gives "12m".
 */
const prepTime = ({ avgPreparationTimeMinutes: minutes }: KitchenStats) => (minutes ? `${minutes}m` : "–");

interface StationChipsProps {
  stations: readonly KitchenStation[];
  value: string;
  onChange(stationId: string): void;
}

/**
 * Puts "All Stations" ahead of the outlet's own. Its value "ALL" travels through onChange like a
 * station id, and KitchenDisplay starts with the same word. The dot before a name has the
 * station's colour.
 */
export const StationChips = ({ stations, value, onChange }: StationChipsProps) => (
  <Chips
    items={[
      { value: "ALL", label: "All Stations" },
      ...stations.map(({ stationId, name, color }) => ({
        value: stationId,
        label: (
          <>
            <i className={styles.dot} style={{ background: color }} />
            {name}
          </>
        ),
      })),
    ]}
    value={value}
    onChange={onChange}
    label="Station"
  />
);

/**
 * The chips arrive ready made, so the head needs to know neither the stations nor the choice.
 */
interface WallHeadProps {
  stats: KitchenStats;
  stationChips: ReactNode;
  onLeave(): void;
}

/**
 * Replaces both the figures and the tools while the wall is on, which makes its key the way back
 * to them; it is drawn as pressed because the mode is running. The tone is set only when something
 * is delayed: at 0 it is undefined and React leaves the attribute out.
 */
export const WallHead = ({ stats, stationChips, onLeave }: WallHeadProps) => (
  <header className={styles.wallHead}>
    {stationChips}
    <p>
      <span data-tone={stats.delayedCount ? "due" : undefined}>
        <b>{stats.delayedCount}</b> Delayed (SLA)
      </span>
      <span>
        <b>{prepTime(stats)}</b> Avg Prep Time
      </span>
      <span>
        <b>{stats.completedCount}</b> Completed
      </span>
    </p>
    <Key label="Live Operational Mode" isOn onClick={onLeave}>
      <Minimize size={22} aria-hidden />
    </Key>
  </header>
);

/**
 * The full set of figures, from the same stats object as the wall's three. KitchenDisplay leaves
 * them out on a narrow screen and on the wall.
 */
export const KitchenFigures = ({ stats }: { stats: KitchenStats }) => (
  <FigureLine label="Kitchen">
    <Figure loud value={stats.delayedCount} word="Delayed (SLA)" note="Exceeded target time" />
    <Figure value={stats.queuedCount} word="Queued" note="Awaiting preparation" />
    <Figure value={stats.preparingCount} word="Preparing" note="Cooking on stations" />
    <Figure value={stats.readyCount} word="Ready" note="Plated & ready for pickup" />
    <Figure value={prepTime(stats)} word="Avg Prep Time" note="Ticket start to ready" />
    <Figure value={stats.completedCount} word="Completed" note="Dispatched today" />
  </FigureLine>
);

/**
 * Tab, search, sort and view are all owned by the caller: each value comes in with a function that
 * reports the wish to change it.
 */
interface KitchenToolsProps {
  tab: View;
  onTab(tab: View): void;
  stationChips: ReactNode;
  search: string;
  onSearch(search: string): void;
  sort: Sort;
  onSort(sort: Sort): void;
  isGrid: boolean;
  onGrid(isGrid: boolean): void;
  onWall(): void;
  /** The items of the menu. */
  children: ReactNode;
}

/**
 * Shows only tools that have an effect: with the history open, the chips, search, sorting and view
 * keys go and the menu remains. On a narrow screen search and sorting fold behind one key, and the
 * keys for grid, columns and wall are not offered.
 */
export function KitchenTools(props: KitchenToolsProps) {
  const { tab, onTab, stationChips, search, onSearch, sort, onSort, isGrid, onGrid, onWall, children } = props;
  const isNarrow = useNarrow();
  // Counts on a narrow screen only, as a wide one always shows the fields. Folding them away
  // doesn't empty the search: its text is the caller's and goes on filtering.
  const [isSearching, setSearching] = useState(false);
  // `|| undefined` takes the attribute away when the history is closed. A plain false would be
  // written out as data-history="false", and a style that asks only for the attribute would still
  // match.
  return (
    <div className={styles.tools} data-history={tab === "HISTORY" || undefined}>
      <Tabs<View>
        items={[
          { value: "KDS", label: "Live Kitchen Display" },
          { value: "HISTORY", label: "Kitchen History & Logs" },
        ]}
        value={tab}
        onChange={onTab}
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
                onChange={onSearch}
              />
              <Select
                aria-label="Sort:"
                data={Object.entries(sorts).map(([value, { label }]) => ({ value, label }))}
                value={sort}
                allowDeselect={false}
                onChange={(value) => onSort(value as Sort)}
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
              <Key label="Kanban Board View" isOn={!isGrid} onClick={() => onGrid(false)}>
                <Columns3 size={22} aria-hidden />
              </Key>
              <Key label="Dense Grid View" isOn={isGrid} onClick={() => onGrid(true)}>
                <LayoutGrid size={22} aria-hidden />
              </Key>
              <Key label="Live Operational Mode" onClick={onWall}>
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
          <Menu.Dropdown>{children}</Menu.Dropdown>
        </Menu>
      </div>
    </div>
  );
}

interface KeyProps {
  /**
   * Serves as tooltip and as spoken name, as the icons inside are hidden from screen readers;
   * without it a key would have no name.
   */
  label: string;
  /**
   * Left out for a key that merely does something: aria-pressed is then missing too, and it is
   * read as a plain button. With false, as on "Dense Grid View" while the columns show, it is read
   * as a switch that is off.
   */
  isOn?: boolean;
  onClick(): void;
  children: ReactNode;
}

/**
 * Defined below the components that use it, which works because they look it up only when drawn,
 * after the whole module has run.
 */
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
