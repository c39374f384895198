/** The customers of the two sample businesses, with what they owed when they were entered. */
import type { Customer, CustomerAuditLog, CustomerGroup, CustomerLedgerEntry } from "../utils/customerEngine/types.ts";

const since = "2026-08-01T10:00:00.000Z";
const sweetShop = "biz_demo_sweets";
const pharmacy = "biz_demo_pharma";

const group = (id: string, businessId: string, name: string, description: string): CustomerGroup => ({
  id,
  businessId,
  name,
  description,
  status: "ACTIVE",
  createdAt: since,
  updatedAt: since,
});

export const INITIAL_CUSTOMER_GROUPS: readonly CustomerGroup[] = [
  group("grp_demo_retail", sweetShop, "Retail Customer", "Walk-in retail buyers and counter shoppers"),
  group("grp_demo_corporate", sweetShop, "Corporate & Catering", "Corporate event orders and wedding catering clients"),
  group("grp_demo_wholesale", sweetShop, "Wholesale Distributor", "Bulk sweet-box distributors and regional resellers"),
  group("grp_demo_patient", pharmacy, "Retail Patient", "Walk-in prescription and over-the-counter buyers"),
  group(
    "grp_demo_clinic",
    pharmacy,
    "Clinics & Nursing Homes",
    "Institutional medical supply buyers and local hospital out-patient departments",
  ),
];

const customer = (
  details: Pick<Customer, "id" | "businessId" | "customerCode" | "name" | "mobile"> & Partial<Customer>,
): Customer => {
  const { openingBalance = 0, openingBalanceType = "RECEIVABLE" } = details;
  const net = openingBalanceType === "RECEIVABLE" ? openingBalance : -openingBalance;
  return {
    companyName: "",
    customerType: "BUSINESS",
    groupId: "",
    groupName: "",
    alternateMobile: "",
    email: "",
    contactPerson: "",
    address: "",
    city: "",
    state: "",
    postalCode: "",
    country: "India",
    gstin: "",
    taxRegistrationType: "REGISTERED_REGULAR",
    creditLimit: 0,
    creditDays: 0,
    openingBalance,
    openingBalanceType,
    totalReceivable: Math.max(0, net),
    totalAdvance: Math.max(0, -net),
    netOutstanding: net,
    status: "ACTIVE",
    notes: "",
    createdAt: since,
    updatedAt: since,
    ...details,
  };
};

export const INITIAL_CUSTOMERS: readonly Customer[] = [
  customer({
    id: "cus_demo_001",
    businessId: sweetShop,
    customerCode: "CUS-00001",
    name: "Sunrise Office Caterers",
    companyName: "Sunrise Office Caterers LLP",
    groupId: "grp_demo_corporate",
    groupName: "Corporate & Catering",
    mobile: "9811000101",
    alternateMobile: "9811000102",
    email: "orders@sunrise-caterers.example",
    contactPerson: "Meera Bansal",
    address: "14, Market Road",
    city: "New Delhi",
    state: "Delhi",
    postalCode: "110001",
    gstin: "07AAAAA0000A1Z5",
    creditLimit: 100_000,
    creditDays: 30,
    openingBalance: 35_000,
    notes: "Orders boxes for office events; pays by bank transfer.",
  }),
  customer({
    id: "cus_demo_002",
    businessId: sweetShop,
    customerCode: "CUS-00002",
    name: "Ritu Malhotra",
    customerType: "INDIVIDUAL",
    groupId: "grp_demo_retail",
    groupName: "Retail Customer",
    mobile: "9811000103",
    email: "ritu@mail.example",
    address: "22, Garden Lane",
    city: "New Delhi",
    state: "Delhi",
    postalCode: "110005",
    taxRegistrationType: "CONSUMER",
    creditLimit: 5_000,
    creditDays: 15,
    notes: "Takes a kilo of barfi every Sunday.",
  }),
  customer({
    id: "cus_demo_003",
    businessId: sweetShop,
    customerCode: "CUS-00003",
    name: "Golden Box Traders",
    companyName: "Golden Box Traders",
    groupId: "grp_demo_wholesale",
    groupName: "Wholesale Distributor",
    mobile: "9811000104",
    email: "accounts@goldenbox.example",
    contactPerson: "Harish Gill",
    address: "7, Ring Road",
    city: "Ludhiana",
    state: "Punjab",
    postalCode: "141001",
    gstin: "03BBBBB1111B1Z2",
    creditLimit: 150_000,
    creditDays: 45,
    openingBalance: 12_000,
    openingBalanceType: "ADVANCE",
    notes: "Pays ahead of the festival season.",
  }),
  customer({
    id: "cus_demo_004",
    businessId: pharmacy,
    customerCode: "CUS-00001",
    name: "Care Point Nursing Home",
    companyName: "Care Point Nursing Home",
    groupId: "grp_demo_clinic",
    groupName: "Clinics & Nursing Homes",
    mobile: "9811000105",
    email: "stores@carepoint.example",
    contactPerson: "Dr. Anil Rao",
    address: "3, Hospital Road",
    city: "Pune",
    state: "Maharashtra",
    postalCode: "411001",
    gstin: "27CCCCC2222C1Z8",
    creditLimit: 200_000,
    creditDays: 30,
    openingBalance: 85_000,
    notes: "Weekly order of consumables.",
  }),
];

const opening = (
  id: string,
  referenceId: string,
  customerId: string,
  side: "debit" | "credit",
  creator: Pick<CustomerLedgerEntry, "createdByUserId" | "createdByUserName">,
): CustomerLedgerEntry => {
  const { businessId, customerCode, name, openingBalance, netOutstanding } = INITIAL_CUSTOMERS.find(
    (known) => known.id === customerId,
  )!;
  return {
    id,
    businessId,
    customerId,
    customerCode,
    customerName: name,
    entryDate: since,
    entryType: "OPENING_BALANCE",
    referenceType: "OPENING",
    referenceId,
    debit: 0,
    credit: 0,
    [side]: openingBalance,
    runningBalance: netOutstanding,
    description: "Opening balance taken over from the old khata.",
    ...creator,
    createdAt: since,
  };
};

const sweetOwner = { createdByUserId: "usr_demo_owner", createdByUserName: "Sample Owner" };
const pharmacyAdmin = { createdByUserId: "usr_demo_admin", createdByUserName: "Sample Administrator" };

export const INITIAL_LEDGER_ENTRIES: readonly CustomerLedgerEntry[] = [
  opening("led_demo_001", "OPEN-001", "cus_demo_001", "debit", sweetOwner),
  opening("led_demo_002", "OPEN-002", "cus_demo_003", "credit", sweetOwner),
  opening("led_demo_003", "OPEN-003", "cus_demo_004", "debit", pharmacyAdmin),
];

export const INITIAL_CUSTOMER_AUDIT_LOGS: readonly CustomerAuditLog[] = [
  {
    id: "aud_demo_001",
    businessId: sweetShop,
    customerId: "cus_demo_001",
    customerCode: "CUS-00001",
    action: "CUSTOMER_CREATED",
    actorUserId: sweetOwner.createdByUserId,
    actorUserName: sweetOwner.createdByUserName,
    details:
      'Created customer "Sunrise Office Caterers" (CUS-00001, Mobile: 9811000101). Opening Balance: ₹35000 (RECEIVABLE).',
    timestamp: since,
  },
];
