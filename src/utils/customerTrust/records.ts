/** Everything that is kept for the shops' end customers, in memory: it ends with the page or with the server's process. */
import { oncePerVersion } from "../../shared/lists.ts";
import { sampleCustomer } from "../legal/sampleCustomer.ts";
import { memoryOf } from "../memory.ts";
import {
  DEFAULT_NOTIFICATION_CATEGORIES,
  seedAccounts,
  seedAddresses,
  seedDataRequests,
  seedGrievances,
  seedTickets,
} from "./seeds.ts";
import type { NotificationPreference } from "./types.ts";

export const memory = memoryOf(() => ({
  accounts: seedAccounts(),
  /** Oldest first. */
  addresses: seedAddresses,
  preferences: new Map<string, readonly NotificationPreference[]>([
    [sampleCustomer.id, DEFAULT_NOTIFICATION_CATEGORIES],
  ]),
  /** The newest first, from here on. */
  dataRequests: seedDataRequests,
  tickets: seedTickets,
  grievances: seedGrievances,
}));

/** How staff and customers quote a record: five digits that nobody has yet, and one more when most are gone. */
export function drawReference(prefix: string, taken: ReadonlySet<string>): string {
  for (let tries = 0; ; tries++) {
    const digits = 5 + Math.floor(tries / 200);
    const lowest = 10 ** (digits - 1);
    const reference = `${prefix}-2026-${lowest + Math.floor(Math.random() * 9 * lowest)}`;
    if (!taken.has(reference)) return reference;
  }
}

/** The texts by which records are looked up, worked out once for each version of their list. */
export const textsOf = <T>(textOf: (record: T) => string) =>
  oncePerVersion((records: readonly T[]): ReadonlySet<string> => new Set(records.map(textOf)));
