import {
  type AuthSession,
  apiUrl,
  clearAllAuthSessions,
  getEffectiveAuthSession,
  getStoredTokens,
} from "../../utils/apiBase.ts";

/** Before somebody else signs in: he may not bring what the owner has changed here, and would have it as it was. */
export async function sendBeforeArrivalOf({ tenant, user }: AuthSession): Promise<void> {
  const before = getEffectiveAuthSession();
  if (before?.tenant.id !== tenant.id || before.user.id === user.id) return;
  const link = await import("./serverLink.ts").catch(() => undefined);
  await link?.sendWhatWaits(tenant.id);
}

/**
 * Signs this till out, and ends the owner's and the staff member's session on the server too.
 * Nobody waits for the server: without a network the till is signed out all the same.
 */
export function signOut(): void {
  const tokens = getStoredTokens();
  clearAllAuthSessions();
  for (const token of tokens) {
    fetch(apiUrl("/api/auth/logout"), {
      method: "POST",
      headers: { Authorization: `Bearer ${token}` },
      keepalive: true,
    }).catch(() => undefined);
  }
  try {
    sessionStorage.setItem("zr_auth_tab_preference", "OWNER");
  } catch {
    // The sign-in then opens on its usual tab.
  }
}
