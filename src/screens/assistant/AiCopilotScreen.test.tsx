/*
 * Drives the assistant's screen as a shopkeeper would, over the real engines and not mocks of
 * them; only window.open and openView are replaced. Sales are booked through the store engine,
 * questions are typed or seeded, and the results are read from the page, the audit log and the two
 * spies. Each test has its own shop id, so that books and chats don't mix.
 */
import { render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { getAIAuditLogs, saveAiConversation, sendAiMessage } from "../../engines/assistant/index.ts";
import { setClock } from "../../shared/clock.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import AiCopilotScreen from "./AiCopilotScreen.tsx";

const businessId = "assistant-screen";
const actor = { id: "u1", name: "Asha", role: "CLIENT_ADMIN", roleCode: "OWNER", isAdmin: true, allowedModules: [] };

/**
 * Builds just a part of the view's props, hence the cast. Tests that don't look at navigation can
 * leave openView to its default spy.
 */
function draw(shopId: string, openView = vi.fn()) {
  const view = { businessId: shopId, shop: { businessName: "Sharma Stores" }, actor, openView, openedWith: {} };
  render(
    <KitProvider>
      <AiCopilotScreen {...(view as unknown as ViewProps<"ai-assistant">)} />
    </KitProvider>,
  );
}

/**
 * Books one bill that is owed in full: nothing paid in cash or by UPI, and the whole amount as
 * udhaar. Repeated calls use the same buyer and phone, so the debts add up on one account. The "&"
 * in the name is there to test how the reminder's link is encoded.
 */
function sellOnCredit(shopId: string, amount: number) {
  const items = [{ id: "x", name: "Poha", price: amount, quantity: 1 }];
  const paid = { paymentMode: "UDHAAR" as const, cashPaid: 0, upiPaid: 0, udhaarAmount: amount };
  const totals = { subTotal: amount, gstTotal: 0, grandTotal: amount, isGstBill: false };
  const buyer = { customerName: "Ravi & Sons", customerPhone: "9826012345" };
  DukanStoreEngine.addQuickBill({ ...buyer, items, ...totals, ...paid }, shopId);
}

test("from a question to the reminder's own words, in the shopkeeper's chat", async () => {
  const user = userEvent.setup();
  const openView = vi.fn();
  // Returns null so that no window opens, while the address asked for can still be read from the
  // call.
  const openWindow = vi.spyOn(window, "open").mockReturnValue(null);
  sellOnCredit(businessId, 90);
  const now = new Date().toISOString();
  const secret = { id: "m", role: "assistant", content: "₹9,99,999", timestamp: now, isSafe: true } as const;
  const others = { id: "c", businessId, userId: "other", title: "", createdAt: now, updatedAt: now };
  // A conversation of the same shop but of another user; its amount must not show up for this
  // actor.
  saveAiConversation(businessId, { ...others, messages: [secret] });

  draw(businessId, openView);
  expect(screen.queryByText(/9,99,999/)).toBeNull();

  await user.type(screen.getByLabelText("Question"), "kiska udhaar hai{Enter}");
  expect(screen.getByText("kiska udhaar hai")).toBeTruthy();
  await user.click(await screen.findByRole("button", { name: "Review & Confirm" }));
  const dialog = await screen.findByRole("dialog");
  // Captures the reminder as quoted in the dialog, without the quotes, to compare it with what
  // reaches the chat.
  const words = /"(Dear Ravi & Sons, payment reminder from .* for ₹90\.)"/.exec(dialog.textContent ?? "")?.[1];
  expect(words).toBeTruthy();
  // Up to here the reminder has only been shown; the chat may open after the confirmation and not
  // before.
  expect(openWindow).not.toHaveBeenCalled();
  await user.click(within(dialog).getByRole("button", { name: "Confirm & Proceed" }));
  const chat = new URL(String(openWindow.mock.calls[0]?.[0]));
  // The ten-digit 9826012345 must come out with 91 in front. A bare "&" would end the text
  // parameter after "Dear Ravi ", so equal words prove that the link was encoded.
  expect([chat.pathname, chat.searchParams.get("text")]).toEqual(["/919826012345", words]);
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());

  await user.type(screen.getByLabelText("Question"), "aaj ki bikri{Enter}");
  await user.click(await screen.findByRole("button", { name: "Execute Action" }));
  expect(openView).toHaveBeenCalledWith("reports", { report: "SALES", period: "TODAY" });

  await user.click(screen.getByRole("tab", { name: "Audit Trail (2)" }));
  await user.click(await screen.findByRole("button", { name: "Clear Audit Trail" }));
  // The first click only asks for confirmation, so both entries must still be there; the button
  // inside the dialog is the one that empties the log.
  expect(getAIAuditLogs(businessId)).toHaveLength(2);
  await user.click(within(await screen.findByRole("dialog")).getByRole("button", { name: "Clear Audit Trail" }));
  expect(getAIAuditLogs(businessId)).toHaveLength(0);
});

test("an answer of last week says so, and its reminder asks for what is owed now", async () => {
  const user = userEvent.setup();
  const shopId = "assistant-later";
  sellOnCredit(shopId, 90);
  const asker = { businessId: shopId, userId: actor.id, userRole: actor.role, permissions: [] };
  // Puts the clock back 7 × 86,400,000 ms, one week, so that the answer below is stamped in the
  // past. It must be set right again before the next sale.
  setClock(Date.now() - 7 * 86_400_000);
  await sendAiMessage("kiska udhaar hai", asker);
  setClock();
  sellOnCredit(shopId, 30);

  draw(shopId);
  expect(screen.getByText(/^As of \d+ \w+, .* · RECEIVABLE QUERY/)).toBeTruthy();
  const reviewIt = () => user.click(screen.getByRole("button", { name: "Review & Confirm" }));
  await reviewIt();
  const dialog = await screen.findByRole("dialog");
  // The old answer knew of 90; with the later 30 the reminder has to ask for 120.
  expect(dialog.textContent).toContain("₹120");
  await user.click(within(dialog).getByRole("button", { name: "Cancel" }));
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());

  const [account] = DukanStoreEngine.getState(shopId).customers;
  // Pays the full 120, so the same button on the same old answer must no longer open a dialog.
  DukanStoreEngine.collectUdhaarPayment(account!.id, 120, "CASH", "", shopId);
  await reviewIt();
  expect(screen.queryByRole("dialog")).toBeNull();
});

test("a year of questions opens with the last ones, and the others are a tap away", async () => {
  const [shopId, now] = ["assistant-year", new Date().toISOString()];
  const messages = Array.from({ length: 120 }, (_, at) => {
    return { id: `m${at}`, role: "user", content: `question ${at}`, timestamp: now, isSafe: true } as const;
  });
  saveAiConversation(shopId, {
    id: "c",
    businessId: shopId,
    userId: actor.id,
    title: "",
    messages,
    createdAt: now,
    updatedAt: now,
  });
  draw(shopId);
  // Of the 120 questions, numbered 0 to 119, the first one shown is 70, which means the last 50
  // are drawn.
  expect(screen.getAllByText(/^question/).map(({ textContent }) => textContent)[0]).toBe("question 70");
  // Looks the button up afresh on each call, as it has to be present for two taps and gone after
  // them.
  const earlier = () => screen.queryByRole("button", { name: "Earlier messages" });
  await userEvent.click(earlier()!);
  await userEvent.click(earlier()!);
  expect(screen.getAllByText(/^question/)).toHaveLength(120);
  expect(earlier()).toBeNull();
});
