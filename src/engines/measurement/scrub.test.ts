import { expect, test } from "vitest";
import { redactedMark, scrubAddress, scrubPayload } from "./scrub.ts";

test("no person leaves in an address, wherever he hides", () => {
  const site = "https://festiqo.example";
  const addresses: readonly (readonly [given: string, left: string])[] = [
    [`${site}/?utm_source=mail&email=ravi%40example.com&token=abc`, `${site}/?utm_source=mail`],
    [`${site}/offers?note=ravi%2540example.com&q=dal`, `${site}/offers?q=dal`],
    [`${site}/?back=%2Fbill%3Fto%3D9811100041`, `${site}/`],
    [`${site}/?tel=%2B91+98111-00041`, `${site}/`],
    [`${site}/?name=Ravi&ownerName=Ravi&utm_campaign=diwali`, `${site}/?utm_campaign=diwali`],
    ["https://ravi:pass@shop.example/a#access_token=abc", "https://shop.example/a"],
    ["/u/ravi@example.com/orders", `/u/${encodeURIComponent(redactedMark)}/orders`],
    ["/restaurants?q=pan%E0#top", "/restaurants?q=pan%E0#top"],
    ["", ""],
  ];
  for (const [given, left] of addresses) expect([given, scrubAddress(given)]).toEqual([given, left]);
});

test("parameters come back clean, with every find counted and what was given left alone", () => {
  const given = {
    items: [{ name: "Samosa", price: 20 }, { internal_token: "abc" }],
    note: "Call 98111 00041 or +91-9811100042, card 4111 1111 1111 1111",
    company: "Sharma",
    count: 9811100041,
    customerName: "Ravi",
  };
  const copy = structuredClone(given);
  expect(scrubPayload(given)).toEqual({
    scrubbed: {
      items: [{ name: "Samosa", price: 20 }, { internal_token: redactedMark }],
      note: `Call ${redactedMark} or +${redactedMark}, card ${redactedMark}`,
      company: redactedMark,
      count: 9811100041,
      customerName: redactedMark,
    },
    redactedCount: 5,
  });
  expect(given).toEqual(copy);
});
