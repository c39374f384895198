/**
 * A request comes in at any server, and only one of them can do what it asks, because it holds the duty: a shop's
 * WhatsApp link is one connection. The others send it there and wait for the answer.
 *
 *     const atLink = errands<Request, Answer>("whatsapp", (shop, request) => …);
 *     const answer = await atLink(shop, request);
 */
import { randomUUID } from "node:crypto";
import { isDatabaseConfigured, run } from "./client.ts";
import { ownerOf, serverId } from "./leases.ts";
import { onNotice, tellServers } from "./notices.ts";

const longestWaitMs = 20_000;
const asked = "errand-asked";
const done = "errand-done";
const waiting = new Map<string, () => void>();

onNotice(done, (id) => {
  if (id === undefined) for (const look of waiting.values()) look();
  else waiting.get(id)?.();
});

/** What is asked and answered travels as JSON. Where nobody holds the duty it is done here. */
export function errands<Request, Answer>(
  topic: string,
  serve: (subject: string, request: Request) => Promise<Answer>,
): (subject: string, request: Request) => Promise<Answer> {
  onNotice(asked, async (notice) => {
    const [id, owner, of, subject] = notice?.split(" ") ?? [];
    if (owner !== serverId || of !== topic || !id || !subject) return;
    try {
      const [errand] = await run<{ request: Request }>(statements.read, [id]);
      if (!errand) return;
      const answer = await serve(subject, errand.request);
      await run(statements.answer, [id, JSON.stringify(answer)]);
      await tellServers(done, id);
    } catch (error) {
      console.error(`[Server] An errand for ${topic} ${subject} failed:`, error);
    }
  });

  return async (subject, request) => {
    const owner = isDatabaseConfigured ? await ownerOf(`${topic} ${subject}`) : undefined;
    if (!owner || owner === serverId) return serve(subject, request);
    return sendThere<Answer>(`${owner} ${topic} ${subject}`, request);
  };
}

async function sendThere<Answer>(address: string, request: unknown): Promise<Answer> {
  const id = randomUUID();
  await run(statements.ask, [id, JSON.stringify(request)]);
  try {
    return await new Promise<Answer>((resolve, reject) => {
      const timer = setTimeout(() => reject(new Error("The server that does this gave no answer.")), longestWaitMs);
      waiting.set(id, async () => {
        const [errand] = await run<{ answer: Answer | null }>(statements.readAnswer, [id]).catch(() => []);
        if (!errand?.answer) return;
        clearTimeout(timer);
        resolve(errand.answer);
      });
      tellServers(asked, `${id} ${address}`).catch(reject);
    });
  } finally {
    waiting.delete(id);
    await run(statements.forget, [id]).catch(() => undefined);
  }
}

const statements = {
  ask: { name: "errand ask", text: "insert into server_errand (id, request) values ($1, $2::json)" },
  read: { name: "errand read", text: "select request from server_errand where id = $1" },
  answer: { name: "errand answer", text: "update server_errand set answer = $2::json where id = $1" },
  readAnswer: { name: "errand read answer", text: "select answer from server_errand where id = $1" },
  forget: {
    name: "errand forget",
    text: "delete from server_errand where id = $1 or asked_at < clock_timestamp() - interval '1 hour'",
  },
};
