/*
 * Exercises the public site's engine through its exported object: addresses, corrected apps, the
 * limit on recorded clicks and the coupons' last days. The engine keeps its state in module memory
 * shared by all tests here, so that state is captured once at the start and put back after each
 * test. Time is steered through the shared clock.
 */
import { afterEach, expect, test, vi } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { PublicWebsiteEngine as site } from "./index.ts";

/**
 * Taken before any test runs, so it holds the untouched state.
 */
const putBack = site.keepState();
afterEach(() => {
  putBack();
  setClock();
});

test("pages follow the origin that was set; the brand keeps its own", () => {
  site.setBaseOrigin("https://dining.example/");
  // Neither this value nor the empty one below begins with "http", so both are ignored and the
  // first origin stays.
  site.setBaseOrigin("dining.example");
  site.setBaseOrigin("");
  expect([site.getCanonicalUrl("/"), site.getCanonicalUrl("offers")]).toEqual([
    "https://dining.example",
    "https://dining.example/offers",
  ]);
  const page = site.getWebPageStructuredData("offers");
  // The page's own address follows the set origin, while the site it belongs to keeps the brand's
  // address.
  expect([page.url, page.isPartOf.url]).toEqual(["https://dining.example/offers", "https://festiqo.example"]);
});

test("a website that was set without https:// still gives whole addresses", () => {
  vi.stubEnv("VITE_PUBLIC_WEBSITE", "www.festiqo.in/");
  expect(site.getCanonicalUrl("offers")).toBe("https://www.festiqo.in/offers");
  vi.unstubAllEnvs();
});

test("an app's corrected texts and links are what people see; an empty one leaves the catalogue's", () => {
  const before = site.getAppById("app_festiqo_consumer")!;
  const androidUrl = "https://store.example/festiqo";
  site.correctApp("app_festiqo_consumer", { appName: "Festiqo Food", description: "" });
  // A second correction, to show that it adds to the first and does not replace it.
  site.correctApp("app_festiqo_consumer", { androidUrl });
  const seen = { ...before, appName: "Festiqo Food", androidUrl };
  expect([site.getAppById("app_festiqo_consumer"), site.getPublicApps()[0]]).toEqual([seen, seen]);
  expect(site.correctApp("app_of_nobody", { appName: "X" })).toBeNull();
});

test("only the newest 500 clicks stay", () => {
  // This makes 501 clicks, numbered 0 to 500, so exactly one, "0", has to fall out.
  for (let number = 0; number <= 500; number++) {
    site.recordDownloadEvent({ appId: String(number), appType: "CUSTOMER", platform: "WEB" });
  }
  const kept = site.getDownloadEvents();
  expect([kept.length, kept[0]?.appId, kept.at(-1)?.appId]).toEqual([500, "500", "1"]);
});

test("no coupon has run out, whatever the year in India", () => {
  const lastDays = (now: string) => {
    setClock(Date.parse(now));
    return new Set(site.getPublicOffers().map(({ validUntil }) => validUntil));
  };
  // India is five and a half hours ahead of UTC: the first moment is 23:59 on 31 December there,
  // the second 00:01 on 1 January 2027.
  expect([lastDays("2026-12-31T18:29:00Z"), lastDays("2026-12-31T18:31:00Z")]).toEqual([
    new Set(["2026-12-31"]),
    new Set(["2027-12-31"]),
  ]);
});
