/** The page's way to the server: where it is, and who is calling. */

import { demoShop } from "../shared/demonstration.ts";
import { randomBase36 } from "../shared/ids.ts";
import { apiUrl, isDesktopAppEnvironment } from "./apiAddress.ts";
import { getEffectiveAuthSession, getStoredAuthToken } from "./authSession.ts";
import { safeStorage } from "./safeStorage.ts";

export * from "./apiAddress.ts";
export * from "./authSession.ts";

/** Sent without identity, also while somebody is signed in. */
export const PUBLIC_UNAUTH_PREFIXES = [
  "/api/auth/password-login",
  "/api/auth/staff-login",
  "/api/auth/signup",
  "/api/auth/google",
  "/api/auth/otp/send",
  "/api/auth/otp/verify",
  "/api/auth/forgot-password",
];

/** By it the server knows this browser again: wrong passwords typed elsewhere never lock it, and its codes are its own. */
function deviceKey(): string {
  const known = safeStorage.getItem(deviceKeyName);
  if (known) return known;
  const key = randomBase36(32);
  safeStorage.setItem(deviceKeyName, key);
  return key;
}
const deviceKeyName = "zr_device_key_v1";

/** Calls the server as the person at the till. The answer comes back as it is; a lost network throws. */
export async function apiFetch(path: string, options: RequestInit = {}): Promise<Response> {
  const headers = new Headers(options.headers);
  if (path.startsWith("/api/auth/")) headers.set("x-device-key", deviceKey());
  if (!PUBLIC_UNAUTH_PREFIXES.some((prefix) => path.startsWith(prefix))) {
    const session = getEffectiveAuthSession();
    const token = session?.token || getStoredAuthToken();
    if (token && !headers.has("Authorization")) headers.set("Authorization", `Bearer ${token}`);
    if (session?.tenant.id && !headers.has("x-tenant-id")) headers.set("x-tenant-id", session.tenant.id);
  }
  // It would ask in the name of whoever is signed in on this device.
  if (headers.get("x-tenant-id") === demoShop) throw new TypeError("A demonstration asks the server for nothing.");
  if (typeof options.body === "string" && !headers.has("Content-Type")) {
    headers.set("Content-Type", "application/json");
  }
  return fetch(apiUrl(path), { ...options, headers });
}

export const getSignupSource = (): "DESKTOP_EXE" | "WEB" => (isDesktopAppEnvironment() ? "DESKTOP_EXE" : "WEB");
