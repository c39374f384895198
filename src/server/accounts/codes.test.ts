import { sql } from "drizzle-orm";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { db } from "../../db/client.ts";
import { otpChallenge } from "../../db/schema.ts";
import { setClock } from "../../shared/clock.ts";
import { type Mailbox, openMailbox } from "../mail/testMailbox.ts";
import { hire, openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";
import { forgetGuesses } from "./guessing.ts";

let server: TestServer;
let mail: Mailbox;
let owner: SignedInPerson;
const logged: string[] = [];

beforeAll(async () => {
  for (const method of ["log", "info", "warn", "error"] as const) {
    vi.spyOn(console, method).mockImplementation((...words) => {
      logged.push(words.join(" "));
    });
  }
  process.env.OTP_SECRET = "known to this test only";
  mail = await openMailbox();
  server = await startTestServer();
  owner = await openShop(server, { phone: "9827041200", email: "meena@example.in" });
});
afterAll(async () => {
  await server.stop();
  await mail.close();
});
// Each test has its own ten minutes.
let minutes = 0;
beforeEach(async () => {
  await forgetGuesses();
  minutes += 11;
  setClock(() => Date.now() + minutes * 60_000);
});

const send = async (identifier: string, more = {}) =>
  (await server.call("POST /api/auth/otp/send", { identifier, ...more })).body;
const verify = async (identifier: string, otp: string, more = {}) => {
  const { status, body } = await server.call("POST /api/auth/otp/verify", { identifier, otp, ...more });
  return status === 200 ? body : body.error;
};
const wrongCode = (right: string) => String(100_000 + ((Number(right) + 1) % 900_000));

test("a code asked for by phone goes to the address on record and opens the account once", async () => {
  expect(await send("098270-41200")).toMatchObject({
    phone: "+919827041200",
    emailRecipient: "me***@example.in",
    deliveryProvider: "SMTP",
  });
  const code = mail.codeFor("meena@example.in");
  const both = await Promise.all([verify("9827041200", code), verify("9827041200", code)]);
  expect(both.filter((answer) => answer.token)).toHaveLength(1);
  expect(both.find((answer) => answer.token)).toMatchObject({ user: { id: owner.userId }, tenant: { id: owner.shop } });
  expect(await verify("9827041200", code)).toBe("OTP_EXPIRED");
  expect(logged.join("\n")).not.toContain(code);
});

test("a hundred codes at once get five tries, and the right one is refused after them", async () => {
  await send("meena@example.in");
  const code = mail.codeFor("meena@example.in");
  const answers = await Promise.all(
    Array.from({ length: 100 }, (_, guess) => verify("meena@example.in", wrongCode(String(Number(code) + guess)))),
  );
  expect(answers.filter((answer) => answer === "INVALID_OTP")).toHaveLength(5);
  expect(await verify("meena@example.in", code)).toBe("OTP_ATTEMPTS_EXCEEDED");
  await send("meena@example.in");
  expect(await verify("meena@example.in", code)).toBe("INVALID_OTP");
  expect(await verify("meena@example.in", mail.codeFor("meena@example.in"))).toHaveProperty("token");
});

test("the code mailed last opens the account, also when the clock was set back since the one before", async () => {
  await send("meena@example.in");
  await db.update(otpChallenge).set({ createdAt: sql`${otpChallenge.createdAt} + interval '5 minutes'` });
  await send("meena@example.in");
  expect(await verify("meena@example.in", mail.codeFor("meena@example.in"))).toHaveProperty("token");
});

test("a code lives five minutes, and nobody gets more than five in ten", async () => {
  await send("9827041200");
  const code = mail.codeFor("meena@example.in");
  minutes += 5;
  expect(await verify("9827041200", code)).toBe("OTP_EXPIRED");
  for (const sent of [2, 3, 4, 5]) expect([sent, (await send("9827041200")).success]).toEqual([sent, true]);
  // By another name it is still the same mailbox.
  expect((await send("meena@example.in")).error).toBe("OTP_RATE_LIMIT");
  minutes += 6;
  expect((await send("meena@example.in")).success).toBe(true);
});

test("a code that could not be mailed leaves the earlier one good", async () => {
  await send("9827041200");
  const code = mail.codeFor("meena@example.in");
  vi.stubEnv("SMTP_USER", "");
  expect(await send("9827041200")).toMatchObject({ success: false, error: "EMAIL_DELIVERY_FAILED" });
  vi.unstubAllEnvs();
  expect(await verify("9827041200", code)).toHaveProperty("token");
  vi.stubEnv("OTP_SECRET", "");
  vi.stubEnv("VORNAXA_MASTER_SECRET", "");
  expect((await send("9827041200")).error).toBe("OTP_UNAVAILABLE");
  vi.unstubAllEnvs();
});

test("whoever reads a shop's mail gets into that shop only", async () => {
  const staff = { staffLoginOnly: true };
  const ravi = await hire(server, owner, "WAITER", { identifier: "ravi" });
  expect(await send("ravi", staff)).toMatchObject({ emailRecipient: "me***@example.in" });
  const code = mail.codeFor("meena@example.in");
  // The code was made for the waiter, so it opens nothing under the owner's own address.
  expect(await verify("meena@example.in", code)).not.toHaveProperty("token");
  expect(await verify("ravi", code, staff)).toMatchObject({ user: { id: ravi.userId, role: "STAFF_WAITER" } });

  const neighbour = await openShop(server, { email: "asha@example.in" });
  const sunil = await hire(server, owner, "CO_ADMIN", { identifier: "9827041233" });
  await send("9827041233", staff);
  const before = mail.codeFor("meena@example.in");
  await hire(server, neighbour, "CASHIER", { identifier: "9827041233" });
  expect(await verify("9827041233", before, staff)).toBe("OTP_EXPIRED");
  expect((await send("9827041233", staff)).error).toBe("REGISTERED_GMAIL_REQUIRED");
  expect(sunil.shop).toBe(owner.shop);
});

test("a name that several people have finds none of them, and a stranger learns nothing", async () => {
  await openShop(server, { ownerName: "Vijay Patel" });
  const reset = { purpose: "PASSWORD_RESET" };
  expect(await send("vijay patel", reset)).toHaveProperty("success", true);
  await openShop(server, { ownerName: "Vijay Patel" });
  expect((await send("vijay patel", reset)).error).toBe("ACCOUNT_NOT_FOUND");
  expect((await send("vijay patel")).error).toBe("INVALID_IDENTIFIER");
  expect((await send("%", reset)).error).toBe("ACCOUNT_NOT_FOUND");
  expect((await send("meena@example.in", { staffLoginOnly: true })).error).toBe("STAFF_INVITE_NOT_FOUND");
});

test("a forgotten password is replaced with a code, and every device has to sign in again", async () => {
  const asha = await openShop(server, { phone: "9827041244", email: "asha2@example.in" });
  await send("9827041244", { purpose: "PASSWORD_RESET" });
  const code = mail.codeFor("asha2@example.in");
  const reset = (otp: string, newPassword = "new secret") =>
    server.call("POST /api/auth/forgot-password", { identifier: "9827041244", otp, newPassword });
  expect((await reset(code, "123")).body.error).toBe("VALIDATION_ERROR");
  expect((await reset(wrongCode(code))).body.error).toBe("INVALID_OTP");
  expect((await reset(code)).body.success).toBe(true);
  expect((await reset(code)).body.error).toBe("OTP_EXPIRED");
  expect((await server.call("GET /api/auth/me", undefined, asha)).body.error).toBe("SESSION_EXPIRED");
  const login = { identifier: "9827041244", password: "new secret" };
  expect((await server.call("POST /api/auth/password-login", login)).status).toBe(200);
});

test("an admin proves who they are with a code of their own, not with somebody else's", async () => {
  const other = await openShop(server, { email: "other@example.in" });
  const prove = async (who: SignedInPerson, identifier: string, otp: string) =>
    (await server.call("POST /api/auth/verify-admin-credentials", { mode: "otp", identifier, otp }, who)).body;
  await send("meena@example.in", { purpose: "PASSWORD_RESET" });
  const code = mail.codeFor("meena@example.in");
  expect(await prove(other, "meena@example.in", code)).toMatchObject({ verified: false });
  expect(await prove(owner, "meena@example.in", code)).toMatchObject({ verified: true });
  expect(await prove(owner, "", code)).toMatchObject({ verified: false });

  // A partner without an address of their own reads the shop's.
  const partner = await hire(server, owner, "CO_ADMIN");
  await send("meena@example.in", { purpose: "PASSWORD_RESET" });
  expect(await prove(partner, "", mail.codeFor("meena@example.in"))).toMatchObject({ verified: true });
});
