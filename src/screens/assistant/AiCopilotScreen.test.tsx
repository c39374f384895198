import { render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { getAIAuditLogs, saveAiConversation } from "../../engines/assistant/index.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import AiCopilotScreen from "./AiCopilotScreen.tsx";

const businessId = "assistant-screen";

test("from a question to the reminder's own words, in the shopkeeper's chat", async () => {
  const user = userEvent.setup();
  const openView = vi.fn();
  const openWindow = vi.spyOn(window, "open").mockReturnValue(null);
  const paid = { paymentMode: "UDHAAR" as const, cashPaid: 0, upiPaid: 0, udhaarAmount: 90 };
  const items = [{ id: "x", name: "Poha", price: 90, quantity: 1 }];
  const totals = { subTotal: 90, gstTotal: 0, grandTotal: 90, isGstBill: false };
  const buyer = { customerName: "Ravi & Sons", customerPhone: "9826012345" };
  DukanStoreEngine.addQuickBill({ ...buyer, items, ...totals, ...paid }, businessId);
  const now = new Date().toISOString();
  const secret = { id: "m", role: "assistant", content: "₹9,99,999", timestamp: now, isSafe: true } as const;
  const others = { id: "c", businessId, userId: "other", title: "", createdAt: now, updatedAt: now };
  saveAiConversation(businessId, { ...others, messages: [secret] });

  const actor = { id: "u1", name: "Asha", role: "CLIENT_ADMIN", roleCode: "OWNER", isAdmin: true, allowedModules: [] };
  const view = { businessId, shop: { businessName: "Sharma Stores" }, actor, openView, openedWith: {} };
  render(
    <KitProvider>
      <AiCopilotScreen {...(view as unknown as ViewProps<"ai-assistant">)} />
    </KitProvider>,
  );
  expect(screen.queryByText(/9,99,999/)).toBeNull();

  await user.type(screen.getByLabelText("Question"), "kiska udhaar hai{Enter}");
  expect(screen.getByText("kiska udhaar hai")).toBeTruthy();
  await user.click(await screen.findByRole("button", { name: "Review & Confirm" }));
  const dialog = await screen.findByRole("dialog");
  const words = /"(Dear Ravi & Sons, payment reminder from .* for ₹90\.)"/.exec(dialog.textContent ?? "")?.[1];
  expect(words).toBeTruthy();
  expect(openWindow).not.toHaveBeenCalled();
  await user.click(within(dialog).getByRole("button", { name: "Confirm & Proceed" }));
  const chat = new URL(String(openWindow.mock.calls[0]?.[0]));
  expect([chat.pathname, chat.searchParams.get("text")]).toEqual(["/919826012345", words]);
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull(), { timeout: 4000 });

  await user.type(screen.getByLabelText("Question"), "aaj ki bikri{Enter}");
  await user.click(await screen.findByRole("button", { name: "Execute Action" }));
  expect(openView).toHaveBeenCalledWith("reports", { report: "SALES", period: "TODAY" });

  await user.click(screen.getByRole("tab", { name: "Audit Trail (2)" }));
  await user.click(await screen.findByRole("button", { name: "Clear Audit Trail" }));
  expect(getAIAuditLogs(businessId)).toHaveLength(2);
  await user.click(within(await screen.findByRole("dialog")).getByRole("button", { name: "Clear Audit Trail" }));
  expect(getAIAuditLogs(businessId)).toHaveLength(0);
});
