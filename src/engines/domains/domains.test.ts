/*
 * Follows a hostname through the registry: registered, proved through the server's DNS answer,
 * then resolved to its shop, with branding and the audit trail beside it. The server is played by
 * a stubbed fetch, so no test needs a network. Only that stub is undone between tests. Domains and
 * log entries stay in the registry, which is why the tests use hostnames and shops of their own.
 */
import { afterEach, expect, test, vi } from "vitest";
import { CommerceAuditLog, CustomDomainRegistry as registry } from "./index.ts";

/**
 * The tenant id is derived from the shop, so "shop_two" is another tenant as well as another
 * business.
 */
const register = (domain: string, businessId = "shop_one") =>
  registry.registerDomain({ domain, canonicalTenantId: `ct_${businessId}`, businessId, actorId: "TENANT_ADMIN" });

/**
 * Takes a function rather than a ready answer: a Response body can be read only once, and a
 * rejection should arise when fetch is called, not before.
 */
const serverSays = (answer: () => Response | Promise<Response>) => vi.stubGlobal("fetch", async () => answer());

afterEach(() => vi.unstubAllGlobals());

test("a hostname belongs to one shop, however it is typed", () => {
  // Lowercased and trimmed first, so that the scheme is found at the start; then the path goes,
  // and last the dot at the end, leaving "shop.sharma.example".
  const made = register(" HTTPS://Shop.Sharma.example./menu ");
  expect(made).toMatchObject({
    domain: "shop.sharma.example",
    verificationStatus: "VERIFICATION_REQUIRED",
    sslStatus: "PENDING",
  });
  // A domain that must be proved gets a random token for its TXT record. A name under the
  // platform's own gets a fixed one instead, since no DNS check is made for it.
  expect(made.txtVerificationToken).toMatch(/^xq-verify=[a-z0-9]{20,}$/);
  for (const typed of ["shop.sharma.example", "SHOP.sharma.example.", "http://shop.sharma.example"])
    expect(() => register(typed, "shop_two")).toThrow('Domain "shop.sharma.example" is already registered');
  // The sample shops' domains are searched too, though this test registered none of them.
  expect(() => register("order.demo-sweets.example")).toThrow("already registered");
  // Only sample shops have the platform's sample names.
  expect(register("gupta.shops.example").verificationStatus).toBe("VERIFICATION_REQUIRED");
  // A sample shop's name under a platform parent is active at once, without verifyDomain.
  expect(register("demo.shops.example", "biz_test_d")).toMatchObject({
    verificationStatus: "ACTIVE",
    sslStatus: "ISSUED",
  });
});

test("only a record that stands in the DNS proves a domain; a lost network proves nothing", async () => {
  const { id, domain } = register("a.example");
  serverSays(() => Promise.reject(new TypeError("offline")));
  await expect(registry.verifyDomain(id, "me")).rejects.toThrow("could not be checked");
  serverSays(() => Response.json({ success: true, isFound: false }));
  await expect(registry.verifyDomain(id, "me")).rejects.toThrow("was not found");
  // Neither failure wrote anything: verifyDomain throws before it touches the record, which still
  // waits for its proof and so has no route.
  expect(registry.resolveDomainRoute(domain)).toMatchObject({ authorized: false });

  serverSays(() => Response.json({ success: true, isFound: true }));
  expect(await registry.verifyDomain(id, "me")).toMatchObject({ verificationStatus: "ACTIVE", sslStatus: "ISSUED" });
  // An unknown id is refused before the server is asked.
  await expect(registry.verifyDomain("dom_0", "me")).rejects.toThrow("Domain record not found: dom_0");
  // Routes tidy the hostname as registration does, so capitals and a path still find the record.
  const route = registry.resolveDomainRoute("A.example/shop");
  expect(route).toMatchObject({ authorized: true, domainRecord: { id } });
  // With no enabled branding for the tenant the key is left out altogether, not set to undefined.
  expect(route).not.toHaveProperty("whiteLabelConfig");
});

test("branding is saved in its place, and no secret stays in the trail", () => {
  const owner = { canonicalTenantId: "ct_shop_three", businessId: "shop_three" };
  const { id } = registry.saveWhiteLabelConfig({ ...owner, brandName: "One", enabled: true }, "me");
  // Passing the first save's id replaces that branding. Without it a second one would be added
  // behind, and the lookup below would still find "One".
  registry.saveWhiteLabelConfig({ ...owner, id, brandName: "Two password: abc123", enabled: true }, "me");
  expect(registry.getWhiteLabelConfigForBusiness("shop_three")?.brandName).toContain("Two");
  // Both saves were logged, so the limit of 1 picks out the second.
  const [newest] = CommerceAuditLog.getLogs({ businessId: "shop_three", limit: 1 });
  expect(newest?.details).toBe("White-label branding settings updated for brand: Two [REDACTED_CREDENTIAL]");
});
