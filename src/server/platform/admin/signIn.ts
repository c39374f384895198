/** The ways into the console: a Google account, the password, and the change of that password. */
import { askGoogle } from "../../accounts/google.ts";
import { firstText } from "../../accounts/identifiers.ts";
import { type Call, refuse } from "../../http/route.ts";
import { isEmailDeliveryConfigured } from "../../mail/emailMailer.ts";
import { settings } from "../../settings.ts";
import { isAdminPassword } from "./guard.ts";
import { hashAdminSecret, isSameSecret, validateStrongAdminPassword } from "./passwords.ts";
import { authorizedEmails, getAdminSecurityConfig, isAuthorizedEmail, saveAdminSecurityConfig } from "./security.ts";
import { issueSuperAdminToken, requireSigningKey, verifySuperAdminToken } from "./tokens.ts";

const hasCustomPassword = async (): Promise<boolean> => Boolean((await getAdminSecurityConfig()).pinHash);

export async function readAdminMeta() {
  return {
    authorizedEmail: settings.superAdminEmail,
    recoveryEmail: settings.adminRecoveryEmail,
    authorizedEmails: authorizedEmails(),
    maskedEmail: maskEmail(settings.adminRecoveryEmail),
    hasCustomPassword: await hasCustomPassword().catch(() => false),
    googleClientId: settings.googleClientId,
    googleEnabled: settings.googleClientId !== "",
    emailOtpConfigured: isEmailDeliveryConfigured(),
    masterSecretConfigured: settings.masterSecret !== "",
  };
}

/** "ra***@example.in" */
export function maskEmail(address: string): string {
  const at = address.indexOf("@");
  return at < 0 ? "***" : `${address.slice(0, Math.min(2, at))}***${address.slice(at)}`;
}

export async function enterWithGoogle({ body }: Call) {
  const idToken = firstText(body, "idToken");
  if (!idToken) refuse(400, "VALIDATION_ERROR", "Google ID token is required.");
  const token = await askGoogle(idToken);
  if (!token) refuse(401, "INVALID_GOOGLE_TOKEN", "Google token verification failed.");
  if (!settings.googleClientId || token.aud !== settings.googleClientId) {
    refuse(401, "GOOGLE_CLIENT_MISMATCH", "Google token audience mismatch.");
  }
  const email = String(token.email ?? "")
    .trim()
    .toLowerCase();
  if (String(token.email_verified) !== "true" || !isAuthorizedEmail(email)) {
    refuse(403, "UNAUTHORIZED_ADMIN_EMAIL", "Access denied. Only authorized Admin Gmail accounts are allowed.");
  }
  return { email, adminToken: await issueSuperAdminToken(email), hasCustomPassword: await hasCustomPassword() };
}

export async function enterWithPassword({ body, request }: Call) {
  const given = firstText(body, "email").toLowerCase();
  if (given && !isAuthorizedEmail(given)) {
    const message = "Access denied. Super Admin login is restricted to authorized Admin Gmail accounts.";
    refuse(403, "UNAUTHORIZED_ADMIN_EMAIL", message);
  }
  const email = given || settings.superAdminEmail;
  const pin = firstText(body, "pin");
  if (!hasMasterSecret(request) && !(pin && (await isAdminPassword(request, pin)))) {
    const message =
      "Incorrect Super Admin password or password not set yet. Sign in with Gmail or reset using OTP / Master Recovery Key.";
    refuse(401, "INVALID_ADMIN_PASSWORD", message);
  }
  return { email, adminToken: await issueSuperAdminToken(email) };
}

const hasMasterSecret = (request: Call["request"]): boolean =>
  isSameSecret(request.get("x-admin-secret")?.trim() ?? "", settings.masterSecret);

export async function changeAdminPassword({ body, request }: Call) {
  const isProven =
    (await verifySuperAdminToken(request.get("x-admin-token")?.trim() ?? "")) || hasMasterSecret(request);
  if (!isProven && (await hasCustomPassword())) {
    const current = firstText(body, "currentPassword");
    if (!current || !(await isAdminPassword(request, current))) {
      refuse(401, "INVALID_CURRENT_PASSWORD", "Current Super Admin password does not match.");
    }
  }
  const newPassword = firstText(body, "newPassword");
  const fault = validateStrongAdminPassword(newPassword);
  if (fault) refuse(400, "INVALID_NEW_PASSWORD", fault);
  return {
    adminToken: await replacePassword(newPassword, settings.superAdminEmail),
    message: "Super Admin password updated in PostgreSQL successfully.",
  };
}

/** The tokens given out so far end with the old password; whoever set the new one goes on with this. */
export async function replacePassword(password: string, email: string): Promise<string> {
  requireSigningKey();
  await saveAdminSecurityConfig({ pinHash: await hashAdminSecret(password) });
  return issueSuperAdminToken(email);
}
