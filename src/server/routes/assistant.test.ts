import { once } from "node:events";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { forgetGuesses, isAllowedAgain } from "../accounts/guessing.ts";
import { openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let asha: SignedInPerson;
let model: Server;
/** What the model was asked, and what it does next. */
const asked: string[] = [];
let isOutOfQuota = false;

beforeAll(async () => {
  model = createServer(async (request, response) => {
    let body = "";
    for await (const piece of request) body += piece;
    asked.push(body);
    response.writeHead(isOutOfQuota ? 429 : 200, { "Content-Type": "application/json" });
    const answer = { candidates: [{ content: { parts: [{ text: "Two " }, { text: "words" }] } }] };
    response.end(JSON.stringify(isOutOfQuota ? { error: { message: "Quota is used up." } } : answer));
  }).listen(0, "127.0.0.1");
  await once(model, "listening");
  vi.stubEnv("GEMINI_API_URL", `http://127.0.0.1:${(model.address() as AddressInfo).port}`);
  vi.stubEnv("GEMINI_API_KEY", "");
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  server = await startTestServer();
  asha = await openShop(server);
});
afterAll(async () => {
  model.close();
  vi.unstubAllEnvs();
  await server.stop();
});

const analyze = (prompt?: string) => server.call("POST /api/gemini/analyze", { prompt });
const chat = (query: string, businessId = asha.shop) =>
  server.call("POST /api/ai/chat", { businessId, query, contextData: { totalRevenue: 5 } }, asha);

test("a model that is missing, out of quota or asked too often is refused in words, and the shop goes on without it", async () => {
  const keyless = await analyze("Hi");
  expect([keyless.status, keyless.body.error]).toEqual([400, expect.stringContaining("not configured")]);
  const without = await chat("Sales?");
  expect([without.status, without.body.success, "aiText" in without.body]).toEqual([200, true, false]);

  vi.stubEnv("GEMINI_API_KEY", "the operator's");
  expect((await analyze()).body).toEqual({ success: true, analysis: "Two words" });
  expect(asked.at(-1)).toContain("Summarize the core architectural decisions");
  expect((await chat("Sales?")).body.aiText).toBe("Two words");
  expect(JSON.parse(asked.at(-1)!).contents[0].parts[0].text).toBe(
    'Business Context: {"totalRevenue":5}\n\nUser Question: Sales?',
  );
  expect((await analyze("x".repeat(8001))).status).toBe(400);

  isOutOfQuota = true;
  expect(await analyze("Hi")).toMatchObject({ status: 500, body: { error: "Quota is used up." } });
  expect((await chat("Sales?")).body).not.toHaveProperty("aiText");
  const before = asked.length;
  const answers = [];
  for (let at = 0; at < 12; at++) answers.push((await analyze("Hi")).status);
  expect(answers.slice(-4)).toEqual([429, 429, 429, 429]);
  expect(asked.length - before).toBe(8);

  // What strangers ask together has an end for the day, and the shop's own questions go on.
  await forgetGuesses();
  isOutOfQuota = false;
  for (let at = 0; at < 200; at++) await isAllowedAgain("the model for visitors today", 200, 24 * 60 * 60_000);
  expect((await analyze("Hi")).status).toBe(429);
  expect((await chat("Sales?")).body.aiText).toBe("Two words");
});

test("questions, actions and conversations are answered for the own shop only", async () => {
  const call = (at: string, body?: unknown) => server.call(at.replace(" ", " /api/ai/"), body, asha);
  const intents = ["What was today's sales revenue?", "lowest price", "Show me gross profit and margins"];
  const found = await Promise.all(intents.map((query) => call("POST intent", { query })));
  expect(found.map(({ body }) => body.intent)).toEqual(["SALES_QUERY", "GENERAL_BUSINESS_QUERY", "PROFIT_QUERY"]);
  const foreign = { businessId: "another-shop", query: "Sales?", actionType: "CREATE_TASK", confirmed: true };
  for (const at of ["POST chat", "POST action/preview", "POST action/confirm", "GET conversations?businessId=x"]) {
    const { status, body } = await call(at, foreign);
    expect([status, body.error]).toEqual([403, "CROSS_TENANT_ACCESS_DENIED"]);
  }
  expect((await call("POST action/preview", { actionType: "CREATE_TASK" })).body.confirmationRequired).toBe(true);
  expect(await call("POST action/confirm", { actionId: "a" })).toMatchObject({
    status: 400,
    body: { message: "Action rejected by user." },
  });
  expect((await call("GET conversations")).body.conversations[0].id).toBe(`conv_${asha.shop}_default`);
  expect((await call("DELETE conversations/c1")).body.conversationId).toBe("c1");
});
