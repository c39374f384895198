// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  ATTRIBUTION_KEY,
  MarketingAttributionEngine as attribution,
  COOKIE_CONSENT_KEY,
  CookieConsentEngine as consent,
  AnalyticsEventGateway as gateway,
  GoogleAnalyticsIntegration as tag,
} from "./index.ts";

beforeEach(() => {
  // More rights from another tab are taken over only after a second, which the tests pass with
  // runAllTimers instead of waiting.
  vi.useFakeTimers();
  // The engines live as long as the module, so their state would otherwise leak from one test into
  // the next.
  consent.resetToInitialState();
  attribution.resetToInitialState();
  gateway.resetToInitialState();
  window.gtag = vi.fn();
});
afterEach(() => {
  vi.useRealTimers();
  delete window.gtag;
});

/** What another tab of this browser has written by now. */
function otherTabWrites(text: string | null): void {
  // A browser raises the storage event only in the other tabs, not in the one that writes, so the
  // helper does both. Writing comes first, because the listener reads the store again and ignores
  // newValue.
  if (text === null) localStorage.removeItem(COOKIE_CONSENT_KEY);
  else localStorage.setItem(COOKIE_CONSENT_KEY, text);
  window.dispatchEvent(new StorageEvent("storage", { key: COOKIE_CONSENT_KEY, newValue: text }));
}
const written = () => localStorage.getItem(COOKIE_CONSENT_KEY);
/**
 * Only calls with the command "event" count; other commands to the tag are left out.
 */
const sent = () =>
  vi
    .mocked(window.gtag!)
    .mock.calls.filter(([command]) => command === "event")
    .map(([, name]) => name);

test("who changes his mind in one tab is heard in the others, and a suite's short acceptance is not", () => {
  consent.rejectNonEssential();
  const refused = written();
  consent.acceptAll();
  const accepted = written();
  const address = "https://festiqo.example/?utm_source=diwali&token=abc";
  attribution.parseAndCaptureAttribution(address, "https://mail.example/?email=a@b.example");
  expect(localStorage.getItem(ATTRIBUTION_KEY)).toContain("diwali");
  expect(localStorage.getItem(ATTRIBUTION_KEY)).not.toMatch(/abc|b\.example/);

  // A refusal allows nothing more than before, so it is taken over at once and no timer has to
  // run.
  otherTabWrites(refused);
  expect([consent.getConsentRecord().status, localStorage.getItem(ATTRIBUTION_KEY)]).toEqual([
    "REJECTED_NON_ESSENTIAL",
    null,
  ]);
  gateway.trackEvent("page_view", "ANALYTICS");
  // The touch went out while everything was accepted; the page view after the refusal is missing.
  expect(sent()).toEqual(["campaign_touch"]);

  // A suite accepts over there and puts everything back.
  otherTabWrites(accepted);
  // The acceptance has started a timer, but when it fires, the store is read again and holds the
  // refusal, so nothing changes.
  otherTabWrites(refused);
  vi.runAllTimers();
  expect(consent.isCategoryAllowed("ANALYTICS")).toBe(false);
  // This time the acceptance stays in the store and counts once the second has passed.
  otherTabWrites(accepted);
  vi.runAllTimers();
  expect(consent.isCategoryAllowed("ANALYTICS")).toBe(true);

  consent.withdrawConsent();
  const withdrawn = written();
  consent.acceptAll();
  // A withdrawn record has no expiry date and would not be loaded at a page's start, yet from
  // another tab it is heard, and at once.
  otherTabWrites(withdrawn);
  expect(gateway.trackEvent("page_view", "ANALYTICS").status).toBe("BLOCKED_NO_CONSENT");
});

test("until the visitor has decided, his campaign is written nowhere; who allows only counting keeps his advert to himself", () => {
  attribution.parseAndCaptureAttribution("/?utm_source=diwali");
  expect(localStorage.length).toBe(0);
  gateway.trackEvent(
    "page_view",
    "ANALYTICS",
    { route_id: "home", utm_source: "diwali" },
    { url: "/?utm_source=diwali" },
  );
  // The decision releases the waiting page view during this call, without its campaign, as
  // MARKETING stays refused.
  consent.savePreferences({ ANALYTICS: true });
  expect(localStorage.getItem(ATTRIBUTION_KEY)).toBeNull();
  // Taking the first match is enough, since both page views of the test above were blocked.
  const event = tag.getDispatchedGtagCalls().find(({ action }) => action === "page_view");
  expect(event?.params).toMatchObject({ route_id: "home", page_location: "/" });
  expect(event?.params).not.toHaveProperty("utm_source");
  // The campaign was held in the page all along, so a later consent can still store it.
  consent.acceptAll();
  expect(localStorage.getItem(ATTRIBUTION_KEY)).toContain("diwali");
});
