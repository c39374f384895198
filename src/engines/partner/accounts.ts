/** Partners' own accounts, apart from the shop's: sign-up together with the first outlet, sign-in, a new password. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append, replaced } from "../../shared/lists.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { RESTAURANT_RESET_TOKENS_KEY } from "../../utils/authSession.ts";
import { readJson, writeJson } from "../../utils/documents/index.ts";
import { logAs } from "./audit.ts";
import { allBusinesses, users } from "./books.ts";
import { isValidEmail, isValidPhone } from "./checks.ts";
import { hashPartnerPassword, isOlderHash, isPartnerPassword } from "./passwords.ts";
import { draftProfile, getRestaurantByBusinessId, keepProfile, profileOf } from "./profiles.ts";
import { beginSession } from "./session.ts";
import type { PasswordResetTokenEntry, RestaurantPartnerSession, RestaurantPartnerUser } from "./types.ts";

/**
 * Lets a partner sign up, sign in and replace a forgotten password. Accounts lie in one list
 * shared by all businesses, where accountOf finds one by e-mail address or mobile number. Sign-up
 * stores the account, then the outlet drafted from it, then begins a session; sign-in ends in the
 * same kind of session. A reset takes two calls: the first keeps a token with its expiry under a
 * storage key of its own, the second trades that token for a new password and removes it. Faults
 * in the input come back as refusals.
 */
export interface PartnerSignUp {
  ownerName: string;
  ownerEmail: string;
  ownerPhone: string;
  password: string;
  restaurantName: string;
  city?: string;
  state?: string;
  /** The business that the restaurant belongs to; without one it begins a business of its own. */
  businessId?: string;
}

export type SignInResult = { success: true; session: RestaurantPartnerSession } | Refusal;

/**
 * Sign-up and reset both measure against this, but their messages spell out the 6, so a change
 * here has to reach those sentences too.
 */
const shortestPassword = 6;

/**
 * Nothing is written until faultOf has passed the whole request. The ids of business and outlet
 * are made with the account, because the draft of the profile is built from that account.
 */
export function signupRestaurantPartner(request: PartnerSignUp): SignInResult {
  const refusal = faultOf(request);
  if (refusal) return refusal;

  const restaurantName = request.restaurantName.trim();
  const user: RestaurantPartnerUser = {
    id: newId("usr", 4),
    name: request.ownerName.trim(),
    email: request.ownerEmail.trim().toLowerCase(),
    phone: request.ownerPhone.trim(),
    passwordHash: hashPartnerPassword(request.password),
    role: "RESTAURANT_OWNER",
    businessId: request.businessId || newId("biz_rest", 4),
    restaurantId: newId("rest", 4),
    status: "ACTIVE",
    createdAt: nowIso(),
  };
  users.advance(allBusinesses, append(users.read(allBusinesses), [user]));
  const profile = keepProfile(draftProfile(user, restaurantName, request));
  // The account serves twice here: its id, email and role say who acted, its businessId and
  // restaurantId say where.
  logAs(user, user, "USER_SIGNUP", { restaurantName });
  logAs(user, user, "RESTAURANT_CREATED", { restaurantName });
  return { success: true, session: beginSession(user, profile) };
}

/**
 * Gives the first fault only, in the order of the checks, or undefined when the request can be
 * kept.
 */
function faultOf(request: PartnerSignUp): Refusal | undefined {
  if (!request.ownerName?.trim()) return refused("NAME_MISSING", "Owner full name is required");
  if (!isValidEmail(request.ownerEmail)) return refused("EMAIL_INVALID", "Valid email address is required");
  if (!isValidPhone(request.ownerPhone)) return refused("PHONE_INVALID", "Valid 10-digit mobile number is required");
  if (!request.password || request.password.length < shortestPassword) {
    return refused("PASSWORD_SHORT", "Password must be at least 6 characters");
  }
  if (!request.restaurantName?.trim()) return refused("RESTAURANT_MISSING", "Restaurant name is required");
  // Comes last because accountOf trims what it is given and would throw on a missing address or
  // number; the checks above rule that out.
  if (accountOf(request.ownerEmail) || accountOf(request.ownerPhone)) {
    return refused("ACCOUNT_EXISTS", "An account with this email or phone already exists");
  }
  return undefined;
}

export function loginRestaurantPartner(request: { emailOrPhone: string; password: string }): SignInResult {
  if (!request.emailOrPhone?.trim()) return refused("IDENTIFIER_MISSING", "Email or phone number is required");
  if (!request.password) return refused("PASSWORD_MISSING", "Password is required");
  const user = accountOf(request.emailOrPhone);
  if (!user) return refused("NO_ACCOUNT", "No account found with this email or mobile number");
  // A suspended account is turned away before its password is looked at, so even the right
  // password begins no session.
  if (user.status === "SUSPENDED") {
    return refused("SUSPENDED", "Your account has been suspended. Please contact platform support.");
  }
  if (!isPartnerPassword(request.password, user.passwordHash)) return refused("WRONG_PASSWORD", "Invalid password");
  // The plain password is at hand only during sign-in, so this is the moment to store it under a
  // new hash. Its length is not measured, so an account with a short password still gets in.
  if (isOlderHash(user.passwordHash)) setPassword(user, request.password);
  // The account's own outlet comes first; the lookup by business steps in only when that outlet
  // has no profile.
  const profile = profileOf(user.restaurantId) ?? getRestaurantByBusinessId(user.businessId);
  if (!profile) return refused("NO_RESTAURANT", "Restaurant profile not found");
  const session = beginSession(user, profile);
  logAs(user, user, "USER_LOGIN");
  return { success: true, session };
}

export type ResetRequest = { success: true; resetToken: string; message: string } | Refusal;

/**
 * One hour: 60 × 60 × 1000 = 3,600,000 ms. A token asked for at 10:00 expires at 11:00.
 */
const resetMs = 60 * 60 * 1000;
/** Screens show why; only a success has a message of its own. */
const notReset = (code: string, error: string): Refusal => ({ ...refused(code, error), message: "" });

export function requestPartnerPasswordReset(request: { emailOrPhone: string }): ResetRequest {
  if (!request.emailOrPhone?.trim()) return notReset("IDENTIFIER_MISSING", "Email or mobile number is required");
  const user = accountOf(request.emailOrPhone);
  if (!user) return notReset("NO_ACCOUNT", "No registered partner account found with this identifier");
  const resetToken = newId("rst");
  const entry: PasswordResetTokenEntry = {
    userId: user.id,
    expiresAt: new Date(nowMs() + resetMs).toISOString(),
  };
  // Adds the new token to those already kept, so an earlier token of the same account still works
  // until its own expiry.
  writeJson(RESTAURANT_RESET_TOKENS_KEY, { ...resetTokens(), [resetToken]: entry });
  logAs(user, user, "PASSWORD_RESET_REQUESTED");
  const message = `Password reset instructions and verification code sent to ${user.email}.`;
  return { success: true, resetToken, message };
}

/**
 * Tokens are trimmed before the lookup. The password is measured before the token is looked at, so
 * one that is too short does not use the token up.
 */
export function resetPartnerPassword(request: {
  resetToken: string;
  newPassword: string;
}): { success: true; message: string } | Refusal {
  const token = request.resetToken?.trim();
  if (!token) return notReset("TOKEN_MISSING", "Reset token is required");
  if (!request.newPassword || request.newPassword.length < shortestPassword) {
    return notReset("PASSWORD_SHORT", "New password must be at least 6 characters");
  }
  const tokens = resetTokens();
  // The tokens lie in a plain object, where a word such as "constructor" would find an inherited
  // member; only own keys count as tokens.
  const entry = Object.hasOwn(tokens, token) ? tokens[token] : undefined;
  if (!entry) return notReset("TOKEN_UNKNOWN", "Invalid or expired password reset token");
  // ISO times of the same form sort as text in the order of time, so no parsing is needed. A token
  // is still good at the very moment of its expiry.
  if (entry.expiresAt < nowIso()) {
    spend(token);
    return notReset("TOKEN_EXPIRED", "Reset token has expired. Please request a new one.");
  }
  const user = users.read(allBusinesses).find(({ id }) => id === entry.userId);
  if (!user) return notReset("NO_ACCOUNT", "User account not found");
  setPassword(user, request.newPassword);
  // Spent only after the new password is stored: if storing throws, the token can be used again.
  // Once spent, a second try with it gets TOKEN_UNKNOWN.
  spend(token);
  logAs(user, user, "PASSWORD_RESET_COMPLETED");
  return {
    success: true,
    message: "Password has been reset successfully. You can now login with your new credentials.",
  };
}

const resetTokens = () => readJson<Record<string, PasswordResetTokenEntry>>(RESTAURANT_RESET_TOKENS_KEY, {});

/**
 * Reads the tokens afresh and writes back all but this one, leaving those of other accounts as
 * they are.
 */
function spend(token: string): void {
  const { [token]: _spent, ...others } = resetTokens();
  writeJson(RESTAURANT_RESET_TOKENS_KEY, others);
}

/**
 * Stores a changed copy of the account in place of the one given. It checks neither length nor
 * right, so callers have to do that first.
 */
export function setPassword(user: RestaurantPartnerUser, password: string): void {
  const changed = { ...user, passwordHash: hashPartnerPassword(password) };
  users.advance(allBusinesses, replaced(users.read(allBusinesses), user, changed));
}

/** By e-mail address or mobile number, as typed: a number with "+91" is another one than the same without. */
function accountOf(emailOrPhone: string): RestaurantPartnerUser | undefined {
  const email = emailOrPhone.trim().toLowerCase();
  const phone = phoneSigns(emailOrPhone);
  return users
    .read(allBusinesses)
    .find((user) => user.email.toLowerCase() === email || phoneSigns(user.phone) === phone);
}

const phoneSigns = (phone: string): string => phone.replace(/[\s\-+]/g, "");
