/** The same meal seen by those who eat it, cook it and carry it: four steps each. */
import {
  BellRing,
  Bike,
  ChefHat,
  ClipboardList,
  Landmark,
  MapPinned,
  Navigation,
  PackageCheck,
  QrCode,
  ReceiptText,
  SlidersHorizontal,
  Soup,
  Store,
} from "lucide-react";
import { useState } from "react";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import { PageHead, type SitePageProps } from "./PageHead.tsx";
import styles from "./Pages.module.css";

/**
 * Explains the service in four steps to one of three audiences at a time. The chosen value is the
 * page's only state: it selects one entry of a table, and that entry supplies the steps, the
 * wording of the button and the route the button opens. Tabs change the value and the rest follows
 * from it. A further audience has to be added to this type, to the tabs and to the table.
 */
type Audience = "DINER" | "RESTAURANT" | "DELIVERY";

/**
 * The tabs in their order on screen. Thanks to "as const" the values stay literals and fit
 * Audience; as plain strings they would not be accepted.
 */
const audiences = [
  { value: "DINER", label: "For Diners" },
  { value: "RESTAURANT", label: "For Restaurant Owners" },
  { value: "DELIVERY", label: "For Delivery Fleet" },
] as const;

/**
 * The icon is stored as a component, not as a drawn element, so the page sets its size and hides
 * it from screen readers in one place.
 */
type Step = readonly [title: string, text: string, Icon: typeof Soup];

/**
 * The Record type demands an entry for each audience, so the lookup by audience cannot come back
 * empty. Titles must differ within one list of steps, since they are the React keys. The order is
 * the numbering, and the route goes to onNavigate as written; restaurant owners and riders share
 * "partners".
 */
const ways: Readonly<Record<Audience, { steps: readonly Step[]; button: string; route: string }>> = {
  DINER: {
    steps: [
      [
        "Browse Verified Eateries",
        "See photos, accurate prices and diet tags such as pure vegetarian, and whether the food-safety licence is confirmed.",
        Soup,
      ],
      [
        "Customize Your Order",
        "Choose portions, how spicy, gravies and desserts, while the cart adds up beside them.",
        SlidersHorizontal,
      ],
      [
        "Transparent Bill & Consent",
        "The bill shows food, GST, delivery fee and discounts one by one, with no hidden platform markup.",
        ReceiptText,
      ],
      [
        "Kitchen KOT & Fast Delivery",
        "The kitchen gets its thermal ticket at once, and a contactless OTP confirms the drop-off.",
        ChefHat,
      ],
    ],
    button: "Explore Menu Catalog Now",
    route: "restaurants",
  },
  RESTAURANT: {
    steps: [
      [
        "Instant Cloud POS Setup",
        "Sign up for the merchant POS in five minutes; set up counters, thermal receipt printers and table numbers.",
        Store,
      ],
      [
        "Digital Menu & QR Tables",
        "Upload dish prices and combos, and print table QR codes for orders from the table and takeaway.",
        QrCode,
      ],
      [
        "Live Kitchen Order Tickets (KOT)",
        "Online and dine-in orders go to the kitchen's screen or printer.",
        ClipboardList,
      ],
      [
        "Daily Bank Settlements",
        "Revenue is settled daily to your verified bank account, with GST reports and ledgers.",
        Landmark,
      ],
    ],
    button: "Onboard Your Restaurant",
    route: "partners",
  },
  DELIVERY: {
    steps: [
      [
        "Smart Order Assignment",
        "Requests come by nearness to the restaurant, in shifts that you choose yourself.",
        BellRing,
      ],
      ["Swift Kitchen Pickup", "Check the packaging and the order id before you ride.", PackageCheck],
      ["Turn-by-Turn Navigation", "Local routes guide you to the door.", Navigation],
      [
        "Contactless OTP & Daily Pay",
        "The customer's OTP confirms the drop-off, and the day's pay goes to your UPI.",
        MapPinned,
      ],
    ],
    button: "Join Festiqo Delivery Fleet",
    route: "partners",
  },
};

/**
 * Step numbers come from the position in the list: index 0 reads "Step 1" and index 3 "Step 4", so
 * moving a step renumbers it. Only the delivery view gives its button an icon; for the others the
 * expression is false.
 */
export function HowItWorksPage({ onNavigate }: SitePageProps) {
  // Diners come first on each visit, as the choice is kept in this component alone.
  const [audience, setAudience] = useState<Audience>("DINER");
  // Taken from the same entry in one go, so the steps, the button's text and its destination
  // cannot belong to different audiences.
  const { steps, button, route } = ways[audience];
  return (
    <>
      <PageHead label="Transparent Lifecycle Overview" title="How Festiqo Coordinates Dining Commerce">
        One order links a hungry diner, a neighbourhood kitchen and a rider. Here is what each of them does.
      </PageHead>
      <Tabs<Audience> label="Who you are" items={audiences} value={audience} onChange={setAudience} />
      <ol className={styles.steps}>
        {steps.map(([title, text, Icon], at) => (
          <li key={title}>
            <p className={styles.step}>
              <Icon size={20} aria-hidden /> Step {at + 1}
            </p>
            <h2>{title}</h2>
            <p>{text}</p>
          </li>
        ))}
      </ol>
      <div className={styles.next}>
        <MainButton icon={audience === "DELIVERY" && <Bike size={20} aria-hidden />} onClick={() => onNavigate(route)}>
          {button}
        </MainButton>
      </div>
    </>
  );
}
