/** What a business trades from before anybody has said so: a main store, a branch and a warehouse, with their counters. */
import { nowIso } from "../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { type BusinessProfile, getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import type { BillingCounter, Branch, BranchSettings } from "./types.ts";

/**
 * The part of a branch that depends on whether the business is a demonstration: samples for that
 * one, the profile for a real one.
 */
type Contact = Pick<
  Branch,
  "address" | "city" | "state" | "pincode" | "phone" | "email" | "gstin" | "managerEmployeeId" | "managerName"
>;

/**
 * The short place key goes into the branch id, and firstCounters uses the same key to say where a
 * counter stands. Changing a key here without changing it there would leave counters pointing at a
 * branch that does not exist.
 */
interface FirstBranch extends Pick<Branch, "branchCode" | "name" | "displayName" | "type"> {
  place: "main" | "south" | "wh";
  settings: Pick<BranchSettings, "businessHours" | "invoicePrefix" | "receiptHeader" | "receiptFooter">;
  /**
   * City, state and tax number are missing here because sampleContact gives the same ones to all
   * three places.
   */
  sample: Omit<Contact, "city" | "state" | "gstin">;
}

/**
 * Branches are returned in this order, with the main store first. Codes, names, types and settings
 * go to real businesses as well; just the sample part is kept for the demonstration.
 */
const firstBranches: readonly FirstBranch[] = [
  {
    place: "main",
    branchCode: "BR-MAIN",
    name: "Main Store & Flagship",
    displayName: "Main Store",
    type: "MAIN_STORE",
    settings: {
      businessHours: "09:30 AM - 09:30 PM",
      invoicePrefix: "MS-",
      receiptHeader: "Tolvenu OS - Main Flagship Store",
      receiptFooter: "Thank you for shopping with us!",
    },
    sample: {
      address: "12 Sample Market, Block A",
      pincode: "110001",
      phone: "+91 90000 17001",
      email: "main@example.com",
      managerEmployeeId: "emp_mgr_01",
      managerName: "Sample Manager",
    },
  },
  {
    place: "south",
    branchCode: "BR-SOUTH",
    name: "South Extension Branch",
    displayName: "South Ext Branch",
    type: "BRANCH",
    settings: {
      businessHours: "10:00 AM - 10:00 PM",
      invoicePrefix: "SE-",
      receiptHeader: "Tolvenu OS - South Ext Branch",
      receiptFooter: "Visit us again!",
    },
    sample: {
      address: "34 Sample Road, Part II",
      pincode: "110049",
      phone: "+91 90000 17002",
      email: "south@example.com",
      managerEmployeeId: "emp_mgr_02",
      managerName: "Trial Manager",
    },
  },
  {
    place: "wh",
    branchCode: "WH-CENTRAL",
    name: "Central Distribution Warehouse & Godown",
    displayName: "Central Warehouse",
    type: "WAREHOUSE",
    settings: { businessHours: "08:00 AM - 06:00 PM", invoicePrefix: "WH-" },
    sample: {
      address: "56 Sample Industrial Area",
      pincode: "110020",
      phone: "+91 90000 17003",
      email: "godown@example.com",
      managerEmployeeId: "emp_wh_01",
      managerName: "Practice Storekeeper",
    },
  },
];

const sampleContact = { city: "New Delhi", state: "Delhi", gstin: "07AAAAA0000A1Z5" };

/** A real shop's branches know what its profile says, and nothing that nobody said. */
function contactFrom(profile: BusinessProfile | undefined): Contact {
  // A missing profile, address or address line ends as an empty string, so a business that has
  // told nothing yet still gets well-formed branches.
  const { addressLine1 = "", addressLine2 = "", city = "", state = "", postalCode = "" } = profile?.address ?? {};
  const gstin = profile?.taxSettings?.gstin;
  // Empty address lines are dropped before joining: "5 Hill Road" with no second line stays "5
  // Hill Road", without a comma at its end. No manager is set, because the profile is not asked
  // for one.
  return {
    address: [addressLine1, addressLine2].filter(Boolean).join(", "),
    city,
    state,
    pincode: postalCode,
    phone: profile?.ownerMobile ?? "",
    email: profile?.ownerEmail ?? "",
    ...(gstin && { gstin }),
  };
}

/**
 * Ids are built from the place and the business, not drawn at random. For business "b1" the main
 * store is "br_main_b1" on each call, and beginCounters can work out the same id without reading
 * the branches.
 */
export function beginBranches(businessId: string): readonly Branch[] {
  const now = nowIso();
  // Undefined marks the demonstration business and selects the samples further down. Its profile
  // is not looked up at all.
  const own = isDemonstrationBusiness(businessId) ? undefined : contactFrom(getBusinessProfile(businessId));
  // In a real business all three places start with the same contact details, those of the profile,
  // until each is edited. The place "main" alone becomes the default, which keeps the rule of one
  // default for each business.
  return firstBranches.map(({ place, branchCode, name, displayName, type, settings, sample }) => ({
    branchId: `br_${place}_${businessId}`,
    businessId,
    branchCode,
    name,
    displayName,
    type,
    ...(own ?? { ...sampleContact, ...sample }),
    status: "ACTIVE",
    isDefault: place === "main",
    settings: { ...settings, timezone: "Asia/Kolkata", currency: "INR", allowNegativeStock: false },
    createdAt: now,
    updatedAt: now,
  }));
}

/**
 * The warehouse has no counter here, and the south counter has no cash drawer. The id is the
 * middle part of the counter's id, so it must stay unique in this list, and each place listed has
 * one default.
 */
const firstCounters = [
  {
    id: "main_01",
    place: "main",
    counterCode: "CTR-01",
    name: "Counter 1 (Express POS)",
    isDefault: true,
    cashier: { assignedEmployeeId: "emp_cashier_01", assignedEmployeeName: "Sample Cashier" },
    devices: {
      printerDeviceId: "dev_thermal_main_01",
      scannerDeviceId: "dev_scanner_main_01",
      cashDrawerDeviceId: "dev_drawer_main_01",
    },
  },
  {
    id: "main_02",
    place: "main",
    counterCode: "CTR-02",
    name: "Counter 2 (Customer Service & Returns)",
    isDefault: false,
    cashier: { assignedEmployeeId: "emp_cashier_02", assignedEmployeeName: "Trial Cashier" },
    devices: {
      printerDeviceId: "dev_thermal_main_02",
      scannerDeviceId: "dev_scanner_main_02",
      cashDrawerDeviceId: "dev_drawer_main_02",
    },
  },
  {
    id: "south_01",
    place: "south",
    counterCode: "CTR-SE-01",
    name: "South Ext Main Counter",
    isDefault: true,
    cashier: { assignedEmployeeId: "emp_cashier_03", assignedEmployeeName: "Practice Cashier" },
    devices: { printerDeviceId: "dev_thermal_south_01", scannerDeviceId: "dev_scanner_south_01" },
  },
];

/**
 * Builds the same kind of fixed ids as beginBranches: for business "b1" the first counter is
 * "cnt_main_01_b1" and stands in "br_main_b1".
 */
export function beginCounters(businessId: string): readonly BillingCounter[] {
  const now = nowIso();
  // Cashiers are sample people, so a real business gets counters with nobody assigned: spreading
  // false adds no keys. The device ids are given to both kinds of business.
  return firstCounters.map(({ id, place, counterCode, name, isDefault, cashier, devices }) => ({
    counterId: `cnt_${id}_${businessId}`,
    businessId,
    branchId: `br_${place}_${businessId}`,
    counterCode,
    name,
    status: "ACTIVE",
    ...(isDemonstrationBusiness(businessId) && cashier),
    ...devices,
    isDefault,
    createdAt: now,
    updatedAt: now,
  }));
}
