/** The view that a person sees first. Its code is fetched while the shop's books are still being read. */
import { resolveIndustryType } from "../../config/industryRegistry/counter.ts";
import { splitPlace } from "../../shared/views.ts";
import { fetchScreen } from "../../ui/kit/layers/FetchedScreen.tsx";
import { getEffectiveAuthSession, isDesktopAppEnvironment } from "../../utils/apiBase.ts";
import { type ActiveStaffSession, getActiveSession } from "../../utils/counterStaffEngine/session.ts";
import { firstOwnerView } from "./navigation.ts";
import { findView } from "./registry.ts";

type Person = Pick<ActiveStaffSession, "mode" | "defaultView">;

export async function fetchFirstView(): Promise<void> {
  const tenant = getEffectiveAuthSession()?.tenant;
  if (!tenant) return;
  const person = getActiveSession();
  const industry = resolveIndustryType(tenant.businessCategory || tenant.industryType);
  const [view] = splitPlace(firstViewOf(person, wishedView()));
  const offer = findView(view, { industry, staffRoleKind: person.staffRoleKind });
  if (offer) await fetchScreen(offer.load);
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
