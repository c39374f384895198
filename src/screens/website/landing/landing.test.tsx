import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { PageProps } from "../../../ui/page/view.ts";
import { captureCampaign, describeCampaign, isMetaAdsVisit } from "./campaign.ts";
import MerchantLandingPage from "./MerchantLandingPage.tsx";

const leads: Record<string, string>[] = [];
let answer = () => Promise.resolve(Response.json({ success: true, lead: {} }, { status: 201 }));

beforeEach(() => {
  leads.length = 0;
  answer = () => Promise.resolve(Response.json({ success: true, lead: {} }, { status: 201 }));
  vi.stubGlobal("fetch", (address: string, { body }: RequestInit = {}) => {
    if (!address.endsWith("/api/public/leads")) return Promise.resolve(new Response("", { status: 404 }));
    leads.push(JSON.parse(String(body)));
    return answer();
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  sessionStorage.clear();
  localStorage.clear();
  window.history.replaceState(null, "", "/");
});

test("the tab remembers the last advert, and a visitor who refused marketing is followed by none", () => {
  const sources: readonly (readonly [search: string, isAdvert: boolean, utmSource: string])[] = [
    ["?utm_source=IG&utm_medium=story", true, "IG"],
    ["", true, "IG"],
    ["?fbclid=abc", true, ""],
    ["?utm_source=big", false, "big"],
    ["?q=kirana", false, "big"],
  ];
  for (const [search, isAdvert, utmSource] of sources) {
    const campaign = captureCampaign(search);
    expect([search, isMetaAdsVisit(campaign), campaign.utmSource]).toEqual([search, isAdvert, utmSource]);
  }
  const before = captureCampaign("?utm_source=meta");
  localStorage.setItem(
    "festiqo_cookie_consent_v1",
    JSON.stringify({ status: "REJECTED_NON_ESSENTIAL", categories: { NECESSARY: true }, expiresAt: "2999-01-01" }),
  );
  window.history.replaceState(null, "", "/?utm_source=meta");
  expect(describeCampaign(before)).toEqual({
    source: "Website",
    sourceTag: "Website",
    landingUrl: `${location.origin}/`,
  });
  expect([captureCampaign("?utm_source=meta").utmSource, sessionStorage.length]).toEqual(["", 0]);
});

test("an enquiry is sent once and whole; until it has arrived, what was typed stays", async () => {
  window.history.replaceState(null, "", "/?utm_source=fb&phone=9811100041");
  const loadSignIn = async () => ({
    default: ({ prefill }: PageProps["sign-in"]) => <p>{`${prefill?.ownerName} of ${prefill?.businessName}`}</p>,
  });
  render(<MerchantLandingPage onLaunchMerchantApp={() => undefined} loadSignIn={loadSignIn} />);
  const field = (name: string) => screen.getByLabelText<HTMLInputElement>(name);
  const send = () => userEvent.click(screen.getByRole("button", { name: "Free demo mangayein" }));

  await userEvent.type(field("Aapka naam *"), " Sunita ");
  await userEvent.type(field("Mobile number *"), "98111 00041");
  await userEvent.type(field("Dukaan ka naam *"), "  ");
  await send();
  expect(screen.getByRole("alert").textContent).toContain("Please fill");
  expect(leads).toEqual([]);

  await userEvent.type(field("Dukaan ka naam *"), "Sunita Stores");
  answer = () => Promise.resolve(Response.json({ message: "Name and Mobile Number are required." }, { status: 400 }));
  await send();
  await screen.findByText("Name and Mobile Number are required.");
  answer = () => Promise.reject(new TypeError("Failed to fetch"));
  await send();
  await screen.findByText("Submission failed. Please try again.");
  answer = () => Promise.resolve(new Response("<h1>Free Wi-Fi</h1>"));
  await send();
  await screen.findByText("Could not save enquiry right now.");
  expect(field("Aapka naam *").value).toBe(" Sunita ");

  answer = () => Promise.resolve(Response.json({ success: true }, { status: 201 }));
  await send();
  await screen.findByText("Thank you Sunita! Your free demo request has been received by our team.");
  expect(field("Aapka naam *").value).toBe("");
  expect(leads).toHaveLength(4);
  expect(leads[3]).toMatchObject({
    ownerName: "Sunita",
    businessName: "Sunita Stores",
    city: "India",
    sourceTag: "Meta Ads",
    utmSource: "fb",
    landingUrl: `${location.origin}/?utm_source=fb`,
  });
  expect(leads[3]).not.toHaveProperty("utmMedium");
  await userEvent.click(screen.getByRole("button", { name: "Dukaan abhi kholein" }));
  await screen.findByText("Sunita of Sunita Stores");
});

test("the sample bill adds up, and another kind of shop brings its own goods", async () => {
  render(<MerchantLandingPage onLaunchMerchantApp={() => undefined} />);
  const total = () => screen.getByRole("region", { name: "Total" }).textContent;
  expect(total()).toContain("3,050.00");
  await userEvent.click(screen.getByRole("button", { name: "One less Tyre & Screen Glass" }));
  expect(total()).toContain("1,850.00");
  await userEvent.click(screen.getByRole("button", { name: /^Kirana & Supermarket/ }));
  expect(total()).toContain("1 piece");
  expect(screen.queryByText("Tyre & Screen Glass")).toBeNull();
});
