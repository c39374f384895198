import { BlockList, isIP } from "node:net";
import type { Request } from "express";
import { settings } from "../settings.ts";

const inside = new BlockList();
for (const [net, bits] of [
  ["127.0.0.0", 8],
  ["10.0.0.0", 8],
  ["172.16.0.0", 12],
  ["192.168.0.0", 16],
  ["169.254.0.0", 16],
] as const) {
  inside.addSubnet(net, bits, "ipv4");
}
inside.addAddress("::1", "ipv6");
inside.addSubnet("fc00::", 7, "ipv6");
inside.addSubnet("fe80::", 10, "ipv6");

const isInside = (address: string): boolean => inside.check(address, isIP(address) === 6 ? "ipv6" : "ipv4");

/**
 * The address a request comes from. `x-forwarded-for` is believed only from our own proxies; each of them appends
 * whom it heard from, so the right-most public entry is the caller and whatever stands left of it may be invented.
 */
export function clientAddress(request: Pick<Request, "headers" | "socket">): string {
  const peer = plain(request.socket.remoteAddress);
  if (!peer) return "unknown";
  if (!isInside(peer) && !settings.trustedProxies.includes(peer)) return peer;
  const heard = String(request.headers["x-forwarded-for"] ?? "")
    .split(",")
    .map(plain)
    .filter((entry) => isIP(entry));
  return heard.findLast((entry) => !isInside(entry) && !settings.trustedProxies.includes(entry)) ?? heard[0] ?? peer;
}

/** "::ffff:10.0.0.1" is 10.0.0.1. */
const plain = (address: string | undefined): string => (address ?? "").trim().replace(/^::ffff:(?=\d+\.)/i, "");
