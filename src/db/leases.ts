/**
 * What only one of several servers may do, such as the nightly closing or a shop's WhatsApp link. The server that does
 * it says every few seconds that it is still there; when it falls silent, the next one to ask takes its place.
 *
 *     const stop = holdDuty("nightly-closing", () => { const timer = setInterval(…); return () => clearInterval(timer); });
 *
 *     const lease = await takeLease(`whatsapp ${shop}`);
 *     if (!lease) return; // Another server has it.
 */
import { randomBytes } from "node:crypto";
import { isDatabaseConfigured, run } from "./client.ts";
import type { Statement } from "./connection.ts";

export interface Lease {
  /** Aborted when another server may have taken over: whoever holds it stops at once. */
  lost: AbortSignal;
  release(): Promise<void>;
}

/** Names this process among the servers of one database. */
export const serverId = randomBytes(8).toString("hex");

const heldForMs = 20_000;
const renewedEveryMs = 5_000;

/**
 * For statements that read `duty_lease`. A place that is taken for longer than any can be was so while the clock was
 * wrong, and its holder was killed.
 */
export const isHeld = `duty_lease.until between clock_timestamp() and clock_timestamp() + interval '${2 * heldForMs} milliseconds'`;

const take: Statement = {
  name: "take_lease",
  text: `insert into duty_lease (name, owner, until) values ($1, $2, clock_timestamp() + $3 * interval '1 millisecond')
    on conflict (name) do update set owner = excluded.owner, until = excluded.until
    where duty_lease.owner = excluded.owner or not (${isHeld})
    returning name`,
};
const give: Statement = { name: "give_lease", text: "delete from duty_lease where name = $1 and owner = $2" };

/** Who holds a duty now; nothing when nobody does. */
export async function ownerOf(name: string): Promise<string | undefined> {
  if (!isDatabaseConfigured) return undefined;
  return (await run<{ owner: string }>(find, [name]))[0]?.owner;
}
const find: Statement = {
  name: "find_lease",
  text: `select owner from duty_lease where name = $1 and ${isHeld}`,
};

/** Nothing when another server holds it. Without a database this process is the only one, and always gets it. */
export async function takeLease(name: string, owner = serverId): Promise<Lease | undefined> {
  const loss = new AbortController();
  if (!isDatabaseConfigured) return { lost: loss.signal, release: async () => undefined };
  const ask = async () => (await run(take, [name, owner, heldForMs])).length > 0;

  let askedAt = performance.now();
  if (!(await ask())) return undefined;
  let heldUntil = askedAt + heldForMs;
  const timer = setInterval(async () => {
    askedAt = performance.now();
    const isHeld = await ask().catch(() => undefined);
    if (isHeld) heldUntil = askedAt + heldForMs;
    // A database that cannot be asked may be answering somebody else.
    else if (isHeld === false || performance.now() + renewedEveryMs > heldUntil) lose();
  }, renewedEveryMs).unref();
  const lose = () => {
    clearInterval(timer);
    loss.abort();
  };
  return {
    lost: loss.signal,
    release: async () => {
      lose();
      if (isDatabaseConfigured) await run(give, [name, owner]).catch(() => undefined);
    },
  };
}

type Stop = () => void | Promise<void>;

/** Does something for as long as this server is the one to do it, and stands ready to take over. Answers how to end it. */
export function holdDuty(name: string, begin: () => Stop | undefined | Promise<Stop | undefined>): Stop {
  let isOver = false;
  let held: { lease: Lease; end: () => Promise<void> } | undefined;
  let timer: NodeJS.Timeout;
  const complain = (error: unknown) => console.error(`[Server] ${name} failed:`, error);

  const ask = async (): Promise<void> => {
    const lease = await takeLease(name).catch(() => undefined);
    if (lease) {
      const begun = Promise.resolve().then(begin).catch(complain);
      const end = async () => {
        held = undefined;
        await begun.then((stop) => stop?.()).catch(complain);
      };
      held = { lease, end };
      lease.lost.addEventListener("abort", () => {
        if (!isOver) void end().then(askAgain);
      });
    } else askAgain();
  };
  const askAgain = () => {
    if (isOver) return;
    timer = setTimeout(() => {
      asking = ask();
    }, renewedEveryMs).unref();
  };
  let asking = ask();
  return async () => {
    isOver = true;
    clearTimeout(timer);
    await asking;
    const { lease, end } = held ?? {};
    await end?.();
    await lease?.release();
  };
}
