/**
 * Who is behind a session, remembered for a moment: a till asks every few seconds. Every change of the person, the shop
 * or the session itself is told to all servers, which forget it at once.
 */
import { onNotice, tellServers } from "../../db/notices.ts";
import type { Account, Place, Session } from "./records.ts";

type Found = { session: Session; account: Account<Place> } | undefined;

const rememberedForMs = 30_000;
const mostSessions = 5_000;
const remembered = new Map<string, { found: Found; until: number }>();
/** Counts the news, so that what was read while some came in is not remembered. */
let news = 0;

onNotice("accounts", (id) => {
  news++;
  for (const [tokenHash, { found }] of remembered) {
    const isMeant =
      !id || id === tokenHash || id === found?.account.user.id || found?.account.memberships.some(isIn(id));
    if (isMeant) remembered.delete(tokenHash);
  }
});
const isIn =
  (id: string) =>
  ({ tenantId }: Place): boolean =>
    tenantId === id;

/** Call it after every change of a person, a shop or a session, with its id (a session's is its token's hash). */
export const forgetAccount = (id: string): Promise<void> => tellServers("accounts", id);

export async function rememberSession(tokenHash: string, read: () => Promise<Found>): Promise<Found> {
  const known = remembered.get(tokenHash);
  if (known && performance.now() < known.until) return known.found;
  const newsBefore = news;
  const found = await read();
  remembered.delete(tokenHash);
  if (found && news === newsBefore) {
    if (remembered.size >= mostSessions) remembered.delete(remembered.keys().next().value!);
    remembered.set(tokenHash, { found, until: performance.now() + rememberedForMs });
  }
  return found;
}
