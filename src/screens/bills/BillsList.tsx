import { ReceiptText } from "lucide-react";
import { useMemo } from "react";
import { listOf } from "../../shared/lists.ts";
import { groupIndian } from "../../shared/money.ts";
import { BillRow, itemsText } from "../../ui/bills/BillRow.tsx";
import { useFound } from "../../ui/kit/hooks/useFound.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../ui/kit/lists/VirtualList.tsx";
import { plateName } from "../../utils/restaurantOmniEngine/lines.ts";
import type { TableOrderItem } from "../../utils/restaurantOmniEngine/types.ts";
import styles from "./BillsRegister.module.css";
import type { ListedBills } from "./billBook.ts";
import { toolsOf } from "./billTools.ts";
import { FilterBar } from "./FilterBar.tsx";
import {
  type BillFilter,
  billMatcher,
  isRestaurantBill,
  isVoid,
  type ListedBill,
  partyOf,
  totalOf,
  type Validity,
  voidReasonOf,
} from "./listedBills.ts";
import type { Corrections } from "./useCorrections.tsx";

interface BillsListProps {
  listed: ListedBills;
  actors: readonly string[];
  filter: BillFilter;
  onFilter(changes: Partial<BillFilter>): void;
  corrections: Corrections;
  isOwner: boolean;
}

export function BillsList({ listed, actors, filter, onFilter, corrections, isOwner }: BillsListProps) {
  const { bills } = listed;
  const isNarrow = useNarrow();
  const found = useFound(
    bills,
    useMemo(() => billMatcher(filter), [filter]),
  );
  return (
    <>
      <FilterBar
        placeholder="Bill number, customer, staff or mobile"
        filter={filter}
        actors={actors}
        onFilter={onFilter}
        withModes
      >
        <Chips<Validity>
          label="Validity"
          items={[
            { value: "ALL", label: `All (${groupIndian(bills.length)})` },
            { value: "VALID", label: `Valid (${groupIndian(bills.length - listed.void)})` },
            { value: "VOID", label: `Void / Rejected (${groupIndian(listed.void)})` },
          ]}
          value={filter.validity}
          onChange={(validity) => onFilter({ validity })}
        />
      </FilterBar>
      {found.length === 0 && (
        <EmptyText icon={<ReceiptText size={24} />}>
          {bills.length ? "Aisa koi bill nahi mila" : "Abhi koi bill nahi hai"}
        </EmptyText>
      )}
      <VirtualList items={found} keyOf={({ id }) => id} label="Bills" rowHeight={50}>
        {(bill) => (
          <BillRow
            bill={{
              billNumber: bill.billNumber,
              party: partyOf(bill),
              isTable: isRestaurantBill(bill),
              paymentMode: bill.paymentMode,
              createdAt: bill.createdAt,
              total: totalOf(bill),
              itemsText: (isVoid(bill) && voidReasonOf(bill)) || linesText(bill),
              approvalStatus: bill.approvalStatus,
            }}
            onOpen={() => corrections.open(bill)}
            // A phone has no room for them in the row; they stand in the opened bill.
            actions={
              !isNarrow && (
                <span className={styles.tools} data-approving={(isOwner && listed.pending > 0) || undefined}>
                  {/* Counted from the end: "Restore" takes the place of "Void", and the focus that comes back to it. */}
                  {toolsOf(bill, corrections, isOwner).map(({ label, hint, run }, at, all) => (
                    <RowTool key={all.length - at} label={label} hint={hint} onClick={run} />
                  ))}
                </span>
              )
            }
          />
        )}
      </VirtualList>
    </>
  );
}

const linesText = (bill: ListedBill): string =>
  itemsText(
    isRestaurantBill(bill)
      ? listOf<TableOrderItem>(bill.items).map((line) => ({ name: plateName(line), quantity: line.qty }))
      : bill.items,
  );
