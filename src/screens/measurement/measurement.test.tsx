/*
 * Drives the whole measurement console as an operator would, in one run over its four tabs, and
 * checks the engines as well as the screen. The steps build on each other: the two events sent in
 * the simulator are the ones later searched and cleared in the stream.
 */
import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, test } from "vitest";
import {
  MarketingAttributionEngine as attribution,
  CookieConsentEngine as consent,
  AnalyticsEventGateway as gateway,
  GoogleAnalyticsIntegration as tag,
} from "../../engines/measurement/index.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import AdminAnalyticsMeasurement from "./AdminAnalyticsMeasurement.tsx";

beforeEach(() => {
  consent.resetToInitialState();
  gateway.resetToInitialState();
});

test("the console says what the gateway did with an event, and keeps what the engines refuse", async () => {
  render(
    <KitProvider>
      <AdminAnalyticsMeasurement />
    </KitProvider>,
  );
  const press = (name: string | RegExp, role: "button" | "tab" = "button") =>
    userEvent.click(screen.getByRole(role, { name }));
  const retype = async (label: string, text: string) => {
    const field = screen.getByLabelText(label);
    await userEvent.clear(field);
    // Empty text means that the field is only cleared.
    if (text) await userEvent.type(field, text);
  };
  consent.rejectNonEssential();
  await press("Event Simulator", "tab");
  await press("Send Through Gateway");
  await screen.findByText("Simulated event 'order_simulation': the Privacy Gateway says BLOCKED_NO_CONSENT.");
  consent.acceptAll();
  await press("Send Through Gateway");
  await screen.findByText("Simulated event 'order_simulation': the Privacy Gateway says SCRUBBED_AND_DISPATCHED.");
  // Entry 0 is the latest event, and 5 is the number of made-up secrets the simulator adds.
  expect(gateway.getAuditLog()[0]?.redactedPiiCount).toBe(5);

  await press("Tag & Consent", "tab");
  await retype("Google Measurement ID", "g-1");
  await press("Save ID");
  expect(screen.getByText(/^Invalid Measurement ID/)).toBeTruthy();
  await retype("Google Measurement ID", "G-1");
  await press("Save ID");
  expect(tag.getConfig().measurementId).toBe("G-1");

  await press("Attribution", "tab");
  // The order matters: 91 and the empty field are refused while 30 still stands, then 45 is taken.
  for (const [days, kept] of [
    ["91", 30],
    ["", 30],
    ["45", 45],
  ] as const) {
    await retype("Attribution Window:", days);
    await press("Update");
    // The typed days stand on both sides so that a failure names its case.
    expect([days, attribution.getConfig().attributionWindowDays]).toEqual([days, kept]);
  }

  await press(/^Event Stream/, "tab");
  await userEvent.type(screen.getByPlaceholderText("Search events..."), "BLOCK");
  // Two events share this name, but only the first was blocked.
  expect(screen.getAllByRole("button", { name: "order_simulation" })).toHaveLength(1);
  await press("Clear log");
  // The page's button and the dialog's bear the same name; the dialog's comes last in the
  // document.
  await userEvent.click(screen.getAllByRole("button", { name: "Clear log" }).at(-1)!);
  expect(gateway.getAuditLog()).toEqual([]);
});
