import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { setClock } from "../../../shared/clock.ts";
import { forgetGuesses } from "../../accounts/guessing.ts";
import { type Mailbox, openMailbox } from "../../mail/testMailbox.ts";
import { startTestServer, type TestServer } from "../../testServer.ts";
import { saveAdminSecurityConfig } from "./security.ts";

let server: TestServer;
let mail: Mailbox;
const owner = "boss@example.in";
const backup = "backup@example.in";
const call = async (route: string, body?: object, headers: Record<string, string> = {}) => {
  const { status, body: answer } = await server.call(route, body, { headers });
  return status < 300 ? answer : { status, error: answer.error };
};
const enter = (pin: string, more = {}) => call("POST /api/admin/verify-pin", { pin, ...more });
const reset = (proof: object, newPassword = "a new strong one") =>
  call("POST /api/admin/forgot-password/reset", { newPassword, ...proof });
const refused = (status: number, error: string) => ({ status, error });

beforeAll(async () => {
  for (const method of ["log", "info", "warn", "error"] as const)
    vi.spyOn(console, method).mockImplementation(() => {});
  vi.stubEnv("SUPER_ADMIN_EMAIL", "Boss@Example.in");
  vi.stubEnv("ADMIN_RECOVERY_EMAIL", backup);
  vi.stubEnv("SUPER_ADMIN_PIN", "first-pin");
  vi.stubEnv("VORNAXA_MASTER_SECRET", "the master secret");
  vi.stubEnv("OTP_SECRET", "for codes");
  mail = await openMailbox();
  server = await startTestServer();
});
afterAll(async () => {
  await server.stop();
  await mail.close();
  vi.unstubAllEnvs();
});
beforeEach(async () => {
  setClock();
  await forgetGuesses();
  await saveAdminSecurityConfig({ pinHash: null, resetCodeHash: null, resetExpiresAt: null, resetAttempts: 0 });
});

test("the start-up password opens the console until one is stored, and a replaced one never again", async () => {
  const { adminToken, email } = await enter("first-pin");
  expect(email).toBe(owner);
  const withToken = { "x-admin-token": adminToken };
  const change = (newPassword: string) => call("POST /api/admin/change-password", { newPassword }, withToken);
  expect(await change("12345678")).toEqual(refused(400, "INVALID_NEW_PASSWORD"));
  expect(await change("leaked password")).toMatchObject({ adminToken: expect.stringMatching(/^zra_/) });
  expect(await change(" proper password ")).toHaveProperty("adminToken");
  for (const old of ["first-pin", "leaked password"]) {
    expect(await enter(old)).toEqual(refused(401, "INVALID_ADMIN_PASSWORD"));
  }
  expect(await enter("proper password", { email: backup })).toMatchObject({ email: backup });
  expect(await enter("proper password", { email: "thief@example.in" })).toMatchObject({ status: 403 });
  // Whoever came in by the password alone says it again.
  const byPin = { "x-admin-pin": "proper password" };
  expect(await call("POST /api/admin/change-password", { newPassword: "something else" }, byPin)).toEqual(
    refused(401, "INVALID_CURRENT_PASSWORD"),
  );
});

describe("the guard", () => {
  test("knows tokens, secrets and the password, and tells others nothing about the console", async () => {
    const { adminToken } = await enter("first-pin");
    const door = async (headers: Record<string, string>) =>
      (await server.call("POST /api/admin/no-such-route", {}, { headers })).status;
    const stranger = await server.call("GET /api/admin/no-such-route");
    expect(stranger).toMatchObject({ status: 401, body: { error: "ADMIN_UNAUTHORIZED" } });
    vi.stubEnv("ADMIN_DEPLOY_SECRET", "for the build machine");
    const keys: Record<string, string>[] = [
      { "x-admin-token": adminToken },
      { authorization: `Bearer ${adminToken}` },
      { "x-admin-secret": "the master secret" },
      { "x-admin-pin": "first-pin" },
    ];
    for (const headers of keys) {
      expect([headers, await door(headers)]).toEqual([headers, 404]);
    }
    const ofBuildMachine: Record<string, string>[] = [
      { "x-deploy-secret": "for the build machine" },
      { authorization: "Bearer for the build machine" },
    ];
    for (const headers of ofBuildMachine) {
      expect([headers, await door(headers)]).toEqual([headers, 401]);
      expect((await server.call("GET /api/admin/releases", undefined, { headers })).status).toBe(200);
    }
    const [payload, signature] = adminToken.slice(4).split(".");
    const forged = Buffer.from(JSON.stringify({ email: owner, exp: Date.now() * 2 })).toString("base64url");
    for (const token of [`zra_${forged}.${signature}`, `zra_.${signature}`, `zra_${payload}`, payload, "zra_"]) {
      expect([token, await door({ "x-admin-token": token! })]).toEqual([token, 401]);
    }
    setClock(Date.now() + 12 * 60 * 60_000 + 1);
    expect(await door({ "x-admin-token": adminToken })).toBe(401);
    setClock();
    vi.stubEnv("SUPER_ADMIN_EMAIL", "successor@example.in");
    expect(await door({ "x-admin-token": adminToken })).toBe(401);
    vi.stubEnv("SUPER_ADMIN_EMAIL", owner);
  });

  test("without a signing key there are no tokens, also none that somebody made himself", async () => {
    const { createHmac } = await import("node:crypto");
    const payload = Buffer.from(JSON.stringify({ email: owner, exp: Date.now() + 60_000 })).toString("base64url");
    const token = `zra_${payload}.${createHmac("sha256", "").update(payload).digest("base64url")}`;
    vi.stubEnv("VORNAXA_MASTER_SECRET", "");
    vi.stubEnv("OTP_SECRET", "");
    const door = await server.call("GET /api/admin/no-such-route", undefined, { headers: { "x-admin-token": token } });
    expect(door.status).toBe(401);
    expect(await enter("first-pin")).toEqual(refused(503, "ADMIN_UNAVAILABLE"));
    vi.stubEnv("VORNAXA_MASTER_SECRET", "the master secret");
    vi.stubEnv("OTP_SECRET", "for codes");
  });

  test("300 passwords at once are worth ten, by whatever way they come", async () => {
    const guesses = Array.from({ length: 150 }, (_, at) => [
      enter(at === 149 ? "first-pin" : `guess ${at}`),
      call("GET /api/admin/no-such-route", undefined, { "x-admin-pin": `guess ${at}` }),
    ]).flat();
    const answers = await Promise.all(guesses);
    expect(answers.filter(({ status }) => status === 401)).toHaveLength(10);
    expect(answers.filter(({ status }) => status !== 401 && status !== 429)).toEqual([]);
    expect(await enter("first-pin")).toEqual(refused(429, "TOO_MANY_ATTEMPTS"));
  });
});

describe("recovery", () => {
  const request = (body = {}) => call("POST /api/admin/forgot-password/request", body);
  const mailed = () => {
    const text = mail.messages.findLast(({ to }) => to === backup)?.content ?? "";
    return { code: /OTP: (\d{6})/.exec(text)?.[1] ?? "", key: /Key: (XRN-[\w-]+)/.exec(text)?.[1] ?? "" };
  };

  test("a mailed code or key sets a new password once", async () => {
    expect(await request({ email: "thief@example.in" })).toMatchObject({ status: 403 });
    expect(await request()).toMatchObject({ maskedTarget: "ba***@example.in", expiresInSeconds: 600 });
    const { code, key } = mailed();
    expect(await reset({ otp: code }, "short")).toEqual(refused(400, "INVALID_PASSWORD"));
    expect(await reset({ masterSecret: key.toLowerCase() })).toMatchObject({ email: backup });
    expect(await reset({ otp: code })).toEqual(refused(400, "OTP_EXPIRED"));
    expect(await enter("a new strong one")).toHaveProperty("adminToken");
    expect(await reset({ masterSecret: "the master secret" }, "set without mail")).toHaveProperty("adminToken");
  });

  test("300 codes at once get five tries, and there are twenty mails an hour", async () => {
    await request();
    const { code } = mailed();
    const wrong = (at: number) => String(100_000 + ((Number(code) + at) % 900_000));
    const answers = await Promise.all(Array.from({ length: 300 }, (_, at) => reset({ otp: wrong(at + 1) })));
    expect(answers.filter(({ error }) => error === "INVALID_OTP")).toHaveLength(5);
    expect(await reset({ otp: code })).toEqual(refused(429, "TOO_MANY_ATTEMPTS"));
    for (let sent = 1; sent < 20; sent++) await request();
    expect(await request()).toEqual(refused(429, "TOO_MANY_ATTEMPTS"));
  });
});
