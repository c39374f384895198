/**
 * The counter's book as a file carries it. In a restaurant its khata also has the tables' credit, and each device notes how
 * much; that note travels along, or the device that gets the file would write the same credit a second time.
 */
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import type { DukanState } from "../../utils/dukanStoreEngine/types.ts";
import { followRestoredKhata, hasBooks, loadState } from "../../utils/restaurantOmniEngine/index.ts";

type FiledCredit = Parameters<typeof followRestoredKhata>[1];
type CounterCopy = DukanState & { creditOfTables?: FiledCredit };

export function copyOfCounter(businessId: string): DukanState {
  const counter = DukanStoreEngine.getState(businessId);
  const creditOfTables = hasBooks(businessId) ? loadState(businessId).deviceSync?.mirrored : undefined;
  return creditOfTables ? ({ ...counter, creditOfTables } as CounterCopy) : counter;
}

/** Answers the book without that note, and what is to be done once the book is in its place. */
export function openCopy(copy: CounterCopy): [counter: DukanState, settle: (businessId: string) => void] {
  const { creditOfTables, ...counter } = copy;
  return [counter, (businessId) => creditOfTables && followRestoredKhata(businessId, creditOfTables)];
}
