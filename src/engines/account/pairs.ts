/** Who stands in two of the shop's lists. */
import { type KhataParty, knownBy } from "../../shared/khata.ts";
import { groupedBy, oncePerVersion } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";

export interface Pair<A, B> {
  a: A;
  b: B;
  /** Two people may share a name, so the owner is asked about these once. */
  isByName: boolean;
}

interface Named {
  id: string;
  name: string;
  mobile: string;
  createdAt: string;
}
interface Recorded extends Named {
  status: string;
  netOutstanding: number;
  updatedAt: string;
}

/** A record as khatas are compared. */
export interface Filed<Record> {
  id: string;
  name: string;
  phone: string;
  createdAt: string;
  record: Record;
}
export const filed = oncePerVersion(<Record extends Named>(record: Record): Filed<Record> => {
  const { id, name, mobile: phone, createdAt } = record;
  return { id, name, phone, createdAt, record };
}) as <Record extends Named>(record: Record) => Filed<Record>;

export const apartKey = (khataId: string, officeId: string): string => `${khataId} ${officeId}`;

/**
 * Which khata belongs to which record of the back office. Of an archived one it holds the other half as long as the balance
 * there is not nothing: both came to nothing when it was archived. So that record goes before one that was made anew for the
 * same person; but a khata that was opened after it was archived has settled nothing of it.
 */
export function pairWithOffice<Khata extends KhataParty & { id: string; createdAt?: string }, Record extends Recorded>(
  khatas: readonly Khata[],
  records: readonly Record[],
  keptApart: readonly string[],
): Pair<Khata, Filed<Record>>[] {
  const apart = new Set(keptApart);
  const archived = records.filter(({ status, netOutstanding }) => status === "ARCHIVED" && netOutstanding !== 0);
  const present = records.filter(({ status }) => status !== "ARCHIVED");
  return pairUp(khatas, [...archived, ...present].map(filed), ({ id, createdAt = "" }, { id: officeId, record }) => {
    const isLater = record.status === "ARCHIVED" && createdAt > record.updatedAt;
    return isLater || apart.has(apartKey(id, officeId));
  });
}

/** Who was archived is present again as soon as he owes or is owed something. */
export const statusWith = <Status extends string>(status: Status, due: number): Status | "ACTIVE" =>
  status === "ARCHIVED" && due !== 0 ? "ACTIVE" : status;

/** Each party has at most one partner. `areApart` is the owner's word that two of one name are not the same. */
function pairUp<A extends KhataParty, B extends KhataParty>(
  listA: readonly A[],
  listB: readonly B[],
  areApart: (a: A, b: B) => boolean,
): Pair<A, B>[] {
  const pairs: Pair<A, B>[] = [];
  const taken = new Set<object>();
  for (const { keyOf, isSame, isName: isByName = false } of knownBy) {
    const alone = listA.filter((a) => !taken.has(a) && keyOf(a));
    if (alone.length === 0) continue;
    const free = groupedBy(
      listB.filter((b) => !taken.has(b)),
      keyOf,
    );
    for (const a of alone) {
      const b = free.get(keyOf(a))?.find((one) => !taken.has(one) && (!isSame || isSame(a, one)) && !areApart(a, one));
      if (!b) continue;
      taken.add(a).add(b);
      pairs.push({ a, b, isByName });
    }
  }
  return pairs;
}

/** What is still owed, and by how many of them. */
export const duesAmong = oncePerVersion((parties: readonly { due: number }[]) => {
  const owing = parties.filter(({ due }) => due > 0);
  return { total: sumOf(owing, ({ due }) => due), count: owing.length };
});
