/** How parties are told apart, filed and found: codes, duplicates, groups, search. */

import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append, replaced } from "../../shared/lists.ts";
import { parseAmount, sumOf } from "../../shared/money.ts";
import { nameKey, phoneKey } from "../../shared/phones.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { withLog } from "../books/bookSteps.ts";
import { loggedBy } from "./register.ts";
import type { Party, PartyActor, PartyAuditLog, PartyDetails, PartyGroup, PartyMetrics } from "./types.ts";

/** "CUS-00004" after "CUS-00003"; codes that people made up count where they hold such a number. */
export function nextCode(prefix: "CUS" | "SUP", codes: readonly string[]): string {
  const pattern = new RegExp(`${prefix}-(\\d+)`, "i");
  const highest = codes.reduce((most, code) => Math.max(most, Number(pattern.exec(code)?.[1] ?? 0)), 0);
  return `${prefix}-${String(highest + 1).padStart(5, "0")}`;
}

/** The one who is already there under this mobile or name. Who was archived never stands in the way. */
export function findNamesake<P extends Party>(
  parties: readonly P[],
  { name, mobile, mayShare }: { name: string; mobile: string; mayShare?: boolean },
): P | undefined {
  const phone = phoneKey(mobile);
  const wanted = nameKey(name);
  return parties.find((party) => {
    const hasMobile = !!phone && phoneKey(party.mobile) === phone;
    const hasName = nameKey(party.name) === wanted;
    return party.status !== "ARCHIVED" && (mayShare ? hasMobile && hasName : hasMobile || hasName);
  });
}

const texts = [
  "name",
  "companyName",
  "mobile",
  "alternateMobile",
  "email",
  "contactPerson",
  "address",
  "city",
  "state",
  "postalCode",
  "country",
  "notes",
] as const;

/** The given details as they are stored; a field that was not given is left out. */
export function cleanDetails(given: PartyDetails): Partial<Party> {
  const clean: Partial<Party> = {};
  for (const field of texts) if (given[field] !== undefined) clean[field] = given[field].trim();
  if (given.gstin !== undefined) clean.gstin = given.gstin.trim().toUpperCase();
  if (given.taxRegistrationType) clean.taxRegistrationType = given.taxRegistrationType;
  if (given.creditLimit !== undefined) clean.creditLimit = Math.max(0, parseAmount(given.creditLimit));
  if (given.creditDays !== undefined) clean.creditDays = Math.max(0, parseAmount(given.creditDays));
  return clean;
}

export const blankParty = (businessId: string) => ({
  businessId,
  companyName: "",
  alternateMobile: "",
  email: "",
  contactPerson: "",
  address: "",
  city: "",
  state: "",
  postalCode: "",
  country: "India",
  gstin: "",
  creditLimit: 0,
  creditDays: 0,
  netOutstanding: 0,
  totalAdvance: 0,
  status: "ACTIVE" as const,
  notes: "",
});

interface Filed<Log> {
  groups: readonly PartyGroup[];
  auditLogs: readonly Log[];
}

/** What a register says about its groups. */
export interface GroupWords {
  nameMissing: string;
  taken(name: string): string;
  notFound: string;
  created(name: string): string;
  updated(name: string): string;
}

export type GroupOutcome = { success: true; group: PartyGroup } | Refusal;

/** Steps that file a new group or rename one. Parties keep the name under which they were filed. */
export function groupSteps<Log extends PartyAuditLog>(idPrefix: string, logPrefix: string, words: GroupWords) {
  const log = (businessId: string, actor: PartyActor, action: string, details: string) =>
    ({ ...loggedBy(businessId, actor, logPrefix), action, details }) as Log;

  return {
    create:
      (businessId: string, actor: PartyActor, typedName: string, description = "") =>
      <State extends Filed<Log>>(state: State): readonly [State, GroupOutcome] => {
        const name = typedName?.trim();
        if (!name) return [state, refused("INVALID", words.nameMissing)];
        if (state.groups.some((known) => known.name.toLowerCase() === name.toLowerCase())) {
          return [state, refused("ALREADY_EXISTS", words.taken(name))];
        }
        const now = nowIso();
        const group: PartyGroup = {
          id: newId(idPrefix, 3),
          businessId,
          name,
          description: description.trim(),
          status: "ACTIVE",
          createdAt: now,
          updatedAt: now,
        };
        const after = { ...state, groups: append(state.groups, [group]) };
        return [withLog(after, log(businessId, actor, "GROUP_CREATED", words.created(name))), { success: true, group }];
      },

    update:
      (businessId: string, actor: PartyActor, groupId: string, typedName: string, description?: string) =>
      <State extends Filed<Log>>(state: State): readonly [State, GroupOutcome] => {
        const known = state.groups.find(({ id }) => id === groupId);
        if (!known) return [state, refused("INVALID", words.notFound)];
        const name = typedName?.trim();
        if (!name) return [state, refused("INVALID", "Group name cannot be empty.")];
        if (state.groups.some((other) => other !== known && other.name.toLowerCase() === name.toLowerCase())) {
          return [state, refused("ALREADY_EXISTS", `Group name "${name}" is already taken.`)];
        }
        const group = {
          ...known,
          name,
          description: description === undefined ? known.description : description.trim(),
          updatedAt: nowIso(),
        };
        const after = { ...state, groups: replaced(state.groups, known, group) };
        return [withLog(after, log(businessId, actor, "GROUP_UPDATED", words.updated(name))), { success: true, group }];
      },
  };
}

export const isOverLimit = ({ creditLimit, netOutstanding }: Party): boolean =>
  creditLimit > 0 && netOutstanding > creditLimit;

export function saysOfParty(party: Party, code: string, search: string): boolean {
  const term = search.trim().toLowerCase();
  if (!term || party.mobile.includes(term)) return true;
  const { name, companyName, email, gstin, contactPerson } = party;
  return [name, code, companyName, email, gstin, contactPerson].some((text) => text?.toLowerCase().includes(term));
}

export interface PartyPage<P> {
  found: P[];
  total: number;
  page: number;
  totalPages: number;
}

interface Paging<P> {
  sortBy?: keyof P;
  sortOrder?: string;
  page?: number;
  limit?: number;
}

/** Sorted and cut to one page; equal ones stay in the order of the register. */
export function pageOfParties<P extends Party>(found: readonly P[], query: Paging<P>, usual: Paging<P>): PartyPage<P> {
  const { page = 1, limit = 10 } = query;
  const sortBy = (query.sortBy ?? usual.sortBy)!;
  const keyOf = (party: P): unknown => {
    const value = party[sortBy];
    return typeof value === "string" ? value.toLowerCase() : (value ?? "");
  };
  const direction = (query.sortOrder ?? usual.sortOrder) === "asc" ? 1 : -1;
  const keyed = found.map((party) => ({ party, key: keyOf(party) as string | number }));
  keyed.sort((a, b) => (a.key < b.key ? -direction : a.key > b.key ? direction : 0));
  return {
    found: keyed.slice((page - 1) * limit, page * limit).map(({ party }) => party),
    total: found.length,
    page,
    totalPages: Math.max(1, Math.ceil(found.length / limit)),
  };
}

/** Over everybody who is not archived, whatever a directory shows. */
export const partyMetrics = (present: readonly Party[]): PartyMetrics => ({
  totalAdvance: sumOf(present, (party) => party.totalAdvance),
  totalNetOutstanding: sumOf(present, (party) => party.netOutstanding),
  creditExceededCount: present.filter(isOverLimit).length,
});
