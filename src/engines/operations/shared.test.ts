/*
 * Checks the helpers that the operations engines share: who may see which records, how secrets are
 * masked, and how a trail is kept short. The cases are tables where many inputs meet one rule, and
 * single tests where several steps matter. Actors are built by changing one or two fields of a
 * base actor, so a case shows which field makes the difference.
 */
import { describe, expect, test } from "vitest";
import { type PlatformActor, recordsSeenBy, verifyActorAccess } from "./actors.ts";
import { maskSecretValue, scrubJobPayload, scrubSensitiveDetails } from "./masks.ts";
import { readTrail, type TrailEvent, writeTrail } from "./trail.ts";

/**
 * The mask has the same length for every secret, so it does not tell how long the hidden part was.
 */
const dots = "•".repeat(8);
/** Put together here, so that no scanner takes the samples for real secrets. */
const secret = (...pieces: string[]) => pieces.join("_");

const platform: PlatformActor = { id: "p", name: "Ops", role: "AUDITOR", scope: "PLATFORM", permissions: ["VIEW"] };
/**
 * Takes the VIEW permission over from `platform`; the scope and tenant are what narrow its view.
 */
const tenant: PlatformActor = { ...platform, id: "t", role: "CLIENT_ADMIN", scope: "TENANT", tenantId: "biz_a" };

describe("Who may see what", () => {
  const records = [{ tenantId: "PLATFORM" }, { tenantId: "biz_a" }, { tenantId: "biz_b" }];

  test.each<[string, PlatformActor | undefined, string | undefined, string[]]>([
    ["the platform's people see everything", platform, undefined, ["PLATFORM", "biz_a", "biz_b"]],
    ["or one tenant", platform, "biz_b", ["biz_b"]],
    ["a tenant's people see their own", tenant, undefined, ["biz_a"]],
    ["and nobody else's", tenant, "biz_b", []],
    ["without the permission there is nothing", { ...platform, permissions: [] }, undefined, []],
    ["not even by asking for the platform's", { ...tenant, permissions: [] }, "PLATFORM", []],
    ["nor for somebody unknown", undefined, undefined, []],
  ])("%s", (_name, actor, filter, seen) => {
    expect(recordsSeenBy(actor, records, "VIEW", filter).map(({ tenantId }) => tenantId)).toEqual(seen);
  });

  test("an owner needs no permission, but stays within the own tenant", () => {
    // Has no permission list at all, so being allowed below must come from the role.
    const owner: PlatformActor = { id: "o", name: "Owner", role: "OWNER", scope: "TENANT", tenantId: "biz_a" };
    expect(verifyActorAccess(owner, "biz_a", "VIEW").allowed).toBe(true);
    expect(verifyActorAccess(owner, "biz_b", "VIEW")).toMatchObject({
      error: expect.stringContaining("CROSS_TENANT"),
    });
    // A tenant-scoped actor without a tenant is refused outright, before it could pass as one who
    // sees everything.
    expect(verifyActorAccess({ ...owner, tenantId: undefined }, "biz_a")).toMatchObject({
      error: expect.stringContaining("FORBIDDEN_TENANT_SCOPE"),
    });
  });
});

// Eight characters are hidden whole, while ten show the first three and last two. Known prefixes
// are kept so that people can tell the kind of key, and the `rzp_test_` sample also shows its last
// four characters.
test.each([
  ["  ", "NOT_CONFIGURED"],
  ["abcdefgh", dots],
  ["abcdefghij", `abc${dots}ij`],
  ["G-ABCDEF1234", `G-${dots}`],
  [secret("rzp", "test", "abcd1234"), `rzp_test_${dots}1234`],
  [secret("sk", "live", "abcd1234"), `sk_${dots}`],
  [secret("whsec", "abcd1234"), `whsec_${dots}`],
])("a credential %j is shown as %j", (value, shown) => expect(maskSecretValue(value)).toBe(shown));

test("secrets leave sentences and payloads, at any depth, and the rest stays", () => {
  // A masked value ends at the next space, so the "y" after the password stays.
  expect(scrubSensitiveDetails(`Token: abc, password = x1 y ${secret("sk", "test", "9")}`)).toBe(
    `Token: ${dots}, password = ${dots} y sk_${dots}`,
  );
  expect(
    scrubJobPayload({ count: 3, inner: { apiKey: "k" }, list: [{ password: "p", note: "n" }, "token: z"] }),
  ).toEqual({ count: 3, inner: { apiKey: dots }, list: [{ password: dots, note: "n" }, `token: ${dots}`] });
  // A payload that is a list at the top gives an empty object, whereas lists inside a payload are
  // kept and cleaned.
  expect(scrubJobPayload(["a"])).toEqual({});
});

test("a trail keeps its newest 500 steps, newest first", () => {
  const trail: TrailEvent[] = [];
  const step = { action: "A", actorId: "p", actorName: "Ops", tenantId: "PLATFORM" };
  // Steps 0 to 500 are 501 entries, one more than fits, so step 0 drops out.
  for (let at = 0; at < 501; at++) writeTrail(trail, "audit", { ...step, details: `step ${at}` });
  expect(trail).toHaveLength(500);
  // The limit of 2 cuts after the newest, which stand first in the trail.
  expect(readTrail(platform, trail, "VIEW", undefined, 2).map(({ details }) => details)).toEqual([
    "step 500",
    "step 499",
  ]);
});
