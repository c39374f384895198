/*
 * Holds the navigation data of the dining site and draws nothing itself. The siteItems list pairs
 * a route with a label and an icon, and siteLinks groups further labels under headings. Both are
 * typed against PublicRouteId, so a mistyped route fails at compile time, while "as const" keeps
 * the literal values for whoever reads siteItems.
 */
import { BadgePercent, Download, Handshake, House, Info, LifeBuoy, Route, Scale, Soup } from "lucide-react";
import { legalNameOr } from "../../../config/legalEntity.ts";
import type { PublicRouteId } from "../../../utils/publicWebsite/index.ts";

/** The header's entries; a wide window shows the first six, a narrow one all of them in its menu. */
export const siteItems = [
  { route: "home", label: "Home", Icon: House },
  { route: "restaurants", label: "Restaurants", Icon: Soup },
  { route: "offers", label: "Offers", Icon: BadgePercent, badge: "HOT" },
  { route: "how-it-works", label: "How It Works", Icon: Route },
  { route: "download", label: "Get Apps", Icon: Download },
  { route: "partners", label: "Partner With Us", Icon: Handshake },
  { route: "about", label: "About", Icon: Info },
  { route: "support", label: "Support", Icon: LifeBuoy },
  { route: "legal", label: "Legal & Trust", Icon: Scale },
] as const satisfies readonly { route: PublicRouteId; label: string; Icon: typeof House; badge?: string }[];

/**
 * Besides the page routes a link may carry "cookies", so whoever draws these links has to handle
 * that value too.
 */
type Links = readonly (readonly [label: string, route: PublicRouteId | "cookies"])[];

/**
 * Several labels share one route, "legal" alone stands here three times, so only the label tells
 * the entries apart.
 */
export const siteLinks: readonly (readonly [title: string, links: Links])[] = [
  [
    "Discover",
    [
      ["Top Restaurants", "restaurants"],
      ["Dining Offers & Coupons", "offers"],
      ["How It Works", "how-it-works"],
      ["Download Festiqo App", "download"],
    ],
  ],
  [
    "Ecosystem",
    [
      ["Restaurant Partner Onboarding", "partners"],
      ["Delivery Fleet Rider Program", "partners"],
      ["Central App Launcher (4 Apps)", "download"],
    ],
  ],
  [
    "Trust & Legal",
    [
      ["Terms of Service", "legal"],
      ["Privacy Policy (DPDP Act)", "legal"],
      ["Cookie Preferences", "cookies"],
      ["Refund & Cancellation Policy", "legal"],
      ["Statutory Grievance Officer", "contact"],
      ["Customer Support & Tickets", "support"],
      [`About ${legalNameOr("Vornaxa")}`, "about"],
    ],
  ],
];
