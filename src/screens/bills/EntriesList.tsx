import { Wallet } from "lucide-react";
import { useMemo } from "react";
import { formatInr } from "../../shared/money.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../ui/kit/hooks/days.ts";
import { useFound } from "../../ui/kit/hooks/useFound.ts";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ListRow, RowTool } from "../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../ui/kit/lists/VirtualList.tsx";
import type { UdhaarPayment } from "../../utils/dukanStoreEngine/index.ts";
import { FilterBar } from "./FilterBar.tsx";
import type { BillFilter } from "./listedBills.ts";
import { entryMatcher, type MoneyBooks, moneyEntries } from "./moneyEntries.ts";
import type { Corrections } from "./useCorrections.tsx";

interface EntriesListProps {
  /** What another till collected is corrected there. */
  books: MoneyBooks & { takenHere: readonly UdhaarPayment[] };
  actors: readonly string[];
  filter: BillFilter;
  onFilter(changes: Partial<BillFilter>): void;
  corrections: Corrections;
}

/** Petty and kitchen expenses go out, udhaar collections come in. */
export function EntriesList({ books, actors, filter, onFilter, corrections }: EntriesListProps) {
  const entries = useMemo(() => moneyEntries(books), [books]);
  const found = useFound(
    entries,
    useMemo(() => entryMatcher(filter), [filter]),
  );
  return (
    <>
      <FilterBar placeholder="Kharcha, customer, note or mobile" filter={filter} actors={actors} onFilter={onFilter} />
      {found.length === 0 && (
        <EmptyText icon={<Wallet size={24} />}>
          {entries.length ? "Aisi koi entry nahi mili" : "Abhi koi kharcha ya udhaar jama nahi hai"}
        </EmptyText>
      )}
      <VirtualList items={found} keyOf={({ kind, id }) => `${kind}/${id}`} label="Money entries" rowHeight={50}>
        {(entry) => {
          const isIn = entry.kind === "UDHAAR_PAYMENT";
          return (
            <ListRow
              name={entry.title}
              beside={entry.subtitle}
              details={entry.actor}
              time={rowTime(entry.at)}
              badge={<StateBadge>{entry.mode}</StateBadge>}
              amount={formatInr(isIn ? entry.amount : -entry.amount)}
              amountTone={isIn ? "paid" : undefined}
              tools={
                (!isIn || books.takenHere.includes(entry.record)) && (
                  <>
                    <RowTool label="Edit" hint={`Edit ${entry.title}`} onClick={() => corrections.editEntry(entry)} />
                    <RowTool
                      label="Trash"
                      hint={`Move ${entry.title} to Recycle Bin`}
                      onClick={() => corrections.trashEntry(entry)}
                    />
                  </>
                )
              }
            />
          );
        }}
      </VirtualList>
    </>
  );
}
