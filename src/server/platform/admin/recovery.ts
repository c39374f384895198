/** A new console password for an operator who lost the old one: by a mailed key, or the master secret. */
import { createHmac } from "node:crypto";
import { nowMs } from "../../../shared/clock.ts";
import { markup } from "../../../shared/markup.ts";
import { isAllowedAgain } from "../../accounts/guessing.ts";
import { firstText } from "../../accounts/identifiers.ts";
import { type Call, refuse } from "../../http/route.ts";
import { sendTransactionalEmail } from "../../mail/emailMailer.ts";
import { settings } from "../../settings.ts";
import { isSameSecret, validateStrongAdminPassword } from "./passwords.ts";
import { getAdminSecurityConfig, isAuthorizedEmail } from "./security.ts";
import { maskEmail, replacePassword } from "./signIn.ts";

const minuteMs = 60 * 1000;
const mailsAtOnce = 5;
/** Longer than the wait for the next mail, so that whoever may not have one now holds a key that is still good. */
const lifeMs = 15 * minuteMs;

export async function requestRecovery({ body }: Call) {
  const target = readTarget(body);
  if (!isAuthorizedEmail(target)) {
    const message = `Admin recovery is restricted to authorized Admin Gmail (${settings.adminRecoveryEmail}).`;
    refuse(403, "UNAUTHORIZED_ADMIN_EMAIL", message);
  }
  requireSalt();
  if (!(await isAllowedAgain(`platform-recovery ${target}`, mailsAtOnce))) {
    const message = "Several recovery emails were just sent. Use the key in the newest one, or wait ten minutes.";
    refuse(429, "TOO_MANY_ATTEMPTS", message);
  }
  const key = await recoveryKey(Math.ceil((nowMs() + lifeMs) / minuteMs));
  const { delivered, provider, error } = await sendTransactionalEmail({ to: target, ...recoveryEmail(key) });
  if (!delivered) {
    const reason = error || "SMTP_USER / SMTP_PASS authentication failed";
    const message = `Email delivery to ${target} failed via Gmail SMTP (${reason}). Please verify SMTP_USER, 16-char Gmail App Password (SMTP_PASS), and ADMIN_RECOVERY_EMAIL in server .env.`;
    refuse(502, "SMTP_DELIVERY_FAILED", message, {
      success: false,
      delivered,
      deliveryProvider: provider,
      smtpError: error,
    });
  }
  return {
    channel: "EMAIL",
    maskedTarget: maskEmail(target),
    delivered,
    deliveryProvider: provider,
    expiresInSeconds: lifeMs / 1000,
    message: `One-Time Master Recovery Key sent to ${target}.`,
  };
}

export async function resetAdminPassword({ body }: Call) {
  const email = readTarget(body);
  if (!isAuthorizedEmail(email)) {
    const message = "Super Admin is strictly restricted to authorized Admin Gmail accounts.";
    refuse(403, "UNAUTHORIZED_ADMIN_EMAIL", message);
  }
  const newPassword = firstText(body, "newPassword");
  const fault = validateStrongAdminPassword(newPassword);
  if (fault) refuse(400, "INVALID_PASSWORD", fault);
  const key = firstText(body, "masterSecret", "otp");
  if (!isSameSecret(key, settings.masterSecret)) await requireRecoveryKey(key);
  const adminToken = await replacePassword(newPassword, email);
  return { email, adminToken, message: "Strong Super Admin password saved to PostgreSQL successfully." };
}

/**
 * Too long to be guessed, so nobody counts tries; signed and not stored, so a stranger's request takes no earlier key
 * away. A new password ends all of them.
 */
async function recoveryKey(untilMinute: number): Promise<string> {
  const { pinHash } = await getAdminSecurityConfig();
  const signed = createHmac("sha256", settings.otpSecret).update(`recovery ${untilMinute} ${pinHash}`).digest("hex");
  return `XRN-${untilMinute.toString(36)}-${signed.slice(0, 32)}`.toUpperCase();
}

async function requireRecoveryKey(key: string): Promise<void> {
  requireSalt();
  const until = Number.parseInt(key.split("-")[1] ?? "", 36);
  if (!isSameSecret(key.toUpperCase(), await recoveryKey(until || 0))) {
    refuse(401, "INVALID_OTP", "Invalid or already used One-Time Master Recovery Key.");
  }
  if (until * minuteMs < nowMs()) {
    refuse(400, "OTP_EXPIRED", "This Master Recovery Key has expired. Request a fresh recovery email first.");
  }
}

const readTarget = (body: Call["body"]): string =>
  (firstText(body, "email") || settings.adminRecoveryEmail || settings.superAdminEmail).toLowerCase();

/** Without a secret anybody could make a key. */
function requireSalt(): void {
  if (!settings.otpSecret) {
    refuse(503, "ADMIN_UNAVAILABLE", "Recovery is not set up on this server. Set VORNAXA_MASTER_SECRET.");
  }
}

const recoveryEmail = (key: string) => ({
  subject: "Quenvo Admin Password Recovery — Master Key",
  html: markup`<div style="max-width:480px;margin:0 auto;padding:28px;font-family:Arial,sans-serif;color:#0f172a">
  <h1 style="font-size:20px">Quenvo Admin Password Recovery</h1>
  <p>Your <b>One-Time Master Recovery Key</b>, valid for 15 minutes:</p>
  <p><b style="font-family:monospace;font-size:18px">${key}</b></p>
  <p style="font-size:12px;color:#64748b">It ends with the next new password. If you did not ask for it, do nothing.</p>
</div>`.html,
  text: [
    "Quenvo Admin Password Recovery",
    "",
    `One-Time Master Recovery Key: ${key}`,
    "",
    "Valid for 15 minutes. If you did not ask for it, do nothing.",
  ].join("\n"),
});
