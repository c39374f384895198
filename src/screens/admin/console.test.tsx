/*
 * Plays an operator who signs in, works, loses the token midway and signs in again, to prove that
 * typed text survives and that a save carries only changes. Both tests render the route gate and
 * replace `fetch` with a small server of their own. That server writes each call into `sent` and
 * turns calls away while `isExpired` is set, so a test steers it through the one and reads the
 * results from the other. The setup before each test resets both, along with the stored token.
 */
import { render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { keepAdminToken } from "./adminRequest.ts";
import SuperAdminRouteGate from "./SuperAdminRouteGate.tsx";

/**
 * While true, the stub answers 401 to everything but the two sign-in calls, as if the token had
 * ended.
 */
let isExpired: boolean;
/**
 * Every call the stub received, oldest first; a call without a body is kept with `{}`.
 */
let sent: { path: string; method: string; body: Record<string, unknown> }[];

/**
 * The reply is already "Seen", so the first test can tell text added by typing from text that came
 * with the list.
 */
const request = (id: string, shopName: string) => ({
  id,
  shopName,
  ownerName: "Asha",
  mobile: "98260 41200",
  city: null,
  subject: null,
  screenshotDataUrl: null,
  requestType: "COMPLAINT",
  category: "GST",
  priority: "LOW",
  status: "PENDING",
  adminReply: "Seen",
  message: "Help",
  createdAt: "2026-12-26T10:00:00Z",
});

/**
 * `email` and `loginId` start out equal, and the stub keeps them equal when it answers a save.
 */
const shop = {
  tenantId: "t1",
  slug: "sharma",
  shopName: "Sharma Sweets",
  ownerName: "Asha",
  phoneNumber: "+919826041200",
  email: "old@example.in",
  loginId: "old@example.in",
  address: "Indore",
  city: "Indore",
  platform: "Web",
  businessCategory: "Kirana / Retail",
  industryType: "STANDARD_RETAIL",
  createdAt: "2026-12-26T10:00:00Z",
};

// The token lives in a module variable and in `sessionStorage`, both of which outlast a test, so
// it has to be emptied by hand.
beforeEach(() => {
  isExpired = false;
  sent = [];
  keepAdminToken("");
  vi.stubGlobal("fetch", async (path: string, { method = "GET", body, headers }: RequestInit = {}) => {
    sent.push({ path, method, body: body ? JSON.parse(String(body)) : {} });
    // The sign-in calls are answered before the token is looked at, because nobody has one yet at
    // that point.
    if (path.endsWith("/auth-meta")) {
      return Response.json({
        success: true,
        authorizedEmail: "boss@example.in",
        authorizedEmails: ["boss@example.in"],
      });
    }
    // The number of calls so far makes each token a new one. `useAdmin` asks again only when the
    // token differs from the last, so a fixed token would leave the screen with its refused
    // answer.
    if (path.endsWith("/verify-pin")) return Response.json({ success: true, adminToken: `zra_${sent.length}` });
    const token = new Headers(headers).get("x-admin-token");
    if (isExpired || !token) return Response.json({ error: "ADMIN_UNAUTHORIZED", message: "Sign in" }, { status: 401 });
    if (path.endsWith("/trial-leads/t1")) {
      const { email } = { ...shop, ...JSON.parse(String(body)) };
      return Response.json({ ...shop, success: true, email, loginId: email });
    }
    if (method === "PATCH") return Response.json({ success: true, request: { status: "RESOLVED" } });
    // One answer serves all the lists; each screen picks the field it knows.
    const requests = [request("f1", "Asha Store"), request("f2", "Ravi Store")];
    return Response.json({ success: true, requests, leads: [shop], messages: [], count: 1 });
  });
});
afterEach(() => {
  keepAdminToken("");
  vi.unstubAllGlobals();
});

/**
 * Waits for the address from `/auth-meta` to show as the placeholder before typing. Used for the
 * first sign-in and for the one after the token has ended.
 */
async function enter(user: ReturnType<typeof userEvent.setup>) {
  await waitFor(() => expect(screen.getByPlaceholderText("boss@example.in")).toBeTruthy());
  await user.type(screen.getByLabelText("Authorized Owner Email *"), "Boss@Example.in");
  await user.type(screen.getByLabelText("Super Admin Password *"), "secret{Enter}");
}

test("the door closes when the token has ended, and nothing typed behind it is lost", async () => {
  const user = userEvent.setup();
  render(<SuperAdminRouteGate />, { wrapper: KitProvider });
  await enter(user);
  await user.click(await screen.findByRole("tab", { name: "Feedback" }));
  await user.type(await screen.findByLabelText("Reply to Ravi Store"), " today");

  // What a colleague has answered or settled since must not be sent back over it.
  await user.click(screen.getAllByRole("button", { name: "Save Status & Reply" })[0]!);
  await waitFor(() => expect(sent.some(({ method }) => method === "PATCH")).toBe(true));
  // The button pressed belongs to the first request, which was not touched, so neither its status
  // nor its reply may be in the body. The words typed for Ravi Store stay unsent.
  expect(sent.find(({ method }) => method === "PATCH")?.body).toEqual({ reviewedBy: "Super Admin" });

  // Any call will do to find out that the token has ended; Refresh makes one without saving
  // anything.
  isExpired = true;
  await user.click(screen.getByRole("button", { name: "Refresh" }));
  await screen.findByText("Unlock Super Admin →");
  isExpired = false;
  await enter(user);
  // "Seen" from the list and " today" from before the door closed: the field was kept, not filled
  // anew.
  expect(((await screen.findByLabelText("Reply to Ravi Store")) as HTMLTextAreaElement).value).toBe("Seen today");
});

test("a shop's form waits under the sign-in, and each press sends only what was typed since", async () => {
  const user = userEvent.setup();
  // A `null` from `window.open` stands for a browser that refuses the new window.
  vi.spyOn(window, "open").mockReturnValue(null);
  render(<SuperAdminRouteGate />, { wrapper: KitProvider });
  await enter(user);
  await user.click(await screen.findByRole("button", { name: /Edit Details & Credentials: Sharma Sweets/ }));
  const email = await screen.findByLabelText("Email");
  await user.clear(email);
  await user.type(email, "new@example.in");
  await user.click(screen.getByRole("switch"));
  isExpired = true;
  await user.click(screen.getByRole("button", { name: "Save & Send on WhatsApp" }));
  await screen.findByRole("dialog", { name: "Sign in again" });
  await waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText("Super Admin Password *")));
  await user.keyboard("{Escape}");
  isExpired = false;
  await enter(user);
  // Forgets the refused save and the sign-in, so that the counts below start from zero.
  sent = [];
  // WhatsApp does not open at first; the old address must not come back as a login id.
  for (const times of [1, 2]) {
    await user.click(await screen.findByRole("button", { name: "Save & Send on WhatsApp" }));
    await waitFor(() => expect(sent.filter(({ method }) => method === "PATCH")).toHaveLength(times));
  }
  const saves = sent.filter(({ method }) => method === "PATCH");
  // The first press sends the new address. The second sends nothing, since nothing was typed in
  // between, even though the stub's answers can carry the old one.
  expect(saves.map(({ body }) => body)).toEqual([{ email: "new@example.in" }, {}]);
});
