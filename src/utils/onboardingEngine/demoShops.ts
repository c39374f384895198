/** The demonstration shops; the first of them is also the template of every new shop's profile. */
import type { BusinessProfile, PostalAddress } from "./types.ts";

export const DEMO_BUSINESS_ID = "biz_delhi_retail_01";
export const DEMO_OWNER_EMAIL = "owner@mithai-demo.example.com";
/** A second name of the demonstration business, which the business switcher leaves out. */
export const DEMO_SWEETS_ID = "biz_demo_sweets";

export const allSteps = Array.from({ length: 13 }, (_, index) => index + 1);

const at = (line1: string, city: string, state: string, postalCode: string): PostalAddress => ({
  addressLine1: line1,
  addressLine2: "",
  city,
  state,
  postalCode,
  country: "India",
});

export const DEFAULT_BUSINESS_PROFILE: BusinessProfile = {
  businessId: DEMO_BUSINESS_ID,
  businessName: "Madhur Mithai Bhandar",
  legalBusinessName: "Madhur Mithai Bhandar Pvt Ltd",
  businessType: "BAKERY",
  businessCategory: "SWEETS_BAKERY_FOOD",
  ownerName: "Ramesh Gupta",
  ownerEmail: DEMO_OWNER_EMAIL,
  ownerMobile: "90000 10001",
  website: "mithai-demo.example.com",
  tagline: "Shuddh desi ghee ki mithai",
  description: "",
  address: at("12 Chandni Bazar", "Delhi", "Delhi", "110006"),
  taxSettings: {
    gstin: "07AAAMD1001A1Z5",
    taxStatus: "REGISTERED",
    legalName: "Madhur Mithai Bhandar Pvt Ltd",
    registeredState: "Delhi",
    defaultTaxPreference: "EXCLUSIVE",
    eInvoicingEnabled: true,
  },
  currency: "INR",
  timezone: "Asia/Kolkata",
  financialYear: "APRIL_MARCH",
  invoiceSettings: {
    prefix: "MMB-",
    numberStart: 1001,
    showLogo: true,
    showGstin: true,
    showAddress: true,
    showPhone: true,
    showEmail: true,
    headerNote: "",
    defaultNotes: "Dhanyavaad! Phir aaiyega.",
    termsAndConditions: "Mithai 24 ghante ke andar istemal karein.",
  },
  onboardingStatus: "IN_PROGRESS",
  currentOnboardingStep: 2,
  completedSteps: [1],
  createdAt: "2026-08-01T10:00:00.000Z",
  updatedAt: "2026-08-12T20:00:00.000Z",
};

interface DemoShop {
  id: string;
  name: string;
  type: string;
  category: string;
  owner: string;
  /** The mailbox and website name. */
  handle: string;
  mobile: string;
  address: PostalAddress;
  gstin: string;
  inclusive?: true;
  eInvoicing?: true;
  prefix: string;
  numberStart: number;
  description: string;
  terms: string;
}

const completedShops: readonly DemoShop[] = [
  {
    id: "biz_mumbai_garments_02",
    name: "Rangoli Garments",
    type: "GARMENTS",
    category: "Apparel & Fashion",
    owner: "Sunita Shah",
    handle: "rangoli-demo",
    mobile: "90000 10002",
    address: at("44 Kapda Market", "Mumbai", "Maharashtra", "400002"),
    gstin: "27AAARG1002B1Z3",
    prefix: "RG-",
    numberStart: 5001,
    description: "Readymade kapde poore parivar ke liye",
    terms: "7 din mein size badla ja sakta hai.",
  },
  {
    id: "biz_bangalore_tech_03",
    name: "Nayan Tech Store",
    type: "ELECTRONICS",
    category: "Consumer Electronics & Mobile",
    owner: "Kiran Rao",
    handle: "nayan-demo",
    mobile: "90000 10003",
    address: at("8 Market Road", "Bengaluru", "Karnataka", "560002"),
    gstin: "29AAANT1003C1Z1",
    eInvoicing: true,
    prefix: "NTS-",
    numberStart: 10001,
    description: "Phones, laptops and accessories",
    terms: "Warranty as per the manufacturer's card.",
  },
  {
    id: "biz_demo_mobile_repair",
    name: "Sahil Mobile Point",
    type: "MOBILE",
    category: "MOBILE_ELECTRONICS",
    owner: "Sahil Khan",
    handle: "sahil-demo",
    mobile: "90000 10004",
    address: at("3 Station Road", "Jaipur", "Rajasthan", "302001"),
    gstin: "08AAASM1004D1Z9",
    eInvoicing: true,
    prefix: "SMP-",
    numberStart: 3001,
    description: "Naye phone, repair aur accessories",
    terms: "Repair par 30 din ki warranty.",
  },
  {
    id: "biz_demo_used_cars",
    name: "Sarthi Car Bazar",
    type: "OTHER",
    category: "USED_CAR_DEALER_AUTO",
    owner: "Harpreet Singh",
    handle: "sarthi-demo",
    mobile: "90000 10005",
    address: at("GT Road", "Ludhiana", "Punjab", "141001"),
    gstin: "03AAASC1005E1Z7",
    eInvoicing: true,
    prefix: "SCB-",
    numberStart: 7001,
    description: "Jaanchi-parkhi purani gaadiyan",
    terms: "RC transfer 30 din ke andar.",
  },
  {
    id: "biz_demo_pharmacy",
    name: "Sehat Medical Store",
    type: "RETAIL",
    category: "MEDICAL_PHARMACY",
    owner: "Anita Joshi",
    handle: "sehat-demo",
    mobile: "90000 10006",
    address: at("21 Hospital Road", "Pune", "Maharashtra", "411001"),
    gstin: "27AAASM1006F1Z4",
    inclusive: true,
    prefix: "SMS-",
    numberStart: 2001,
    description: "Dawaiyan aur health products",
    terms: "Khuli dawai wapas nahi hogi.",
  },
  {
    id: "biz_demo_jewellers",
    name: "Swarna Jewellers",
    type: "OTHER",
    category: "JEWELLERY_SHOP",
    owner: "Mahesh Soni",
    handle: "swarna-demo",
    mobile: "90000 10007",
    address: at("5 Sarafa Bazar", "Indore", "Madhya Pradesh", "452002"),
    gstin: "23AAASJ1007G1Z2",
    eInvoicing: true,
    prefix: "SJ-",
    numberStart: 9001,
    description: "Hallmark sone-chandi ke gehne",
    terms: "Purana sona aaj ke bhaav par.",
  },
  {
    id: "biz_demo_restaurant",
    name: "Zaika Family Restaurant",
    type: "RESTAURANT",
    category: "RESTAURANT_CAFE_KESTRAVA",
    owner: "Vikram Yadav",
    handle: "zaika-demo",
    mobile: "90000 10008",
    address: at("17 Lake View Road", "Bhopal", "Madhya Pradesh", "462001"),
    gstin: "23AAAZF1008H1Z0",
    inclusive: true,
    prefix: "ZFR-",
    numberStart: 1062,
    description: "Ghar jaisa khana, poore parivar ke liye",
    terms: "Bill mein GST shaamil hai.",
  },
];

function completedProfile(shop: DemoShop): BusinessProfile {
  const { taxSettings, invoiceSettings } = DEFAULT_BUSINESS_PROFILE;
  return {
    ...DEFAULT_BUSINESS_PROFILE,
    businessId: shop.id,
    businessName: shop.name,
    legalBusinessName: shop.name,
    businessType: shop.type,
    businessCategory: shop.category,
    ownerName: shop.owner,
    ownerEmail: `owner@${shop.handle}.example.com`,
    ownerMobile: shop.mobile,
    website: `${shop.handle}.example.com`,
    tagline: shop.description,
    description: shop.description,
    address: shop.address,
    taxSettings: {
      ...taxSettings,
      gstin: shop.gstin,
      legalName: shop.name,
      registeredState: shop.address.state,
      defaultTaxPreference: shop.inclusive ? "INCLUSIVE" : "EXCLUSIVE",
      eInvoicingEnabled: Boolean(shop.eInvoicing),
    },
    invoiceSettings: {
      ...invoiceSettings,
      prefix: shop.prefix,
      numberStart: shop.numberStart,
      termsAndConditions: shop.terms,
    },
    onboardingStatus: "COMPLETED",
    currentOnboardingStep: 13,
    completedSteps: [...allSteps],
    onboardingCompletedAt: "2026-08-05T11:30:00.000Z",
    createdAt: "2026-08-02T09:00:00.000Z",
    updatedAt: "2026-08-12T20:00:00.000Z",
  };
}

export const demoProfiles = (): BusinessProfile[] => [
  { ...DEFAULT_BUSINESS_PROFILE },
  { ...DEFAULT_BUSINESS_PROFILE, businessId: DEMO_SWEETS_ID },
  ...completedShops.map(completedProfile),
];
