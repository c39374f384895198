/** The way in for guests who do not know yet: four plates to point at, and what is off today. */
import { dmy } from "../../../shared/days.ts";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { PublicWebsiteEngine } from "../../../utils/publicWebsite/index.ts";
import styles from "./DiningHome.module.css";
import type { SitePageProps } from "./PageHead.tsx";
import { Plate } from "./Plate.tsx";

/**
 * Gives undecided guests four dishes to choose from and the current offers below them. Each pair
 * joins a restaurant's slug to the word shown for it; picture, name and delivery time are looked
 * up from the public website data while rendering. The order here is the order on the page.
 */
const hungryFor = [
  ["green-leaf-thali", "Thali"],
  ["coastal-dosa-corner", "Dosa & idli"],
  ["charcoal-kebab-court", "Kebab & biryani"],
  ["saffron-sweets-house", "Mithai"],
] as const;

/**
 * Every plate leads to the restaurant list, not to the restaurant pictured, and every offer leads
 * to the offers page. No choice is passed along.
 */
export function DiningHomePage({ onNavigate }: SitePageProps) {
  return (
    <>
      <header className={styles.head}>
        <h1>What are you hungry for?</h1>
        <MainButton onClick={() => onNavigate("restaurants")}>See all restaurants</MainButton>
      </header>
      <ul className={styles.plates}>
        {hungryFor.map(([slug, wish]) => {
          // A slug that finds no restaurant draws nothing, and the other plates move up. Changing
          // a slug in the data therefore removes its plate without an error.
          const one = PublicWebsiteEngine.getPublicRestaurantBySlug(slug);
          return (
            one && (
              <li key={one.id}>
                <button type="button" onClick={() => onNavigate("restaurants")}>
                  <Plate picture={one.heroImage} alt="" width={640} height={400} />
                  <span>
                    <b>{wish}</b>
                    <small>
                      {one.deliveryTimeMinutes} · {one.name}
                    </small>
                  </span>
                </button>
              </li>
            )
          );
        })}
      </ul>
      <section className={styles.offers} aria-label="Offers">
        {PublicWebsiteEngine.getPublicOffers().map((offer) => (
          <button key={offer.id} type="button" onClick={() => onNavigate("offers")}>
            <b>{offer.discountSummary}</b>
            <small>
              Sample code {offer.code} · until {dmy(offer.validUntil)}
            </small>
          </button>
        ))}
      </section>
    </>
  );
}
