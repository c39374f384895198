/** The suppliers of the two sample businesses, with what they were owed when they were entered. */
import type { Supplier, SupplierAuditLog, SupplierGroup, SupplierLedgerEntry } from "./types.ts";

/**
 * One fixed instant stamps every sample record, so the samples come out the same at each load. The
 * ledger entries below cut their date from its first ten characters, 2026-08-01, so it has to stay
 * an ISO string.
 */
const since = "2026-08-01T10:00:00.000Z";
const sweetShop = "biz_demo_sweets";
const pharmacy = "biz_demo_pharma";

/**
 * Fills in what the sample groups have in common: each is ACTIVE and carries the same two
 * timestamps.
 */
const group = (id: string, businessId: string, name: string, description: string): SupplierGroup => ({
  id,
  businessId,
  name,
  description,
  status: "ACTIVE",
  createdAt: since,
  updatedAt: since,
});

/**
 * The suppliers below refer to these groups by id and also carry a copy of the name. Nothing here
 * ties the two together, so a renamed group needs its name changed in both lists.
 */
export const INITIAL_SUPPLIER_GROUPS: readonly SupplierGroup[] = [
  group("grp_sup_demo_mfr", sweetShop, "Manufacturer", "Raw-ingredient producers, dairy farms and packaging makers"),
  group("grp_sup_demo_whl", sweetShop, "Wholesaler", "Bulk sugar, dry fruit, ghee and oil"),
  group("grp_sup_demo_loc", sweetShop, "Local Supplier", "Local mandi vendors and daily fresh-milk sellers"),
  group("grp_sup_demo_dst", pharmacy, "Distributor", "Authorised pharmaceutical distributors and C&F agents"),
  group("grp_sup_demo_srv", pharmacy, "Service Provider", "Surgical equipment and lab consumables"),
];

/**
 * Builds a full supplier from the few fields a sample states. The given details are spread last,
 * so they win over the defaults, and that includes the computed totals: a sample that passed its
 * own totalPayable would override the one derived from its opening balance.
 */
const supplier = (
  details: Pick<Supplier, "id" | "businessId" | "supplierCode" | "name" | "mobile"> & Partial<Supplier>,
): Supplier => {
  // Both values are read with their defaults first because the three totals depend on them. A
  // sample that states neither starts at zero with nothing owed either way.
  const { openingBalance = 0, openingBalanceType = "PAYABLE" } = details;
  // The sign tells who owes whom: above zero the business owes the supplier, below zero it has
  // paid ahead. An ADVANCE of 12,000 gives a net of -12,000, hence a totalPayable of 0 and a
  // totalAdvance of 12,000.
  const net = openingBalanceType === "PAYABLE" ? openingBalance : -openingBalance;
  return {
    companyName: "",
    supplierType: "BUSINESS",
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
    totalPayable: Math.max(0, net),
    totalAdvance: Math.max(0, -net),
    netOutstanding: net,
    status: "ACTIVE",
    notes: "",
    createdAt: since,
    updatedAt: since,
    ...details,
  };
};

/**
 * Supplier codes are unique only within a business, which is why SUP-00001 occurs under both; the
 * ids differ throughout. The list shows the three cases of an opening balance: payable, paid in
 * advance, and none at all.
 */
export const INITIAL_SUPPLIERS: readonly Supplier[] = [
  supplier({
    id: "sup_demo_001",
    businessId: sweetShop,
    supplierCode: "SUP-00001",
    name: "Green Meadow Dairy",
    companyName: "Green Meadow Dairy Farms Pvt Ltd",
    groupId: "grp_sup_demo_mfr",
    groupName: "Manufacturer",
    mobile: "9812000201",
    alternateMobile: "9812000202",
    email: "dispatch@greenmeadow.example",
    contactPerson: "Suresh Yadav",
    address: "Plot 8, Industrial Area",
    city: "Karnal",
    state: "Haryana",
    postalCode: "132001",
    gstin: "06DDDDD3333D1Z4",
    creditLimit: 150_000,
    creditDays: 30,
    openingBalance: 45_000,
    notes: "Khoya and paneer every morning before six.",
  }),
  supplier({
    id: "sup_demo_002",
    businessId: sweetShop,
    supplierCode: "SUP-00002",
    name: "Bright Carton Works",
    companyName: "Bright Carton Works",
    groupId: "grp_sup_demo_mfr",
    groupName: "Manufacturer",
    mobile: "9812000203",
    email: "sales@brightcarton.example",
    contactPerson: "Kavita Jain",
    address: "19, Press Street",
    city: "New Delhi",
    state: "Delhi",
    postalCode: "110020",
    gstin: "07EEEEE4444E1Z1",
    creditLimit: 75_000,
    creditDays: 15,
    openingBalance: 12_000,
    openingBalanceType: "ADVANCE",
    notes: "Printed boxes; paid ahead for the season's design.",
  }),
  supplier({
    id: "sup_demo_003",
    businessId: sweetShop,
    supplierCode: "SUP-00003",
    name: "Mohan Sugar Traders",
    companyName: "Mohan Sugar Traders",
    supplierType: "INDIVIDUAL",
    groupId: "grp_sup_demo_whl",
    groupName: "Wholesaler",
    mobile: "9812000204",
    email: "mohan@sugartraders.example",
    contactPerson: "Mohan Lal",
    address: "Shop 41, Grain Market",
    city: "New Delhi",
    state: "Delhi",
    postalCode: "110006",
    gstin: "07FFFFF5555F1Z9",
    taxRegistrationType: "REGISTERED_COMPOSITION",
    creditLimit: 200_000,
    creditDays: 30,
    notes: "Sugar and dry fruit by the sack.",
  }),
  supplier({
    id: "sup_demo_004",
    businessId: pharmacy,
    supplierCode: "SUP-00001",
    name: "Wellspring Distributors",
    companyName: "Wellspring Distributors Pvt Ltd",
    groupId: "grp_sup_demo_dst",
    groupName: "Distributor",
    mobile: "9812000205",
    email: "orders@wellspring.example",
    contactPerson: "Nisha Kulkarni",
    address: "5, Warehouse Road",
    city: "Pune",
    state: "Maharashtra",
    postalCode: "411014",
    gstin: "27GGGGG6666G1Z3",
    creditLimit: 500_000,
    creditDays: 45,
    openingBalance: 125_000,
    notes: "Delivers twice a week.",
  }),
];

/**
 * Signs the opening entries, and the audit logs further down take their actor from it too.
 */
const owner = { createdByUserId: "usr_demo_owner", createdByUserName: "Sample Owner" };

/**
 * Derived from the suppliers instead of being typed again, so that ledger and master cannot
 * disagree. Suppliers without an opening balance are dropped before the numbering, which therefore
 * has no gaps: sup_demo_001, 002 and 004 get the entries sledg_demo_001, 002 and 003.
 */
export const INITIAL_SUPPLIER_LEDGER_ENTRIES: readonly SupplierLedgerEntry[] = INITIAL_SUPPLIERS.filter(
  ({ openingBalance }) => openingBalance > 0,
).map((party, at) => {
  // A payable balance is booked as a credit, an advance as a debit, and the other side stays 0.
  // The advance of 12,000 becomes debit 12,000, credit 0 and a running balance of -12,000.
  const isPayable = party.openingBalanceType === "PAYABLE";
  return {
    id: `sledg_demo_00${at + 1}`,
    businessId: party.businessId,
    supplierId: party.id,
    supplierCode: party.supplierCode,
    supplierName: party.name,
    entryDate: since.slice(0, 10),
    entryType: "OPENING_BALANCE",
    referenceType: "OPENING",
    referenceId: `OPB-${party.supplierCode}`,
    debit: isPayable ? 0 : party.openingBalance,
    credit: isPayable ? party.openingBalance : 0,
    runningBalance: party.netOutstanding,
    description: isPayable ? "Initial Opening Balance (Payable)" : "Initial Opening Balance (Advance Paid)",
    ...owner,
    createdAt: since,
  };
});

/**
 * What the two audit logs below share: the same supplier, actor and moment.
 */
const firstDeed = {
  businessId: sweetShop,
  supplierId: "sup_demo_001",
  supplierCode: "SUP-00001",
  actorUserId: owner.createdByUserId,
  actorUserName: owner.createdByUserName,
  timestamp: since,
};

/**
 * The amounts in these texts are written out by hand and repeat the credit limit and opening
 * balance of sup_demo_001, so a change there has to be made here as well.
 */
export const INITIAL_SUPPLIER_AUDIT_LOGS: readonly SupplierAuditLog[] = [
  {
    ...firstDeed,
    id: "saud_demo_001_create",
    action: "SUPPLIER_CREATED",
    details: 'Created supplier "Green Meadow Dairy" (SUP-00001) with credit limit ₹1,50,000.',
  },
  {
    ...firstDeed,
    id: "saud_demo_001_opb",
    action: "OPENING_BALANCE_RECORDED",
    details: "Recorded opening balance of ₹45,000 (PAYABLE) for Green Meadow Dairy.",
  },
];
