/** Who stands in two of the shop's lists: by id, else by mobile, else by name where one side has no mobile. */
import type { KhataParty } from "../../shared/khata.ts";
import { isWalkInName } from "../../shared/khata.ts";
import { nameKey, phoneKey } from "../../shared/phones.ts";

export interface Pair<A, B> {
  a: A;
  b: B;
  /** Two people may share a name, so the owner is asked about these once. */
  isByName: boolean;
}

/** Each party has at most one partner. `areApart` is the owner's word that two of one name are not the same. */
export function pairUp<A extends KhataParty, B extends KhataParty>(
  listA: readonly A[],
  listB: readonly B[],
  areApart: (a: A, b: B) => boolean = () => false,
): Pair<A, B>[] {
  const pairs: Pair<A, B>[] = [];
  const taken = new Set<object>();
  const pairBy = (keyOf: (party: KhataParty) => string, isByName = false) => {
    const free = new Map<string, B[]>();
    for (const b of listB) {
      const key = taken.has(b) ? "" : keyOf(b);
      if (key) free.set(key, [...(free.get(key) ?? []), b]);
    }
    for (const a of listA) {
      const key = taken.has(a) ? "" : keyOf(a);
      const b =
        key && free.get(key)?.find((one) => !taken.has(one) && !(isByName && areTwo(a, one)) && !areApart(a, one));
      if (!b) continue;
      taken.add(a).add(b);
      pairs.push({ a, b, isByName });
    }
  };
  pairBy(({ id = "" }) => id);
  pairBy(({ phone }) => phoneKey(phone));
  pairBy(({ name }) => (isWalkInName(name) ? "" : nameKey(name)), true);
  return pairs;
}

/** Two Rameshes with two mobiles are two people. */
const areTwo = (a: KhataParty, b: KhataParty): boolean => phoneKey(a.phone) !== "" && phoneKey(b.phone) !== "";
