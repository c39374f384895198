import { render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import {
  type AuthSession,
  getCachedAuthSession,
  getEffectiveAuthSession,
  storeAuthSession,
  storeStaffSession,
} from "../../utils/apiBase.ts";
import { RestaurantOmniEngine as restaurant, whenPushed } from "../../utils/restaurantOmniEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import AuthScreen from "./AuthScreen.tsx";
import { finishPortalSignIn, finishSignIn } from "./finishSignIn.ts";

let isServerAway = false;
let sent: { path: string; body: Record<string, unknown>; token: string | null }[];
beforeEach(() => {
  safeStorage.clear();
  sent = [];
  vi.stubGlobal("fetch", async (path: string, { body, headers }: RequestInit = {}) => {
    if (isServerAway) throw new TypeError("Failed to fetch");
    sent.push({ path, body: body ? JSON.parse(String(body)) : {}, token: new Headers(headers).get("Authorization") });
    if (path.includes("omni-sync")) return Response.json({ success: true, isPartial: true, state: {}, revision: 1 });
    return path === "/api/auth/password-login"
      ? Response.json({
          success: true,
          token: "t1",
          user: { id: "u1", role: "OWNER", fullName: "Asha" },
          tenant: { id: "b1" },
        })
      : Response.json({ success: true });
  });
});
afterEach(() => vi.unstubAllGlobals());

test("as a dialog it opens with what the visitor has typed, and a closed one asks for nothing", async () => {
  const props = { mode: "modal" as const, onAuthenticated: vi.fn(), onClose: vi.fn() };
  const prefill = { phone: "9876543210", ownerName: "Asha", businessName: "Asha Kirana" };
  const page = render(<AuthScreen {...props} isOpen={false} />, { wrapper: KitProvider });
  expect([screen.queryByRole("dialog"), sent]).toEqual([null, []]);

  page.rerender(<AuthScreen {...props} prefill={prefill} />);
  const user = userEvent.setup();
  await user.click(await screen.findByRole("tab", { name: "New shop" }));
  const typed = ["Shop name", "Your name", "Mobile number"].map((label) => screen.getByLabelText(label));
  expect(typed.map((field) => (field as HTMLInputElement).value)).toEqual(["Asha Kirana", "Asha", "9876543210"]);

  await user.click(screen.getByRole("tab", { name: "Sign in" }));
  isServerAway = true;
  await user.type(screen.getByLabelText("Password"), "secret{Enter}");
  expect((await screen.findByRole("alert")).textContent, "not that the password is wrong").toContain("Internet check");
  isServerAway = false;
  await user.click(screen.getByRole("button", { name: "Sign in" }));
  await waitFor(() => expect(props.onAuthenticated).toHaveBeenCalledOnce());
  expect(sent.find(({ path }) => path === "/api/auth/password-login")?.body).toMatchObject({
    identifier: "9876543210",
    password: "secret",
  });
  expect(getCachedAuthSession()?.token).toBe("t1");
});

const session = (token: string, userId: string, role: string) => ({
  token,
  user: { id: userId, role, fullName: userId },
  tenant: { id: "b1" },
});

test.each([
  ["a co-admin signs in again", "meena", "CO_ADMIN", "old-owner"],
  ["the owner signs in behind a co-admin", "asha", "OWNER", "new"],
])("%s, and works with the new session at once", async (_, id, role, ownersToken) => {
  storeAuthSession(session("old-owner", "asha", "OWNER"));
  storeStaffSession(session("refused", "meena", "CO_ADMIN"));
  await finishSignIn({ session: session("new", id, role), label: "Owner Password Login" });
  expect([getEffectiveAuthSession()?.token, getCachedAuthSession()?.token]).toEqual(["new", ownersToken]);
});

test.each([
  ["sign-in", (waiter: AuthSession) => finishSignIn({ session: waiter, label: "", isStaffSignIn: true })],
  ["staff's own door", (waiter: AuthSession) => finishPortalSignIn(waiter, "")],
])(
  "what the owner changed without a network leaves under his name when a waiter comes by the %s",
  async (_, signIn) => {
    storeAuthSession(session("owner", "asha", "OWNER"));
    isServerAway = true;
    const { id } = restaurant.addDish("b1", { name: "Dal", fullPrice: 90 });
    expect(await whenPushed("b1")).toBe(false);
    isServerAway = false;
    await signIn(session("waiter", "ravi", "STAFF_WAITER"));
    const push = sent.find(({ body }) => body.state);
    expect(push).toMatchObject({ token: "Bearer owner", body: { state: { menu: [{ id, fullPrice: 90 }] } } });
  },
);

test("whoever was signed in and comes back waits for no slow server", async () => {
  const ravi = session("waiter", "ravi", "STAFF_WAITER");
  storeStaffSession(ravi);
  restaurant.saveTableHeldOrder("b1", "T1", { draftItems: [], customerName: "Meena" });
  vi.stubGlobal("fetch", () => new Promise(() => {}));
  const late = new Promise((resolve) => setTimeout(resolve, 1_000, "late"));
  expect(await Promise.race([finishPortalSignIn(ravi, ""), late])).toBeUndefined();
});
