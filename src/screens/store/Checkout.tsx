import { ArrowLeft } from "lucide-react";
import { useRef } from "react";
import type { OnlineOrder, OnlineStore, PaymentMethod } from "../../engines/onlineStore/index.ts";
import { roundPaise } from "../../shared/money.ts";
import { AnswerRow } from "../../ui/kit/fields/AnswerRows.tsx";
import { ChoiceButtons } from "../../ui/kit/fields/ChoiceButtons.tsx";
import { Field, Fields, Key } from "../../ui/kit/fields/Light.tsx";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { restSpot } from "../../ui/kit/layers/restSpot.ts";
import { CheckoutConsentPanel } from "../../ui/legal/CheckoutConsentPanel.tsx";
import styles from "./Checkout.module.css";
import { CheckoutTrustPreferences } from "./CheckoutTrustPreferences.tsx";
import { paymentNames } from "./names.ts";
import { type Address, type CheckoutStep, type Contact, paymentMethodsOf, useCheckout } from "./useCheckout.ts";
import type { Storefront } from "./useStorefront.ts";

interface CheckoutProps {
  front: Storefront;
  store: OnlineStore;
  onBack(): void;
  onPlaced(order: OnlineOrder): void;
}

const joined = (...texts: string[]): string => texts.filter((text) => text.trim()).join(", ");

export function Checkout({ front, store, onBack, onPlaced }: CheckoutProps) {
  const checkout = useCheckout(front, store, onPlaced);
  const { contact, address, faults, step, setStep, isDelivery, paymentMethod } = checkout;
  const { cart } = front;
  const methods = paymentMethodsOf(store.businessId);
  // While an order is being saved, its own goods are off the shelf already.
  const cartError = cart.isValid || checkout.isPlacing ? "" : cart.validationErrors.join(" ");

  const contactField = (name: keyof Contact) => ({
    value: contact[name],
    "aria-invalid": faults[name] !== undefined,
    onChange: (event: React.ChangeEvent<HTMLInputElement>) =>
      checkout.changeContact({ [name]: event.currentTarget.value }),
  });
  const addressField = (name: keyof Address) => ({
    value: address[name],
    "aria-invalid": faults[name] !== undefined,
    onChange: (event: React.ChangeEvent<HTMLInputElement>) =>
      checkout.changeAddress({ [name]: event.currentTarget.value }),
  });

  const page = useRef<HTMLDivElement>(null);
  /** The pressed key closes with its own question, so typing goes on in the next one. */
  const goOn = (next: CheckoutStep) => {
    setStep(next);
    requestAnimationFrame(() => {
      const question = page.current?.querySelector("details[open]");
      (question?.querySelector("input") ?? question?.querySelector("summary"))?.focus();
    });
  };
  const place = async () => {
    // A second tap would leave the page with the order's number before anybody has read it.
    restSpot();
    await checkout.place();
    // What is still missing, or the refusal, may stand far up on a phone.
    requestAnimationFrame(() => {
      const fault = page.current?.querySelector<HTMLElement>('[aria-invalid="true"]');
      fault?.focus({ preventScroll: true });
      (fault ?? page.current?.querySelector('[role="alert"]'))?.scrollIntoView({ block: "center" });
    });
  };

  return (
    <div className={styles.page} ref={page}>
      <header className={styles.bar}>
        <Key tone="tool" icon={<ArrowLeft size={18} aria-hidden />} onClick={onBack}>
          Back to {store.storeName}
        </Key>
      </header>
      <main className={styles.steps}>
        <h1>Checkout</h1>
        <AnswerRow
          label="Contact"
          value={joined(contact.name, contact.phone) || "Naam aur mobile number"}
          open={step === "CONTACT"}
          onOpen={() => setStep("CONTACT")}
        >
          <Fields>
            <Field label="Full name *" error={faults.name}>
              <input autoComplete="name" {...contactField("name")} />
            </Field>
            <Field label="Mobile number *" error={faults.phone}>
              <input type="tel" autoComplete="tel-national" {...contactField("phone")} />
            </Field>
            <Field label="Email" error={faults.email}>
              <input type="email" autoComplete="email" {...contactField("email")} />
            </Field>
          </Fields>
          <Key onClick={() => goOn(isDelivery ? "ADDRESS" : "PAYMENT")}>Aage</Key>
        </AnswerRow>
        {isDelivery && (
          <AnswerRow
            label="Delivery"
            value={joined(address.addressLine1, address.city, address.pincode) || "Ghar ka address"}
            open={step === "ADDRESS"}
            onOpen={() => setStep("ADDRESS")}
          >
            <Fields>
              <Field label="House, street *" error={faults.addressLine1} wide>
                <input autoComplete="address-line1" {...addressField("addressLine1")} />
              </Field>
              <Field label="Area" wide>
                <input autoComplete="address-line2" {...addressField("addressLine2")} />
              </Field>
              <Field label="City *" error={faults.city}>
                <input autoComplete="address-level2" {...addressField("city")} />
              </Field>
              <Field label="PIN code *" error={faults.pincode}>
                <input inputMode="numeric" autoComplete="postal-code" {...addressField("pincode")} />
              </Field>
              <Field label="State">
                <input autoComplete="address-level1" {...addressField("state")} />
              </Field>
              <Field label="Landmark">
                <input {...addressField("landmark")} />
              </Field>
            </Fields>
            <Key onClick={() => goOn("PAYMENT")}>Aage</Key>
          </AnswerRow>
        )}
        <AnswerRow
          label="Payment"
          value={paymentNames[paymentMethod]}
          open={step === "PAYMENT"}
          onOpen={() => setStep("PAYMENT")}
        >
          {methods.length > 1 && (
            <ChoiceButtons<PaymentMethod>
              label="Payment"
              items={methods.map((value) => ({ value, label: paymentNames[value] }))}
              value={paymentMethod}
              onChange={checkout.setPaymentMethod}
            />
          )}
          <p className={styles.how}>
            {isDelivery ? "Saman milne par cash ya UPI se dein." : "Dukaan par saman lete waqt dein."}
          </p>
        </AnswerRow>
        <CheckoutTrustPreferences
          customerId={checkout.userId}
          customerEmail={checkout.email}
          customerName={contact.name || "Customer"}
          customerPhone={contact.phone}
          onSelectAddress={({ addressLine1, city, state, pincode, landmark = "" }) =>
            checkout.changeAddress({ addressLine1, addressLine2: "", city, state, pincode, landmark })
          }
          onMarketingConsentChange={(isWanted) => checkout.tick("MARKETING", isWanted)}
          onWhatsAppToggle={checkout.setWantsUpdates}
        />
      </main>
      <div className={styles.panel}>
        <CheckoutConsentPanel
          orderPricing={{
            itemCount: cart.itemCount,
            subtotal: roundPaise(cart.grandTotal - cart.deliveryFee - cart.taxAmount + cart.discountAmount),
            taxAmount: cart.taxAmount,
            deliveryFee: cart.deliveryFee,
            grandTotal: cart.grandTotal,
            discountAmount: cart.discountAmount,
          }}
          consentStates={checkout.ticks}
          onConsentChange={checkout.tick}
          validationError={checkout.error || cartError}
        >
          <MainButton busy={checkout.isPlacing} onClick={() => void place()}>
            Place Order
          </MainButton>
        </CheckoutConsentPanel>
      </div>
    </div>
  );
}
