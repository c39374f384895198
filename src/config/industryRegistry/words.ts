import type { IndustryColour, IndustryType, IndustryWords } from "./types.ts";

export const DEFAULT_INDUSTRY: IndustryType = "KIRANA_GENERAL_RETAIL";

/** Shades 400, 500, 600 and 950 of each pill colour. */
const shades: Record<IndustryColour, [s400: string, s500: string, s600: string, s950: string]> = {
  amber: ["#fbbf24", "#f59e0b", "#d97706", "#451a03"],
  blue: ["#60a5fa", "#3b82f6", "#2563eb", "#172554"],
  emerald: ["#34d399", "#10b981", "#059669", "#022c22"],
  purple: ["#c084fc", "#a855f7", "#9333ea", "#3b0764"],
  yellow: ["#facc15", "#eab308", "#ca8a04", "#422006"],
  rose: ["#fb7185", "#f43f5e", "#e11d48", "#4c0519"],
};

type Pill = Pick<IndustryWords, "accentBg" | "accentText" | "borderAccent">;
type Usual = "defaultUnit" | "purchases" | keyof Pill;
type Described = Omit<IndustryWords, "id" | Usual> & Partial<Pick<IndustryWords, Usual>>;

const percent10 = "1a";
const percent40 = "66";

function pillOf(color: IndustryColour): Pill {
  const [s400, s500, s600, s950] = shades[color];
  return {
    accentBg: `light-dark(${s500}${percent10}, ${s950}${percent40})`,
    accentText: `light-dark(${s600}, ${s400})`,
    borderAccent: `${s500}${percent40}`,
  };
}

/** In registry order. The first unit is the one proposed, unless another is named. */
const described: Record<IndustryType, Described> = {
  USED_CAR_DEALER_AUTO: {
    code: "AUTO",
    name: "Used Cars & Car Bazar",
    hindiName: "🚗 पुरानी गाड़ियां व कार बाज़ार",
    tagline: "RC, Chassis, Refurbishment, Fitting Labor & Bank Loan Disbursal",
    badge: "CAR DEALER EDITION",
    icon: "Car",
    color: "amber",
    itemSingular: "Gaadi / Car",
    inventoryTitle: "Fleet Inventory & Yard Stock",
    units: ["Gaadi", "Unit", "Vehicle"],
  },
  MOBILE_ELECTRONICS: {
    code: "MOBILE",
    name: "Mobile Shop & Electronics",
    hindiName: "📱 मोबाइल शॉप व इलेक्ट्रॉनिक्स",
    tagline: "15-Digit Dual IMEI, Job Cards, In-House EMI & Kiosk Screen Lock",
    badge: "MOBILE CARE EDITION",
    icon: "Smartphone",
    color: "blue",
    itemSingular: "Device / Piece",
    inventoryTitle: "IMEI-Wise Smartphone & Gadget Stock",
    units: ["Piece", "Box", "Set"],
  },
  KIRANA_GENERAL_RETAIL: {
    code: "KIRANA",
    name: "Kirana & Supermarket",
    hindiName: "🛒 किराना स्टोर व सुपरमार्केट",
    tagline: "5-Second Barcode Scan, Loose Aata/Dal, Expiry Alerts & Grahak Udhaar",
    badge: "KIRANA ZOVAZI EDITION",
    icon: "Store",
    color: "emerald",
    itemSingular: "Saman / Item",
    inventoryTitle: "Groceries & Household Goods",
    purchases: "Rashan",
    units: ["KG", "Gram", "Litre", "ML", "Packet", "Boori", "Piece"],
    defaultUnit: "Packet",
  },
  CLOTHING_GARMENTS: {
    code: "GARMENTS",
    name: "Clothing & Readymade Store",
    hindiName: "👔 कपड़ा व रेडीमेड गारमेंट्स",
    tagline: "Size Matrix (S/M/L/XL/XXL), Fabric Type, Color Variants & Exchange Slips",
    badge: "FASHION & APPAREL EDITION",
    icon: "Shirt",
    color: "purple",
    itemSingular: "Cloth / Dress",
    inventoryTitle: "Garment Hanger & Rack Stock",
    units: ["Piece", "Set", "Meter"],
  },
  FOOTWEAR_SHOES: {
    code: "SHOES",
    name: "Footwear & Shoe Store",
    hindiName: "👞 जूता व चप्पल शोरूम",
    tagline: "Article Numbers, Shoe Sizes (6 to 11), Gender Categories & Box Stock",
    badge: "FOOTWEAR EDITION",
    icon: "Footprints",
    color: "yellow",
    itemSingular: "Joota / Pair",
    inventoryTitle: "Box Stock & Display Wall Pairs",
    units: ["Pair", "Box"],
  },
  MEDICAL_PHARMACY: {
    code: "PHARMACY",
    name: "Medical Store & Pharmacy",
    hindiName: "💊 मेडिकल स्टोर व फार्मेसी",
    tagline: "Batch & Expiry Billing, Schedule H Register, Loose Tablets & Supplier Returns",
    badge: "MEDICAL & PHARMACY EDITION",
    icon: "Pill",
    color: "emerald",
    itemSingular: "Dawai / Medicine",
    inventoryTitle: "Medicine Racks & Batch Stock",
    units: ["Strip", "Tablet", "Bottle", "Tube", "Box", "Piece"],
  },
  JEWELLERY_SHOP: {
    code: "JEWELLERY",
    name: "Jewellery & Sona-Chandi Shop",
    hindiName: "💍 सोना-चांदी व ज्वेलरी शॉप",
    tagline: "Daily Sona-Chandi Rate, Net Weight, Making Charges, HUID & Old Gold Exchange",
    badge: "JEWELLERY EDITION",
    icon: "Gem",
    color: "amber",
    itemSingular: "Gehna / Ornament",
    inventoryTitle: "Ornament Trays & Hallmark Stock",
    units: ["Gram", "Piece", "Pair", "Set"],
  },
  COSMETICS_BEAUTY: {
    code: "COSMETICS",
    name: "Cosmetics & Beauty Store",
    hindiName: "💄 कॉस्मेटिक्स व श्रृंगार स्टोर",
    tagline: "Shade & Tone Variants, Expiry Alerts, Combo Gift Packs & Tester Stock",
    badge: "COSMETICS & BEAUTY EDITION",
    icon: "Sparkles",
    color: "rose",
    itemSingular: "Shringar / Product",
    inventoryTitle: "Shade-Wise Beauty Stock",
    units: ["Piece", "Box", "Set", "ML"],
  },
  FURNITURE_WOODEN: {
    code: "FURNITURE",
    name: "Furniture & Woodwork Shop",
    hindiName: "🪑 फर्नीचर व लकड़ी का काम",
    tagline: "Custom Size Orders, Wood & Polish, Advance Booking, Delivery & Fitting",
    badge: "FURNITURE & WOODWORK EDITION",
    icon: "Armchair",
    color: "yellow",
    itemSingular: "Furniture / Piece",
    inventoryTitle: "Showroom Pieces & Timber Stock",
    units: ["Piece", "Set", "Sq.Ft", "Cu.Ft"],
  },
  SALON_BEAUTY_PARLOUR: {
    code: "SALON",
    name: "Salon & Beauty Parlour",
    hindiName: "💇 सैलून व ब्यूटी पार्लर",
    tagline: "Appointments, Stylist Commission, Bridal Packages & Membership Cards",
    badge: "SALON & PARLOUR EDITION",
    icon: "Scissors",
    color: "purple",
    itemSingular: "Seva / Service",
    inventoryTitle: "Services & Parlour Products",
    units: ["Service", "Session", "Package", "Piece"],
  },
  CAR_DECOR_DETAILING: {
    code: "CAR_DECOR",
    name: "Car Decor & Detailing",
    hindiName: "🚗 कार डेकोर, सीट कवर व डिटेलिंग",
    tagline: "Android Screens, Custom Seat Covers, PPF/Ceramic & Fitting Labor",
    badge: "CAR ACCESSORIES EDITION",
    icon: "Wrench",
    color: "blue",
    itemSingular: "Part / Accessory",
    inventoryTitle: "Car Audio, Seat Covers & LED Stock",
    units: ["Piece", "Set", "Roll"],
  },
  REAL_ESTATE_BROKER: {
    code: "PROPERTY",
    name: "Real Estate Broker & Consultant",
    hindiName: "🏠 प्रॉपर्टी डीलर व रियल एस्टेट कंसल्टेंट",
    tagline: "Plots, Flats, Biyana Token Advances & 1-2% Brokerage Commission",
    badge: "PROPERTY CONSULTANT EDITION",
    icon: "Building",
    color: "emerald",
    itemSingular: "Property Listing",
    inventoryTitle: "Available Plots, Flats & Commercial Registry",
    units: ["Sq.Ft", "Sq.Yard", "Bigha", "Acre", "Flat"],
    defaultUnit: "Sq.Yard",
  },
  BOUTIQUE_TAILORING: {
    code: "BOUTIQUE",
    name: "Boutique & Designer Tailoring",
    hindiName: "👗 लेडीज बुटीक व डिज़ाइनर टेलरिंग",
    tagline: "Measurements Chart, Karigar Labor, Trial Dates & Delivery Slips",
    badge: "DESIGNER BOUTIQUE EDITION",
    icon: "Scissors",
    color: "purple",
    itemSingular: "Dress / Order",
    inventoryTitle: "Customer Unstitched Suits & Designer Fabrics",
    units: ["Suit", "Dress", "Lehenga", "Piece"],
  },
  SWEETS_BAKERY_FOOD: {
    code: "SWEETS",
    name: "Mithai, Bakery & Namkeen Store",
    hindiName: "🍬 मिठाई, बेकरी व नमकीन स्टोर",
    tagline: "Weight (KG/Gram) & Dabba POS, Freshness Batch Expiry, Shaadi & Party Advance Orders",
    badge: "SWEETS & BAKERY EDITION",
    icon: "Cake",
    color: "amber",
    accentText: "light-dark(#b45309, #fbbf24)",
    itemSingular: "Mithai / Box",
    inventoryTitle: "Fresh Counter Trays, Mithai Boxes & Namkeen Stock",
    purchases: "Rashan",
    units: ["KG", "Gram", "Box (Dabba)", "Piece", "Tray"],
  },
  RESTAURANT_CAFE_KESTRAVA: {
    code: "KESTRAVA_POS",
    name: "Restaurant, Cafe & Dhaba",
    hindiName: "🍽️ रेस्टोरेंट, कैफे व क्लाउड किचन",
    tagline: "Table Floor POS, Live Kitchen Display (KOT Bump Bar), Menu Stock Toggle & Daily/Monthly Profit",
    badge: "RESTAURANT KESTRAVA EDITION",
    icon: "UtensilsCrossed",
    color: "rose",
    // Orange beside the rose.
    accentBg: "light-dark(#f973161a, #43140766)",
    accentText: "light-dark(#be123c, #fb923c)",
    itemSingular: "Dish / Combo",
    inventoryTitle: "Kitchen Menu, Half/Full Portions & Live Availability",
    purchases: "Rashan",
    units: ["Plate (Full/Half)", "Piece", "Bowl", "Cup", "Glass", "Combo"],
  },
};

export const INDUSTRY_WORDS = Object.fromEntries(
  Object.entries(described).map(([id, words]) => [
    id,
    { id, defaultUnit: words.units[0], purchases: "Maal", ...pillOf(words.color), ...words },
  ]),
) as unknown as Readonly<Record<IndustryType, IndustryWords>>;

/** Kinds of shop without screens of their own: they work on a general shop's, under words that fit any goods. */
export const GENERAL_TRADES: ReadonlyMap<string, IndustryWords> = new Map(
  ["Hardware / Sanitary", "Wholesale / Distributor", "Services / Other"].map((name) => [
    name,
    {
      ...INDUSTRY_WORDS[DEFAULT_INDUSTRY],
      code: "DUKAN",
      name,
      badge: `${name.toUpperCase()} EDITION`,
      purchases: "Maal",
      units: ["Piece", "Box", "Set", "Meter", "KG", "Litre"],
      defaultUnit: "Piece",
    },
  ]),
);

const soldSingly = new Set<IndustryType>([
  "USED_CAR_DEALER_AUTO",
  "MOBILE_ELECTRONICS",
  "JEWELLERY_SHOP",
  "FURNITURE_WOODEN",
  "REAL_ESTATE_BROKER",
  "BOUTIQUE_TAILORING",
]);

/** Each phone has its IMEI, each ornament its HUID, and a bed stands there once. */
export const sellsSinglePieces = (industry: IndustryType): boolean => soldSingly.has(industry);

/** Phones and cars are sold over months; their shops see what instalments bring. */
export const sellsOnInstalments = (industry: IndustryType): boolean =>
  industry === "MOBILE_ELECTRONICS" || industry === "USED_CAR_DEALER_AUTO";
