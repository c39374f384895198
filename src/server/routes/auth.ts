/** Signing up, in and out. Most routes here serve people without a session; the others name what they miss themselves. */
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
  post("/complete-onboarding", "ONBOARDING_FAILED", completeOnboarding),

  get("/me", currentSession),
  get("/session-info", sessionInfo),
  post("/logout", "SERVER_ERROR", signOut),

  post("/update-profile", "PROFILE_UPDATE_FAILED", updateProfile),
  post("/change-password", "PASSWORD_CHANGE_FAILED", changePassword),
  post("/forgot-password", "FORGOT_PASSWORD_FAILED", resetForgottenPassword),
  post("/verify-admin-credentials", "SERVER_ERROR", verifyAdminCredentials),
];
