/**
 * Joins what two windows made of the same document. Both sides' new records stay; of a record that both changed,
 * sums grow by both changes, counters take the higher number, and in the rest the later change wins.
 */
import { dequal } from "dequal/lite";
import { hasIdentities, identityOf, isMap, unchangedEnds } from "./records.ts";
import type { Totals } from "./types.ts";

/** `totals` names the numbers that add up what happened, as the document's book has defined them. */
export function join(base: unknown, mine: unknown, theirs: unknown, totals: Totals | undefined): unknown {
  const ours = recordsOfText(mine);
  const others = recordsOfText(theirs);
  const how = { mineIsLater: true, totals: totals ?? [] };
  if (ours && others) return JSON.stringify(joinValue("", recordsOfText(base), ours, others, how));
  return joinValue("", base, mine, theirs, how);
}

/** Some engines keep their records as one text. */
function recordsOfText(text: unknown): object | undefined {
  if (typeof text !== "string" || !/^[[{]/.test(text)) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The map of what the server has still to hear: what was sent leaves it, but not what was changed again meanwhile. */
const toBeSent = "unsent";
/** A map of running numbers by series. */
const counters = "counters";
const isCounter = (name: string): boolean => name === counters || /^(next|last)\w*(Number|Sequence)$/.test(name);

interface How {
  mineIsLater: boolean;
  totals: Totals;
}

const isTotal = ({ totals }: How, name: string): boolean => isList(totals) && totals.includes(name);
const totalsIn = (totals: Totals, field: string): Totals => (isList(totals) ? totals : (totals[field] ?? []));
const isList = (totals: Totals): totals is readonly string[] => Array.isArray(totals);

function joinValue(name: string, base: unknown, mine: unknown, theirs: unknown, how: How): unknown {
  if (mine === base) return theirs;
  if (theirs === base) return mine;
  if (typeof mine === "number" && typeof theirs === "number") {
    if (isCounter(name)) return Math.max(mine, theirs);
    if (isTotal(how, name)) return Number((theirs + mine - (Number(base) || 0)).toPrecision(14));
  }
  if (isMap(mine) && isMap(theirs)) return joinMaps(name, isMap(base) ? base : {}, mine, theirs, how);
  if (Array.isArray(mine) && Array.isArray(theirs)) {
    const old = Array.isArray(base) ? base : [];
    if ([old, mine, theirs].every(hasIdentities)) return joinLists(old, mine, theirs, how);
    if (dequal(mine, old)) return theirs;
    if (dequal(theirs, old)) return mine;
  }
  return how.mineIsLater ? mine : theirs;
}

type Fields = Record<string, unknown>;

function joinMaps(mapName: string, base: Fields, mine: Fields, theirs: Fields, how: How): Fields {
  const areDated = typeof mine.updatedAt === "string" && typeof theirs.updatedAt === "string";
  const isLater = areDated ? String(mine.updatedAt) >= String(theirs.updatedAt) : how.mineIsLater;
  const joined: [string, unknown][] = [];
  for (const name of new Set([...Object.keys(theirs), ...Object.keys(mine)])) {
    const isGone = Object.hasOwn(base, name) && !(Object.hasOwn(mine, name) && Object.hasOwn(theirs, name));
    const isChangedAgain = mapName === toBeSent && (mine[name] ?? theirs[name]) !== base[name];
    if (isGone && !isChangedAgain) continue;
    if (!Object.hasOwn(theirs, name)) joined.push([name, mine[name]]);
    else if (!Object.hasOwn(mine, name)) joined.push([name, theirs[name]]);
    else {
      const kind = isTotal(how, mapName) || mapName === counters ? mapName : name;
      const inside = { mineIsLater: isLater, totals: totalsIn(how.totals, name) };
      joined.push([name, joinValue(kind, base[name], mine[name], theirs[name], inside)]);
    }
  }
  return Object.fromEntries(joined);
}

function joinLists(base: unknown[], mine: unknown[], theirs: unknown[], how: How): unknown[] {
  // What all three share at the ends needs no look: with years of bills only a few records are left between.
  const ends = [mine, theirs].map((list) => unchangedEnds({ items: base }, { items: list }));
  const head = Math.min(...ends.map(([same]) => same));
  const tail = Math.min(...ends.map(([, same]) => same));
  const between = (list: unknown[]) => byIdentity(list.slice(head, list.length - tail));
  const old = between(base);
  const ours = between(mine);
  const others = between(theirs);

  const joined: unknown[] = [];
  const additions = additionsByNeighbour(old, ours, others);
  joined.push(...(additions.get(null) ?? []));
  for (const [id, record] of others) {
    const isDeletedHere = old.has(id) && !ours.has(id);
    if (!isDeletedHere) {
      joined.push(ours.has(id) ? joinValue("", old.get(id), ours.get(id), record, how) : record);
    }
    joined.push(...(additions.get(id) ?? []));
  }
  return [...theirs.slice(0, head), ...joined, ...theirs.slice(theirs.length - tail)];
}

/** Records that only this window has, by the record after which they stand; null for the start of the list. */
function additionsByNeighbour(old: Records, ours: Records, others: Records): Map<unknown, unknown[]> {
  const additions = new Map<unknown, unknown[]>();
  let neighbour: unknown = null;
  for (const [id, record] of ours) {
    if (others.has(id)) neighbour = id;
    else if (!old.has(id)) additions.set(neighbour, [...(additions.get(neighbour) ?? []), record]);
  }
  return additions;
}

type Records = Map<unknown, unknown>;

/** Two records with the same id stay two. */
function byIdentity(list: readonly unknown[]): Records {
  const records: Records = new Map();
  for (const item of list) {
    let id = identityOf(item);
    for (let copy = 2; records.has(id); copy++) id = `${identityOf(item)}\u0000${copy}`;
    records.set(id, item);
  }
  return records;
}
