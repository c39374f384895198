/** The view that a person sees first. Its code is fetched while the shop's books are still being read. */
import { resolveIndustryType } from "../../config/industryRegistry/counter.ts";
import { splitPlace } from "../../shared/views.ts";
import { fetchScreen } from "../../ui/kit/layers/FetchedScreen.tsx";
import { getEffectiveAuthSession, isDesktopAppEnvironment } from "../../utils/apiBase.ts";
import { type ActiveStaffSession, getActiveSession } from "../../utils/counterStaffEngine/session.ts";
import { firstOwnerView } from "./navigation.ts";
import { findPage, findView } from "./registry.ts";

type Person = Pick<ActiveStaffSession, "mode" | "defaultView">;

export async function fetchFirstView(): Promise<void> {
  const offer = firstOffer();
  if (offer) await fetchScreen(offer.load);
}

/**
 * Whether the first view can stand before the bills of years are there; it is fetched then. The first tap will be for a
 * new bill, and the code of that comes along: a device with years of bills has both.
 */
export async function prepareEarly(): Promise<boolean> {
  const offer = firstOffer();
  if (!offer?.opensEarly) return false;
  const bill = findPage("quick-bill");
  if (bill) void fetchScreen(bill.load).catch(() => undefined);
  await fetchScreen(offer.load);
  return true;
}

function firstOffer() {
  const tenant = getEffectiveAuthSession()?.tenant;
  if (!tenant) return undefined;
  const person = getActiveSession();
  const industry = resolveIndustryType(tenant.businessCategory || tenant.industryType);
  const [view] = splitPlace(firstViewOf(person, wishedView()));
  return findView(view, { industry, staffRoleKind: person.staffRoleKind });
}

/** The sign-in leaves word which view a member wants first; it counts once. */
export function takeFirstView(person: Person): string {
  const wished = wishedView();
  try {
    sessionStorage.removeItem(wishKey);
  } catch {
    // Where the browser keeps nothing there was no wish either.
  }
  return firstViewOf(person, wished);
}

const firstViewOf = ({ mode, defaultView }: Person, wished: string | null): string =>
  mode === "STAFF"
    ? wished || defaultView || "staff-my-ledger"
    : firstOwnerView(isDesktopAppEnvironment(), window.location);

const wishKey = "zr_open_view_after_login";

function wishedView(): string | null {
  try {
    return sessionStorage.getItem(wishKey);
  } catch {
    return null;
  }
}
