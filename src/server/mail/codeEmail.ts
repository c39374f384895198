/** The e-mail that carries a one-time code. */
import { type EmailSendResult, sendTransactionalEmail } from "./emailMailer.ts";

export type CodePurpose = "LOGIN" | "STAFF_LOGIN" | "PASSWORD_RESET";

const labels: Record<CodePurpose, string> = {
  LOGIN: "Account Login Verification",
  STAFF_LOGIN: "Staff Workspace Login Verification",
  PASSWORD_RESET: "Password Reset Verification",
};

export function sendVerificationOtpEmail(
  toEmail: string,
  otp: string,
  purpose: CodePurpose = "LOGIN",
): Promise<EmailSendResult> {
  const label = labels[purpose] ?? labels.LOGIN;
  return sendTransactionalEmail({
    to: toEmail,
    subject: `Quenvo Rezu — ${label} OTP`,
    html: cardFor(label, otp),
    text: [
      `Quenvo Rezu - ${label}`,
      `Your 6-digit OTP is: ${otp}`,
      "Valid for 5 minutes (max 5 attempts). Do not share this code with anyone.",
    ].join("\n\n"),
  });
}

/** Mail programs ignore style sheets, so every style stands on its element. */
const cardFor = (label: string, otp: string): string => `
<div style="max-width:480px;margin:0 auto;padding:28px;border:1px solid #e2e8f0;border-radius:12px;font-family:Arial,sans-serif;color:#0f172a">
  <p style="margin:0;font-size:11px;font-weight:bold;letter-spacing:1px;text-transform:uppercase;color:#64748b">Quenvo Rezu · Security Verification</p>
  <h1 style="margin:8px 0 12px;font-size:20px">${label}</h1>
  <p style="margin:0 0 20px;font-size:14px;line-height:1.5">Use the 6-digit verification code below to continue. For your security, never share this code with anyone.</p>
  <p style="margin:0 0 20px;padding:16px;border-radius:8px;background:#f1f5f9;text-align:center;font-family:monospace;font-size:32px;font-weight:bold;letter-spacing:8px">${otp}</p>
  <p style="margin:0;font-size:12px;line-height:1.5;color:#64748b">This OTP expires in <b>5 minutes</b> (max 5 verification attempts). If you did not request this, you can safely ignore this email.</p>
</div>`;
