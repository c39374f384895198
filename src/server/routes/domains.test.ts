/** A shop's proof in the DNS, read from a small server on this machine. */
import { createSocket, type Socket } from "node:dgram";
import { once } from "node:events";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

const records: Record<string, string> = { "sharma.example": "xq-verify=mine", "shop.gupta.example": "v=spf1 -all" };
const unanswered = "silent.example";

/** Answers a question for TXT records; a name that it does not know does not exist. */
function answer(question: Buffer): Buffer | undefined {
  const labels: string[] = [];
  let at = 12;
  for (let length = question[at]!; length > 0; length = question[at]!) {
    labels.push(question.toString("ascii", at + 1, at + 1 + length));
    at += length + 1;
  }
  const name = labels.join(".");
  if (name === unanswered) return undefined;
  const asked = question.subarray(12, at + 5);
  const text = records[name];
  const head = Buffer.from([question[0]!, question[1]!, 0x81, text ? 0x80 : 0x83, 0, 1, 0, text ? 1 : 0, 0, 0, 0, 0]);
  if (!text) return Buffer.concat([head, asked]);
  const record = [0xc0, 12, 0, 16, 0, 1, 0, 0, 0, 60, 0, text.length + 1, text.length];
  return Buffer.concat([head, asked, Buffer.from(record), Buffer.from(text)]);
}

let server: TestServer;
let names: Socket;
let owner: SignedInPerson;

beforeAll(async () => {
  names = createSocket("udp4", (question, { port, address }) => {
    const reply = answer(question);
    if (reply) names.send(reply, port, address);
  });
  names.bind(0, "127.0.0.1");
  await once(names, "listening");
  vi.stubEnv("DNS_SERVERS", `127.0.0.1:${names.address().port}`);
  server = await startTestServer();
  owner = await openShop(server);
});
afterAll(async () => {
  names.close();
  vi.unstubAllEnvs();
  await server.stop();
});

test.each([
  ["sharma.example", 200, true],
  ["billing.sharma.example", 200, true],
  ["shop.gupta.example", 200, false],
  ["unknown.example", 200, false],
  ["shop.silent.example", 503, "DNS_NOT_REACHED"],
  ["localhost", 400, "VALIDATION_ERROR"],
  ["a b.example", 400, "VALIDATION_ERROR"],
])("%s: %i %s", async (hostname, status, outcome) => {
  const query = new URLSearchParams({ hostname, token: "xq-verify=mine" });
  const { body, ...reply } = await server.call(`GET /api/domains/txt-record?${query}`, undefined, owner);
  expect([reply.status, body.isFound ?? body.error]).toEqual([status, outcome]);
});
