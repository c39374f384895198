/** Coupons: what is saved in large letters, the conditions beside it, the code one tap away. */

import { Check, Copy } from "lucide-react";
import { useState } from "react";
import { dmy } from "../../../shared/days.ts";
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { useCopied } from "../../../ui/kit/hooks/useCopied.ts";
import { type ChipItem, Chips } from "../../../ui/kit/lists/Chips.tsx";
import { type OfferCategory, PublicWebsiteEngine } from "../../../utils/publicWebsite/index.ts";
import styles from "./Offers.module.css";
import { PageHead, type SitePageProps } from "./PageHead.tsx";

/**
 * Shows the public offers as coupon cards that can be narrowed by category and whose codes can be
 * copied. The chip values are compared with each offer's category, and "ALL" exists only on this
 * page as the choice that skips the comparison. An offer of a category without a chip here still
 * appears under "All Deals". The chosen chip and the copied code are separate states, so switching
 * one leaves the other alone.
 */
const categories: readonly ChipItem<OfferCategory | "ALL">[] = [
  { value: "ALL", label: "All Deals" },
  { value: "FIRST_ORDER", label: "First Order Bonus" },
  { value: "DELIVERY", label: "Free Delivery" },
  { value: "RESTAURANT", label: "Eatery Discounts" },
];

/**
 * The category on a card is the code itself with its first underscore made a space: FIRST_ORDER
 * reads "FIRST ORDER". Terms are their own React keys, so an offer must not repeat one.
 */
export function OffersHubPage({ onNavigate }: SitePageProps) {
  const [category, setCategory] = useState<OfferCategory | "ALL">("ALL");
  // The copied value is compared with each card's code, so only the matching button turns to
  // "COPIED!". Two offers with the same code would both change.
  const { copied, copy } = useCopied(2500);
  // Worked out anew on each render. With DELIVERY chosen only offers of exactly that category
  // stay, and if there are none the list is empty.
  const offers = PublicWebsiteEngine.getPublicOffers().filter(
    (offer) => category === "ALL" || offer.category === category,
  );
  return (
    <>
      <PageHead label="Active Deals & Discount Codes" title="Festiqo Food Offers & Savings Hub">
        These offers are samples: they show what a deal will look like, and no checkout takes their codes yet.
      </PageHead>
      <Chips<OfferCategory | "ALL"> items={categories} value={category} onChange={setCategory} label="Offers" />
      <ul className={styles.cards}>
        {offers.map((offer) => (
          <li key={offer.id}>
            <p className={styles.kind}>
              <b>{offer.category.replace("_", " ")}</b>
              <span>Expires {dmy(offer.validUntil)}</span>
            </p>
            <p className={styles.saving}>{offer.discountSummary}</p>
            <h2>{offer.title}</h2>
            <p className={styles.description}>{offer.description}</p>
            <div className={styles.terms}>
              <h3>Terms & Conditions:</h3>
              <ul>
                {offer.terms.map((term) => (
                  <li key={term}>{term}</li>
                ))}
              </ul>
            </div>
            <div className={styles.code}>
              <code>{offer.code}</code>
              <Key
                tone="tool"
                icon={copied === offer.code ? <Check size={18} aria-hidden /> : <Copy size={18} aria-hidden />}
                onClick={() => void copy(offer.code)}
              >
                {copied === offer.code ? "COPIED!" : "COPY CODE"}
              </Key>
            </div>
          </li>
        ))}
      </ul>
      <section className={styles.band}>
        <div>
          <h2>Hungry Already?</h2>
          <p>See what the menus of partner kitchens will look like.</p>
        </div>
        <MainButton onClick={() => onNavigate("restaurants")}>Find Dishes to Order</MainButton>
      </section>
    </>
  );
}
