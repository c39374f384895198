/**
 * Four figures that each kind of shop wants to see first. Fixed figures are samples; so is what a live one shows
 * while nothing feeds it.
 */
import { groupIndian, sumOf } from "../../shared/money.ts";
import { getDashboardStats } from "../../utils/restaurantOmniEngine/figures.ts";
import type { IndustryDashboardMetric, IndustryDashboardState, IndustryType } from "./types.ts";

/** Id, title, subtitle, colour, icon, value, subtext and pill; a star stands for a live figure. */
const cards: Record<IndustryType, string> = {
  USED_CAR_DEALER_AUTO: `
fleet_count | CARS IN FLEET | Yard Yard Mein Gaadiyan | amber | Car | * | Ready for Test Drive | Active Stock
invested_capital | INVESTED FLEET CAPITAL | Khareed + Fitting Kharcha | blue | IndianRupee | * | Refurbished Inventory Value | Capital
loan_disbursals | BANK FINANCE PIPELINE | Sahyog, Pragati & Bharosa Bank | indigo | CreditCard | ₹18.40 Lakh | 4 Cases Under Disbursal | Loan Disbursal
monthly_dealer_profit | NET DEALER PROFIT | Is Mahine Ka Asli Munafa | emerald | TrendingUp | * | After Labor & Detailing Costs | +24.5% Margin`,
  MOBILE_ELECTRONICS: `
mob_sales | TODAYS MOBILE SALES | Smartphones & Smartwatches | blue | Smartphone | * | 6 Phones Handed Over | Today Revenue
imei_in_stock | PHONES IN DISPLAY | Barcode / IMEI Verified | indigo | CreditCard | 42 Handsets | Nova, Tara, Zeal & Orbit | Active Devices
active_emi_kisht | ACTIVE EMI RECEIVABLES | Monthly Kisht Collection | amber | Lock | ₹1.18 Lakh | 28 Customer Kisht Accounts | Financed
repair_job_cards | REPAIRS ON BENCH | Display & Motherboard Jobs | emerald | Wrench | 9 Job Cards | ₹14,500 Estimated Labor | Lab Ready`,
  KIRANA_GENERAL_RETAIL: `
kirana_sales | AAJ KI KUL BIKRI | Cash, UPI & Udhaar Counter | emerald | TrendingUp | * | * | Today POS
cash_galla | GALLAY MEIN CASH | Cash in Counter Drawer | blue | IndianRupee | * | Opening + Cash Sales - Kharcha | Cash in Hand
market_udhaar | MOHALLE KA UDHAAR | Pending Customer Khata | rose | BookOpen | * | * | Market Khata
low_stock_expiry | LOW STOCK & EXPIRY | Refill Reorder Alerts | amber | AlertTriangle | 6 Items Low | Mustard Oil & Sugar Running Out | Restock Alert`,
  CLOTHING_GARMENTS: `
garm_sales | TODAYS APPAREL SALES | Festive & Daily Collections | purple | Receipt | ₹52,800 | 24 Pieces Billed | Today Sales
rack_inventory | PIECES ON RACKS | Size & Color Breakdown | blue | Package | 640 Pieces | Kurta, Shirts, Jeans & Suits | Rack Stock
exchange_slips | EXCHANGES & TRIALS | 30-Day Size Exchange Window | amber | RotateCcw | 3 Exchanges | L to XL Replacements | Exchange Policy
dead_stock_discount | OLD SEASON CLEARANCE | Summer Clearance Stock | rose | Percent | 45 Pieces | Flat 30% Clearance Recommended | Clearance`,
  FOOTWEAR_SHOES: `
shoe_sales | TODAYS FOOTWEAR BIKRI | Pairs Sold Today | yellow | Receipt | ₹34,600 | 19 Pairs Sold | Today Sales
box_inventory | TOTAL SHOE BOXES | In Godown & Shelf | blue | Package | 412 Pairs | Sizes 6 to 11 Available | Box Stock
size_missing | OUT-OF-STOCK SIZES | Sizes 7 & 8 Running Low | amber | AlertTriangle | 8 Fast Articles | Need Immediate Restock | Replenish
defective_warranty | DEFECTIVE / PAIR REPLACEMENT | Vendor Return Ledger | rose | RotateCcw | 2 Pairs | Sent to Kadam Distributor | Supplier RTV`,
  MEDICAL_PHARMACY: `
medical_sales | AAJ KI DAWAI BIKRI | Cash, UPI & Udhaar Counter | emerald | TrendingUp | * | * | Today POS
near_expiry | NEAR-EXPIRY BATCHES | Next 30 / 60 / 90 Days | rose | AlertTriangle | 12 Batches | 5 Expire Within 30 Days | Expiry Alert
schedule_h_register | SCHEDULE H REGISTER | Prescription Medicines Today | indigo | Pill | 9 Entries | Doctor Name Recorded | Register
supplier_returns | SUPPLIER EXPIRY RETURNS | Debit Notes in Process | amber | RotateCcw | ₹8,400 | 3 Distributors | Returns`,
  JEWELLERY_SHOP: `
jewellery_sales | AAJ KI SHOWROOM BIKRI | Gold, Silver & Stones | amber | Gem | * | * | Today Sales
ornament_stock | ORNAMENT STOCK | Hallmark Trays in Showcase | blue | Package | 1,860 Gram | 22K, 18K & Silver | Showcase
karigar_metal | METAL WITH KARIGARS | Issued for Making | indigo | Scale | 240 Gram | With 3 Karigars | Metal Issue
old_gold | PURANA SONA EXCHANGE | Received This Month | emerald | RotateCcw | 86 Gram | 11 Exchange Vouchers | Exchange`,
  COSMETICS_BEAUTY: `
cosmetics_sales | AAJ KI COSMETICS SALE | Counter Sale Today | rose | TrendingUp | * | * | Today POS
shade_stock | SHADES IN STOCK | Lipstick, Nail & Foundation | purple | Package | 320 Shades | Testers Kept Apart | Shade Stock
cosmetics_expiry | EXPIRY ALERTS | Next 90 Days | amber | AlertTriangle | 9 Products | Offer as Combo Packs | Expiry Alert
gift_packs | COMBO GIFT PACKS | Festive & Wedding Packs | emerald | Gift | 24 Packs | Ready on the Shelf | Combos`,
  FURNITURE_WOODEN: `
furniture_orders | CUSTOM ORDERS RUNNING | Carpentry, Polish & Upholstery | yellow | Hammer | 11 Orders | 4 Ready for Delivery | Workshop
booking_advances | BOOKING ADVANCES | Received on Running Orders | blue | IndianRupee | ₹1.35 Lakh | Balance on Delivery | Advance
deliveries_due | DELIVERIES THIS WEEK | With Home Fitting | amber | Truck | 6 Deliveries | 2 Fitters Assigned | Delivery
showroom_stock | SHOWROOM PIECES | Ready to Sell | emerald | Package | 58 Pieces | Beds, Sofas & Tables | Ready Stock`,
  SALON_BEAUTY_PARLOUR: `
salon_sales | AAJ KI SALON KAMAI | Services, Packages & Products | purple | TrendingUp | * | * | Today Sales
appointments | AAJ KE APPOINTMENTS | Chairs & Stylists | rose | Calendar | 14 Bookings | 3 Bridal Trials | Appointments
stylist_commission | STYLIST COMMISSION | Earned Today | amber | IndianRupee | ₹1,240 | For 4 Stylists | Commission
memberships | ACTIVE MEMBERSHIPS | Packages & Cards | emerald | CreditCard | 62 Members | 5 Renewals Due | Members`,
  CAR_DECOR_DETAILING: `
decor_sales | TODAYS DECOR BILLING | Accessories & Fitting Revenue | blue | Receipt | ₹48,200 | 7 Cars Upgraded Today | Today Sales
fitting_bays | CARS ON FITTING BAYS | Android Screen & Matting Jobs | amber | Wrench | 3 Cars in Bay | Toofan, Lehar & Sagar | In Fitting
fitter_commissions | ELECTRICIAN / FITTER PAYOUT | Fitting Labor Collected for Staff | indigo | IndianRupee | ₹4,400 | Distributed to 2 Technicians | Labor Payout
accessory_stock | HIGH-VALUE SCREENS & LEDS | Dhwani, Gunj & Taal Stock | emerald | Package | ₹5.40 Lakh | 84 Units in Showcase | In Stock`,
  REAL_ESTATE_BROKER: `
active_listings | ACTIVE INWARD LISTINGS | Verified Plots & Flats in Area | emerald | Building | 48 Properties | Plots, Kothis & Flats | Listings
biyana_held | BIYANA TOKEN ADVANCE | Deals Under Agreement | blue | IndianRupee | ₹24.50 Lakh | Held in Escrow for 3 Deals | Biyana Tokens
commission_pipeline | COMMISSION PIPELINE | Expected 1% - 2% Brokerage | indigo | TrendingUp | ₹4.20 Lakh | Registry Scheduled This Month | Commission
buyer_leads | ACTIVE BUYER ENQUIRIES | Ready Cash & Loan Buyers | amber | Users | 31 Serious Buyers | Matching Inventory in System | Buyer Queue`,
  BOUTIQUE_TAILORING: `
boutique_orders | ORDERS ON CUTTING TABLE | Under Master & Karigars | purple | Scissors | 18 Suits / Gowns | 6 Trials Scheduled Today | Active Stitching
today_trials | TRIALS READY TODAY | Customer Fitting Sessions | rose | Sparkles | 6 Trials | WhatsApp Alerts Dispatched | Trial Alert
karigar_payouts_due | KARIGAR LABOR ACCRUED | Silai Majdoori Payable | amber | IndianRupee | ₹9,850 | To 3 Master Tailors | Labor Due
boutique_revenue | MONTHLY STITCHING REVENUE | Silai + Fabric Margins | emerald | TrendingUp | ₹74,500 | 48 Orders Completed | Monthly Margin`,
  SWEETS_BAKERY_FOOD: `
sweets_today_sale | AAJ KI MITHAI & BAKERY SALE | Counter Weight & Box Billing | emerald | TrendingUp | * | * | Counter POS
sweets_tray_stock | FRESH COUNTER & TRAY STOCK | Kaju Katli, Rasmalai, Cakes | amber | Package | 38 Varieties | Kaju Katli, Rasmalai, Cakes | Fresh Batch
sweets_advance_orders | ADVANCE PARTY / SHAADI ORDERS | Festival & Bulk Dabba Bookings | blue | Calendar | 6 Pending Boxes | ₹14,500 Advance Received | Scheduled
sweets_net_profit | AAJ KA NET MUNAFA | Raw Material & Karigar Deducted | indigo | Banknote | ₹9,120 | Raw Material & Karigar Deducted | Kitchen Margin`,
  RESTAURANT_CAFE_KESTRAVA: `
rest_today_selling | AAJ KI TOTAL SELLING (DINE-IN + TAKEAWAY) | Live Table, Parcel & Online Counter | emerald | TrendingUp | * | * | Dine-In + Parcel
rest_active_tables_kots | ACTIVE TABLES & RUNNING KOTS | Tables Occupied & Kitchen Orders | rose | Flame | * | * | Live Floor
rest_menu_availability | MENU AVAILABILITY STATUS | 1-Tap Available / Sold Out Sync | amber | UtensilsCrossed | * | * | Menu Sync
rest_net_profit | AAJ KA ASLI NET PROFIT | Raw Material, Gas & Staff Deducted | indigo | Banknote | * | Raw Material, Gas & Staff Deducted | Kitchen Margin`,
};

type Figure = (state: IndustryDashboardState) => string;
type SummaryField = keyof NonNullable<IndustryDashboardState["summary"]>;

const rupeeText = (amount: number) => `₹${groupIndian(amount, "upToThree")}`;
const lakhText = (amount: number) => `₹${(amount / 100_000).toFixed(2)} Lakh`;

const summaryOr =
  (field: SummaryField, sample: number, show: (figure: number) => string): Figure =>
  ({ summary }) =>
    show(summary?.[field] || sample);
const sales = (sample: number) => summaryOr("todaySales", sample, rupeeText);
const bills = (sample: number, words = "Bills Banaye") =>
  summaryOr("invoiceCount", sample, (count) => `${count} ${words}`);

const restaurant =
  (show: (stats: ReturnType<typeof getDashboardStats>) => string): Figure =>
  ({ businessId }) =>
    show(getDashboardStats(businessId ?? "biz_demo_restaurant"));

const live: Record<string, { value?: Figure; subtext?: Figure }> = {
  fleet_count: {
    value: ({ usedCars = [] }) => `${usedCars.filter((deal) => deal.status !== "SOLD").length || 14} Gaadiyan`,
  },
  invested_capital: {
    value: ({ usedCars = [] }) => lakhText(sumOf(usedCars, (deal) => deal.totalCostPrice || 285_000) || 4_850_000),
  },
  monthly_dealer_profit: {
    value: ({ usedCars = [] }) => rupeeText(sumOf(usedCars, (deal) => deal.netMargin || 32_000) || 164_000),
  },
  mob_sales: { value: sales(64_200) },
  kirana_sales: { value: sales(38_400), subtext: bills(82) },
  cash_galla: { value: summaryOr("cashInHand", 18_950, rupeeText) },
  market_udhaar: {
    value: summaryOr("totalUdhaar", 42_800, rupeeText),
    subtext: summaryOr("customersWithUdhaar", 19, (people) => `${people} Grahakon Ka Baaki`),
  },
  medical_sales: { value: sales(26_800), subtext: bills(74) },
  jewellery_sales: { value: sales(245_000), subtext: bills(7) },
  cosmetics_sales: { value: sales(18_600), subtext: bills(41) },
  salon_sales: { value: sales(12_400), subtext: bills(23, "Grahak Aaye") },
  sweets_today_sale: {
    value: sales(28_450),
    subtext: ({ summary }) => `${Math.max(summary?.invoiceCount ?? 0, 64)} Boxes Sold Today`,
  },
  rest_today_selling: {
    value: restaurant((stats) => rupeeText(stats.todaySelling)),
    subtext: restaurant((stats) => `${stats.todayBillsCount} Bills`),
  },
  rest_active_tables_kots: {
    value: restaurant((stats) => `${stats.occupiedTablesCount} / ${stats.totalTablesCount} Tables`),
    subtext: restaurant((stats) => `${stats.runningKotsCount} Orders in Kitchen`),
  },
  rest_menu_availability: {
    value: restaurant((stats) => `${stats.availableMenuCount} Items Ready`),
    subtext: restaurant((stats) => `${stats.outOfStockMenuCount} Out of Stock`),
  },
  rest_net_profit: { value: restaurant((stats) => rupeeText(stats.todayNetProfit)) },
};

function readCard(row: string): IndustryDashboardMetric {
  const [id = "", title = "", subTitle = "", colorScheme, icon = "", value = "", subtext = "", pill = ""] =
    row.split(" | ");
  return {
    id,
    title,
    subTitle,
    colorScheme: colorScheme as IndustryDashboardMetric["colorScheme"],
    icon,
    calculateValue: (state = {}) => ({
      value: live[id]?.value?.(state) ?? value,
      subtext: live[id]?.subtext?.(state) ?? subtext,
      pill,
    }),
  };
}

export const INDUSTRY_DASHBOARD_CARDS = Object.fromEntries(
  Object.entries(cards).map(([industry, rows]) => [industry, rows.trim().split("\n").map(readCard)]),
) as unknown as Readonly<Record<IndustryType, readonly IndustryDashboardMetric[]>>;
