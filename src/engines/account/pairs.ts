/** Who stands in two of the shop's lists: by id, else by mobile, else by name where one side has no mobile. */
import type { KhataParty } from "../../shared/khata.ts";
import { isWalkInName } from "../../shared/khata.ts";
import { groupedBy, oncePerVersion } from "../../shared/lists.ts";
import { nameKey, phoneKey } from "../../shared/phones.ts";

export interface Pair<A, B> {
  a: A;
  b: B;
  /** Two people may share a name, so the owner is asked about these once. */
  isByName: boolean;
}

interface Recorded {
  status: string;
  netOutstanding: number;
  updatedAt: string;
}

/**
 * The back office's records that another khata can belong to. Of an archived one it holds the other half as long as the
 * balance here is not nothing: both came to nothing when it was archived. So it goes before a record that was made anew for
 * the same person.
 */
export const joinable = <Record extends Recorded>(records: readonly Record[]): Record[] => [
  ...records.filter(({ status, netOutstanding }) => status === "ARCHIVED" && netOutstanding !== 0),
  ...records.filter(({ status }) => status !== "ARCHIVED"),
];

/** An archived debt was never settled by a later khata beside it: older books have such records of suppliers. */
export const isOldDebt = (
  { status, netOutstanding, updatedAt }: Recorded,
  { createdAt }: { createdAt: string },
  otherDue: number,
): boolean => status === "ARCHIVED" && netOutstanding > 0 && otherDue > 0 && createdAt > updatedAt;

/** Who was archived is present again as soon as he owes or is owed something. */
export const statusWith = <Status extends string>(status: Status, due: number): Status | "ACTIVE" =>
  status === "ARCHIVED" && due !== 0 ? "ACTIVE" : status;

/** Each party has at most one partner. `areApart` is the owner's word that two of one name are not the same. */
export function pairUp<A extends KhataParty, B extends KhataParty>(
  listA: readonly A[],
  listB: readonly B[],
  areApart: (a: A, b: B) => boolean = () => false,
): Pair<A, B>[] {
  const pairs: Pair<A, B>[] = [];
  const taken = new Set<object>();
  const pairBy = (keyOf: (party: KhataParty) => string, isByName = false) => {
    const alone = listA.filter((a) => !taken.has(a) && keyOf(a));
    if (alone.length === 0) return;
    const free = groupedBy(
      listB.filter((b) => !taken.has(b)),
      keyOf,
    );
    for (const a of alone) {
      const b = free
        .get(keyOf(a))
        ?.find((one) => !taken.has(one) && !(isByName && areTwo(a, one)) && !areApart(a, one));
      if (!b) continue;
      taken.add(a).add(b);
      pairs.push({ a, b, isByName });
    }
  };
  pairBy(({ id = "" }) => id);
  pairBy(phoneOf);
  pairBy(nameOf, true);
  return pairs;
}

// Thousands are paired anew after each payment, and few of them have changed.
const phoneOf = oncePerVersion(({ phone }: KhataParty) => phoneKey(phone));
const nameOf = oncePerVersion(({ name }: KhataParty) => (isWalkInName(name) ? "" : nameKey(name)));

/** Two Rameshes with two mobiles are two people. */
const areTwo = (a: KhataParty, b: KhataParty): boolean => phoneOf(a) !== "" && phoneOf(b) !== "";
