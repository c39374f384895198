/** The devices of many restaurants, as their server hears them. */
import { Agent, request } from "node:http";
import { setTimeout as pause } from "node:timers/promises";
import { brotliDecompressSync, gunzipSync } from "node:zlib";
import { settlement } from "./restaurantBooks.ts";

const sync = "/api/tenants/omni-sync";

/** What a device of a shop signed in with. */
export const tokenOf = (shop: string, device: number): string => `zrs_bench_${shop}_${device}`;

const agent = new Agent({ keepAlive: true, maxSockets: 400 });

export interface Answered {
  status: number;
  ms: number;
  bytes: number;
  /** Says how far the device has heard, or what went wrong; unpacked only when it is wanted. */
  beginning(): string;
}

/** One call of a device; each shop calls from an address of its own. */
function callAs(url: string, shop: string, device: number, path: string, body?: object): Promise<Answered> {
  const began = performance.now();
  const number = [...shop].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 16_000_000, 7);
  return new Promise((resolve, reject) => {
    const sent = request(
      url + path,
      {
        agent,
        method: body ? "POST" : "GET",
        headers: {
          Authorization: `Bearer ${tokenOf(shop, device)}`,
          "x-tenant-id": shop,
          "Content-Type": "application/json",
          "Accept-Encoding": "gzip, deflate, br",
          "x-forwarded-for": `49.${number >> 16}.${(number >> 8) & 255}.${number & 255}`,
        },
      },
      (response) => {
        const parts: Buffer[] = [];
        response.on("data", (part) => parts.push(part));
        response.on("error", reject);
        response.on("end", () => {
          const { statusCode: status = 0, headers } = response;
          const packed = Buffer.concat(parts);
          const beginning = () => unpack(packed, headers["content-encoding"]).toString("utf8", 0, 300);
          resolve({ status, ms: performance.now() - began, bytes: packed.length, beginning });
        });
      },
    );
    sent.on("error", reject);
    sent.end(body && JSON.stringify(body));
  });
}

const unpack = (sent: Buffer, encoding: string | undefined): Buffer =>
  encoding === "br" ? brotliDecompressSync(sent) : encoding === "gzip" ? gunzipSync(sent) : sent;

/** How far each device has heard. */
const cursors = new Map<string, string>();

async function ask(url: string, shop: string, device: number, path: string, body?: object): Promise<Answered> {
  const answer = await callAs(url, shop, device, path, body);
  const text = answer.beginning();
  if (answer.status !== 200) throw new Error(`${shop} heard ${answer.status}: ${text}`);
  const [, serverId, revision] = /"serverId":"(\w+)","revision":(\d+)/.exec(text) ?? [];
  if (serverId) cursors.set(`${shop}/${device}`, `${serverId}.${revision}`);
  return answer;
}

/** What a new device fetches before it works. */
export const begin = (url: string, shop: string, device: number): Promise<Answered> =>
  ask(url, shop, device, `${sync}?recent=1`);

/** The whole of a shop's books. */
export const download = (url: string, shop: string, device: number): Promise<Answered> =>
  callAs(url, shop, device, sync);

/** A device that has heard what another one of its shop has. */
export const joinIn = (shop: string, device: number, like: number): void =>
  void cursors.set(`${shop}/${device}`, cursors.get(`${shop}/${like}`)!);

export const push = (url: string, shop: string, device: number, bill: number): Promise<Answered> =>
  ask(url, shop, device, sync, {
    state: settlement(bill, `${shop}_${device}`),
    changesOnly: true,
    since: cursors.get(`${shop}/${device}`),
  });

export const pull = (url: string, shop: string, device: number): Promise<Answered> =>
  ask(url, shop, device, `${sync}?since=${cursors.get(`${shop}/${device}`)}`);

/** Three devices a shop, each with a push every 4 s and a pull every 5 s; answers how long each was waited for. */
export async function workFor(seconds: number, url: string, shops: readonly string[]): Promise<number[]> {
  const devices = shops.flatMap((shop) => [0, 1, 2].map((device) => ({ shop, device })));
  for (const { shop, device } of devices) await begin(url, shop, device);
  const end = Date.now() + seconds * 1_000;
  const times: number[] = [];
  const every = async (gap: number, act: (round: number) => Promise<Answered>) => {
    await pause(Math.random() * gap);
    for (let round = 1; Date.now() < end; round++) {
      const began = Date.now();
      times.push((await act(round)).ms);
      await pause(Math.max(0, gap - (Date.now() - began)));
    }
  };
  await Promise.all(
    devices.flatMap(({ shop, device }) => [
      every(4_000, (round) => push(url, shop, device, round)),
      every(5_000, () => pull(url, shop, device)),
    ]),
  );
  return times;
}
