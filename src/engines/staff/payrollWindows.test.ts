import { afterAll, expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import { mergePayrolls, type StaffPayrollState } from "../../utils/payroll/index.ts";

afterAll(() => vi.unstubAllGlobals());

const shop = "two_windows";

const openWindow = () =>
  openTestWindow(async () => {
    const { storeAuthSession } = await import("../../utils/apiBase.ts");
    storeAuthSession({ token: "t", user: { id: "o", role: "OWNER" }, tenant: { id: shop } });
    const { DukanStoreEngine } = await import("../../utils/dukanStoreEngine/index.ts");
    return { ...(await import("./staffPayrollEngine.ts")).StaffPayrollEngine, drawer: DukanStoreEngine };
  });

test("the money of a salary deleted on another phone comes back into the drawer once, however many windows hear", async () => {
  newBrowser();
  let onServer: object = {};
  vi.stubGlobal("fetch", async () => Response.json({ success: true, state: onServer }));
  const till = await openWindow();
  const { id: staffId } = till.upsertStaffMember(shop, { name: "Ravi" });
  const { id } = till.recordSalaryPayment(shop, { staffId, amount: 500 });
  await till.whenSaved();
  const windows = [till, await openWindow(), await openWindow()];
  const deletedIds = { [id]: { at: new Date(Date.now() + 1000).toISOString(), deleted: true } };
  onServer = { ...till.getState(shop), payments: [], deletedIds };
  await Promise.all(windows.map((window) => window.hydrateFromServer(shop)));
  const { drawer } = await openWindow();
  expect(drawer.getSummary(shop).netCashBalance).toBe(0);
  expect(drawer.getRecycleBin(shop)).toHaveLength(1);
});

test("a new rate reaches the server also when another window is just being told that all was received", async () => {
  newBrowser();
  const till = await openWindow();
  const office = await openWindow();
  let onServer: StaffPayrollState | undefined;
  vi.stubGlobal("fetch", async (url: string, { body }: RequestInit) => {
    if (!url.endsWith("/staff-payroll/sync")) return Response.json({});
    const { state } = JSON.parse(String(body));
    const isFirst = !onServer;
    onServer = onServer ? mergePayrolls(onServer, state) : state;
    if (isFirst) {
      await eventually(() => expect(office.getState(shop).staffList).toHaveLength(1));
      office.upsertStaffMember(shop, { id, name: "Ravi", rateMode: "DAILY", perDayRate: 400 });
    }
    return Response.json({ success: true });
  });
  const { id } = till.upsertStaffMember(shop, { name: "Ravi", rateMode: "DAILY", perDayRate: 300 });
  await eventually(() => expect(onServer?.staffList[0]?.perDayRate).toBe(400));
  await eventually(() =>
    expect([till, office].map((window) => window.getSyncStatus(shop).isSynced)).toEqual([true, true]),
  );
});

test("a day that two windows mark at the same moment is owed once", async () => {
  newBrowser();
  vi.stubGlobal("fetch", async () => Response.json({}, { status: 503 }));
  const windows = [await openWindow(), await openWindow()] as const;
  const { id } = windows[0].upsertStaffMember(shop, { name: "Ravi", rateMode: "DAILY", perDayRate: 300 });
  await eventually(() => expect(windows[1].getState(shop).staffList).toHaveLength(1));
  for (const window of windows) window.markAttendance(shop, id, "2027-01-01", "PRESENT");
  await eventually(() => {
    for (const window of windows) {
      expect(window.getPeriodRegisterSummary(shop, "MONTHLY", "2027-01-01")[0]?.netRemainingPayable).toBe(300);
    }
  });
  await Promise.all(windows.map(({ whenSaved }) => whenSaved()));
  expect((await openWindow()).getState(shop).attendanceMarks).toHaveLength(1);
});
