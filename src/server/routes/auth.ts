/** Signing up, in and out, and what signed-in people change about themselves. */
import { isDatabaseConfigured } from "../../db/client.ts";
import { sendCode, verifyCode } from "../accounts/codes.ts";
import { currentSession, sessionInfo, signOut } from "../accounts/currentSession.ts";
import { authConfig, signInWithGoogle } from "../accounts/google.ts";
import { handlePasswordAndStaffLogin } from "../accounts/passwordSignIn.ts";
import { changePassword, updateProfile, verifyAdminCredentials } from "../accounts/profile.ts";
import { resetForgottenPassword } from "../accounts/recovery.ts";
import { completeOnboarding, signUp } from "../accounts/signUp.ts";
import type { Route } from "../http/route.ts";

const get = (path: string, handle: Route["handle"]): Route => ({
  method: "GET",
  path: `/api/auth${path}`,
  guard: "public",
  handle,
});
const post = (path: string, failureCode: string, handle: Route["handle"]): Route => ({
  method: "POST",
  path: `/api/auth${path}`,
  guard: "public",
  failureCode,
  handle,
});

const expired = "Session expired. Please sign in again.";

export const authRoutes: Route[] = [
  get("/config", authConfig),
  post("/google", "AUTH_GOOGLE_FAILED", signInWithGoogle),
  post("/otp/send", "OTP_SEND_FAILED", sendCode),
  post("/otp/verify", "OTP_VERIFY_FAILED", verifyCode),
  post("/password-login", "PASSWORD_LOGIN_FAILED", (call) =>
    handlePasswordAndStaffLogin(call, Boolean(call.body.staffLoginOnly)),
  ),
  post("/staff-login", "PASSWORD_LOGIN_FAILED", (call) => handlePasswordAndStaffLogin(call, true)),
  post("/signup", "SIGNUP_FAILED", signUp),
  {
    ...post("/complete-onboarding", "ONBOARDING_FAILED", completeOnboarding),
    guard: "session",
    sentences: {
      UNAUTHENTICATED: "Missing Authorization Bearer token.",
      SESSION_EXPIRED: "Session is invalid or expired.",
    },
  },

  {
    ...get("/me", currentSession),
    guard: "session",
    sentences: {
      UNAUTHENTICATED: "Missing Authorization Bearer session token.",
      get SESSION_EXPIRED() {
        return isDatabaseConfigured
          ? "Your login session has expired. Please sign in again."
          : "Session is invalid or expired.";
      },
    },
  },
  get("/session-info", sessionInfo),
  post("/logout", "SERVER_ERROR", signOut),

  {
    ...post("/update-profile", "PROFILE_UPDATE_FAILED", updateProfile),
    guard: "session",
    sentences: {
      UNAUTHENTICATED: "Please sign in first to update your profile.",
      get SESSION_EXPIRED() {
        return isDatabaseConfigured ? expired : "Session expired.";
      },
    },
  },
  {
    ...post("/change-password", "PASSWORD_CHANGE_FAILED", changePassword),
    guard: "session",
    sentences: { UNAUTHENTICATED: "Please sign in first to change password.", SESSION_EXPIRED: expired },
  },
  post("/forgot-password", "FORGOT_PASSWORD_FAILED", resetForgottenPassword),
  {
    ...post("/verify-admin-credentials", "SERVER_ERROR", verifyAdminCredentials),
    guard: "session",
    sentences: { UNAUTHENTICATED: "Please sign in as Admin first.", SESSION_EXPIRED: expired },
    refusedWith: { verified: false },
  },
];
