/** How a business is set up, as it stands. */
import { usualLanguage as language, type SpecSection } from "./section.ts";

export const phase4aSpecSections: readonly SpecSection[] = [
  {
    id: 331,
    slug: "onboarding-overview",
    title: "Client onboarding overview",
    category: "Client Onboarding",
    summary:
      "A wizard of thirteen short steps fills a business's profile. It can be left and resumed, and everything belongs to the permanent business id.",
    keyTakeaways: [
      "Each step is checked and saved by itself",
      "Whoever leaves goes on where he was",
      "The business id never changes",
    ],
    codeSnippet: `
interface OnboardingState {
  businessId: string;
  status: "IN_PROGRESS" | "COMPLETED";
  currentOnboardingStep: number;
  completedSteps: readonly number[];
  stepData: Partial<BusinessProfile>;
  updatedAt: string;
}`,
    language,
  },
  {
    id: 332,
    slug: "thirteen-wizard-steps",
    title: "The thirteen steps of the wizard",
    category: "Client Onboarding",
    summary:
      "What each step of the set-up wizard asks for, in the order in which a shopkeeper meets them, from the welcome to the finished profile.",
    keyTakeaways: [
      "Welcome: what is going to be asked",
      "Business Info: the names on bills and papers",
      "Business Type: the trade, which brings words and units",
      "Contact Info: owner, mobile and e-mail",
      "Address: printed on every bill",
      "Tax / GST: registration, GSTIN and state",
      "Currency: Indian rupees unless changed",
      "Timezone: India's unless changed",
      "Financial Year: April to March unless changed",
      "Invoice Preferences: prefix, first number and what bills show",
      "Business Logo: for bills and receipts",
      "Review: everything once more on one page",
      "Finish Setup: the profile is complete",
    ],
    codeSnippet: `
export const ONBOARDING_STEPS = [
  "Welcome", "Business Info", "Business Type",
  "Contact Info", "Address", "Tax / GST",
  "Currency", "Timezone", "Financial Year",
  "Invoice Preferences", "Business Logo",
  "Review", "Finish Setup",
] as const;`,
    language,
  },
  {
    id: 333,
    slug: "idempotent-completion",
    title: "Completing the set-up twice",
    category: "Architecture & Security",
    summary:
      "A second press on the last button, or a repeated request, leaves one business and the time of its first completion.",
    keyTakeaways: [
      "No second business appears",
      "The first completion's time stays",
      "One entry stands in the audit log",
    ],
    codeSnippet: `
function completeOnboarding(profile: BusinessProfile): BusinessProfile {
  if (profile.onboardingStatus === "COMPLETED") return profile;
  return {
    ...profile,
    onboardingStatus: "COMPLETED",
    completedAt: nowIso(),
  };
}`,
    language,
  },
  {
    id: 334,
    slug: "gst-and-tax",
    title: "GST and tax settings",
    category: "Taxation & Legal",
    summary:
      "Whether a business is registered for GST, under which number and state, and whether its prices contain the tax.",
    keyTakeaways: [
      "A GSTIN is checked sign by sign",
      "Without a registration bills show no GST",
      "Prices may contain the tax or not",
    ],
    codeSnippet: `
interface TaxSettings {
  gstin: string;
  taxStatus: "REGISTERED" | "UNREGISTERED";
  legalName: string;
  registeredState: string;
  defaultTaxPreference: "EXCLUSIVE" | "INCLUSIVE";
  eInvoicingEnabled: boolean;
}`,
    language,
  },
  {
    id: 335,
    slug: "currency-time-year",
    title: "Currency, time zone and financial year",
    category: "Localization",
    summary:
      "The settings that decide how amounts read and on which day a bill counts, with the values that fit an Indian shop.",
    keyTakeaways: [
      "Rupees with Indian grouping: ₹1,24,860",
      "Days follow the shop's clock",
      "Books run from April to March",
    ],
    codeSnippet: `
const usual = {
  currency: "INR",
  timezone: "Asia/Kolkata",
  financialYear: "April - March",
} as const;`,
    language,
  },
  {
    id: 336,
    slug: "invoice-preferences",
    title: "Invoice preferences",
    category: "Billing Configuration",
    summary:
      "How bills are numbered, which of the shop's details they show, and the notes and terms that stand under every one of them.",
    keyTakeaways: [
      "A prefix and a first number",
      "Logo, GSTIN, address and phone can be left out",
      "Notes and terms are written once",
    ],
    codeSnippet: `
interface InvoiceSettings {
  prefix: string;
  numberStart: number;
  showLogo: boolean;
  showGstin: boolean;
  showAddress: boolean;
  showPhone: boolean;
  showEmail: boolean;
  defaultNotes: string;
  termsAndConditions: string;
}`,
    language,
  },
  {
    id: 337,
    slug: "logo-checks",
    title: "Checks on an uploaded logo",
    category: "Security & Assets",
    summary:
      "Which pictures are taken as a logo and how large they may be, with a look at the result before it stands on any bill.",
    keyTakeaways: [
      "PNG, JPEG, WEBP and SVG are taken",
      "Too large files are refused with a sentence",
      "A logo can be replaced and removed",
    ],
    codeSnippet: `
const logoTypes = [
  "image/png",
  "image/jpeg",
  "image/webp",
  "image/svg+xml",
];`,
    language,
  },
  {
    id: 338,
    slug: "settings-after-onboarding",
    title: "Business settings after the set-up",
    category: "Settings Governance",
    summary:
      "Everything that the wizard asked can be changed later, tab by tab, by the shop's admins only, and each change is written down.",
    keyTakeaways: [
      "Only admins change the settings",
      "Each change leaves an entry",
      "Other devices read the new profile",
    ],
    codeSnippet: `
const route: Route = {
  method: "POST",
  path: "/api/tenants/settings",
  guard: "admins",
  handle: ({ body, tenant }) =>
    saveSettings(tenant.tenantId, body),
};`,
    language,
  },
];
