/** Everybody who may take a bill on credit at the tables, with all that each of them owes the restaurant. */
import { oncePerVersions } from "../../shared/lists.ts";
import { DukanStoreEngine, type KhataHolder } from "../dukanStoreEngine/index.ts";
import { loadState } from "./books.ts";
import { getKhataCustomers } from "./khataAccounts.ts";
import type { MirroredKhata } from "./merge/types.ts";
import type { RestaurantKhataCustomer } from "./types.ts";

export interface TableKhata extends KhataHolder {
  accountTag?: string;
  /** Under which the rest of the shop knows the person; absent for whom only the tables know. */
  personId?: string;
}

const noMirrors: Readonly<Record<string, MirroredKhata>> = {};

const joined = oncePerVersions(
  (
    diners: readonly RestaurantKhataCustomer[],
    mirrored: Readonly<Record<string, MirroredKhata>>,
    holders: readonly KhataHolder[],
  ): readonly TableKhata[] => {
    const left = new Map(holders.map((holder) => [holder.id, holder]));
    const atTables = diners.flatMap((diner): TableKhata | [] => {
      const counterId = mirrored[diner.id]?.counterId ?? "";
      const holder = left.get(counterId);
      // Two accounts of one person stand for one debt.
      if (!holder) return counterId && holders.some(({ id }) => id === counterId) ? [] : diner;
      left.delete(counterId);
      const { totalUdhaar, advance } = holder;
      return { ...diner, totalUdhaar, advance, personId: counterId };
    });
    return [...atTables, ...Array.from(left.values(), (holder) => ({ ...holder, personId: holder.id }))];
  },
);

/** The tables' own accounts first. */
export const getKhataHolders = (businessId: string): readonly TableKhata[] =>
  joined(
    getKhataCustomers(businessId),
    loadState(businessId).deviceSync?.mirrored ?? noMirrors,
    DukanStoreEngine.getKhataHolders(businessId),
  );
