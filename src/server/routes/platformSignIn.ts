/** The doors of the platform's console; everything else under `/api/admin` has the guard `platform`. */
import { type Route, routesOf } from "../http/route.ts";
import { requestRecovery, resetAdminPassword } from "../platform/admin/recovery.ts";
import { changeAdminPassword, enterWithGoogle, enterWithPassword, readAdminMeta } from "../platform/admin/signIn.ts";

const route = routesOf("/api/admin", "public");

export const platformSignInRoutes: Route[] = [
  route("GET /auth-meta", "SERVER_ERROR", readAdminMeta),
  route("POST /google-login", "GOOGLE_ADMIN_LOGIN_FAILED", enterWithGoogle),
  route("POST /verify-pin", "SERVER_ERROR", enterWithPassword),
  route("POST /forgot-password/request", "RESET_REQUEST_FAILED", requestRecovery),
  route("POST /forgot-password/reset", "RESET_FAILED", resetAdminPassword),
  { ...route("POST /change-password", "CHANGE_PASSWORD_FAILED", changeAdminPassword), guard: "platform" },
];
