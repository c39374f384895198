import { afterAll, expect, test, vi } from "vitest";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import { mergePayrolls, type StaffPayrollState } from "../../utils/payroll/index.ts";

afterAll(() => vi.unstubAllGlobals());

const shop = "two_windows";

const openWindow = () =>
  openTestWindow(async () => {
    const { storeAuthSession } = await import("../../utils/apiBase.ts");
    storeAuthSession({ token: "t", user: { id: "o", role: "OWNER" }, tenant: { id: shop } });
    return (await import("./staffPayrollEngine.ts")).StaffPayrollEngine;
  });

test("a new rate reaches the server also when another window is just being told that all was received", async () => {
  newBrowser();
  let onServer: StaffPayrollState | undefined;
  let whileAnswering = () => {};
  vi.stubGlobal("fetch", async (url: string, { body }: RequestInit) => {
    if (!url.endsWith("/staff-payroll/sync")) return Response.json({});
    const { state } = JSON.parse(String(body));
    onServer = onServer ? mergePayrolls(onServer, state) : state;
    whileAnswering();
    return Response.json({ success: true });
  });
  const [till, office] = [await openWindow(), await openWindow()];
  const { id } = till.upsertStaffMember(shop, { name: "Ravi", rateMode: "DAILY", perDayRate: 300 });
  await till.whenSaved();
  await vi.waitFor(() => expect(office.getState(shop).staffList).toHaveLength(1));
  whileAnswering = () => {
    whileAnswering = () => {};
    office.upsertStaffMember(shop, { id, name: "Ravi", rateMode: "DAILY", perDayRate: 400 });
  };
  await vi.waitFor(() => expect(onServer?.staffList[0]?.perDayRate).toBe(400), 30_000);
  await vi.waitFor(() =>
    expect([till, office].map((window) => window.getSyncStatus(shop).isSynced)).toEqual([true, true]),
  );
});
