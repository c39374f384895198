import { act, fireEvent, render, screen, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  CookieConsentEngine as consent,
  AnalyticsEventGateway as gateway,
  GoogleAnalyticsIntegration as tag,
} from "../../../engines/measurement/index.ts";
import { PublicWebsite } from "./PublicWebsite.tsx";

const leads: Record<string, string>[] = [];
let isServerThere = true;

beforeEach(() => {
  leads.length = 0;
  isServerThere = true;
  consent.resetToInitialState();
  gateway.resetToInitialState();
  vi.stubGlobal("fetch", (address: string, { body }: RequestInit = {}) => {
    if (!isServerThere) return Promise.reject(new TypeError("Failed to fetch"));
    if (!address.endsWith("/api/public/leads")) return Promise.resolve(new Response("", { status: 404 }));
    leads.push(JSON.parse(String(body)));
    return Promise.resolve(Response.json({ success: true }, { status: 201 }));
  });
});
afterEach(() => vi.unstubAllGlobals());

const press = (name: string | RegExp) => userEvent.click(screen.getAllByRole("button", { name })[0]!);

test("the head speaks of the open page, also after Back, and the shop gets its title again", async () => {
  document.title = "Shop";
  document.head.insertAdjacentHTML("beforeend", '<meta name="description" content="old">');
  const head = () => {
    const data = JSON.parse(document.querySelector("#festiqo-schema-jsonld")?.textContent ?? "{}");
    const canonical = document.querySelector("link[rel=canonical]")?.getAttribute("href");
    expect(document.querySelectorAll("meta[name=description]")).toHaveLength(1);
    expect(data["@graph"][2].url).toBe(canonical);
    return [document.title, canonical];
  };
  const site = render(<PublicWebsite initialRoute="offers" />);
  const offers = ["Food offers and coupon codes | Festiqo", "https://festiqo.example/offers"];
  expect(head()).toEqual(offers);
  await press("DPDP Act & Grievance Disclosures");
  const legal = ["Terms, privacy, refunds and other policies | Festiqo", "https://festiqo.example/legal"];
  expect(head()).toEqual(legal);
  await act(async () => {
    window.history.back();
    await new Promise((resolve) => window.addEventListener("popstate", resolve, { once: true }));
  });
  expect(head()).toEqual(offers);
  // Two for each page, all waiting for the visitor's word.
  expect(gateway.getBufferedEvents().map(({ eventName }) => eventName)).toEqual(Array(6).fill("page_view"));
  site.unmount();
  expect([document.title, document.documentElement.className]).toEqual(["Shop", "light"]);
});

test("after a reload the page that was open can be opened again", async () => {
  window.history.replaceState({ diningStep: { route: "support", depth: 2 } }, "");
  render(<PublicWebsite initialRoute="about" />);
  await press("Customer Support & Tickets");
  expect(screen.getByRole("heading", { level: 1 }).textContent).toBe("What can we help with?");
});

test("an unknown page is the dining home, and its plates lead to the restaurants", async () => {
  render(<PublicWebsite initialRoute="nowhere" />);
  await press(/^Thali/);
  expect(screen.getByText("Showing 4 active published eateries")).toBeTruthy();
  await userEvent.click(screen.getByRole("switch", { name: "100% Pure Veg" }));
  await press("Mughlai");
  expect(screen.getByText("No restaurants match your filter")).toBeTruthy();
  await press("Reset Filters");
  await press("View Menu of Coastal Dosa Corner");
  // The third Escape closes it whatever the page wants.
  fireEvent(screen.getByRole("dialog", { hidden: true }), new Event("close"));
  expect(screen.queryByText("Popular Signature Delights")).toBeNull();
  await press("View Menu of Coastal Dosa Corner");
  await userEvent.click(screen.getByText("Order via Festiqo App"));
  expect(screen.getByRole("heading", { name: "Download the Festiqo & Quenvo Suite" })).toBeTruthy();
});

test("a message counts as sent once it has arrived", async () => {
  render(<PublicWebsite initialRoute="contact" />);
  await press("Transmit Inquiry");
  expect(screen.getByRole("alert").textContent).toContain("Please fill Your Full Name");
  await userEvent.type(screen.getByLabelText("Your Full Name *"), "Ravi");
  await userEvent.type(screen.getByLabelText("Email Address *"), "ravi@customer.example");
  await userEvent.selectOptions(screen.getByLabelText("Inquiry Category *"), "DELIVERY_FLEET");
  await userEvent.type(screen.getByLabelText("Your Message *"), "When does it begin?");
  await userEvent.type(screen.getByLabelText("Phone Number"), "98111");
  await press("Transmit Inquiry");
  expect(screen.getByRole("alert").textContent).toBe("Enter a valid 10-digit Mobile Number.");
  await userEvent.clear(screen.getByLabelText("Phone Number"));
  isServerThere = false;
  await press("Transmit Inquiry");
  await screen.findByText("Submission failed. Please try again.");
  isServerThere = true;
  await press("Transmit Inquiry");
  await screen.findByText("Inquiry Successfully Submitted!");
  expect(screen.getByText(/forwarded to our delivery_fleet team/)).toBeTruthy();
  expect(leads).toEqual([
    {
      ownerName: "Ravi",
      email: "ravi@customer.example",
      phone: "Not Provided",
      notes: "When does it begin?",
      planRequested: "CONTACT_DELIVERY_FLEET",
    },
  ]);
});

test("nothing is called copied, downloaded or installed that is not", async () => {
  const copied = vi.fn().mockRejectedValueOnce(new Error("refused")).mockResolvedValue(undefined);
  const user = userEvent.setup();
  vi.spyOn(navigator.clipboard, "writeText").mockImplementation(copied);
  render(<PublicWebsite initialRoute="offers" />);
  const copy = () => user.click(screen.getAllByRole("button", { name: "COPY CODE" })[0]!);
  await copy();
  expect(screen.queryByText("COPIED!")).toBeNull();
  await copy();
  await screen.findByText("COPIED!");
  expect(copied).toHaveBeenLastCalledWith("FESTIQO50");

  await press("Get Apps");
  await press("Install PWA");
  expect(screen.getByText(/Nothing was installed/)).toBeTruthy();
  await user.click(screen.getAllByRole("button", { name: "Launch Web App" })[2]!);
  expect(screen.getByText("Festiqo Rider Desk is still in preparation.")).toBeTruthy();
  await user.click(screen.getByRole("button", { name: /^Download Windows Setup/ }));
  await screen.findByText(/server has no installer/);
});

test("the cookie question goes with the answer, and the centre shows what was chosen", async () => {
  render(<PublicWebsite initialRoute="about" />);
  const question = () => screen.queryByRole("region", { name: "Cookie and Privacy Consent" });
  await press("Manage Preferences");
  const centre = () => within(screen.getByRole("dialog", { hidden: true }));
  const isOn = () =>
    centre()
      .getAllByRole<HTMLInputElement>("switch", { hidden: true })
      .map(({ checked }) => checked);
  expect(isOn()).toEqual([true, false, false, false]);
  await userEvent.click(centre().getByLabelText("Performance & Product Analytics"));
  expect(question()).toBeTruthy();
  // A moment after it has saved the centre closes by itself, so nothing is waited for until the next tap.
  fireEvent.click(centre().getByText("Save My Preferences"));
  expect([question(), consent.getConsentRecord().status]).toEqual([null, "CUSTOM"]);
  expect(tag.getConsentModeState()).toMatchObject({ analytics_storage: "granted", ad_storage: "denied" });
  fireEvent.click(centre().getByText("Withdraw All Consent"));
  expect(isOn()).toEqual([true, false, false, false]);
  expect(centre().getByText("Current Status: WITHDRAWN")).toBeTruthy();
});
