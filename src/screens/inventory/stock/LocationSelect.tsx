/*
 * Offers the stock locations of one business in a native select, read from the engine on each
 * render. The caller keeps the chosen id and learns of a new one through onChange.
 */
import { NativeSelect } from "@mantine/core";
import { inventoryEngine as stock } from "../../../engines/inventory/index.ts";

interface LocationSelectProps {
  businessId: string;
  value: string;
  onChange(locationId: string): void;
  /** What the default location is followed by: "(Default)". */
  mark: string;
  /**
   * Pass this or ariaLabel: without either, the select has no name for a screen reader.
   */
  label?: string;
  ariaLabel?: string;
  /** Before each name: "Store: ". */
  prefix?: string;
  className?: string | undefined;
}

export const LocationSelect = (props: LocationSelectProps) => (
  <NativeSelect
    className={props.className}
    label={props.label}
    aria-label={props.ariaLabel}
    data={stock.getStockLocations(props.businessId).map(({ id, name, isDefault }) => ({
      value: id,
      label: `${props.prefix ?? ""}${name}${isDefault ? ` ${props.mark}` : ""}`,
    }))}
    value={props.value}
    onChange={(event) => props.onChange(event.currentTarget.value)}
  />
);
