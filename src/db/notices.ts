/**
 * News for every server of one database, so that each forgets what it remembers of something that has changed.
 *
 *     onNotice("sessions", (userId) => (userId === undefined ? cache.clear() : cache.delete(userId)));
 *     await tellServers("sessions", userId);
 */
import { sql } from "drizzle-orm";
import { db, isDatabaseConfigured, onDatabaseOpened } from "./client.ts";

/** Without a text, notices may have been missed: whatever is remembered may be old. */
type Hear = (text: string | undefined) => void;
const listeners = new Map<string, Set<Hear>>();
const channel = "quenvo_notices";

onDatabaseOpened((connection) => {
  connection.listen?.(channel, (message) => {
    if (message === undefined) {
      for (const hearers of listeners.values()) for (const hear of hearers) hear(undefined);
      return;
    }
    const space = message.indexOf(" ");
    spread(message.slice(0, space), message.slice(space + 1));
  });
});

/** The topic is one word. Answers how to stop listening. */
export function onNotice(topic: string, hear: Hear): () => void {
  const hearers = listeners.get(topic) ?? new Set();
  listeners.set(topic, hearers.add(hear));
  return () => void hearers.delete(hear);
}

/**
 * Told here at once, and to all servers, this one included, when the change is there for everybody: inside a
 * transaction that is when it ends well.
 */
export async function tellServers(topic: string, text: string): Promise<void> {
  spread(topic, text);
  if (isDatabaseConfigured) await db.execute(sql`select pg_notify(${channel}, ${`${topic} ${text}`})`);
}

function spread(topic: string, text: string): void {
  for (const hear of listeners.get(topic) ?? []) hear(text);
}
