/** What narrows the board down to the order that somebody looks for, and how it is shown. */
import { ActionIcon, Button, Popover, Select } from "@mantine/core";
import { Columns3, ListFilter, Rows3 } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { useStrayLetters } from "../../../ui/kit/fields/TileKeys.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import styles from "./orders.module.css";

/**
 * The state in which nothing is narrowed down. "ALL" is the mark for no restriction; it is no
 * value of an order, so whoever applies the filters must treat it apart.
 */
export const everything = { status: "ALL", fulfillmentType: "ALL", orderSource: "ALL" };
/**
 * Derived from the object above, so its entries are plain strings: the compiler does not check
 * that a value is one of those offered below.
 */
export type OrderFilters = typeof everything;

/**
 * One entry makes one select, in this order. The name must be a key of the filters, as it is used
 * both to read the current value and to write the new one.
 */
const choices: readonly { name: keyof OrderFilters; label: string; data: { value: string; label: string }[] }[] = [
  {
    name: "status",
    label: "Status",
    data: [
      { value: "ALL", label: "All Statuses" },
      { value: "PLACED", label: "Placed" },
      { value: "CONFIRMED", label: "Confirmed" },
      { value: "PREPARING", label: "Preparing" },
      { value: "READY", label: "Ready" },
      { value: "COMPLETED", label: "Completed" },
      { value: "CANCELLED", label: "Cancelled" },
      { value: "REJECTED", label: "Rejected" },
    ],
  },
  {
    name: "fulfillmentType",
    label: "Fulfillment",
    data: [
      { value: "ALL", label: "All Fulfillments" },
      { value: "DINE_IN", label: "Dine In" },
      { value: "TAKEAWAY", label: "Takeaway" },
      { value: "DELIVERY", label: "Delivery" },
      { value: "PICKUP", label: "Pickup" },
    ],
  },
  {
    name: "orderSource",
    label: "Source",
    data: [
      { value: "ALL", label: "All Sources" },
      { value: "POS", label: "POS Terminal" },
      { value: "QR", label: "QR Ordering" },
      { value: "ONLINE", label: "Online Platform" },
      { value: "PHONE", label: "Phone Order" },
    ],
  },
];

interface OrderToolsProps {
  search: string;
  onSearch(search: string): void;
  filters: OrderFilters;
  /**
   * Receives the complete set of filters, with the one that changed already replaced.
   */
  onFilters(filters: OrderFilters): void;
  isList: boolean;
  onList(isList: boolean): void;
  /**
   * Offered only in the narrow layout, at the end of the popover.
   */
  onOpenTestRunner(): void;
  /** Stands last in the row. */
  children: ReactNode;
}

/**
 * Search, filters and view belong to the caller; this shows them and reports changes. The selects
 * and the view keys are built once and then placed either in the row or, where it is narrow, in a
 * popover behind a single key.
 */
export function OrderTools(props: OrderToolsProps) {
  const { search, onSearch, filters, onFilters, isList, onList, onOpenTestRunner, children } = props;
  const isNarrow = useNarrow();
  // Shared by the search box, which fills it, and useStrayLetters, which needs the input itself.
  const searchBox = useRef<HTMLInputElement>(null);
  useStrayLetters(searchBox);
  // Two keys for one yes-or-no value: aria-pressed goes by isList, so exactly one of them is
  // pressed at a time.
  const views = (
    <div className={styles.views} role="group" aria-label="View">
      <ActionIcon
        aria-label="Live Kitchen Pipeline View"
        title="Live Kitchen Pipeline View"
        aria-pressed={!isList}
        onClick={() => onList(false)}
      >
        <Columns3 size={18} aria-hidden />
      </ActionIcon>
      <ActionIcon
        aria-label="Detailed Table List View"
        title="Detailed Table List View"
        aria-pressed={isList}
        onClick={() => onList(true)}
      >
        <Rows3 size={18} aria-hidden />
      </ActionIcon>
    </div>
  );
  // In the narrow layout the selects sit inside the popover, so their lists must stay in there
  // too: drawn in a portal, a choice would count as a click outside and close the popover. A
  // change replaces one filter and keeps the others, and a null from the select becomes "ALL".
  const selects = choices.map(({ name, label, data }) => (
    <Select
      key={name}
      aria-label={label}
      data={data}
      value={filters[name]}
      allowDeselect={false}
      comboboxProps={{ withinPortal: !isNarrow }}
      onChange={(value) => onFilters({ ...filters, [name]: value ?? "ALL" })}
    />
  ));
  // Marks the narrow filter key, behind which the selects are out of sight. One filter on, say,
  // READY is enough; the search text and the view do not count.
  const isFiltered = Object.values(filters).some((value) => value !== "ALL");

  return (
    <div className={styles.tools}>
      <SearchBox
        ref={searchBox}
        value={search}
        placeholder="Search by order #, customer, table..."
        onChange={onSearch}
      />
      {isNarrow ? (
        <Popover position="bottom-end" trapFocus>
          <Popover.Target>
            <ActionIcon aria-label="Filters and view" data-on={isFiltered || undefined} className={styles.filterKey}>
              <ListFilter size={20} aria-hidden />
            </ActionIcon>
          </Popover.Target>
          <Popover.Dropdown>
            <div className={styles.filters}>
              {selects}
              {views}
              <Button variant="subtle" color="gray" onClick={onOpenTestRunner}>
                Phase 11C Suite
              </Button>
            </div>
          </Popover.Dropdown>
        </Popover>
      ) : (
        <>
          {selects}
          {views}
        </>
      )}
      {children}
    </div>
  );
}
