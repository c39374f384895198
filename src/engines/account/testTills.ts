/**
 * The PC of a shop in a random week: two windows, of which one is at work. They learn of each other when they are changed,
 * as windows do that nobody looked at; either may be reloaded, and a backup may be put back.
 */
import { vi } from "vitest";
import type { diceOf } from "../../shared/testDice.ts";
import { fillDisk, newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import type { AiIntent } from "../assistant/index.ts";

const openWindow = () =>
  openTestWindow(async () => ({
    ...(await import("../../shared/clock.ts")),
    ...(await import("../../utils/documents/keeper.ts")),
    ...(await import("../../utils/documents/exchange.ts")),
    ...(await import("../../utils/documents/steps.ts")),
    ...(await import("../../utils/closing/index.ts")),
    ...(await import("../../utils/customerEngine/index.ts")),
    counter: (await import("../../utils/dukanStoreEngine/index.ts")).DukanStoreEngine,
    catalog: (await import("../../utils/productCatalogEngine/index.ts")).productCatalogEngine,
    ...(await import("../../utils/restaurantOmniEngine/books.ts")),
    ...(await import("../../utils/restaurantOmniEngine/outsideChanges.ts")),
    restaurant: (await import("../../utils/restaurantOmniEngine/index.ts")).RestaurantOmniEngine,
    vendors: (await import("../rawMaterials/rawMaterialSupplierEngine.ts")).RawMaterialSupplierEngine,
    payroll: (await import("../staff/staffPayrollEngine.ts")).StaffPayrollEngine,
    ...(await import("../rawMaterials/kitchenMoney.ts")),
    ...(await import("../analytics/index.ts")),
    ...(await import("../assistant/index.ts")),
    ...(await import("../analytics/cashAndTax.ts")),
    ...(await import("../analytics/standing.ts")),
    ...(await import("../analytics/trends.ts")),
    ...(await import("../backup/index.ts")),
    ...(await import("../backup/shopLists.ts")),
    ...(await import("../closing/index.ts")),
    ...(await import("../emi/index.ts")),
    ...(await import("../expenses/index.ts")),
    ...(await import("../inventory/index.ts")),
    ...(await import("../onlineStore/index.ts")),
    ...(await import("../suppliers/index.ts")),
    ...(await import("../profit/index.ts")),
    ...(await import("../purchases/index.ts")),
    ...(await import("../sales/index.ts")),
    ...(await import("../workbook/dataset.ts")),
    ...(await import("../../utils/onboardingEngine/index.ts")),
    ...(await import("../receivables/index.ts")),
    ...(await import("../reports/index.ts")),
    ...(await import("../workbook/counterCopy.ts")),
    ...(await import("../workbook/restoreBackup.ts")),
    ...(await import("./besideTables.ts")),
    ...(await import("./changeParty.ts")),
    ...(await import("./collect.ts")),
    ...(await import("./drawer.ts")),
    ...(await import("./khata.ts")),
    ...(await import("./otherMoney.ts")),
    ...(await import("./eventOrderMoney.ts")),
    ...(await import("./people.ts")),
    ...(await import("./profit.ts")),
    ...(await import("./runningCosts.ts")),
    ...(await import("./shelf.ts")),
    ...(await import("./spending.ts")),
    ...(await import("./supplierKhata.ts")),
    ...(await import("./suppliers.ts")),
  }));
export type Till = Awaited<ReturnType<typeof openWindow>>;

type Dice = ReturnType<typeof diceOf>;

export async function openTills(shop: string, clock: () => number, hasTables = false) {
  newBrowser();
  vi.stubGlobal("BroadcastChannel", undefined);
  /** A restaurant's copy of the other books follows each of their changes. */
  const handOver = (till: Till) => void (hasTables && till.handOverOtherMoney(shop));
  const open = async () => {
    const till = await openWindow();
    till.setClock(clock);
    handOver(till);
    return till;
  };
  let here = await open();
  let there = await open();
  const change = () => {
    [here, there] = [there, here];
  };
  /** Whoever sits down at the other window finds what was done at this one. */
  const meet = async () => {
    for (const _ of ["there", "and back"]) {
      await here.whenSaved();
      await there.catchUp();
      handOver(there);
      change();
    }
  };
  const reload = async (isSaved: boolean) => {
    if (isSaved) await here.whenSaved();
    else here.leaveBehind();
    here.close();
    here = await open();
  };
  /** Takes the two files of a backup, and answers how to put them back. */
  const backUp = async () => {
    const counterBooks = structuredClone(here.copyOfCounter(shop));
    const { metadata } = await here.createBackup({ businessId: shop });
    const backupPackage = (await here.backupStorage.getBackup(metadata.backupId, shop))!;
    return async (isCounterFirst: boolean) => {
      await meet();
      const of = { targetBusinessId: shop, actorEmail: "asha@example.in", actorRole: "OWNER" };
      const file = { sourceName: "backup", dailyBills: [], customerUdhaari: [], dailyPnl: [] };
      const parts = [{ dukanSnapshot: counterBooks }, { dukanSnapshot: null, backupPackage }] as const;
      for (const part of isCounterFirst ? parts : parts.toReversed()) {
        await here.restoreBusinessBackup({ ...of, parsed: { ...file, ...part } as never });
        handOver(here);
      }
    };
  };
  return {
    /** The window at work. */
    get till() {
      return here;
    },
    handOver: () => handOver(here),
    /** What the assistant says of a day. */
    toldOf: (day: string) => {
      const asker = { businessId: shop, userId: "u1", userRole: "CLIENT_ADMIN", permissions: [] };
      const days = { periodPreset: "CUSTOM", startDate: day, endDate: day } as const;
      const figure = (intent: AiIntent, name: string) =>
        here.buildAiDataContext(intent, { ...asker, ...days }).metrics[name];
      return {
        sales: figure("SALES_QUERY", "totalRevenue"),
        bills: figure("SALES_QUERY", "totalInvoices"),
        running: figure("EXPENSE_QUERY", "totalExpenses"),
        profit: figure("PROFIT_QUERY", "operatingProfit"),
        drawer: figure("CASH_FLOW_QUERY", "drawerBalance"),
        receivable: figure("RECEIVABLE_QUERY", "totalReceivables"),
        payable: figure("PAYABLE_QUERY", "totalPayables"),
      };
    },
    goToOther: async () => {
      await meet();
      change();
    },
    /** Each window does something before it hears of the other. */
    atOnce: async (...deeds: readonly (() => void)[]) => {
      await meet();
      for (const deed of deeds) {
        deed();
        change();
      }
      await meet();
    },
    /** A third window is closed before anything that was done there is on disk. */
    inPassing: async (deed: () => void) => {
      await meet();
      const before = here;
      here = await open();
      deed();
      here.leaveBehind();
      here.close();
      here = before;
      here.lookForLeftovers();
      await here.catchUp();
      await meet();
    },
    /** The device has no room meanwhile, and windows are closed or changed all the same. */
    whileFull: async ({ upTo }: Dice, ...deeds: readonly (() => void)[]) => {
      await meet();
      const makeRoom = fillDisk();
      for (const deed of deeds) {
        deed();
        await here.whenSaved();
        const next = upTo(3);
        if (next === 0) await reload(false);
        if (next === 1) change();
        if (next === 2) here.lookForLeftovers();
      }
      makeRoom();
      await meet();
    },
    /** Whether or not the last entry was on disk yet. */
    reload,
    backUp,
    /** The PC breaks. A new one gets its files; a restaurant's own books come from the server. */
    moveToNewPc: async (isCounterFirst: boolean) => {
      await meet();
      const putBack = await backUp();
      const tables = here.hasBooks(shop) && structuredClone(here.restaurant.getState(shop));
      for (const window of [here, there]) window.close();
      newBrowser();
      [here, there] = [await open(), await open()];
      if (tables) here.saveState(shop, tables, true, false);
      await putBack(isCounterFirst);
      here.counter.setAdminSecurityPin(shop, "4321");
    },
  };
}
