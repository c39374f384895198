import { render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, test, vi } from "vitest";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import WhatsAppConnectHub from "./WhatsAppConnectHub.tsx";
import WhatsAppManagerView from "./WhatsAppManagerScreen.tsx";

const businessId = "biz_asha_kirana";
const shop = { businessName: "Balaji", ownerMobile: "", ownerEmail: "", tagline: "", address: {} };
const actor = { id: "u1", name: "Asha", roleCode: "OWNER", isAdmin: true, allowedModules: [] };
const props = { businessId, shop, actor, openView: () => {} } as unknown;

const config = {
  callPhone: "",
  customTagline: "Sabse sasta",
  shopAddress: "",
  customButtons: [],
  templates: [],
  autoSendOnBill: true,
  autoSendOnVendorPayout: true,
  nightlyClosingEnabled: true,
  recentBotLogs: [],
  gbpReviewLink: "",
  autoIncludeGbpReviewInBill: true,
};
const linked = { status: "CONNECTED", displayName: "Asha", phoneNumber: "919826041200", buttonConfig: config };

/** What the server answers by the last part of the path, and everything it was asked to do. */
const answers: Record<string, [status: number, body: object]> = {};
const asked: [path: string, body: Record<string, unknown>][] = [];
const fetched = vi.spyOn(globalThis, "fetch");
const opened = vi.spyOn(window, "open");

beforeEach(() => {
  safeStorage.clear();
  asked.length = 0;
  for (const path of Object.keys(answers)) delete answers[path];
  answers.status = [200, linked];
  opened.mockReset().mockReturnValue(null);
  fetched.mockImplementation(async (path, options) => {
    const name = String(path).split("/").at(-1)!;
    if (options?.method === "POST" && String(path).includes("/whatsapp/"))
      asked.push([name, JSON.parse(String(options.body ?? "{}"))]);
    const [status, body] = answers[name] ?? [200, {}];
    return new Response(JSON.stringify(body), { status });
  });
});

const openHub = () =>
  render(<WhatsAppConnectHub {...(props as ViewProps<"whatsapp-connect">)} />, { wrapper: KitProvider });
const press = async (name: string | RegExp) => userEvent.click(await screen.findByRole("button", { name }));
const openTab = async (name: string) => userEvent.click(await screen.findByRole("tab", { name }));

test("a refused disconnect is said as it is, and the link stays", async () => {
  openHub();
  await screen.findByText("WhatsApp juda hai");
  answers.disconnect = [500, { error: "WA_DISCONNECT_FAILED", message: "Phone ne jawab nahi diya." }];
  await press("Disconnect");
  await userEvent.click(within(await screen.findByRole("dialog")).getByRole("button", { name: "Disconnect" }));
  await screen.findByText("Phone ne jawab nahi diya.");
  expect(screen.queryByText("Business WhatsApp disconnected.")).toBeNull();
  screen.getByText("WhatsApp juda hai");
});

test("settings that were never read cannot be saved over the shop's own", async () => {
  answers.status = [503, {}];
  openHub();
  await screen.findByText(/WhatsApp status check returned HTTP 503/);
  await openTab("Settings");
  expect(screen.queryByRole("button", { name: "Save settings" })).toBeNull();
  answers.status = [200, linked];
  answers.config = [500, { message: "Disk bhar gayi." }];
  await press("Save settings");
  await screen.findByText("Disk bhar gayi.");
  expect(asked).toMatchObject([["config", { customTagline: "Sabse sasta" }]]);
});

test("whoever has paid since the list was drawn is not asked, and everybody else for what is owed now", async () => {
  const lend = (customerName: string, customerPhone: string) =>
    DukanStoreEngine.addUdhaarDebit({ customerName, customerPhone, amount: 800 }, businessId)!.id;
  const ravi = lend("Ravi", "9811100011");
  lend("Gopal", "");
  answers["send-udhaar-reminder"] = [200, { sent: true }];
  openHub();
  await press("Remind Gopal");
  await screen.findByText("Valid 10-digit mobile missing for Gopal.");
  DukanStoreEngine.collectUdhaarPayment(ravi, 500, "CASH", "", businessId);
  await press("Remind Ravi");
  await screen.findByText("Udhaar reminder (₹300) sent to Ravi!");
  expect(asked).toMatchObject([["send-udhaar-reminder", { pendingAmount: 300, customerPhone: "9811100011" }]]);
});

test("the builder's samples stay in its preview", async () => {
  answers["send-message"] = [200, { sent: true }];
  openHub();
  await openTab("Campaign");
  await screen.findByText(/Your recent bill of \*₹450\*/);
  await userEvent.type(screen.getByLabelText("WhatsApp number"), "9811100011");
  const send = () => press("Send Interactive WhatsApp Message");
  await send();
  await screen.findByText("Bill amount likhein, ya message se {BillAmount} hatayein.");
  await userEvent.type(screen.getByLabelText("Bill amount"), "₹90");
  await send();
  await screen.findByText(/"📞 Call Store" button mein asli phone number nahi hai/);
  await press("Remove 📞 Call Store");
  await press("Remove ⭐ Google Review");
  expect(asked).toEqual([]);
  await send();
  await waitFor(() => expect(asked).toHaveLength(1));
  expect(asked[0]?.[1].message).toBe(
    [
      "*🎉 Special Offer at Balaji!*",
      "Namaste *Customer* ji 🙏\nThank you for visiting *Balaji*! Your recent bill of *₹90* is appreciated.\n\nTap any button below:",
      "_Sent via Balaji • Quenvo Rezu_",
    ].join("\n\n"),
  );
});

test("the console says that its messages go nowhere, and shows no token again", async () => {
  render(<WhatsAppManagerView {...(props as ViewProps<"whatsapp">)} />, { wrapper: KitProvider });
  screen.getByText(/koi message grahak tak nahi jaata/);
  await press("Connect account");
  const dialog = within(await screen.findByRole("dialog"));
  const fill = (label: RegExp, text: string) => userEvent.type(dialog.getByLabelText(label), text);
  await fill(/Display name/, "Main");
  await fill(/^Phone number \*?$/, "9826041200");
  await fill(/Phone number ID/, "p1");
  await fill(/Business account ID/, "b1");
  await fill(/Access token/, "EAAG-secret");
  await userEvent.click(dialog.getByRole("button", { name: "Connect account" }));
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
  await openTab("Accounts");
  await screen.findByText("Main");
  await press("Connect account");
  await screen.findByRole("dialog");
  expect(document.documentElement.outerHTML).not.toContain("EAAG");
  const fields = [...document.querySelectorAll("input")].map(({ value }) => value).join(" ");
  expect(fields).not.toContain("EAAG");
});
