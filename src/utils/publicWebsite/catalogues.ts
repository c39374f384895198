/** What the dining site shows: the platform's apps, restaurants, offers, and the ways to work with it. */
import { istDayKey } from "../../shared/days.ts";
import { pictureUrl } from "./brand.ts";

export type PublicAppType = "CUSTOMER" | "RESTAURANT" | "DELIVERY" | "ADMIN";

export interface PublicApp {
  appId: string;
  appName: string;
  shortName: string;
  tagline: string;
  description: string;
  appType: PublicAppType;
  /** Of the icon on the app's card. */
  iconName: string;
  /** Where a browser opens it. */
  webUrl: string;
  pwaUrl: string;
  androidUrl?: string;
  iosUrl?: string;
  enabled: boolean;
  displayOrder: number;
  publicVisibility: boolean;
  badge: string;
  releaseStatus: "LIVE_WEB" | "ACTIVE" | "COMING_SOON";
  version: string;
  primaryFeatures: readonly string[];
}

const listed = { pwaUrl: "/manifest.json", enabled: true, publicVisibility: true };

export const PUBLIC_APPS_CATALOG: readonly PublicApp[] = [
  {
    ...listed,
    appId: "app_festiqo_consumer",
    appName: "Festiqo Plates",
    shortName: "Festiqo Consumer",
    tagline: "Meals from the kitchens around you",
    description: "Find a local eatery, read its menu and see what a meal costs before you order.",
    appType: "CUSTOMER",
    iconName: "ShoppingBag",
    webUrl: "/restaurants",
    displayOrder: 1,
    badge: "WEB LIVE",
    releaseStatus: "LIVE_WEB",
    version: "v27.0.0",
    primaryFeatures: [
      "Menus across restaurants",
      "Live order and kitchen tracking",
      "Saved addresses, seen by you alone",
      "GST and delivery charges spelt out",
    ],
  },
  {
    ...listed,
    appId: "app_quenvo_restaurant",
    appName: "Quenvo Outlet Till",
    shortName: "Merchant Partner",
    tagline: "The restaurant's own counter",
    description: "Table billing, kitchen order tickets, the digital menu and the day's cash in one till.",
    appType: "RESTAURANT",
    iconName: "UtensilsCrossed",
    webUrl: "/restaurant-partner",
    displayOrder: 2,
    badge: "PARTNER PORTAL",
    releaseStatus: "ACTIVE",
    version: "v11.4.0",
    primaryFeatures: [
      "Billing on several counters",
      "KOTs straight to the kitchen",
      "Menu add-ons and modifiers",
      "Thermal printer bridge",
    ],
  },
  {
    ...listed,
    appId: "app_festiqo_delivery_fleet",
    appName: "Festiqo Rider Desk",
    shortName: "Delivery Riders",
    tagline: "For those who bring the food",
    description: "Live assignment of deliveries, the way to the door, and a one-time code for the handover.",
    appType: "DELIVERY",
    iconName: "Truck",
    webUrl: "/download",
    displayOrder: 3,
    badge: "COMING SOON",
    releaseStatus: "COMING_SOON",
    version: "v1.0.0-PREVIEW",
    primaryFeatures: [
      "Automatic assignment",
      "Safe handover by one-time code",
      "Earnings tracker",
      "Turn-by-turn navigation",
    ],
  },
  {
    ...listed,
    appId: "app_tolvenu_admin_suite",
    appName: "Tolvenu Command Deck",
    shortName: "Enterprise Admin",
    tagline: "The platform's own desk",
    description: "Business profiles, complaints and customers' trust, and the legal log in one console.",
    appType: "ADMIN",
    iconName: "ShieldCheck",
    webUrl: "/dashboard",
    displayOrder: 4,
    badge: "SECURE CONSOLE",
    releaseStatus: "ACTIVE",
    version: "v26.0.0",
    primaryFeatures: [
      "Business profiles",
      "Every shop's records kept apart",
      "Grievance and trust desk",
      "Legal audits",
    ],
  },
];

/** What everybody may know of a restaurant: never its staff, suppliers or margins. */
export interface PublicRestaurant {
  id: string;
  businessId: string;
  name: string;
  /** Its public path is "/restaurants/" and this. */
  slug: string;
  tagline: string;
  cuisineTypes: readonly string[];
  rating: number;
  reviewCount: number;
  /** As it is shown: "25-35 min". */
  deliveryTimeMinutes: string;
  /** Rupees. */
  minOrderAmount: number;
  isPureVeg: boolean;
  priceTier: "₹" | "₹₹";
  readonly heroImage: string;
  isOpen: boolean;
  addressSummary: string;
  city: string;
  featuredBadge?: string;
  isPubliclyVisible: boolean;
}

const inDelhi = { isOpen: true, city: "New Delhi", isPubliclyVisible: true };

/** Samples: they show how a listing looks until partner kitchens take their places. */
export const PUBLIC_FEATURED_RESTAURANTS: readonly PublicRestaurant[] = [
  {
    ...inDelhi,
    id: "rest_pub_01",
    businessId: "biz_delhi_retail_01",
    name: "Saffron Sweets & Tandoor House",
    slug: "saffron-sweets-house",
    tagline: "Jalebi, gulab jamun and tandoor plates, made through the day",
    cuisineTypes: ["North Indian", "Sweets & Desserts", "Street Food"],
    rating: 4.8,
    reviewCount: 420,
    deliveryTimeMinutes: "25-35 min",
    minOrderAmount: 199,
    isPureVeg: false,
    priceTier: "₹₹",
    get heroImage() {
      return pictureUrl("images/public/mithai.svg");
    },
    addressSummary: "Main Market, East Zone",
    featuredBadge: "BESTSELLER",
  },
  {
    ...inDelhi,
    id: "rest_pub_02",
    businessId: "biz_kebab_court_02",
    name: "Charcoal Kebab Court",
    slug: "charcoal-kebab-court",
    tagline: "Seekh and tikka from the coals, biryani from the handi",
    cuisineTypes: ["Mughlai", "Biryani", "Kebabs"],
    rating: 4.6,
    reviewCount: 285,
    deliveryTimeMinutes: "30-40 min",
    minOrderAmount: 249,
    isPureVeg: false,
    priceTier: "₹₹",
    get heroImage() {
      return pictureUrl("images/public/kebab.svg");
    },
    addressSummary: "Central Plaza, Central Zone",
    featuredBadge: "TRENDING",
  },
  {
    ...inDelhi,
    id: "rest_pub_03",
    businessId: "biz_green_leaf_03",
    name: "Green Leaf Thali Kitchen",
    slug: "green-leaf-thali",
    tagline: "A full thali of dal, sabzi, roti, rice and one sweet",
    cuisineTypes: ["Pure Veg", "Thali", "Rajasthani"],
    rating: 4.9,
    reviewCount: 512,
    deliveryTimeMinutes: "20-30 min",
    minOrderAmount: 149,
    isPureVeg: true,
    priceTier: "₹",
    get heroImage() {
      return pictureUrl("images/public/thali.svg");
    },
    addressSummary: "Old Bazaar, West Zone",
    featuredBadge: "100% PURE VEG",
  },
  {
    ...inDelhi,
    id: "rest_pub_04",
    businessId: "biz_dosa_corner_04",
    name: "Coastal Dosa Corner",
    slug: "coastal-dosa-corner",
    tagline: "Crisp dosa, soft idli, and sambar since the early morning",
    cuisineTypes: ["South Indian", "Breakfast", "Fast Food"],
    rating: 4.7,
    reviewCount: 340,
    deliveryTimeMinutes: "20-30 min",
    minOrderAmount: 129,
    isPureVeg: true,
    priceTier: "₹",
    get heroImage() {
      return pictureUrl("images/public/dosa.svg");
    },
    addressSummary: "Ring Road, South Zone",
    featuredBadge: "TOP RATED",
  },
];

export type OfferCategory = "FIRST_ORDER" | "DELIVERY" | "RESTAURANT";

export interface PublicOffer {
  id: string;
  /** Upper-case letters, digits and underscores. */
  code: string;
  title: string;
  description: string;
  discountSummary: string;
  discountPercent?: number;
  /** Rupees, as is the smallest order. */
  maxDiscount?: number;
  minOrderAmount: number;
  /** YYYY-MM-DD, the last day. */
  readonly validUntil: string;
  terms: readonly string[];
  isPublic: boolean;
  category: OfferCategory;
}

/** Nobody renews a sample, so it holds to the end of the year in which it is read, for the first time in 2026. */
const endOfYear = (): string => `${Math.max(2026, Number(istDayKey().slice(0, 4)))}-12-31`;

export const PUBLIC_OFFERS_CATALOG: readonly PublicOffer[] = [
  {
    id: "off_welcome50",
    code: "FESTIQO50",
    title: "Flat 50% Off on First Order",
    description: "A welcome discount on your first meal order.",
    discountSummary: "50% OFF up to ₹100",
    discountPercent: 50,
    maxDiscount: 100,
    minOrderAmount: 199,
    get validUntil() {
      return endOfYear();
    },
    terms: [
      "Valid only on first online order",
      "Cannot be combined with partner promo codes",
      "Applicable on select eateries",
    ],
    isPublic: true,
    category: "FIRST_ORDER",
  },
  {
    id: "off_freedel",
    code: "FREEDEL",
    title: "Free Delivery Weekend Fiesta",
    description: "No delivery fee above ₹299 at Festiqo's verified kitchens.",
    discountSummary: "100% Free Delivery",
    minOrderAmount: 299,
    get validUntil() {
      return endOfYear();
    },
    terms: ["Order value must be ₹299 before tax", "Delivery distance within 7 km"],
    isPublic: true,
    category: "DELIVERY",
  },
  {
    id: "off_mithai20",
    code: "SWEET20",
    title: "Flat 20% Off on Sweets & Desserts",
    description: "For festival sweets and gift hampers.",
    discountSummary: "20% OFF up to ₹250",
    discountPercent: 20,
    maxDiscount: 250,
    minOrderAmount: 499,
    get validUntil() {
      return endOfYear();
    },
    terms: ["Valid on sweet shops and bakeries", "Valid on prepaid orders only"],
    isPublic: true,
    category: "RESTAURANT",
  },
];

export interface PartnerTrack {
  trackId: string;
  title: string;
  targetAudience: "RESTAURANT" | "DELIVERY";
  shortDescription: string;
  detailedDescription: string;
  commissionSummary: string;
  keyBenefits: readonly string[];
  ctaLabel: string;
  ctaActionUrl: string;
  badge: string;
}

export const PUBLIC_PARTNER_TRACKS: readonly PartnerTrack[] = [
  {
    trackId: "track_restaurant",
    title: "Restaurant & Eatery Partner",
    targetAudience: "RESTAURANT",
    shortDescription: "Kitchen billing and digital orders for your restaurant.",
    detailedDescription:
      "Run the cloud POS at your counter, send KOTs to the kitchen by themselves, take orders by table QR code, and get your money quickly.",
    commissionSummary: "A flat, low commission and no onboarding charges.",
    keyBenefits: [
      "POS and KOT included",
      "Table QR and takeaway",
      "No hidden surcharges",
      "Bank settlement within 24 hours",
    ],
    ctaLabel: "Register Restaurant",
    ctaActionUrl: "/restaurant-partner",
    badge: "POPULAR",
  },
  {
    trackId: "track_delivery",
    title: "Delivery Fleet Partner",
    targetAudience: "DELIVERY",
    shortDescription: "Flexible shifts and daily payouts for riders.",
    detailedDescription:
      "The rider app is coming: shifts when they suit you, verified safety on the road and the shortest way to the door.",
    commissionSummary: "Fees per drop, with peak, weekend and monsoon bonuses.",
    keyBenefits: ["Part-time or full-time shifts", "Daily UPI payout", "Accident medical cover", "Festive incentives"],
    ctaLabel: "Join Delivery Fleet",
    ctaActionUrl: "/download",
    badge: "EARN DAILY",
  },
];
