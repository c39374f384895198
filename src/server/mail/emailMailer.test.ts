import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { getSmtpConfig, isEmailDeliveryConfigured, sendTransactionalEmail } from "./emailMailer.ts";
import { type Mailbox, openMailbox } from "./testMailbox.ts";

const posted: Record<string, unknown>[] = [];
let refusal = "";
const api = createServer(async (request, response) => {
  let body = "";
  for await (const part of request) body += part;
  posted.push({ key: request.headers.authorization, ...JSON.parse(body) });
  response.statusCode = refusal ? 422 : 200;
  response.end(refusal);
});
let mail: Mailbox;
const logged: string[] = [];

beforeAll(async () => {
  for (const method of ["info", "error"] as const) {
    vi.spyOn(console, method).mockImplementation((...words) => {
      logged.push(words.join(" "));
    });
  }
  api.listen(0, "127.0.0.1");
  await once(api, "listening");
  process.env.RESEND_API_URL = `http://127.0.0.1:${(api.address() as AddressInfo).port}`;
  mail = await openMailbox();
});
afterAll(async () => {
  api.close();
  await mail.close();
});
afterEach(() => vi.unstubAllEnvs());

const message = { to: "ca@example.in", subject: "Day book", html: "<p>Hello</p>", text: "Hello" };
const report = { filename: "day.pdf", content: Buffer.from("%PDF") };

test("a message goes by SMTP, with its files", async () => {
  const sent = await sendTransactionalEmail({ ...message, attachments: [report] });
  expect(sent).toMatchObject({ delivered: true, provider: "SMTP" });
  expect(mail.messages[0]?.content).toMatch(/application\/pdf; name=day\.pdf[\s\S]*JVBERg==/);
});

test("the e-mail API takes over when SMTP fails, and its refusal is told", async () => {
  vi.stubEnv("RESEND_API_KEY", "key of the api");
  vi.stubEnv("SMTP_PORT", "1");
  expect(await sendTransactionalEmail({ ...message, attachments: [report] })).toEqual({
    delivered: true,
    provider: "RESEND_EMAIL",
  });
  expect(posted[0]).toMatchObject({
    key: "Bearer key of the api",
    to: ["ca@example.in"],
    attachments: [{ filename: "day.pdf", content: "JVBERg==" }],
  });
  refusal = "no ".repeat(200);
  const { error } = await sendTransactionalEmail(message);
  expect(error).toBe(`Resend API error HTTP 422: ${refusal.slice(0, 180)}`);
  expect(logged.join()).not.toMatch(/key of the api|mailbox/);
});

test("without settings nothing is sent, and that is said", async () => {
  vi.stubEnv("SMTP_PASS", "");
  expect(isEmailDeliveryConfigured()).toBe(false);
  expect(await sendTransactionalEmail(message)).toEqual({
    delivered: false,
    provider: "SERVER_LOG_ONLY",
    error: "SMTP_USER or SMTP_PASS is not configured in .env",
  });
});

test.each([
  [
    { SMTP_PORT: "587", SMTP_SECURE: "" },
    { port: 587, secure: false },
  ],
  [
    { SMTP_PORT: "none", SMTP_SECURE: "" },
    { port: 465, secure: true },
  ],
  [{ SMTP_PORT: "465", SMTP_SECURE: "yes" }, { secure: false }],
  [
    { SMTP_HOST: "", SMTP_PASS: "abcd efgh" },
    { host: "smtp.gmail.com", auth: { pass: "abcdefgh" } },
  ],
  [{ SMTP_HOST: "mail.example.in", SMTP_PASS: "abcd efgh" }, { auth: { pass: "abcd efgh" } }],
  [{ EMAIL_FROM: "shop@example.in" }, { from: "shop@example.in" }],
])("the settings %o are read as %o", (environment, config) => {
  for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
  expect(getSmtpConfig()).toMatchObject(config);
});
