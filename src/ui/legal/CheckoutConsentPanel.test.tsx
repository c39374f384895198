/*
 * Drives the consent panel through a small stateful parent and the real policy engine. The one
 * test publishes a second refund policy while the checkout is on screen, opens it from its consent
 * row, closes it and then ticks the box. It thereby covers the price lines, the redraw after
 * publishing, and the separation of reading from agreeing.
 */
import { render, screen, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { afterEach, expect, test } from "vitest";
import { LegalPolicyEngine } from "../../utils/legal/index.ts";
import { CheckoutConsentPanel } from "./CheckoutConsentPanel.tsx";

const admin = { id: "admin", name: "Admin", role: "SUPER_ADMIN" };
// The engine keeps its policies outside React, so a version published here would otherwise outlast
// the test.
afterEach(LegalPolicyEngine.resetToInitialState);

/**
 * The panel keeps no ticks itself, so this parent stores each change and hands it back.
 */
function Checkout({ error = "" }) {
  const [states, setStates] = useState<Record<string, boolean>>({});
  return (
    <CheckoutConsentPanel
      orderPricing={{ itemCount: 2, subtotal: 100, taxAmount: 18, deliveryFee: 0, grandTotal: 108, discountAmount: 10 }}
      consentStates={states}
      onConsentChange={(type, isAccepted) => setStates({ ...states, [type]: isAccepted })}
      validationError={error}
    >
      <button type="button">Place Order</button>
    </CheckoutConsentPanel>
  );
}

test("a shopper reads the very version that he agrees to, and reading ticks nothing", async () => {
  const shown = render(<Checkout />);
  expect(screen.getByText("FREE")).toBeTruthy();
  expect(screen.getByText("-₹10.00")).toBeTruthy();
  // No platformFee was passed, so its line is left out, while a delivery fee of 0 still gets its
  // line, as FREE.
  expect(screen.queryByText("Platform Fee")).toBeNull();

  const refund = LegalPolicyEngine.createDraftPolicy(
    { policyType: "REFUND_CANCELLATION", title: "Refunds 2", content: "Money back in a day." },
    admin,
  );
  LegalPolicyEngine.publishPolicy(refund.policyId, admin);
  shown.rerender(<Checkout error="MISSING_MANDATORY_CONSENTS: …" />);
  expect(screen.getByRole("alert").textContent).toContain("MISSING_MANDATORY_CONSENTS");

  const row = document.getElementById("consent-checkbox-row-refund")!;
  // Its page has another name than the one that checkouts know.
  await userEvent.click(within(row).getByText("(v2.0)"));
  expect(document.getElementById("policy-modal-backdrop")?.textContent).toContain("Money back in a day.");
  await userEvent.click(screen.getByText("Close & Return to Checkout"));
  expect(document.getElementById("policy-modal-backdrop")).toBeNull();

  const tick = screen.getByLabelText<HTMLInputElement>("I accept Refund & Cancellation Policy");
  expect(tick.checked).toBe(false);
  await userEvent.click(tick);
  expect(tick.checked).toBe(true);
  // Four agreements are required and one is now ticked.
  expect(screen.getByText("3 agreements left")).toBeTruthy();
});
