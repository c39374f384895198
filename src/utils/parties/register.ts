/**
 * A register of parties with its khatas: who there is, what they owe, and who changed what. Customers and suppliers
 * each have one. A balance is never typed in, it follows from the ledger.
 */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { groupsOfBusinesses } from "../../shared/listGroups.ts";
import { append, groupedBy, oncePerVersions, replaced } from "../../shared/lists.ts";
import { defineBackOfficeBook } from "../books/backOfficeBook.ts";
import { type Step, takeStep } from "../books/bookSteps.ts";
import type { BookFate } from "../documents/index.ts";
import { netOf, type OwingSide } from "./khata.ts";
import type { Party, PartyActor, PartyAuditLog, PartyGroup, PartyLedgerEntry } from "./types.ts";

export interface RegisterState<P extends Party, Log extends PartyAuditLog> {
  parties: readonly P[];
  groups: readonly PartyGroup[];
  /** Newest first. */
  auditLogs: readonly Log[];
}

export interface RegisterSpec<P extends Party, Entry extends PartyLedgerEntry, Log extends PartyAuditLog>
  extends Pick<BookFate, "backup" | "reset"> {
  /** The documents are `tolvenu_<kind>s_v1_<businessId>` and `tolvenu_<kind>_ledger_v1_<businessId>`. */
  kind: "customer" | "supplier";
  updatedEvent: string;
  owing: OwingSide;
  partyIdOf(entry: Entry): string;
  totalsOf(net: number): Partial<P>;
  begin(businessId: string): RegisterState<P, Log>;
  beginLedger(businessId: string): readonly Entry[];
}

export type Register<P extends Party, Entry extends PartyLedgerEntry, Log extends PartyAuditLog> = ReturnType<
  typeof defineRegister<P, Entry, Log>
>;

export function defineRegister<P extends Party, Entry extends PartyLedgerEntry, Log extends PartyAuditLog>(
  spec: RegisterSpec<P, Entry, Log>,
) {
  const { kind, backup, reset, updatedEvent, owing, partyIdOf, totalsOf } = spec;
  const book = defineBackOfficeBook<RegisterState<P, Log>>({
    area: `${kind}s`,
    updatedEvent,
    begin: spec.begin,
    backup,
    reset,
    // The log keeps what was tried.
    afterFailure: ["auditLogs"],
    // A payment changes one party somewhere among thousands.
    rowLength: 16,
  });
  const ledgers = defineBackOfficeBook<readonly Entry[]>({
    area: `${kind}_ledger`,
    updatedEvent,
    begin: spec.beginLedger,
    backup,
    reset,
  });

  const khatas = groupsOfBusinesses(partyIdOf);
  const people = groupsOfBusinesses((party: P) => party.id);
  const khatasOf = (businessId: string) => khatas.of(businessId, ledgers.read(businessId));

  const read = (businessId: string): RegisterState<P, Log> => book.read(businessId);
  const change = <Result>(businessId: string, step: Step<RegisterState<P, Log>, Result>): Result =>
    takeStep(book, businessId, step);

  const entriesOf = (businessId: string, partyId: string): readonly Entry[] => khatasOf(businessId).of(partyId);
  const netOutstanding = (businessId: string, partyId: string): number => netOf(entriesOf(businessId, partyId), owing);

  /** The record with the totals that its ledger gives now; the stored ones are as old as its last change here. */
  const settled = (party: P, entries: readonly Entry[]): P => {
    const net = netOf(entries, owing);
    return party.netOutstanding === net ? party : { ...party, ...totalsOf(net) };
  };

  const allSettled = oncePerVersions(
    (parties: readonly P[], ledger: readonly Entry[], businessId: string): readonly P[] => {
      const groups = khatas.of(businessId, ledger);
      return parties.map((party) => settled(party, groups.of(party.id)));
    },
  );
  const all = (businessId: string): readonly P[] =>
    allSettled(read(businessId).parties, ledgers.read(businessId), businessId);

  const find = (businessId: string, partyId: string): P | undefined => {
    const [party] = people.of(businessId, read(businessId).parties).of(partyId);
    return party && settled(party, entriesOf(businessId, partyId));
  };

  /** Writes the totals of the ledger into the stored record. */
  const refresh = (businessId: string, partyId: string): P | undefined =>
    change(businessId, (register) => {
      const party = register.parties.find(({ id }) => id === partyId);
      if (!party) return [register, undefined];
      const fresh = { ...party, ...totalsOf(netOutstanding(businessId, partyId)), updatedAt: nowIso() };
      return [{ ...register, parties: replaced(register.parties, party, fresh) }, fresh];
    });

  return {
    books: [book, ledgers] as const,
    read,
    change,
    all,
    find,
    entriesOf,
    netOutstanding,
    refresh,

    ledger: (businessId: string): readonly Entry[] => ledgers.read(businessId),

    /** Puts each given list in the place of the business's own. */
    restore: (
      businessId: string,
      { ledgers: ledger, ...lists }: Partial<RegisterState<P, Log>> & { ledgers?: readonly Entry[] },
    ): void => {
      const own = <Entry extends object>(list: readonly Entry[]) =>
        list.map((record) =>
          (record as { businessId?: string }).businessId === businessId ? record : { ...record, businessId },
        );
      const given = Object.entries(lists).filter(([, list]) => Array.isArray(list));
      const restored = Object.fromEntries(given.map(([name, list]) => [name, own(list as readonly object[])]));
      change(businessId, (state) => [{ ...state, ...restored }, undefined]);
      if (Array.isArray(ledger)) ledgers.replace(businessId, own<Entry>(ledger));
    },

    /** Books entries and brings the totals of their parties up to date. */
    post: (businessId: string, entries: readonly Entry[]): void => {
      ledgers.advance(businessId, append(ledgers.read(businessId), entries));
      for (const partyId of groupedBy(entries, partyIdOf).keys()) refresh(businessId, partyId);
    },
  };
}

/** A line of the register's log. */
export const loggedBy = (businessId: string, actor: PartyActor, prefix: string) => ({
  id: newId(prefix, 4),
  businessId,
  actorUserId: actor.id,
  actorUserName: actor.name,
  timestamp: nowIso(),
});
