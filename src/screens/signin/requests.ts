/** Questions to the server's sign-in routes, and the one way in which their answers and failures are read. */
import { Refused } from "../../shared/refused.ts";
import { type AuthSession, type AuthTenant, type AuthUser, getSignupSource } from "../../utils/apiBase.ts";
import { callServer } from "../../utils/callServer.ts";

export interface SignInAnswer {
  success: true;
  message?: string;
  token: string;
  expiresAt: string;
  isNewUser?: boolean;
  user: AuthUser;
  tenant: AuthTenant;
  /** The masked address that a code went to. */
  emailRecipient?: string;
}

/** Throws the sentence to show, where the server does not agree; `refused` is for a refusal without words of its own. */
export async function ask<Answer extends object = SignInAnswer>(
  path: string,
  body: object,
  refused: string,
): Promise<Answer> {
  const answer = await callServer<Answer>(path, { body, refused });
  if (!answer.success) throw new Refused("INVALID", answer.message);
  return answer;
}

export function sessionOf(answer: SignInAnswer): AuthSession {
  const { token, expiresAt, user, tenant } = answer;
  return { token, expiresAt, isNewUser: answer.isNewUser === true, user, tenant };
}

/** Said by the form itself: the browser's own bubble speaks another language and hides behind the keyboard. */
function typed(text: string, missing: string): string {
  if (!text.trim()) throw new Refused("INVALID", missing);
  return text.trim();
}
const loginId = (identifier: string) => typed(identifier, "Mobile, email ya login ID likhein.");
const ownSecret = (password: string) => typed(password, "Password ya PIN likhein.") && password;

export const signInWithPassword = (identifier: string, password: string) =>
  ask(
    "/api/auth/password-login",
    { identifier: loginId(identifier), password: ownSecret(password), staffLoginOnly: false },
    "Invalid Username, Gmail ID, Mobile Number, or Password.",
  );

export const signInAsStaff = (
  shopIdentifier: string,
  identifier: string,
  password: string,
  refused = "Invalid Login ID or Password.",
) =>
  ask(
    "/api/auth/staff-login",
    {
      ...(shopIdentifier.trim() && { shopIdentifier: shopIdentifier.trim() }),
      identifier: loginId(identifier),
      password: ownSecret(password),
      staffLoginOnly: true,
    },
    refused,
  );

/** Sends a sign-in code and says where it went. */
export async function sendSignInCode(identifier: string, staffLoginOnly: boolean): Promise<string> {
  const id = loginId(identifier);
  const answer = await ask("/api/auth/otp/send", { phone: id, identifier: id, staffLoginOnly }, "Failed to send OTP.");
  return answer.message || `6-digit verification OTP sent to your Registered Gmail (${answer.emailRecipient || id}).`;
}

export const verifySignInCode = (identifier: string, otp: string, staffLoginOnly: boolean) =>
  ask(
    "/api/auth/otp/verify",
    {
      phone: identifier.trim(),
      identifier: identifier.trim(),
      staffLoginOnly,
      otp: otp.trim(),
      signupSource: getSignupSource(),
    },
    "Invalid OTP code.",
  );

export async function sendResetCode(identifier: string, staffLoginOnly: boolean): Promise<string> {
  const answer = await ask(
    "/api/auth/otp/send",
    { identifier: identifier.trim(), purpose: "PASSWORD_RESET", ...(staffLoginOnly && { staffLoginOnly }) },
    "Unable to send reset OTP.",
  );
  const note = answer.message || "6-digit reset OTP sent to your Registered Gmail";
  return answer.emailRecipient && !note.includes(answer.emailRecipient)
    ? `${note.replace(/\.$/, "")} (${answer.emailRecipient}).`
    : note;
}

export async function resetPassword(identifier: string, otp: string, newPassword: string): Promise<string> {
  const answer = await ask(
    "/api/auth/forgot-password",
    { identifier: identifier.trim(), otp: otp.trim(), newPassword },
    "Reset failed.",
  );
  return answer.message || "Password updated! Sign in with your new password.";
}
