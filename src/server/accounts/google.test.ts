import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, test } from "vitest";
import { hire, openShop } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

/** Stands for Google's token check: a token is its own content. */
const google = createServer((request, response) => {
  const token = new URL(request.url ?? "", "http://google").searchParams.get("id_token") ?? "";
  response.statusCode = token.startsWith("{") ? 200 : 400;
  response.end(token);
});
let server: TestServer;
beforeAll(async () => {
  google.listen(0, "127.0.0.1");
  await once(google, "listening");
  process.env.GOOGLE_TOKENINFO_URL = `http://127.0.0.1:${(google.address() as AddressInfo).port}/`;
  process.env.GOOGLE_CLIENT_ID = "our-page";
  server = await startTestServer();
});
afterAll(async () => {
  await server.stop();
  google.close();
});

const signIn = async (token: object | string, more = {}) => {
  const idToken =
    typeof token === "string" ? token : JSON.stringify({ aud: "our-page", email_verified: "true", ...token });
  return (await server.call("POST /api/auth/google", { idToken, ...more })).body;
};

test("only a verified account meant for this page gets in", async () => {
  const kavita = { sub: "g1", email: "Kavita@example.in", name: "Kavita" };
  expect((await signIn("")).error).toBe("VALIDATION_ERROR");
  expect((await signIn("forged")).error).toBe("INVALID_GOOGLE_TOKEN");
  expect((await signIn({ ...kavita, aud: "another-page" })).error).toBe("GOOGLE_CLIENT_MISMATCH");
  expect((await signIn({ ...kavita, email_verified: "false" })).error).toBe("UNVERIFIED_GOOGLE_EMAIL");

  const first = await signIn(kavita);
  expect(first).toMatchObject({ isNewUser: true, tenant: { name: "Kavita's Dukan", onboardingCompleted: false } });
  expect(await signIn(kavita)).toMatchObject({ isNewUser: false, tenant: { id: first.tenant.id } });
});

test("the owner of an address takes back an account that a stranger made with it", async () => {
  const stranger = await openShop(server, { email: "victim@example.in", phone: "9827060001" });
  const victim = await signIn({ sub: "g2", email: "victim@example.in", name: "Victim" });
  expect(victim.user.id).toBe(stranger.userId);
  expect((await server.call("GET /api/auth/me", undefined, stranger)).body.error).toBe("SESSION_EXPIRED");
  const login = { identifier: "9827060001", password: "secret1" };
  expect((await server.call("POST /api/auth/password-login", login)).body.error).toBe("PASSWORD_NOT_SET");
});

test("someone who left their shop gets one new shop, however many windows ask for it", async () => {
  const owner = await openShop(server);
  const priya = { sub: "g3", email: "priya@example.in", name: "Priya" };
  const { memberId } = await hire(server, owner, "CASHIER", { identifier: "priya@example.in" });
  await server.call(`PATCH /api/tenants/staff/${memberId}`, { status: "SUSPENDED" }, owner);
  expect((await signIn(priya)).error).toBe("STAFF_SUSPENDED");
  await server.call(`DELETE /api/tenants/staff/${memberId}`, {}, owner);
  const windows = await Promise.all([1, 2, 3].map(() => signIn(priya)));
  expect(new Set(windows.map(({ tenant }) => tenant.id)).size).toBe(1);
  expect(windows[0]).toMatchObject({ user: { role: "OWNER" } });
});
