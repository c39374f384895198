/** The doors of the platform's console; everything else under `/api/admin` has the guard `platform`. */
import type { Route } from "../http/route.ts";
import { requestRecovery, resetAdminPassword } from "../platform/admin/recovery.ts";
import { changeAdminPassword, enterWithGoogle, enterWithPassword, readAdminMeta } from "../platform/admin/signIn.ts";

const post = (path: string, failureCode: string, handle: Route["handle"]): Route => ({
  method: "POST",
  path: `/api/admin${path}`,
  guard: "public",
  failureCode,
  handle,
});

export const platformSignInRoutes: Route[] = [
  { method: "GET", path: "/api/admin/auth-meta", guard: "public", handle: readAdminMeta },
  post("/google-login", "GOOGLE_ADMIN_LOGIN_FAILED", enterWithGoogle),
  post("/verify-pin", "SERVER_ERROR", enterWithPassword),
  post("/forgot-password/request", "RESET_REQUEST_FAILED", requestRecovery),
  post("/forgot-password/reset", "RESET_FAILED", resetAdminPassword),
  { ...post("/change-password", "CHANGE_PASSWORD_FAILED", changeAdminPassword), guard: "platform" },
];
