/** All e-mail of the server: by SMTP when that is set up, else (or when it fails) through the HTTP e-mail API. */
import { createTransport } from "nodemailer";
import { settings } from "../settings.ts";

export interface TransactionalEmail {
  to: string;
  subject: string;
  html: string;
  text?: string;
  attachments?: { filename: string; content: Buffer; contentType?: string }[];
}

export interface EmailSendResult {
  delivered: boolean;
  provider: "SMTP" | "RESEND_EMAIL" | "SERVER_LOG_ONLY";
  messageId?: string;
  error?: string;
}

const apiPatienceMs = 15_000;

/** The SMTP settings as the transport takes them; none without a user and a password. */
export function getSmtpConfig() {
  const { host: givenHost, port: givenPort, secure, user, password, from } = settings.smtp;
  if (!user || !password) return undefined;
  const host = givenHost || "smtp.gmail.com";
  const port = Number(givenPort) > 0 ? Number(givenPort) : 465;
  // Gmail shows its app passwords in groups; people paste them with the blanks.
  const isGmail = /gmail\.com|googlemail\.com/i.test(host);
  return {
    host,
    port,
    secure: secure ? secure === "true" : port === 465,
    auth: { user, pass: isGmail ? password.replace(/\s/g, "") : password },
    from: from || `Quenvo <${user}>`,
  };
}

export const isEmailDeliveryConfigured = (): boolean => Boolean(getSmtpConfig() || settings.mailApi.key);

/** Tries each way once. A message that could not be sent is told in the answer, never thrown. */
export async function sendTransactionalEmail(email: TransactionalEmail): Promise<EmailSendResult> {
  const smtp = getSmtpConfig();
  let error = smtp ? "Email transport failed" : "SMTP_USER or SMTP_PASS is not configured in .env";
  if (smtp) {
    const server = `${smtp.host}:${smtp.port}`;
    try {
      const messageId = await sendBySmtp(smtp, email);
      console.info(`[EmailMailer] Delivered via SMTP (${server}) to ${email.to} | messageId=${messageId}`);
      return { delivered: true, provider: "SMTP", messageId };
    } catch (failure) {
      error = textOf(failure);
      console.error(`[EmailMailer] SMTP delivery failed (${server}) for ${email.to}:`, error);
    }
  }
  if (settings.mailApi.key) {
    try {
      const refusal = await sendByApi(email);
      if (!refusal) {
        console.info(`[EmailMailer] Delivered via Resend API to ${email.to}`);
        return { delivered: true, provider: "RESEND_EMAIL" };
      }
      error = refusal;
    } catch (failure) {
      error = textOf(failure);
      console.error(`[EmailMailer] Resend API request failed for ${email.to}:`, error);
    }
  }
  return { delivered: false, provider: "SERVER_LOG_ONLY", error };
}

async function sendBySmtp(
  { from, ...server }: NonNullable<ReturnType<typeof getSmtpConfig>>,
  { attachments = [], ...message }: TransactionalEmail,
): Promise<string> {
  const transport = createTransport({
    ...server,
    connectionTimeout: 10_000,
    greetingTimeout: 10_000,
    socketTimeout: 15_000,
  });
  try {
    const files = attachments.map((file) => ({ contentType: "application/pdf", ...file }));
    const sent = await transport.sendMail({ from, ...message, ...(files.length > 0 && { attachments: files }) });
    return sent.messageId;
  } finally {
    transport.close();
  }
}

/** Answers why the API refused the message, or nothing when it took it. */
async function sendByApi({ to, attachments = [], ...message }: TransactionalEmail): Promise<string | undefined> {
  const { url, key, from } = settings.mailApi;
  const files = attachments.map(({ filename, content }) => ({ filename, content: content.toString("base64") }));
  const answer = await fetch(url, {
    method: "POST",
    headers: { Authorization: `Bearer ${key}`, "Content-Type": "application/json" },
    body: JSON.stringify({ from, to: [to], ...message, ...(files.length > 0 && { attachments: files }) }),
    signal: AbortSignal.timeout(apiPatienceMs),
  });
  if (answer.ok) return undefined;
  console.error(`[EmailMailer] Resend API error HTTP ${answer.status} for ${to}`);
  const reason = (await answer.text().catch(() => "")).slice(0, 180);
  return `Resend API error HTTP ${answer.status}${reason && `: ${reason}`}`;
}

const textOf = (failure: unknown): string => (failure instanceof Error && failure.message) || String(failure);
