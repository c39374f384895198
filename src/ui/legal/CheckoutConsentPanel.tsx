/** The legal part of a checkout: what the order comes to, and the four agreements without which nothing is sold. */
import { type ReactNode, useState } from "react";
import { formatInr } from "../../shared/money.ts";
import { countOf } from "../../shared/words.ts";
import {
  CHECKOUT_REQUIRED_CONSENTS,
  LEGAL_RECORDS_UPDATED_EVENT,
  type LegalPolicy,
  LegalPolicyEngine,
} from "../../utils/legal/index.ts";
import { Key, Tick } from "../kit/fields/Light.tsx";
import { Refusal } from "../kit/fields/Refusal.tsx";
import { TotalsBox } from "../kit/figures/TotalsBox.tsx";
import { useStore } from "../kit/hooks/useStore.ts";
import styles from "./CheckoutConsentPanel.module.css";
import { PolicySheet } from "./PolicyReader.tsx";

/** All but the count in rupees. */
export interface OrderPricing {
  itemCount: number;
  subtotal: number;
  taxAmount: number;
  deliveryFee: number;
  /**
   * Shown as given; the panel does not add up the lines. The caller keeps them consistent, as in
   * 100 + 18 + 0 - 10 = 108.
   */
  grandTotal: number;
  /**
   * Absent, zero or negative, it gets no line.
   */
  platformFee?: number;
  /**
   * Passed as a positive number, since the panel writes the minus sign itself: 10 becomes
   * "-₹10.00". Zero or less gets no line.
   */
  discountAmount?: number;
}

interface CheckoutConsentPanelProps {
  orderPricing: OrderPricing;
  /** By consent type, such as "TERMS". Everything begins unticked. */
  consentStates: Readonly<Record<string, boolean>>;
  /**
   * The parent must store the answer and pass it back in consentStates, because both the tick and
   * the count of agreements left are read from there.
   */
  onConsentChange(consentType: string, isAccepted: boolean): void;
  /** Why the last try was refused; empty when nothing was. */
  validationError: string;
  /** At the foot, on ink: the button that places the order. */
  children?: ReactNode;
}

const rupees = (amount: number): string => formatInr(amount, "paise");

/**
 * Draws the price lines, one row per required consent, and the total with the caller's button.
 * Ticks belong to the parent; the only state kept here is which policy is open for reading. The
 * count of agreements left is a note beside the total and does not hold back the button, so
 * whoever passes the button decides what a missing consent means.
 */
export function CheckoutConsentPanel(props: CheckoutConsentPanelProps) {
  const { orderPricing: price, consentStates, onConsentChange, validationError, children } = props;
  // Holds the policy picked at the click; undefined means that no sheet is open.
  const [read, setRead] = useState<LegalPolicy>();
  // The result is not used: the call is there to redraw when policies change, and each row then
  // looks up its published version again.
  useStore(LegalPolicyEngine.getAllPolicies, LEGAL_RECORDS_UPDATED_EVENT);
  // A type without an entry counts as not accepted, so an empty record leaves all of them open.
  const left = CHECKOUT_REQUIRED_CONSENTS.filter(({ consentType }) => !consentStates[consentType]).length;
  // Optional lines become false and are skipped when drawn. The names also serve as React keys, so
  // no two lines may share one.
  const lines: readonly (readonly [name: string, amount: string] | false)[] = [
    [`Order Subtotal (${price.itemCount} items)`, rupees(price.subtotal)],
    ["Applicable Taxes (GST)", rupees(price.taxAmount)],
    ["Delivery & Logistics Fee", price.deliveryFee === 0 ? "FREE" : rupees(price.deliveryFee)],
    !!price.platformFee && price.platformFee > 0 && ["Platform Fee", rupees(price.platformFee)],
    !!price.discountAmount && price.discountAmount > 0 && ["Promotional Discount", `-${rupees(price.discountAmount)}`],
  ];

  return (
    <section className={styles.panel} id="checkout-legal-consent-section">
      <div className={styles.scroll}>
        <h2>Final Payment & Order Breakdown</h2>
        <dl>
          {lines.map(
            (line) =>
              line && (
                <div key={line[0]}>
                  <dt>{line[0]}</dt> <dd>{line[1]}</dd>
                </div>
              ),
          )}
        </dl>
        <h2>Statutory Agreements & Terms of Sale</h2>
        <Refusal band>{validationError}</Refusal>
        {CHECKOUT_REQUIRED_CONSENTS.map(({ consentType, policyType, policySlug, label }) => {
          // Serves twice: its version stands beside the label, and it is what opens when the slug
          // finds nothing.
          const published = LegalPolicyEngine.getPublishedPolicyByType(policyType);
          // A later version may have a page of another name.
          const open = () => setRead(LegalPolicyEngine.getPolicyBySlug(policySlug) ?? published);
          // The ids use the consent type in lower case, so "TERMS" gives
          // consent-checkbox-row-terms. The reading key has its own handler, which sets only the
          // open policy and leaves the consent as it was.
          return (
            <div key={consentType} id={`consent-checkbox-row-${consentType.toLowerCase()}`} className={styles.consent}>
              <Tick
                id={`consent-checkbox-${consentType.toLowerCase()}`}
                checked={consentStates[consentType] ?? false}
                onChange={(isAccepted) => onConsentChange(consentType, isAccepted)}
                beside={
                  <Key tone="link" label={`Read version ${published?.version ?? "1.0"}: ${label}`} onClick={open}>
                    (v{published?.version ?? "1.0"})
                  </Key>
                }
              >
                {label}
              </Tick>
            </div>
          );
        })}
      </div>
      <TotalsBox
        total={price.grandTotal}
        paise
        label="Final Payable Amount"
        note={left > 0 && `${countOf(left, "agreement")} left`}
      >
        {children}
      </TotalsBox>
      {read && <PolicySheet policy={read} closeLabel="Close & Return to Checkout" onClose={() => setRead(undefined)} />}
    </section>
  );
}
