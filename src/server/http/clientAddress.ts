import { createHash } from "node:crypto";
import { BlockList, isIP } from "node:net";
import type { Request } from "express";
import { settings } from "../settings.ts";

/**
 * The address a request comes from. `x-forwarded-for` is believed only from our own proxies: those that are set, and
 * programs of this machine. Each of them appends whom it heard from, so the right-most entry that is none of them is
 * the caller, and whatever stands left of it may be invented.
 */
export function clientAddress(request: Pick<Request, "headers" | "socket">): string {
  const peer = plain(request.socket.remoteAddress);
  if (!peer) return "unknown";
  if (!isOurProxy(peer)) return peer;
  const heard = String(request.headers["x-forwarded-for"] ?? "")
    .split(",")
    .map(plain)
    .filter((entry) => isIP(entry));
  return heard.findLast((entry) => !isOurProxy(entry)) ?? heard[0] ?? peer;
}

/** Under which a caller is counted: a provider gives each customer 2^64 addresses of IPv6, so those are one. */
export function countedAddress(request: Pick<Request, "headers" | "socket">): string {
  const address = clientAddress(request);
  if (isIP(address) !== 6) return address;
  const [start = "", end] = address.split("%")[0]!.split("::");
  const first = start.split(":");
  const last = end?.split(":") ?? [];
  const groups = end === undefined ? first : [...first, ...Array(8 - first.length - last.length).fill("0"), ...last];
  return `${groups
    .slice(0, 4)
    .map((group) => Number.parseInt(group || "0", 16).toString(16))
    .join(":")}::/64`;
}

/** The browser or program that asks, by the key that it made for itself and tells with every sign-in. */
export function deviceOf(request: Pick<Request, "headers">): string | undefined {
  const key = String(request.headers["x-device-key"] ?? "");
  return /^[\w-]{20,100}$/.test(key) ? createHash("sha256").update(key).digest("hex") : undefined;
}

export const isThisMachine = (address: string): boolean => /^(127\.|::1$)/.test(address);

/** "::ffff:10.0.0.1" is 10.0.0.1. */
const plain = (address: string | undefined): string => (address ?? "").trim().replace(/^::ffff:(?=\d+\.)/i, "");

const isOurProxy = (address: string): boolean => ourProxies().check(address, isIP(address) === 6 ? "ipv6" : "ipv4");

let known: { setting: string; proxies: BlockList } | undefined;

function ourProxies(): BlockList {
  const setting = settings.trustedProxies.join();
  if (known?.setting === setting) return known.proxies;
  const proxies = new BlockList();
  for (const entry of ["127.0.0.0/8", "::1", ...settings.trustedProxies]) {
    const [address = "", bits] = entry.split("/");
    const family = isIP(address);
    const longest = family === 6 ? 128 : 32;
    const isNetwork = bits === undefined || (/^\d+$/.test(bits) && Number(bits) <= longest);
    if (family && isNetwork) proxies.addSubnet(address, Number(bits ?? longest), family === 6 ? "ipv6" : "ipv4");
    else console.warn(`[Server] TRUSTED_PROXIES: "${entry}" is neither an address nor a network.`);
  }
  known = { setting, proxies };
  return proxies;
}
