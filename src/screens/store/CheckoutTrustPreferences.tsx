import { useEffect, useState } from "react";
import type { DeliveryAddress } from "../../engines/onlineStore/index.ts";
import { last10 } from "../../shared/phones.ts";
import { Tick } from "../../ui/kit/fields/Light.tsx";
import { type CustomerAddress, CustomerTrustEngine } from "../../utils/customerTrust/index.ts";
import styles from "./Checkout.module.css";

interface CheckoutTrustPreferencesProps {
  customerId?: string;
  customerEmail?: string;
  customerName?: string;
  /** Given where anybody can type an e-mail address: only addresses with this number are shown. */
  customerPhone?: string;
  onSelectAddress?(address: DeliveryAddress): void;
  onMarketingConsentChange?(isWanted: boolean): void;
  onWhatsAppToggle?(isWanted: boolean): void;
}

export function CheckoutTrustPreferences({
  customerId = "usr_guest_01",
  customerEmail = "guest@example.com",
  customerName = "Customer",
  customerPhone,
  onSelectAddress,
  onMarketingConsentChange,
  onWhatsAppToggle,
}: CheckoutTrustPreferencesProps) {
  const addresses = savedAddresses(customerId).filter(
    ({ phone }) => customerPhone === undefined || last10(phone) === last10(customerPhone),
  );
  const [chosenId, choose] = useState<string>();
  const [wantsWhatsApp, setWhatsApp] = useState(true);
  const [wantsOffers, setOffers] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: somebody else's choice does not count
  useEffect(() => choose(undefined), [customerId]);
  const highlighted = chosenId ?? (addresses.find(({ isDefault }) => isDefault) ?? addresses[0])?.id;

  const changeOffers = (isWanted: boolean) => {
    setOffers(isWanted);
    onMarketingConsentChange?.(isWanted);
    try {
      const actor = { id: customerId, name: customerName, role: "CUSTOMER" };
      CustomerTrustEngine.updateMarketingConsent(customerId, customerEmail, isWanted, "CHECKOUT", actor);
    } catch (failure) {
      // The order does not depend on it, and the checkout records the tick once more.
      console.warn("The wish for offers could not be recorded", failure);
    }
  };

  return (
    <>
      {addresses.length > 0 && (
        <section className={styles.preferences}>
          <h2>
            Use Saved Delivery Address <small>{addresses.length} saved</small>
          </h2>
          <div className={styles.addresses}>
            {addresses.map((address) => (
              <button
                key={address.id}
                type="button"
                aria-pressed={address.id === highlighted}
                onClick={() => {
                  choose(address.id);
                  onSelectAddress?.(asDelivery(address));
                }}
              >
                <b>{address.label.toUpperCase()}</b> {address.isDefault && <small>DEFAULT</small>}
                <span>{address.contactName}</span>
                <span>
                  {address.addressLine1}, {address.city} {address.postalCode}
                </span>
              </button>
            ))}
          </div>
        </section>
      )}
      <section className={styles.preferences}>
        <h2>Trust & Communication Preferences</h2>
        <Tick
          checked={wantsWhatsApp}
          note="Dispatch, rider live tracking & digital GST invoice"
          onChange={(isWanted) => {
            setWhatsApp(isWanted);
            onWhatsAppToggle?.(isWanted);
          }}
        >
          Receive Live WhatsApp Updates
        </Tick>
        <Tick
          checked={wantsOffers}
          note="Optional marketing communications (opt-out anytime in Privacy Center)"
          onChange={changeOffers}
        >
          Exclusive Deals & Seasonal Discounts
        </Tick>
        <p>
          256-bit TLS Encrypted & DPDP Act 2023 Compliant
          <br />
          Grievance Redressal SLA: 24h Ack
        </p>
      </section>
    </>
  );
}

function savedAddresses(customerId: string): readonly CustomerAddress[] {
  try {
    return CustomerTrustEngine.getAddresses(customerId);
  } catch {
    return [];
  }
}

const asDelivery = (address: CustomerAddress): DeliveryAddress => ({
  fullName: address.contactName,
  phone: address.phone,
  addressLine1: address.addressLine1,
  city: address.city,
  state: address.state,
  pincode: address.postalCode,
  landmark: address.landmark,
});
