import { act, renderHook } from "@testing-library/react";
import { beforeEach, expect, it, vi } from "vitest";
import { useWhatsApp, type WhatsAppMessage } from "./useWhatsApp.ts";

const bill: WhatsAppMessage = {
  route: "/api/tenants/whatsapp/send-bill",
  body: { billNumber: "BILL-1001" },
  phone: "98930 22417",
  fallbackText: "Bill BILL-1001",
};
const chat = "https://wa.me/919893022417?text=Bill%20BILL-1001";
const fetched = vi.spyOn(globalThis, "fetch");
const opened = vi.spyOn(window, "open");
const answer = (status: number, body: unknown) => async () => new Response(JSON.stringify(body), { status });

beforeEach(() => {
  fetched.mockReset();
  opened.mockReset().mockReturnValue(null);
});

const send = async (message: WhatsAppMessage) => {
  const { result } = renderHook(() => useWhatsApp());
  let outcome: Awaited<ReturnType<typeof result.current.send>>;
  await act(async () => {
    outcome = await result.current.send(message);
  });
  return outcome;
};

it("sends through the shop's own WhatsApp, and opens a chat whenever that did not work", async () => {
  fetched.mockImplementation(answer(200, { success: true, sent: true }));
  expect(await send(bill)).toEqual({ how: "sent" });
  expect(opened).not.toHaveBeenCalled();

  const failures = [
    [
      answer(200, { success: true, sent: false, fallbackUrl: "https://wa.me/91?text=branded" }),
      "https://wa.me/91?text=branded",
    ],
    [answer(200, { success: true, sent: false }), chat],
    [answer(500, { error: "WA_BILL_SEND_FAILED", sent: true }), chat],
    [async () => new Response("<html>"), chat],
    [() => Promise.reject(new TypeError("no network")), chat],
  ] as const;
  for (const [reply, link] of failures) {
    fetched.mockImplementation(reply);
    expect(await send(bill)).toEqual({ how: "link" });
    expect(opened).toHaveBeenLastCalledWith(link, "_blank", "noopener,noreferrer");
  }
});

it("opens no chat beside a message that a slow server may still be sending", async () => {
  const patience = vi.spyOn(AbortSignal, "timeout").mockReturnValue(AbortSignal.abort());
  fetched.mockImplementation((_, options) => Promise.reject(options?.signal?.reason));
  expect(await send(bill)).toMatchObject({ how: "failed", reason: expect.stringContaining("jawab nahi aaya") });
  expect(opened).not.toHaveBeenCalled();
  patience.mockRestore();
});

it("asks the server nothing for a customer without a mobile, and lets the cashier choose the chat", async () => {
  expect(await send({ ...bill, phone: "1234567" })).toEqual({ how: "link" });
  expect(fetched).not.toHaveBeenCalled();
  expect(opened.mock.calls[0]?.[0]).toBe("https://wa.me/?text=Bill%20BILL-1001");
});

it("says why nothing was sent where no chat can stand in", async () => {
  fetched.mockImplementation(answer(404, { error: "TEMPLATE_NOT_FOUND", message: "Template not found." }));
  const { fallbackText: _, ...message } = bill;
  expect(await send(message)).toEqual({ how: "failed", reason: "Template not found." });
});

it("opens a chat that the browser refused so late with the next tap, without asking the server again", async () => {
  const activation = { isActive: false };
  Object.defineProperty(navigator, "userActivation", { value: activation, configurable: true });
  fetched.mockImplementation(answer(200, { sent: false }));
  const { result } = renderHook(() => useWhatsApp());
  await act(async () => expect(await result.current.send(bill)).toMatchObject({ how: "failed" }));
  activation.isActive = true;
  const aSecondLater = { ...bill, fallbackText: "Bill BILL-1001, 07:28:08 am" };
  await act(async () => expect(await result.current.send(aSecondLater)).toEqual({ how: "link" }));
  expect(fetched).toHaveBeenCalledTimes(1);
  expect(opened).toHaveBeenCalledExactlyOnceWith(chat, "_blank", "noopener,noreferrer");
  Reflect.deleteProperty(navigator, "userActivation");
});
