/** Asks the server how person and shop stand now, and brings session and shop profile up to date. */
import { addressFromLine } from "../../shared/address.ts";
import { STAFF_MODULES, sanitizeAllowedModules } from "../../shared/staffModules.ts";
import { showToast } from "../../ui/kit/hooks/useToast.ts";
import { whenIdle } from "../../ui/kit/hooks/whenIdle.ts";
import {
  type AuthSession,
  type AuthUser,
  endAccess,
  getEffectiveAuthSession,
  getStoredAuthToken,
  refreshStoredSession,
  storeAuthSession,
} from "../../utils/apiBase.ts";
import { callServer } from "../../utils/callServer.ts";
import { type BusinessProfile, getBusinessProfile, updateBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { ownerOf } from "./shopProfile.ts";

/**
 * Answers the token when the server no longer knows it, and null when it does; without an answer nobody knows,
 * and everything stays as it is.
 */
export async function refreshSession(): Promise<string | null | undefined> {
  const token = getStoredAuthToken();
  if (!token) return undefined;
  const before = getEffectiveAuthSession();
  const answer = await callServer<AuthSession>("/api/auth/me");
  // Meanwhile somebody else may have signed in, or everybody out.
  if (getStoredAuthToken() !== token) return undefined;
  if (answer.httpStatus === 401) {
    if (answer.error === "ACCESS_ENDED") await putOut(token, String(answer.message ?? ""), before);
    return token;
  }
  if (!answer.success || !answer.user || !answer.tenant) return undefined;

  const { success: _, httpStatus: _status, ...fresh } = { ...answer, token };
  syncShopProfile(fresh, before);
  if (before?.token === token) tellLostRights(before.user, fresh.user);
  if (!refreshStoredSession(fresh) && !getEffectiveAuthSession()) storeAuthSession(fresh);
  // That the session holds is known now; the whole profile comes when the first screen stands.
  whenIdle(() => {
    void import("../../engines/shopSettings/heardProfile.ts")
      .then(({ hearShopProfile }) => hearShopProfile(fresh.tenant.id))
      .catch(() => undefined);
  });
  return null;
}

/** What was booked here without a network stays with the shop, and only somebody who stands here can bring it in. */
async function putOut(token: string, sentence: string, session: AuthSession | null): Promise<void> {
  const link = await import("../../ui/page/serverLink.ts").catch(() => undefined);
  if (getStoredAuthToken() !== token) return;
  const waits = "Is device ki kuch entries sirf yahin hain. Owner yahan sign in karein.";
  endAccess(token, session && link?.holdsUnsent(session.tenant.id) ? `${sentence} ${waits}` : sentence);
}

/** Whoever has a screen taken away in the middle of his work reads why. */
function tellLostRights(before: AuthUser, now: AuthUser): void {
  const held = (user: AuthUser) => new Set(sanitizeAllowedModules(user.allowedModules, user.role));
  const left = held(now);
  const lost = STAFF_MODULES.filter(({ key }) => held(before).has(key) && !left.has(key)).map(({ label }) => label);
  if (lost.length > 0) showToast(`Owner ne aapke login se yeh hata diya hai: ${lost.join(", ")}`, "info", 60_000);
}

/** A shop just signed up, or new to this till, has its address and mobile on the first slip. */
export function rememberNewShop(session: AuthSession): void {
  if (!getBusinessProfile(session.tenant.id)) syncShopProfile(session, null);
}

function syncShopProfile({ tenant, user }: AuthSession, before: AuthSession | null): void {
  const known = getBusinessProfile(tenant.id);
  const old = before?.tenant;
  const isSame =
    known &&
    old &&
    (["tradeName", "legalName", "phone", "email", "address", "businessCategory", "logoUrl"] as const).every(
      (field) => (tenant[field] ?? "") === (old[field] ?? ""),
    ) &&
    user.fullName === before.user.fullName;
  if (isSame) return;

  const owner = ownerOf({ user });
  const changes: Partial<BusinessProfile> = {
    ownerName: owner?.fullName || owner?.name || known?.ownerName || "",
    ownerEmail: tenant.email || owner?.email || known?.ownerEmail || "",
    ownerMobile: tenant.phone || owner?.phoneNumber || known?.ownerMobile || "",
  };
  const businessName = tenant.tradeName || tenant.legalName;
  if (businessName) changes.businessName = businessName;
  if (tenant.legalName) changes.legalBusinessName = tenant.legalName;
  if (tenant.logoUrl) changes.logoUrl = tenant.logoUrl;
  if (tenant.address) changes.address = addressFromLine(tenant.address, known?.address);
  updateBusinessProfile(tenant.id, changes, user.email || "system_sync");
}
