/** What kind of shop a business is, and what the program says and asks because of it. */

export type IndustryType =
  | "USED_CAR_DEALER_AUTO"
  | "MOBILE_ELECTRONICS"
  | "KIRANA_GENERAL_RETAIL"
  | "CLOTHING_GARMENTS"
  | "FOOTWEAR_SHOES"
  | "MEDICAL_PHARMACY"
  | "JEWELLERY_SHOP"
  | "COSMETICS_BEAUTY"
  | "FURNITURE_WOODEN"
  | "SALON_BEAUTY_PARLOUR"
  | "CAR_DECOR_DETAILING"
  | "REAL_ESTATE_BROKER"
  | "BOUTIQUE_TAILORING"
  | "SWEETS_BAKERY_FOOD"
  | "RESTAURANT_CAFE_KESTRAVA";

export type IndustryColour = "amber" | "blue" | "emerald" | "purple" | "yellow" | "rose";

/** Names, words, units and colours of one kind of shop. */
export interface IndustryWords {
  id: IndustryType;
  /** Short edition code, as in bill numbers. */
  code: string;
  name: string;
  /** One glyph, a blank, then the name in Hindi. */
  hindiName: string;
  tagline: string;
  badge: string;
  icon: string;
  color: IndustryColour;
  /** Ground, text and border of the profile's pill, as CSS colours that follow light and dark mode. */
  accentBg: string;
  accentText: string;
  borderAccent: string;
  itemSingular: string;
  inventoryTitle: string;
  /** What comes from its vendors. */
  purchases: string;
  units: readonly string[];
  defaultUnit: string;
}

/** Everything that the registry knows of one kind of shop. */
export interface IndustryProfile extends IndustryWords {
  billingFields: readonly IndustryBillingField[];
  dashboardMetrics: readonly IndustryDashboardMetric[];
  sidebarNav: readonly IndustryNavEntry[];
  sampleInventory: readonly IndustrySampleItem[];
}

/** A detail that a bill of this kind of shop records beyond name, price, quantity, unit and GST. */
export interface IndustryBillingField {
  /** Under which the value is stored in a bill line's `industryData`. */
  key: string;
  label: string;
  hindiLabel: string;
  type: "text" | "number" | "select" | "date" | "boolean";
  placeholder?: string;
  options?: readonly string[];
  /** What most of them are. A bill begins without it, or every back cover would be said to hold 256 GB. */
  defaultValue?: string | boolean;
  required?: true;
  suffix?: string;
  /** What it says of the customer's money. A bill only writes it down; the totals are made without it. */
  money?: DetailMoney;
  /** Of the customer's visit and not of one thing: it stays for the next thing on his bill. */
  ofVisit?: true;
}

/** Paid before; taken off as a discount or for something given in exchange; charged on top; paid in instalments. */
export type DetailMoney = "ADVANCE" | "DISCOUNT" | "EXCHANGE" | "CHARGE" | "EMI";

export interface IndustryNavEntry {
  /** The view that the entry opens. */
  id: string;
  hindiTitle: string;
  englishSub: string;
  icon: string;
  badge?: string;
  /** A CSS colour, under white text. */
  badgeColor?: string;
}

export interface IndustrySampleItem {
  id: string;
  name: string;
  price: number;
  gstRate: 0 | 5 | 12 | 18;
  unit: string;
  details: Readonly<Record<string, string | number>>;
}

/** The figures that dashboard cards read; whatever is missing shows a sample figure. */
export interface IndustryDashboardState {
  businessId?: string;
  summary?: {
    todaySales?: number;
    invoiceCount?: number;
    cashInHand?: number;
    totalUdhaar?: number;
    customersWithUdhaar?: number;
  };
  usedCars?: readonly { status?: string; totalCostPrice?: number; netMargin?: number }[];
}

export interface IndustryMetricValue {
  value: string;
  subtext: string;
  pill: string;
}

export interface IndustryDashboardMetric {
  id: string;
  title: string;
  subTitle: string;
  colorScheme: IndustryColour | "indigo";
  icon: string;
  calculateValue(state?: IndustryDashboardState): IndustryMetricValue;
}
