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
  await saveAdminSecurityConfig({ pinHash: null });
});

test("the start-up password opens the console until one is stored, and a replaced one never again", async () => {
  const { adminToken, email } = await enter("first-pin");
  expect(email).toBe(owner);
  const change = (newPassword: string, token: string) =>
    call("POST /api/admin/change-password", { newPassword }, { "x-admin-token": token });
  expect(await change("12345678", adminToken)).toEqual(refused(400, "INVALID_NEW_PASSWORD"));
  const changed = await change("leaked password", adminToken);
  // Whoever came in with the old password is out, whatever token he still holds.
  expect(await change("his own password", adminToken)).toEqual(refused(401, "ADMIN_UNAUTHORIZED"));
  expect(await change(" proper password ", changed.adminToken)).toHaveProperty("adminToken");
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
  const request = () => call("POST /api/admin/forgot-password/request");
  const mailed = () => /Key: (XRN-[\w-]+)/.exec(mail.messages.findLast(({ to }) => to === backup)?.content ?? "")![1]!;

  test("a mailed key sets a new password once, also one from before a stranger's request", async () => {
    expect(await call("POST /api/admin/forgot-password/request", { email: "thief@example.in" })).toMatchObject({
      status: 403,
    });
    expect(await request()).toMatchObject({ maskedTarget: "ba***@example.in", expiresInSeconds: 900 });
    const key = mailed();
    setClock(Date.now() + 61_000);
    await request();
    expect(mailed()).not.toBe(key);
    expect(await reset({ masterSecret: key }, "short")).toEqual(refused(400, "INVALID_PASSWORD"));
    expect(await reset({ otp: "123456" })).toEqual(refused(401, "INVALID_OTP"));
    expect(await reset({ masterSecret: `${key.slice(0, -1)}${key.endsWith("0") ? 1 : 0}` })).toMatchObject({
      status: 401,
    });
    expect(await reset({ masterSecret: key.toLowerCase() })).toMatchObject({ email: backup });
    for (const used of [key, mailed()]) {
      expect(await reset({ masterSecret: used })).toEqual(refused(401, "INVALID_OTP"));
    }
    expect(await enter("a new strong one")).toHaveProperty("adminToken");
    expect(await reset({ masterSecret: "the master secret" }, "set without mail")).toHaveProperty("adminToken");
  });

  test("whoever may have no further mail holds a key that is still good", async () => {
    for (let sent = 0; sent < 5; sent++) expect(await request()).toHaveProperty("message");
    const key = mailed();
    const start = Date.now();
    setClock(start + 9.9 * 60_000);
    expect(await request()).toEqual(refused(429, "TOO_MANY_ATTEMPTS"));
    expect(await reset({ masterSecret: key })).toHaveProperty("adminToken");
    setClock(start + 11 * 60_000);
    await request();
    const late = mailed();
    setClock(start + 28 * 60_000);
    expect(await reset({ masterSecret: late })).toEqual(refused(400, "OTP_EXPIRED"));
  });
});

test("strangers at many addresses slow down themselves, and not the operator", async () => {
  for (let address = 1; address <= 12; address++) {
    const from = { "x-forwarded-for": `203.0.113.${address}` };
    for (let guess = 0; guess < 5; guess++) await call("POST /api/admin/verify-pin", { pin: `guess ${guess}` }, from);
  }
  expect(await enter("first-pin")).toHaveProperty("adminToken");
});
