/** A new console password for an operator who lost the old one: by a mailed code, a mailed key, or the master secret. */
import { randomBytes, randomInt } from "node:crypto";
import { and, eq, lt, sql } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../../db/client.ts";
import { platformAdminConfig } from "../../../db/schema.ts";
import { nowMs } from "../../../shared/clock.ts";
import { markup } from "../../../shared/markup.ts";
import { isAllowedAgain } from "../../accounts/guessing.ts";
import { firstText } from "../../accounts/identifiers.ts";
import { sha256 } from "../../accounts/secrets.ts";
import { type Call, refuse } from "../../http/route.ts";
import { sendTransactionalEmail } from "../../mail/emailMailer.ts";
import { settings } from "../../settings.ts";
import { isSameSecret, validateStrongAdminPassword } from "./passwords.ts";
import {
  type AdminSecurity,
  getAdminSecurityConfig,
  isAuthorizedEmail,
  recordId,
  saveAdminSecurityConfig,
} from "./security.ts";
import { maskEmail, storePassword } from "./signIn.ts";
import { issueSuperAdminToken } from "./tokens.ts";

const lifeSeconds = 600;
const mostAttempts = 5;
const mailsPerHour = 20;
const hourMs = 60 * 60 * 1000;

export const hashResetOtp = (target: "EMAIL" | "MASTER_OTP", code: string): string =>
  sha256(`${target}:${code}:${settings.otpSecret}`);

export async function requestRecovery({ body }: Call) {
  const target = readTarget(body);
  if (!isAuthorizedEmail(target)) {
    const message = `Admin recovery is restricted to authorized Admin Gmail (${settings.adminRecoveryEmail}).`;
    refuse(403, "UNAUTHORIZED_ADMIN_EMAIL", message);
  }
  requireSalt();
  if (!(await isAllowedAgain("platform-recovery", mailsPerHour, hourMs))) {
    refuse(429, tooMany, "Too many recovery emails. Please wait an hour before requesting another one.");
  }
  const code = String(randomInt(100_000, 1_000_000));
  const key = `XRN-ATZXZX-${randomBytes(3).toString("hex").toUpperCase()}`;
  await saveAdminSecurityConfig({
    resetCodeHash: `${hashResetOtp("EMAIL", code)}|${hashResetOtp("MASTER_OTP", key)}`,
    resetExpiresAt: new Date(nowMs() + lifeSeconds * 1000),
    resetAttempts: 0,
  });
  const { delivered, provider, error } = await sendTransactionalEmail({ to: target, ...recoveryEmail(code, key) });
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
    expiresInSeconds: lifeSeconds,
    message: `6-Digit OTP & One-Time Master Recovery Key sent to ${target}.`,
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
  const [code, key] = [firstText(body, "otp"), firstText(body, "masterSecret")];
  if (!isSameSecret(key, settings.masterSecret)) await proveRecovery(code, key);
  const adminToken = issueSuperAdminToken(email);
  await storePassword(newPassword);
  return { email, adminToken, message: "Strong Super Admin password saved to PostgreSQL successfully." };
}

const tooMany = "TOO_MANY_ATTEMPTS";

async function proveRecovery(code: string, key: string): Promise<void> {
  const { resetCodeHash, resetExpiresAt } = await getAdminSecurityConfig();
  if (!resetCodeHash || !resetExpiresAt || resetExpiresAt.getTime() < nowMs()) {
    const message = "Reset OTP / Master Key expired or not requested. Request a fresh recovery email first.";
    refuse(400, "OTP_EXPIRED", message);
  }
  const counted = await countAttempt();
  if (!counted?.resetCodeHash)
    refuse(429, tooMany, "Too many invalid recovery attempts. Request a new recovery email.");
  const [codeHash = "", keyHash = ""] = counted.resetCodeHash.split("|");
  const isCode = code !== "" && isSameSecret(hashResetOtp("EMAIL", code), codeHash);
  const isKey = key !== "" && isSameSecret(hashResetOtp("MASTER_OTP", key.toUpperCase()), keyHash);
  if (isCode || isKey) return;
  const message = key ? "Invalid or expired One-Time Master Recovery Key." : "Invalid or expired 6-digit reset OTP.";
  refuse(401, "INVALID_OTP", message);
}

/** Counted before the comparison and in one step, so that many guesses at once get no more than five. */
async function countAttempt(): Promise<Pick<AdminSecurity, "resetCodeHash"> | undefined> {
  if (!isDatabaseConfigured) {
    const present = await getAdminSecurityConfig();
    if (present.resetAttempts >= mostAttempts) return undefined;
    void saveAdminSecurityConfig({ resetAttempts: present.resetAttempts + 1 });
    return present;
  }
  const { resetAttempts, resetCodeHash, id } = platformAdminConfig;
  const [counted] = await db
    .update(platformAdminConfig)
    .set({ resetAttempts: sql`${resetAttempts} + 1` })
    .where(and(eq(id, recordId), lt(resetAttempts, mostAttempts)))
    .returning({ resetCodeHash });
  return counted;
}

const readTarget = (body: Call["body"]): string =>
  (firstText(body, "email") || settings.adminRecoveryEmail || settings.superAdminEmail).toLowerCase();

/** Without a secret the stored hash of a code could be reversed in a second. */
function requireSalt(): void {
  if (!settings.otpSecret) {
    refuse(503, "ADMIN_UNAVAILABLE", "Recovery is not set up on this server. Set VORNAXA_MASTER_SECRET.");
  }
}

const recoveryEmail = (code: string, key: string) => ({
  subject: "Quenvo Admin Password Recovery — 6-Digit OTP & Master Key",
  html: markup`<div style="max-width:480px;margin:0 auto;padding:28px;font-family:Arial,sans-serif;color:#0f172a">
  <h1 style="font-size:20px">Quenvo Admin Password Recovery</h1>
  <p>Use either your <b>6-Digit Time-Bound OTP</b> OR your <b>One-Time Master Recovery Key</b> within 10 minutes:</p>
  <p>6-Digit OTP:<br><b style="font-family:monospace;font-size:30px;letter-spacing:8px">${code}</b></p>
  <p>One-Time Master Recovery Key:<br><b style="font-family:monospace;font-size:18px">${key}</b></p>
  <p style="font-size:12px;color:#64748b">Both credentials expire in 10 minutes and invalidate immediately after reset.</p>
</div>`.html,
  text: [
    "Quenvo Admin Password Recovery",
    "",
    `6-Digit OTP: ${code}`,
    `One-Time Master Recovery Key: ${key}`,
    "",
    "Valid for 10 minutes.",
  ].join("\n"),
});
