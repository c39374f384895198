/** Signing up, in and out, and what signed-in people change about themselves. */
import { isDatabaseConfigured } from "../../db/client.ts";
import { sendCode, verifyCode } from "../accounts/codes.ts";
import { currentSession, sessionInfo, signOut } from "../accounts/currentSession.ts";
import { authConfig, signInWithGoogle } from "../accounts/google.ts";
import { handlePasswordAndStaffLogin } from "../accounts/passwordSignIn.ts";
import { changePassword, updateProfile, verifyAdminCredentials } from "../accounts/profile.ts";
import { resetForgottenPassword } from "../accounts/recovery.ts";
import { completeOnboarding, signUp } from "../accounts/signUp.ts";
import { type Route, routesOf } from "../http/route.ts";

const route = routesOf("/api/auth", "public");

const expired = "Session expired. Please sign in again.";

export const authRoutes: Route[] = [
  route("GET /config", "SERVER_ERROR", authConfig),
  route("POST /google", "AUTH_GOOGLE_FAILED", signInWithGoogle),
  route("POST /otp/send", "OTP_SEND_FAILED", sendCode),
  route("POST /otp/verify", "OTP_VERIFY_FAILED", verifyCode),
  route("POST /password-login", "PASSWORD_LOGIN_FAILED", (call) =>
    handlePasswordAndStaffLogin(call, Boolean(call.body.staffLoginOnly)),
  ),
  route("POST /staff-login", "PASSWORD_LOGIN_FAILED", (call) => handlePasswordAndStaffLogin(call, true)),
  route("POST /signup", "SIGNUP_FAILED", signUp),
  {
    ...route("POST /complete-onboarding", "ONBOARDING_FAILED", completeOnboarding),
    guard: "session",
    sentences: {
      UNAUTHENTICATED: "Missing Authorization Bearer token.",
      SESSION_EXPIRED: "Session is invalid or expired.",
    },
  },

  {
    ...route("GET /me", "SERVER_ERROR", currentSession),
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
  route("GET /session-info", "SERVER_ERROR", sessionInfo),
  route("POST /logout", "SERVER_ERROR", signOut),

  {
    ...route("POST /update-profile", "PROFILE_UPDATE_FAILED", updateProfile),
    guard: "session",
    sentences: {
      UNAUTHENTICATED: "Please sign in first to update your profile.",
      get SESSION_EXPIRED() {
        return isDatabaseConfigured ? expired : "Session expired.";
      },
    },
  },
  {
    ...route("POST /change-password", "PASSWORD_CHANGE_FAILED", changePassword),
    guard: "session",
    sentences: { UNAUTHENTICATED: "Please sign in first to change password.", SESSION_EXPIRED: expired },
  },
  route("POST /forgot-password", "FORGOT_PASSWORD_FAILED", resetForgottenPassword),
  {
    ...route("POST /verify-admin-credentials", "SERVER_ERROR", verifyAdminCredentials),
    guard: "session",
    sentences: { UNAUTHENTICATED: "Please sign in as Admin first.", SESSION_EXPIRED: expired },
    refusedWith: { verified: false },
  },
];
