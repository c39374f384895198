/** What the site is, who runs it, and what it does not do. */
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { FESTIQO_BRAND_CONFIG as brand } from "../../../utils/publicWebsite/index.ts";
import { PageHead, type SitePageProps } from "./PageHead.tsx";
import styles from "./Pages.module.css";

/**
 * Introduces the site in fixed questions and answers and sends the reader on to other pages. The
 * texts live in this constant as question and answer pairs, and the page turns each pair into one
 * section in the order written here. The names of the brand and of the entity that runs it come
 * from the shared brand configuration instead. The three keys at the foot hand route names to
 * onNavigate.
 */
const answers = [
  [
    "What is Festiqo?",
    "The dining side of Quenvo: a place to find restaurants, read their menus and see their offers. The restaurants behind it bill, cook and count their cash on the Quenvo counter.",
  ],
  [
    "How do the two belong together?",
    "A restaurant keeps one menu and one kitchen. What a guest orders at the table, by QR code or online reaches the same kitchen ticket, and the same bill.",
  ],
  [
    "What do you know of me?",
    "What you send us, and what you allow. Optional cookies stay off until you switch them on, and you can take that back at any time under Cookie Settings.",
  ],
  [
    "What is still to come?",
    "The rider app is in preparation, and the restaurants listed here are samples until the first partner kitchens take their places.",
  ],
] as const;

/**
 * The question serves as React's key, so no two entries may ask the same one. Nothing here holds
 * state.
 */
export const AboutPage = ({ onNavigate }: SitePageProps) => (
  <div className={styles.reading}>
    <PageHead label="About Festiqo" title="Good food needs a counter that works">
      {brand.brandName} is run by {brand.legalEntityName}.
    </PageHead>
    {answers.map(([question, answer]) => (
      <section key={question}>
        <h2>{question}</h2>
        <p>{answer}</p>
      </section>
    ))}
    <div className={styles.keys}>
      <Key onClick={() => onNavigate("how-it-works")}>How it works</Key>
      <Key onClick={() => onNavigate("partners")}>Work with us</Key>
      <Key onClick={() => onNavigate("contact")}>Contact</Key>
    </div>
  </div>
);
