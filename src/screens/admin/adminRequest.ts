/**
 * The console's way to the server. Its one credential is a signed token that lives in this browser tab; when the server
 * no longer takes it, it goes, and the door closes over what was being typed.
 */
import { useEffect, useRef, useSyncExternalStore } from "react";
import { useServer } from "../../ui/page/useServer.ts";
import { callServer, type ServerAnswer, type ServerCall } from "../../utils/callServer.ts";

const tokenKey = "zr_super_admin_token";
const listeners = new Set<() => void>();

/** Where a browser keeps nothing for the tab, the token lasts as long as the page. */
let onThisPage = "";

export function readAdminToken(): string {
  try {
    return sessionStorage.getItem(tokenKey)?.trim() || onThisPage;
  } catch {
    return onThisPage;
  }
}

export function keepAdminToken(token: string): void {
  onThisPage = token;
  try {
    if (token) sessionStorage.setItem(tokenKey, token);
    else sessionStorage.removeItem(tokenKey);
  } catch {
    // The page still has it.
  }
  for (const listener of listeners) listener();
}

/** Whether somebody has entered the console in this tab. */
export const useAdminToken = (): string =>
  useSyncExternalStore((changed) => {
    listeners.add(changed);
    return () => listeners.delete(changed);
  }, readAdminToken);

export function getSuperAdminRequestHeaders(): Record<string, string> {
  const token = readAdminToken();
  return token ? { "x-admin-token": token } : {};
}

/** Asks `/api/admin…`; an answer that refuses the token closes the console. */
export async function adminRequest<Answer extends object = Record<never, never>>(
  path: string,
  call: ServerCall = {},
): Promise<ServerAnswer<Answer>> {
  const headers = { ...getSuperAdminRequestHeaders(), ...call.headers };
  const answer = await callServer<Answer>(`/api/admin${path}`, { ...call, headers });
  const isClosed = !answer.success && answer.httpStatus === 401 && answer.error === "ADMIN_UNAUTHORIZED";
  if (isClosed && headers["x-admin-token"] === readAdminToken()) keepAdminToken("");
  return answer;
}

/** What the console's server answers, for a screen that shows it; asked again when somebody has entered anew. */
export function useAdmin<Answer extends object>(path: string | undefined) {
  const token = useAdminToken();
  const known = useServer<Answer>(path, undefined, adminRequest);
  const { refresh } = known;
  const askedWith = useRef(token);
  useEffect(() => {
    if (!token || token === askedWith.current) return;
    askedWith.current = token;
    void refresh();
  }, [token, refresh]);
  return known;
}
