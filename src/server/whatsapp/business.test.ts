/*
 * Sends messages through the real sendWhatsAppMessage to a small local HTTP server that plays the
 * provider. The server answers with whatever provider holds and adds each request to
 * provider.asked. That object is shared and not reset between tests: the first needs status 200
 * and an empty list, the second leaves status 400 behind, so their order matters.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { sendWhatsAppMessage } from "./business.ts";

const token = "provider-token-1234";
/** Stands where the provider would be. */
const provider = { status: 200, answer: {} as object, asked: [] as object[] };
const api = createServer(async (request, response) => {
  const { authorization } = request.headers;
  provider.asked.push({ url: request.url, authorization, ...(await new Response(request as never).json()) });
  response.writeHead(provider.status).end(JSON.stringify(provider.answer));
});
beforeAll(async () => {
  api.listen(0, "127.0.0.1");
  await once(api, "listening");
  // Port 0 lets the system choose a free port, which is known only once the server listens; the
  // address cannot be set earlier.
  vi.stubEnv("WHATSAPP_GRAPH_API_URL", `http://127.0.0.1:${(api.address() as AddressInfo).port}`);
  vi.stubEnv("WHATSAPP_ACCESS_TOKEN", token);
});
afterAll(() => {
  api.close();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

const send = (more: object) =>
  sendWhatsAppMessage({ businessId: "biz_sweets_demo", recipientPhone: "98260 41200", ...more });

test("a message goes to the provider as a text or as a template with its values in order", async () => {
  provider.answer = { messages: [{ id: "wamid.real" }] };
  const { message } = await send({ directText: "Namaste" });
  expect(message).toMatchObject({ status: "SENT", providerMessageId: "wamid.real", isSimulated: false });
  await send({ templateId: "tmpl_pay_002", variables: { customer_name: "Asha", paid_amount: 1 } });
  // Arrays must match in length, so this also proves that exactly two requests went out.
  expect(provider.asked).toMatchObject([
    {
      url: "/v21.0/phone_id_9000010001/messages",
      authorization: `Bearer ${token}`,
      to: "919826041200",
      text: { preview_url: true, body: "Namaste" },
    },
    {
      template: {
        name: "payment_receipt_ack",
        language: { code: "en_US" },
        components: [{ type: "body", parameters: [{ text: "Asha" }, { text: "1" }] }],
      },
    },
  ]);
});

test("what the provider refuses stays on record as simulated, and its token reaches no log", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  provider.status = 400;
  // The refusal repeats the token on purpose: the warning must keep the sentence but show "…" in
  // the token's place.
  provider.answer = { error: `Bad token ${token}` };
  const { message } = await send({ directText: "Namaste again" });
  expect(message).toMatchObject({ status: "SENT", isSimulated: true });
  expect(warn).toHaveBeenCalledOnce();
  expect(String(warn.mock.calls)).toContain("Bad token …");
});
