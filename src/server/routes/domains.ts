/** Whether a shop has put its proof into the DNS of a domain: pages can't read DNS records. */
import { Resolver } from "node:dns/promises";
import { domainToASCII } from "node:url";
import { type Call, type Route, refuse } from "../http/route.ts";
import { settings } from "../settings.ts";

export const domainRoutes: Route[] = [
  { method: "GET", path: "/api/domains/txt-record", guard: "admins", handle: findRecord },
];

const lookupMs = 3000;

/** Asks for the hostname and then for the domains above it, where owners put a record called "@". */
async function findRecord({ query: { hostname = "", token = "" } }: Call) {
  const labels = domainToASCII(hostname).split(".");
  if (!token || labels.length < 2 || labels.length > 10 || labels.some((label) => !/^[\w-]{1,63}$/.test(label)))
    refuse(400, "VALIDATION_ERROR", "A hostname such as shop.example.in and its token are required.");
  const names = labels.slice(0, -1).map((_, at) => labels.slice(at).join("."));
  const resolver = new Resolver({ timeout: lookupMs, tries: 1 });
  if (settings.dnsServers.length > 0) resolver.setServers(settings.dnsServers);

  const answers = await Promise.all(names.map((name) => textsOf(resolver, name)));
  if (answers.some((texts) => texts?.includes(token))) return { isFound: true };
  if (answers.includes(undefined))
    refuse(503, "DNS_NOT_REACHED", "DNS server se jawab nahi aaya. Thodi der mein dobara try karein.");
  return { isFound: false };
}

const withoutRecord = new Set(["ENOTFOUND", "ENODATA"]);

/** A long text comes in pieces. Nothing when nobody could say what stands there. */
async function textsOf(resolver: Resolver, name: string): Promise<string[] | undefined> {
  try {
    return (await resolver.resolveTxt(name)).map((pieces) => pieces.join(""));
  } catch (error) {
    return withoutRecord.has((error as NodeJS.ErrnoException).code ?? "") ? [] : undefined;
  }
}
