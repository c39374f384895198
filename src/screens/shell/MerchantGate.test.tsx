import { act, render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { PageProviders } from "../../ui/page/providers/index.tsx";
import { setAdminSecurityPin } from "../../utils/adminSecurityPinEngine.ts";
import {
  type AuthSession,
  getCachedAuthSession,
  getEffectiveAuthSession,
  getStoredTokens,
  storeAuthSession,
  storeStaffSession,
} from "../../utils/apiBase.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { line } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import MerchantGate from "./MerchantGate.tsx";

const session = (token: string, role: string, shop: string, more: Partial<AuthSession["user"]> = {}): AuthSession => ({
  token,
  user: { id: `user-${token}`, role, fullName: `Person ${token}`, ...more },
  tenant: { id: `biz-${shop}`, tradeName: `${shop} Kirana`, businessCategory: "KIRANA_GENERAL_RETAIL" },
});
const asha = session("asha", "OWNER", "Balaji");
const ravi = session("ravi", "STAFF_CASHIER", "Balaji", { allowedModules: ["POS_BILLING"] });

interface Sent {
  path: string;
  token: string | null;
  shop: string | null;
}
let sent: Sent[];
let answers: Record<string, () => Promise<Response>>;

beforeEach(() => {
  safeStorage.clear();
  sent = [];
  answers = {};
  vi.stubGlobal("fetch", (path: string, options: RequestInit = {}) => {
    const headers = new Headers(options.headers);
    sent.push({ path, token: headers.get("Authorization"), shop: headers.get("x-tenant-id") });
    return answers[path]?.() ?? Promise.reject(new TypeError("no network"));
  });
});
afterEach(() => vi.unstubAllGlobals());

const openGate = () =>
  render(
    <PageProviders>
      <KitProvider>
        <MerchantGate isDesktopShell={false} />
      </KitProvider>
    </PageProviders>,
  );
const menu = () => screen.findByRole("navigation", { name: "Primary Sidebar Navigation" });
/** The first one is the shell's; the view below may have come by now, with a head of its own. */
const shopName = () => screen.getAllByRole("banner")[0]!.textContent;

test("a till opens without a network, and a new shop takes nothing of the former one along", async () => {
  storeAuthSession(asha);
  openGate();
  await menu();
  expect(shopName()).toContain("Balaji Kirana");
  await userEvent.click(screen.getByRole("button", { name: /Customers & CRM/ }));
  expect(screen.getByRole("button", { name: "Go Back" })).toBeTruthy();

  act(() => storeAuthSession(session("asha2", "OWNER", "Ganesh")));
  expect(shopName()).toContain("Ganesh Kirana");
  expect(screen.queryByRole("button", { name: "Go Back" })).toBeNull();
  sent = [];
  await userEvent.click(screen.getByRole("button", { name: /Customers & CRM/ }));
  await waitFor(() => expect(sent.length).toBeGreaterThan(0));
  expect(new Set(sent.map(({ shop }) => shop))).toEqual(new Set(["biz-Ganesh"]));
});

test("the server's late word about the owner does not push a staff member from the till", async () => {
  let answerLate: (response: Response) => void = () => undefined;
  answers["/api/auth/me"] = () => new Promise((resolve) => (answerLate = resolve));
  storeAuthSession(asha);
  openGate();
  await menu();
  await waitFor(() => expect(sent.map(({ path }) => path)).toContain("/api/auth/me"));
  act(() => storeStaffSession(ravi));
  await act(async () => answerLate(Response.json({ success: true, ...asha })));
  expect(getEffectiveAuthSession()?.token).toBe("ravi");
  expect(screen.queryByRole("button", { name: "Dashboard" })).toBeNull();
});

test("a session that the server no longer knows keeps billing and asks for a new sign-in", async () => {
  answers["/api/auth/me"] = async () => Response.json({ error: "SESSION_EXPIRED" }, { status: 401 });
  storeAuthSession(asha);
  openGate();
  expect(await screen.findByText(/dobara sign in karein/)).toBeTruthy();
  expect(await menu()).toBeTruthy();
});

test("whoever the shop has put out is signed out and reads why, and the books stay on the device", async () => {
  const message = "Owner ne access band kar diya hai.";
  answers["/api/auth/me"] = async () => Response.json({ error: "ACCESS_ENDED", message }, { status: 401 });
  const bill = { customerName: "", items: [], subTotal: 50, gstTotal: 0, grandTotal: 50, isGstBill: false } as const;
  const paid = { paymentMode: "CASH", cashPaid: 50, upiPaid: 0, udhaarAmount: 0 } as const;
  DukanStoreEngine.addQuickBill({ ...bill, ...paid }, "biz-Balaji");
  storeStaffSession(ravi);
  openGate();
  expect(await screen.findByText(`${message} Is device ki kuch entries`, { exact: false })).toBeTruthy();
  expect(await screen.findByRole("tab", { name: "Sign in" })).toBeTruthy();
  expect(getStoredTokens()).toEqual([]);
  expect(DukanStoreEngine.getState("biz-Balaji").bills).toHaveLength(1);

  act(() => storeAuthSession(asha));
  expect(screen.queryByText(message, { exact: false })).toBeNull();
});

test("a clock that is a year ahead is named, and once it is right the shop opens without a network", async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true, now: new Date(2026, 5, 1, 12) });
  try {
    storeAuthSession(asha);
    storeStaffSession(ravi);
    vi.setSystemTime(new Date(2027, 5, 1, 12));
    openGate();
    expect(await screen.findByText(/aaj 1 Jun 2027 dikha raha hai/)).toBeTruthy();
    vi.setSystemTime(new Date(2026, 5, 1, 12, 5));
    await act(() => vi.advanceTimersByTimeAsync(3000));
    expect(await menu()).toBeTruthy();
    expect(getEffectiveAuthSession()?.token).toBe("ravi");
  } finally {
    vi.useRealTimers();
  }
});

test("a till that stays open learns of a new password, and forgets the warning only when the server says so", async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  try {
    answers["/api/auth/me"] = async () => Response.json({ success: true, ...asha });
    storeAuthSession(asha);
    openGate();
    await menu();
    const warning = () => screen.queryByText(/dobara sign in karein/);
    const later = () => act(() => vi.advanceTimersByTimeAsync(5 * 60_000));
    answers["/api/auth/me"] = async () => Response.json({ error: "SESSION_EXPIRED" }, { status: 401 });
    await later();
    expect(warning()).toBeTruthy();
    answers["/api/auth/me"] = () => Promise.reject(new TypeError("no network"));
    await later();
    expect(warning()).toBeTruthy();
    answers["/api/auth/me"] = async () => Response.json({ success: true, ...asha });
    await later();
    expect(warning()).toBeNull();
  } finally {
    vi.useRealTimers();
  }
});

test("what the owner takes away goes from an open page within seconds", async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  try {
    const say = (allowedModules: string[]) => {
      const { user } = ravi;
      const now = { ...ravi, user: { ...user, allowedModules } };
      answers["/api/auth/me"] = async () => Response.json({ success: true, ...now });
      answers["/api/tenants/staff-activity/heartbeat"] = async () =>
        Response.json({ success: true, role: user.role, allowedModules });
    };
    say(["POS_BILLING"]);
    storeAuthSession(asha);
    storeStaffSession(ravi);
    openGate();
    await menu();
    await act(() => vi.advanceTimersByTimeAsync(15_000));
    const asked = () => sent.filter(({ path }) => path === "/api/auth/me").length;
    expect(asked()).toBe(1);
    say(["TABLES"]);
    await act(() => vi.advanceTimersByTimeAsync(16_000));
    await waitFor(() => expect(getEffectiveAuthSession()?.user.allowedModules).toEqual(["TABLES"]));
    expect(asked()).toBe(2);
    expect(await screen.findByText(/aapke login se yeh hata diya hai: Touch POS & Billing/)).toBeTruthy();
  } finally {
    vi.useRealTimers();
  }
});

test("staff reach the owner's dashboard only with the Admin PIN", async () => {
  storeAuthSession(asha);
  setAdminSecurityPin("biz-Balaji", "4821");
  storeStaffSession(ravi);
  openGate();
  await menu();
  await userEvent.click(screen.getByRole("button", { name: /Back to Admin Dashboard/ }));
  const pin = await screen.findByLabelText(/digit PIN/);
  await userEvent.type(pin, "1111{Enter}");
  expect(await screen.findByText(/PIN sahi nahi/)).toBeTruthy();
  expect(getEffectiveAuthSession()?.token).toBe("ravi");
  await userEvent.type(pin, "4821{Enter}");
  await waitFor(() => expect(getEffectiveAuthSession()?.token).toBe("asha"));
});

test("a co-admin who works over the owner's session changes shops, and the owner's session stays", async () => {
  const shop = (name: string) => ({ businessId: `biz-${name}`, businessName: `${name} Kirana`, legalName: name });
  const memberships = [shop("Balaji"), shop("Ganesh")];
  storeAuthSession(asha);
  storeStaffSession({ ...session("meena", "CO_ADMIN", "Balaji"), memberships });
  answers["/api/v1/client/switch-business"] = async () =>
    Response.json({ success: true, session: session("meena2", "CO_ADMIN", "Ganesh") });
  openGate();
  await menu();
  await userEvent.click(screen.getByTitle("Switch Store"));
  await userEvent.click(await screen.findByRole("button", { name: /Ganesh Kirana/ }));
  await waitFor(() => expect(shopName()).toContain("Ganesh Kirana"));
  expect([getEffectiveAuthSession()?.token, getCachedAuthSession()?.token]).toEqual(["meena2", "asha"]);
});

test("logging out ends both people's sessions on the server, and the shell's timers with it", async () => {
  storeAuthSession(asha);
  storeStaffSession(ravi);
  vi.useFakeTimers({ shouldAdvanceTime: true });
  try {
    const page = openGate();
    await menu();
    await userEvent.setup({ advanceTimers: vi.advanceTimersByTime }).click(screen.getByLabelText(/account$/));
    act(() => screen.getByRole("menuitem", { name: "Log out" }).click());
    expect(getStoredTokens()).toEqual([]);
    const loggedOut = sent.filter(({ path }) => path === "/api/auth/logout").map(({ token }) => token);
    expect(loggedOut).toEqual(["Bearer ravi", "Bearer asha"]);
    await waitFor(() => expect(screen.queryByRole("status", { name: /khul rahi/ })).toBeNull());
    page.unmount();
    sent = [];
    await vi.advanceTimersByTimeAsync(120_000);
    expect(sent.filter(({ path }) => !path.startsWith("/api/health"))).toEqual([]);
  } finally {
    vi.useRealTimers();
  }
});

test("the cashier's KOT key opens the tickets that it counts", async () => {
  const gita = session("gita", "STAFF_CASHIER", "Annapurna", { allowedModules: ["POS_BILLING"] });
  gita.tenant.businessCategory = "RESTAURANT_CAFE_KESTRAVA";
  RestaurantOmniEngine.sendKotToKitchen(gita.tenant.id, "T4", [line("dal", 200)]);
  storeStaffSession(gita);
  openGate();
  await userEvent.click(await screen.findByRole("button", { name: "1 KOT" }));
  const tickets = within(await screen.findByRole("dialog", { name: "Kitchen" }));
  expect(tickets.getByText(/Table 4/)).toBeTruthy();
});
