import { expect, test } from "vitest";
import type { AreaViews } from "../../ui/page/view.ts";
import { firstOwnerView, goBack, guardTarget, openPlace, openView, startNavigation } from "./navigation.ts";
import { findView } from "./registry.ts";

test("sixteen steps back are kept, and after the last one comes the dashboard", () => {
  let now = startNavigation("dashboard");
  const views = Array.from({ length: 17 }, (_, step) => `view-${step}`);
  for (const view of [...views, "view-16"]) now = openPlace(now, view);
  expect([now.past.length, now.past[0]]).toEqual([16, "view-0"]);
  for (let step = 0; step < 17; step++) now = goBack(now);
  expect(now).toMatchObject({ view: "dashboard", past: [] });
});

test("a target's tab is remembered for its view, and the guard sees it for the settings only", () => {
  let now = openPlace(startNavigation("dashboard"), "settings:thermal-printer");
  expect([now.view, guardTarget(now)]).toEqual(["settings", "settings:thermal-printer"]);
  now = openPlace(openPlace(now, "restaurant-menu:KACHHA_MAAL"), "settings");
  expect([now.told.settings, now.told["restaurant-menu"]]).toEqual([
    { tab: "thermal-printer" },
    { tab: "KACHHA_MAAL" },
  ]);
  expect(guardTarget(openPlace(now, "sales-pos:detailed"))).toBe("sales-pos");
  expect([openPlace(now, "settings:whatsapp-connect").view, openPlace(now, "").view]).toEqual([
    "whatsapp-connect",
    "dashboard",
  ]);
  expect(startNavigation("settings:thermal-printer").told.settings).toEqual({ tab: "thermal-printer" });
});

test("a view is told a table or a bill for one opening, and begins anew with it also where it was open already", () => {
  const floor = startNavigation("restaurant-tables");
  const pos = openView(openView(floor, "sales-pos", { tab: "detailed" }), "sales-pos", { tableId: "T5" });
  expect([pos.told["sales-pos"], pos.beginnings]).toEqual([{ tab: "detailed", tableId: "T5" }, 1]);
  expect(openView(pos, "sales-pos", { tableId: "T5" }).beginnings).toBe(2);
  const away = openView(pos, "customers");
  for (const again of [goBack(away), openView(away, "sales-pos")]) {
    expect([again.view, again.told["sales-pos"], again.beginnings]).toEqual(["sales-pos", { tab: "detailed" }, 1]);
  }
});

test("a browser's address chooses the owner's first view, the desktop shell's never does", () => {
  const at = (pathname: string, search = "", hash = "") => ({ pathname, search, hash });
  expect(firstOwnerView(false, at("/app", "?LANDING=1"))).toBe("public-website");
  expect(firstOwnerView(true, at("/app", "?landing"))).toBe("dashboard");
  expect(firstOwnerView(false, at("/app", "", "#Super-Admin"))).toBe("master-super-admin");
  expect(firstOwnerView(false, at("/pricing"))).toBe("public-website");
  expect(firstOwnerView(false, at("/app"))).toBe("dashboard");
});

test("where two areas offer one view, the kind of shop and person decides", () => {
  const screen = (name: string) => ({ name, load: () => Promise.reject(new Error(name)) });
  const retail = screen("retail");
  const restaurant = {
    ...screen("restaurant"),
    when: ({ industry }: { industry: string }) => industry.startsWith("REST"),
  };
  const tables: AreaViews[] = [{ "sales-pos": retail }, { "sales-pos": restaurant }];
  const find = (view: string, industry: "KIRANA_GENERAL_RETAIL" | "RESTAURANT_CAFE_KESTRAVA") =>
    findView(view, { industry, staffRoleKind: "OWNER" }, tables);
  expect(find("sales-pos", "RESTAURANT_CAFE_KESTRAVA")).toBe(restaurant);
  expect(find("sales-pos", "KIRANA_GENERAL_RETAIL")).toBe(retail);
  expect([find("reports", "KIRANA_GENERAL_RETAIL"), find("toString", "KIRANA_GENERAL_RETAIL")]).toEqual([
    undefined,
    undefined,
  ]);
});
