/** What the shell itself does for an open shop, beside the view on screen. */
import { mayReadPayroll, sanitizeAllowedModules } from "../../shared/staffModules.ts";
import { whenIdle } from "../../ui/kit/hooks/whenIdle.ts";
import type { ShopWork } from "../../ui/page/view.ts";
import { keepPullingRestaurant, pullRestaurant } from "../../ui/tables/useRestaurantPull.ts";
import { followNewBooks, followNewVersions } from "../../ui/updates/pageUpdate.ts";
import { isDesktopAppEnvironment } from "../../utils/apiBase.ts";
import { getCurrentUser } from "../../utils/authSession.ts";
import { OfflineSyncEngine } from "../../utils/offlineSyncEngine/index.ts";
import { followServerClock } from "../../utils/restaurantOmniEngine/index.ts";
import { findPage, findView } from "./registry.ts";

const calmPullMs = 60_000;

/**
 * Other devices' tables and bills for a restaurant; for other shops the same channel brings little more than a new PIN
 * and how bills are taxed, which a new till must know before its first bill.
 */
export const restaurantPull: ShopWork = ({ businessId, industry }) => {
  if (industry === "RESTAURANT_CAFE_KESTRAVA") {
    const ends = [followServerClock(businessId), keepPullingRestaurant(businessId)];
    return () => {
      for (const end of ends) end?.();
    };
  }
  const pull = () => void pullRestaurant(businessId);
  pull();
  const timer = setInterval(pull, calmPullMs);
  addEventListener("online", pull);
  return () => {
    clearInterval(timer);
    removeEventListener("online", pull);
  };
};

/**
 * From a shop's first day with one account on, the back office's cash counts in the drawer. A restaurant's drawer is
 * everybody's: its books carry a copy of what was paid at this device's other books.
 */
export const oneAccount: ShopWork = ({ businessId, industry }) => {
  void import("../../engines/account/money.ts").then(({ beginOneAccount }) => beginOneAccount(businessId));
  if (industry !== "RESTAURANT_CAFE_KESTRAVA") return undefined;
  let stop = () => {};
  let isOver = false;
  void import("../../engines/account/otherMoney.ts").then(({ followOtherMoney }) => {
    if (!isOver) stop = followOtherMoney(businessId);
  });
  return () => {
    isOver = true;
    stop();
  };
};

/** Whoever buys on credit hears one balance, at the counter as in the khata. */
export const oneKhata: ShopWork = () => {
  const follow = () => void import("../../engines/account/outsideKhatas.ts").then(({ joinKhatas }) => joinKhatas());
  follow();
  addEventListener("tolvenu:customers-updated", follow);
  return () => removeEventListener("tolvenu:customers-updated", follow);
};

/** How bills are taxed, as the owner has last set it at whichever till. */
export const gstPreferences: ShopWork = ({ businessId }) => {
  const follow = () =>
    void import("../../engines/shopSettings/gstPreferences.ts").then(({ followGstPreferences }) =>
      followGstPreferences(businessId),
    );
  follow();
  addEventListener("zr-restaurant-omni-updated", follow);
  return () => removeEventListener("zr-restaurant-omni-updated", follow);
};

/** Attendance and payments that other devices have noted, for all whose reports show them. */
export const payroll: ShopWork = ({ businessId }) => {
  const user = getCurrentUser();
  if (!mayReadPayroll(user?.role, sanitizeAllowedModules(user?.allowedModules, user?.role))) return undefined;
  void import("../../engines/staff/staffPayrollEngine.ts")
    .then(({ StaffPayrollEngine }) => StaffPayrollEngine.hydrateFromServer(businessId))
    .catch(() => undefined);
  return undefined;
};

/** Keeps the page itself on the device, and up to date. The desktop shell has its files anyway. */
export const offlinePage: ShopWork = () => {
  if (!import.meta.env.PROD || isDesktopAppEnvironment() || !navigator.serviceWorker) return undefined;
  return followNewVersions(navigator.serviceWorker);
};

export const newBooks: ShopWork = () => followNewBooks();

export const offlineSync: ShopWork = () => {
  OfflineSyncEngine.init();
  return undefined;
};

/** What a counter opens next, so that its first F2, search or bill does not wait for code. */
export const nextScreens: ShopWork = ({ industry }) => {
  if (!import.meta.env.PROD) return undefined;
  const next = [
    findPage("quick-bill")?.load,
    findView("sales-pos", { industry, staffRoleKind: "OWNER" })?.load,
    () => import("./header/CommandPalette.tsx"),
    () => import("./sidebar/MenuDrawer.tsx"),
  ];
  return whenIdle(() => {
    for (const load of next) void load?.().catch(() => undefined);
  });
};
