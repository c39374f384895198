/** The demonstration restaurant: approved and open, with its owner and four checked papers. */
import { nowIso } from "../../shared/clock.ts";
import { append } from "../../shared/lists.ts";
import { allBusinesses, papers, users } from "./books.ts";
import { getDefaultBusinessHours } from "./checks.ts";
import { documentAddress } from "./kyc.ts";
import { hashPartnerPassword } from "./passwords.ts";
import { keepProfile, profileOf } from "./profiles.ts";
import type { RestaurantDocument, RestaurantPartnerProfile, RestaurantPartnerUser } from "./types.ts";

export const SEED_RESTAURANT_ID = "rest_delhi_spice_01";
export const SEED_RESTAURANT_BUSINESS_ID = "biz_delhi_retail_01";

/** The demonstration restaurant's owner; he also stands for every outlet where nobody has signed in. */
export const SEED_RESTAURANT_OWNER = {
  name: "Kabir Malhotra",
  email: "kabir.malhotra@royaltandoor.example",
  phone: "9810011223",
};
const legalName = "Royal Tandoor Foods LLP";
const gstin = "07AAAAA0000A1Z5";
const accountNumber = "50100012345678";
const openedAt = "2026-08-01T10:00:00.000Z";

const sampleRestaurant = (): RestaurantPartnerProfile => ({
  id: SEED_RESTAURANT_ID,
  businessId: SEED_RESTAURANT_BUSINESS_ID,
  restaurantName: "The Royal Tandoor & Grill",
  legalBusinessName: legalName,
  ownerName: SEED_RESTAURANT_OWNER.name,
  ownerEmail: SEED_RESTAURANT_OWNER.email,
  ownerPhone: "+91 98100 11223",
  description: "Clay-oven dishes, charcoal kebabs, slow-cooked gravies and fresh breads.",
  cuisineTypes: ["North Indian", "Mughlai", "Tandoori", "Biryani"],
  averageCostForTwo: 800,
  address: {
    addressLine1: "Shop 14, Old Market Road",
    addressLine2: "Near the Clock Tower",
    city: "New Delhi",
    state: "Delhi",
    postalCode: "110006",
    country: "India",
  },
  logoUrl: documentAddress("royal_tandoor_logo.png?w=200"),
  coverImageUrl: documentAddress("royal_tandoor_cover.jpg?w=800"),
  gstDetails: { gstin, legalName, registeredState: "Delhi", taxStatus: "REGISTERED", isVerified: true },
  bankDetails: {
    accountHolderName: legalName,
    bankName: "Sample Bank",
    accountNumber,
    ifscCode: "HDFC0000123",
    accountType: "CURRENT",
    isVerified: true,
  },
  businessHours: getDefaultBusinessHours(),
  operationalStatus: "OPEN",
  operationalStatusChangedBy: SEED_RESTAURANT_OWNER.name,
  operationalStatusChangedAt: nowIso(),
  operationalStatusReason: "Regular daily opening",
  approvalStatus: "APPROVED",
  approvalNotes: "Approved after on-site kitchen & FSSAI verification.",
  approvedAt: "2026-08-01T12:00:00.000Z",
  approvedBy: "Tolvenu Platform Admin",
  onboardingStep: 9,
  onboardingCompleted: true,
  createdAt: openedAt,
  updatedAt: nowIso(),
});

/** Without the setting the owner has no password, and nobody can sign in as him. */
function sampleOwner(): RestaurantPartnerUser {
  const password = import.meta.env?.VITE_PARTNER_SAMPLE_PASSWORD;
  return {
    id: "usr_rest_owner_01",
    name: SEED_RESTAURANT_OWNER.name,
    email: SEED_RESTAURANT_OWNER.email,
    phone: `+91${SEED_RESTAURANT_OWNER.phone}`,
    passwordHash: password ? hashPartnerPassword(password) : "",
    role: "RESTAURANT_OWNER",
    businessId: SEED_RESTAURANT_BUSINESS_ID,
    restaurantId: SEED_RESTAURANT_ID,
    status: "ACTIVE",
    createdAt: openedAt,
  };
}

type Paper = Pick<
  RestaurantDocument,
  "id" | "documentType" | "documentNumber" | "fileName" | "fileSizeBytes" | "uploadedAt"
> & { verifiedBy?: string; mimeType?: string };

const samplePaper = (paper: Paper): RestaurantDocument => ({
  restaurantId: SEED_RESTAURANT_ID,
  businessId: SEED_RESTAURANT_BUSINESS_ID,
  fileUrl: documentAddress(paper.fileName),
  mimeType: "application/pdf",
  verificationStatus: "VERIFIED",
  verifiedAt: "2026-08-01T11:30:00.000Z",
  verifiedBy: "Platform Compliance Officer",
  ...paper,
});

const samplePapers: readonly Paper[] = [
  {
    id: "doc_fssai_01",
    documentType: "FSSAI_LICENSE",
    documentNumber: "10026011000123",
    fileName: "fssai_central_license_2026.pdf",
    fileSizeBytes: 1420500,
    uploadedAt: "2026-08-01T10:15:00.000Z",
  },
  {
    id: "doc_gst_01",
    documentType: "GST_CERTIFICATE",
    documentNumber: gstin,
    fileName: "gst_registration_cert.pdf",
    fileSizeBytes: 890200,
    uploadedAt: "2026-08-01T10:20:00.000Z",
  },
  {
    id: "doc_pan_01",
    documentType: "PAN_CARD",
    documentNumber: gstin.slice(2, 12),
    fileName: "business_pan_card.png",
    fileSizeBytes: 450100,
    mimeType: "image/png",
    uploadedAt: "2026-08-01T10:25:00.000Z",
  },
  {
    id: "doc_bank_01",
    documentType: "BANK_PROOF",
    documentNumber: accountNumber,
    fileName: "cancelled_cheque.pdf",
    fileSizeBytes: 620000,
    verifiedBy: "Platform Finance Admin",
    uploadedAt: "2026-08-01T10:30:00.000Z",
  },
];

/** Puts in what is missing and changes nothing that is there. Call it once the documents are open. */
export function initializeSeedData(): void {
  if (!profileOf(SEED_RESTAURANT_ID)) keepProfile(sampleRestaurant());
  const accounts = users.read(allBusinesses);
  if (!accounts.some(({ id }) => id === "usr_rest_owner_01")) {
    users.advance(allBusinesses, append(accounts, [sampleOwner()]));
  }
  const documents = papers.read(allBusinesses);
  if (!documents.some(({ restaurantId }) => restaurantId === SEED_RESTAURANT_ID)) {
    papers.advance(allBusinesses, append(documents, samplePapers.map(samplePaper)));
  }
}
