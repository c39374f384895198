import type { ReactNode } from "react";
import { ChoiceField } from "../../ui/kit/fields/ChoiceField.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import styles from "./BillsRegister.module.css";
import type { BillFilter } from "./listedBills.ts";

const modes = [
  { value: "ALL", label: "All payments" },
  { value: "CASH", label: "Cash" },
  { value: "UPI", label: "UPI" },
  { value: "CARD", label: "Card" },
  { value: "SPLIT", label: "Split" },
  { value: "UDHAAR", label: "Udhaar" },
];

interface FilterBarProps {
  placeholder: string;
  filter: BillFilter;
  actors: readonly string[];
  onFilter(changes: Partial<BillFilter>): void;
  withModes?: boolean;
  /** Chips beside the search. */
  children?: ReactNode;
}

/** Stays in sight while the years scroll by below it. */
export function FilterBar({ placeholder, filter, actors, onFilter, withModes, children }: FilterBarProps) {
  return (
    <div className={styles.filters}>
      <div className={styles.search}>
        <SearchBox value={filter.search} placeholder={placeholder} onChange={(search) => onFilter({ search })} />
      </div>
      {children && <div className={styles.chips}>{children}</div>}
      {withModes && (
        <ChoiceField
          aria-label="Payment mode"
          allowDeselect={false}
          data={modes}
          value={filter.paymentMode}
          onChange={(paymentMode) => paymentMode && onFilter({ paymentMode })}
        />
      )}
      <ChoiceField
        aria-label="Made by"
        allowDeselect={false}
        searchable={actors.length > 8}
        data={[{ value: "ALL", label: "Everybody" }, ...actors.map((actor) => ({ value: actor, label: actor }))]}
        value={filter.actor}
        onChange={(actor) => actor && onFilter({ actor })}
      />
    </div>
  );
}
