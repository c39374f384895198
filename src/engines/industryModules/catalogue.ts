/** The 34 industry modules, in the order in which every list shows them. */
import type {
  IndustryDomain,
  IndustryModuleDefinition,
  IndustryNavItem,
  IndustryReleaseStage,
  IndustrySettings,
} from "./types.ts";

/**
 * The short form in which a module is written down below. It has no field for the module's code,
 * because the key in the described table is the code. The function define turns this form into the
 * full definition: it splits the lists of keys at their blanks, fills in the stage and version
 * where they are left out, and adds the two permissions that are common to all modules. Whatever
 * is optional here therefore has a settled outcome there, and a field added here reaches the
 * catalogue only if define passes it on.
 */
interface DescribedModule {
  /**
   * Names a domain, not another module, and several modules share one. For a sub-type it is also
   * copied into parentDomain. Some domains have a module of the same code, as RESTAURANT does, but
   * GENERAL_COMMERCE and SPECIALIZED do not: DISTRIBUTION gets the parent GENERAL_COMMERCE, and
   * looking that up as a module code finds nothing. Sharing a domain does not make a sub-type
   * either: CAFE and BAKERY belong to RESTAURANT without isSubType and so have no parentDomain.
   */
  domain: IndustryDomain;
  /** One of several kinds of business below its domain. */
  isSubType?: true;
  /**
   * Copied into the definition as it stands. Lookups go by the code, so this text can be reworded
   * without breaking them. It is also separate from the name of the domain: the RESTAURANT module
   * is called "Restaurant & Food Services", while the domain of that code is called "Restaurant &
   * Food" in the map at the end.
   */
  displayName: string;
  /**
   * Plain text for readers. Nothing is derived from it here, so naming an ability in it does not
   * add that ability; that takes a key in features.
   */
  description: string;
  /**
   * Left out, it means ACTIVE, so a new entry counts as released unless it says otherwise. The
   * stage also picks the version when the entry has none: PHARMACY says BETA and gets 0.8.0, CAFE
   * says nothing and gets 1.0.0.
   */
  status?: IndustryReleaseStage;
  /**
   * Overrides the version that belongs to the stage. RETAIL uses it to stand at 0.9.0, where BETA
   * alone would give 0.8.0. Such a version no longer follows the stage: if RETAIL became ACTIVE
   * with this field still in place, it would go on showing 0.9.0 and not 1.0.0.
   */
  version?: string;
  /**
   * A plain string, so the compiler does not notice a misspelt name. Several modules may use the
   * same icon, as RESTAURANT and FINE_DINE do. The navigation item has an icon of its own that
   * need not match: RETAIL is "Store" here and "ShoppingCart" in its menu entry.
   */
  iconName: string;
  /**
   * A free label that is independent of the domain. PHARMACY lies in the SPECIALIZED domain under
   * "Healthcare & Pharma", while the modules of the HEALTHCARE domain say "Healthcare". These are
   * two different texts, so anything that groups by category keeps them apart, and a small change
   * of spelling in one entry would start a group of its own.
   */
  category: string;
  /** Keys with blanks between them; so are the two lists below. */
  features: string;
  /** Beyond seeing and managing industries, which every module has. */
  permissions?: string;
  /**
   * Passed on by reference: the definition in the catalogue holds this very object. Whoever wants
   * to change settings for one business must copy them first, or the change shows up for everyone
   * who reads the same definition afterwards. The keys differ from module to module, so a reader
   * cannot count on finding one of them in another module: tableService is there for RESTAURANT
   * and FINE_DINE but not for CAFE.
   */
  defaultSettings: IndustrySettings;
  /** Core areas. */
  reliesOn: string;
  /**
   * At most one menu entry, which define wraps in a list; a module without one gets an empty list,
   * so readers can loop over it without a check. Only RESTAURANT and RETAIL have an entry. Both
   * ask for industry.view, which is among the default permissions of all modules. The group is
   * chosen freely: RETAIL's entry goes under "Sales", not under "Industry".
   */
  navigation?: IndustryNavItem;
}

/**
 * The order of the entries is the order of the catalogue. JavaScript keeps string keys as they
 * were written, except that keys which look like whole numbers move to the front, so a code must
 * not be a bare number. In features, permissions and reliesOn exactly one blank may stand between
 * two keys: the text is split at single blanks, and two in a row would put an empty key into the
 * list. The same feature key may appear in several modules, as electronics.serial_imei does in
 * ELECTRONICS, COMPUTER_SHOP and MOBILE_SHOP.
 */
const described: Record<string, DescribedModule> = {
  RESTAURANT: {
    domain: "RESTAURANT",
    displayName: "Restaurant & Food Services",
    description: "Full-service dine-in, takeaway, cloud kitchen, multi-station KOTs, and kitchen display systems.",
    iconName: "Utensils",
    category: "Food & Beverage",
    features: "restaurant.partner restaurant.menu restaurant.orders restaurant.kitchen restaurant.kds",
    permissions: "industry.settings.manage kot.view kot.update kot.cancel station.manage routing.manage",
    defaultSettings: {
      serviceMode: "DINE_IN_AND_TAKEOVER",
      tableService: true,
      kitchenMode: "KDS_AND_KOT",
      defaultSlaMinutes: 20,
      autoAcceptOnlineOrders: false,
    },
    reliesOn: "posBilling inventory customers",
    navigation: {
      id: "restaurant-partner",
      label: "Restaurant Partner App",
      iconName: "Utensils",
      badge: "P11",
      requiredPermission: "industry.view",
      group: "Industry",
    },
  },
  FINE_DINE: {
    domain: "RESTAURANT",
    isSubType: true,
    displayName: "Fine Dining Restaurant",
    description: "Multi-course menu pacing, steward table management, sommelier notes, and table reservations.",
    iconName: "Utensils",
    category: "Food & Beverage",
    features: "restaurant.partner restaurant.menu restaurant.orders restaurant.kitchen restaurant.table_reservation",
    permissions: "kot.view",
    defaultSettings: { tableService: true, stewardTagging: true },
    reliesOn: "posBilling inventory customers",
  },
  QSR_FAST_FOOD: {
    domain: "RESTAURANT",
    isSubType: true,
    displayName: "QSR & Fast Food Counter",
    description: "Ultra-fast counter ordering, token display boards, combo builders, and quick receipt printing.",
    iconName: "Coffee",
    category: "Food & Beverage",
    features: "restaurant.menu restaurant.orders restaurant.kitchen qsr.token_display",
    defaultSettings: { tokenQueueEnabled: true, expressCheckout: true },
    reliesOn: "posBilling inventory",
  },
  CLOUD_KITCHEN: {
    domain: "RESTAURANT",
    isSubType: true,
    displayName: "Cloud Kitchen & Delivery Hub",
    description: "Multi-brand virtual kitchen, delivery partner integration, packaging stations, and dispatch SLAs.",
    iconName: "Truck",
    category: "Food & Beverage",
    features: "restaurant.menu restaurant.orders restaurant.kitchen delivery.aggregator_dispatch",
    defaultSettings: { multiBrandSupport: true, autoAcceptDelivery: true },
    reliesOn: "posBilling inventory",
  },
  CAFE: {
    domain: "RESTAURANT",
    displayName: "Cafe & Quick Bites",
    description: "Self-ordering kiosks, barista queues, table token displays, and combo builder.",
    iconName: "Coffee",
    category: "Food & Beverage",
    features: "cafe.kiosk_mode cafe.barista_queue",
    defaultSettings: { baristaDisplayEnabled: true },
    reliesOn: "posBilling inventory",
  },
  BAKERY: {
    domain: "RESTAURANT",
    displayName: "Artisan Bakery & Sweets",
    description:
      "Batch production schedules, perishable shelf-life, custom cake advance bookings, and ingredient recipes.",
    iconName: "Cake",
    category: "Food & Beverage",
    features: "bakery.daily_batches bakery.custom_cake_orders",
    defaultSettings: { batchLeadTimeHours: 4 },
    reliesOn: "inventory posBilling",
  },
  RETAIL: {
    domain: "GENERAL_COMMERCE",
    displayName: "Retail & Supermarket",
    description: "High-speed counter POS, barcode scanning, seasonal inventories, and customer loyalty.",
    status: "BETA",
    version: "0.9.0",
    iconName: "Store",
    category: "Trade & Commerce",
    features: "retail.catalog retail.barcode retail.quick_checkout",
    permissions: "industry.settings.manage",
    defaultSettings: { barcodeMode: "SCAN_TO_CART", counterMode: "EXPRESS", quickReceipts: true },
    reliesOn: "posBilling inventory customers",
    navigation: {
      id: "sales-pos",
      label: "Retail POS Register",
      iconName: "ShoppingCart",
      requiredPermission: "industry.view",
      group: "Sales",
    },
  },
  GROCERY: {
    domain: "GENERAL_COMMERCE",
    displayName: "Grocery & Kirana",
    description: "Weighted items, loose perishables, fast expiry tracking, and daily staple bundling.",
    status: "BETA",
    iconName: "Apple",
    category: "Daily Needs",
    features: "grocery.weighted_items grocery.perishables_expiry",
    defaultSettings: { weightScaleIntegration: false, expiryAlertDays: 7 },
    reliesOn: "inventory posBilling",
  },
  WHOLESALE: {
    domain: "GENERAL_COMMERCE",
    displayName: "B2B Wholesale & Trading",
    description: "Multi-tier pricing, party credit limits, bulk packing slips, and transporter tagging.",
    status: "BETA",
    iconName: "Truck",
    category: "Trade & Commerce",
    features: "wholesale.tier_pricing wholesale.credit_terms wholesale.bulk_dispatch",
    defaultSettings: { defaultCreditDays: 30, enableTierPricing: true },
    reliesOn: "receivables suppliers invoices",
  },
  DISTRIBUTION: {
    domain: "GENERAL_COMMERCE",
    isSubType: true,
    displayName: "FMCG & Goods Distribution",
    description:
      "Route-wise delivery dispatch, beat management, retailer credit ledgers, and load sheet consolidation.",
    status: "BETA",
    iconName: "Truck",
    category: "Trade & Commerce",
    features: "distribution.route_dispatch distribution.beat_planning distribution.load_sheets",
    defaultSettings: { autoGenerateLoadSheets: true, maxCreditLimitDays: 45 },
    reliesOn: "receivables inventory invoices",
  },
  ELECTRONICS: {
    domain: "ELECTRONICS",
    displayName: "Electronics & Mobile Store",
    description: "IMEI / Serial number scanning on sale, warranty certificate generation, and claim tracking.",
    iconName: "Smartphone",
    category: "Technology",
    features: "electronics.serial_imei electronics.warranty_claims electronics.repair_jobcard",
    permissions: "device.repair.manage",
    defaultSettings: { requireSerialNumberOnSale: true, defaultWarrantyMonths: 12 },
    reliesOn: "inventory invoices customers",
  },
  COMPUTER_SHOP: {
    domain: "ELECTRONICS",
    isSubType: true,
    displayName: "Computer & IT Hardware Shop",
    description:
      "Custom PC build estimates, component compatibility checks, serial-tracked warranties, and technician bench repair.",
    iconName: "Smartphone",
    category: "Technology",
    features: "electronics.serial_imei electronics.pc_build_estimator electronics.repair_jobcard",
    permissions: "device.repair.manage",
    defaultSettings: { trackComponentSerials: true },
    reliesOn: "inventory invoices customers",
  },
  MOBILE_SHOP: {
    domain: "ELECTRONICS",
    isSubType: true,
    displayName: "Mobile & Accessories Hub",
    description:
      "Dual IMEI tracking, refurbished device trade-ins, screen repair ticketing, and accessory fast-billing.",
    iconName: "Smartphone",
    category: "Technology",
    features: "electronics.serial_imei electronics.refurbished_tradein electronics.repair_jobcard",
    permissions: "device.repair.manage",
    defaultSettings: { requireDualImei: true },
    reliesOn: "inventory invoices customers",
  },
  AUTOMOTIVE: {
    domain: "AUTOMOTIVE",
    displayName: "Automotive & Garage Services",
    description:
      "Vehicle registry, digital job cards, mechanic timesheets, parts consumed ledger, and service histories.",
    iconName: "Wrench",
    category: "Automotive",
    features:
      "automotive.vehicle_registry automotive.job_card automotive.parts_labour_billing automotive.service_history",
    permissions: "vehicle.view vehicle.manage repair.create repair.manage",
    defaultSettings: { defaultLabourHourlyRate: 350, autoCreateJobCardInvoice: true },
    reliesOn: "inventory customers invoices employees",
  },
  USED_CAR_DEALER: {
    domain: "AUTOMOTIVE",
    isSubType: true,
    displayName: "Used Car & Commercial Vehicle Dealer",
    description:
      "Vehicle purchase & refurbishment cost tracking, refurbishment investment, customer advances, RC transfer, and vehicle-level P&L.",
    iconName: "Truck",
    category: "Automotive",
    features:
      "automotive.vehicle_registry automotive.vehicle_investment_pnl automotive.rc_documentation automotive.advance_booking",
    permissions: "vehicle.view vehicle.manage vehicle.sell",
    defaultSettings: { enableVehiclePnlAnalysis: true, trackRcTransferSteps: true },
    reliesOn: "inventory customers invoices expenses",
  },
  VEHICLE_DEALER: {
    domain: "AUTOMOTIVE",
    isSubType: true,
    displayName: "New & Pre-Owned Vehicle Dealership",
    description:
      "Chassis & Engine number inventory, test drive logs, finance & insurance commission tracking, and vehicle delivery checksheets.",
    iconName: "Truck",
    category: "Automotive",
    features: "automotive.vehicle_registry automotive.insurance_finance_tagging automotive.delivery_checklist",
    permissions: "vehicle.view vehicle.manage",
    defaultSettings: { trackFinanceProvider: true },
    reliesOn: "inventory customers invoices",
  },
  VEHICLE_REPAIR: {
    domain: "AUTOMOTIVE",
    isSubType: true,
    displayName: "Automobile Workshop & Body Shop",
    description:
      "Detailed job cards, inspection photos, technician assignment, spare parts consumption, and customer approval estimates.",
    iconName: "Wrench",
    category: "Automotive",
    features: "automotive.job_card automotive.parts_labour_billing automotive.mechanic_assignment",
    permissions: "repair.create repair.manage",
    defaultSettings: { requireCustomerApprovalForEstimates: true },
    reliesOn: "inventory customers employees",
  },
  HEAVY_EQUIPMENT: {
    domain: "AUTOMOTIVE",
    isSubType: true,
    displayName: "Heavy Equipment & Machinery",
    description:
      "Excavators, loaders, tractors hours-run tracking, preventive maintenance schedules, and on-site field mechanics.",
    iconName: "Factory",
    category: "Automotive",
    features: "machinery.hours_run_tracking machinery.preventive_maintenance machinery.site_service_logs",
    permissions: "parts.manage",
    defaultSettings: { logServiceHoursInterval: 250 },
    reliesOn: "inventory customers invoices",
  },
  JCB_PARTS: {
    domain: "AUTOMOTIVE",
    isSubType: true,
    displayName: "JCB & Earthmover Spare Parts",
    description:
      "Part number cross-references, OEM compatibility mapping, seal kits, hydraulic cylinders, and contractor credit lines.",
    iconName: "Wrench",
    category: "Automotive",
    features: "parts.catalog_oem_mapping parts.contractor_ledger parts.hydraulic_parts_tracking",
    permissions: "parts.manage",
    defaultSettings: { enableOemEquivalence: true },
    reliesOn: "inventory receivables suppliers",
  },
  HOSPITALITY: {
    domain: "HOSPITALITY",
    displayName: "Hospitality & Accommodation",
    description:
      "Room inventory, reservation check-in/out, folio billing, housekeeping status, and guest identity logs.",
    iconName: "Store",
    category: "Hospitality",
    features:
      "hospitality.room_grid hospitality.guest_folio hospitality.checkin_checkout hospitality.asset_management hospitality.operating_pnl",
    permissions: "room.manage booking.manage housekeeping.manage maintenance.manage",
    defaultSettings: { defaultCheckInTime: "12:00", defaultCheckOutTime: "11:00", requireGuestIdProof: true },
    reliesOn: "customers invoices expenses employees",
  },
  HOTEL: {
    domain: "HOSPITALITY",
    isSubType: true,
    displayName: "Hotel & Resort Management",
    description:
      "Multi-room categories, room service billing, laundry tracking, asset maintenance, and occupancy profitability.",
    iconName: "Store",
    category: "Hospitality",
    features:
      "hospitality.room_grid hospitality.guest_folio hospitality.room_service_billing hospitality.asset_management hospitality.operating_pnl",
    permissions: "room.manage booking.manage housekeeping.manage maintenance.manage",
    defaultSettings: { taxInclusiveRates: false, enableRoomServiceCharges: true },
    reliesOn: "customers invoices expenses employees",
  },
  LODGE: {
    domain: "HOSPITALITY",
    isSubType: true,
    displayName: "Lodge & Budget Stay",
    description:
      "Fast 24-hour tariff check-in, daily cash advances, AC/Non-AC room grid, and daily housekeeping registers.",
    iconName: "Store",
    category: "Hospitality",
    features: "hospitality.room_grid hospitality.guest_folio hospitality.checkin_checkout",
    permissions: "room.manage booking.manage",
    defaultSettings: { twentyFourHourTariffMode: true },
    reliesOn: "customers invoices",
  },
  GUEST_HOUSE: {
    domain: "HOSPITALITY",
    isSubType: true,
    displayName: "Guest House & Homestay",
    description:
      "Whole-house or individual room booking, meal inclusion packages, host payouts, and direct guest communication.",
    iconName: "Store",
    category: "Hospitality",
    features: "hospitality.room_grid hospitality.guest_folio hospitality.meal_plans",
    permissions: "room.manage booking.manage",
    defaultSettings: { defaultMealPlan: "CP_BREAKFAST_INCLUDED" },
    reliesOn: "customers invoices",
  },
  HEALTHCARE: {
    domain: "HEALTHCARE",
    displayName: "Healthcare & Medical Clinic",
    description:
      "Patient medical records, doctor appointment scheduling, digital prescriptions, diagnostic billing, and vital signs monitoring.",
    iconName: "Pill",
    category: "Healthcare",
    features:
      "healthcare.patient_records healthcare.appointments healthcare.consultation_prescriptions healthcare.patient_billing healthcare.doctor_roster",
    permissions: "patient.view patient.manage doctor.manage prescription.manage",
    defaultSettings: { defaultConsultationDurationMins: 15, requireVitalsOnConsultation: false },
    reliesOn: "customers invoices employees inventory",
  },
  HOSPITAL: {
    domain: "HEALTHCARE",
    isSubType: true,
    displayName: "Hospital & Nursing Home",
    description:
      "IPD / OPD patient admission, bed allocation, multi-doctor consultation billing, operation theatre logs, and pharmacy integration.",
    iconName: "Pill",
    category: "Healthcare",
    features: "healthcare.patient_records healthcare.ipd_admission healthcare.doctor_roster healthcare.patient_billing",
    permissions: "patient.view patient.manage doctor.manage prescription.manage",
    defaultSettings: { ipdBedTracking: true },
    reliesOn: "customers invoices employees inventory",
  },
  CLINIC: {
    domain: "HEALTHCARE",
    isSubType: true,
    displayName: "Doctor Clinic & Polyclinic",
    description:
      "Daily token queue, doctor consultation schedule, digital Rx dispensing, and patient follow-up reminders.",
    iconName: "Pill",
    category: "Healthcare",
    features:
      "healthcare.patient_records healthcare.appointments healthcare.consultation_prescriptions healthcare.patient_billing",
    permissions: "patient.view patient.manage prescription.manage",
    defaultSettings: { autoGeneratePatientCode: true },
    reliesOn: "customers invoices",
  },
  DIAGNOSTIC_CENTER: {
    domain: "HEALTHCARE",
    isSubType: true,
    displayName: "Diagnostic Lab & Pathology",
    description:
      "Test sample barcode collection, diagnostic test package billing, lab report authoring, and referring doctor commissions.",
    iconName: "Pill",
    category: "Healthcare",
    features: "healthcare.patient_records healthcare.diagnostic_tests healthcare.patient_billing",
    permissions: "patient.view patient.manage",
    defaultSettings: { trackReferringDoctor: true },
    reliesOn: "customers invoices",
  },
  GAS_AGENCY: {
    domain: "SPECIALIZED",
    isSubType: true,
    displayName: "LPG Gas Agency & Cylinder Distribution",
    description:
      "Domestic & Commercial cylinder inventory (filled vs empty), delivery boy route sheets, SV connection deposits, and customer book-keeping.",
    iconName: "Truck",
    category: "Utilities",
    features: "gas.cylinder_inventory gas.delivery_routes gas.empty_reconciliation gas.sv_connection_deposits",
    permissions: "gas.delivery.manage",
    defaultSettings: { trackEmptyCylindersStrictly: true, domesticSubsidyHandling: true },
    reliesOn: "inventory customers receivables employees",
  },
  PHARMACY: {
    domain: "SPECIALIZED",
    displayName: "Pharmacy & Chemist",
    description: "Batch number tracking, drug expiry alerts, Schedule-H prescription records, and doctor tagging.",
    status: "BETA",
    iconName: "Pill",
    category: "Healthcare & Pharma",
    features: "pharmacy.batch_expiry pharmacy.schedule_h_register pharmacy.doctor_prescription",
    defaultSettings: { mandateDoctorInfoForScheduleH: true, defaultExpiryAlertDays: 60 },
    reliesOn: "inventory gst customers",
  },
  MANUFACTURING: {
    domain: "SPECIALIZED",
    displayName: "Manufacturing & Assembly",
    description: "Bill of Materials (BOM), multi-stage work orders, raw material consumption, and scrap ledger.",
    status: "COMING_SOON",
    iconName: "Factory",
    category: "Production",
    features: "manufacturing.bom manufacturing.production_stages manufacturing.scrap_tracking",
    defaultSettings: { autoDeductRawMaterials: true },
    reliesOn: "inventory expenses",
  },
  SALON: {
    domain: "SPECIALIZED",
    displayName: "Salon, Spa & Wellness",
    description: "Appointment scheduling, stylist chair assignment, service packages, and commission calculation.",
    status: "COMING_SOON",
    iconName: "Scissors",
    category: "Personal Care",
    features: "salon.appointments salon.stylist_commission salon.service_packages",
    defaultSettings: { appointmentSlotMinutes: 30 },
    reliesOn: "customers employees",
  },
  CLOTHING: {
    domain: "SPECIALIZED",
    displayName: "Apparel & Footwear",
    description: "Size-color-fit matrix variants, style codes, seasonal discounts, and exchange window tracking.",
    status: "COMING_SOON",
    iconName: "Shirt",
    category: "Fashion",
    features: "clothing.matrix_variants clothing.seasonal_catalog",
    defaultSettings: { sizeMatrixEnabled: true },
    reliesOn: "inventory posBilling",
  },
  JEWELLERY: {
    domain: "SPECIALIZED",
    displayName: "Jewellery & Precious Metals",
    description: "Daily gold/silver rate boards, wastage percentage, making charges, and BIS Hallmark logging.",
    status: "COMING_SOON",
    iconName: "Gem",
    category: "Luxury & Gold",
    features: "jewellery.metal_rate_board jewellery.hallmark_tracking jewellery.making_charges",
    defaultSettings: { liveGoldRateEnabled: false, defaultMakingChargePercent: 8 },
    reliesOn: "gst invoices inventory",
  },
  SERVICE_BUSINESS: {
    domain: "SPECIALIZED",
    displayName: "Professional & Field Services",
    description: "Job cards, on-site technician dispatch, hourly timesheets, and milestone invoicing.",
    status: "COMING_SOON",
    iconName: "Wrench",
    category: "Services",
    features: "service.job_cards service.technician_dispatch service.timesheets",
    defaultSettings: { autoCreateInvoiceOnJobDone: false },
    reliesOn: "customers invoices",
  },
};

/**
 * The version of a module that states none of its own. Because the type asks for an entry for each
 * stage, a stage added to IndustryReleaseStage does not compile until it has a version here.
 * Changing a number changes all modules at that stage at once, apart from one with its own
 * version: a new BETA number would reach GROCERY, WHOLESALE, DISTRIBUTION and PHARMACY, but not
 * RETAIL.
 */
const versionOf: Record<IndustryReleaseStage, string> = { ACTIVE: "1.0.0", BETA: "0.8.0", COMING_SOON: "0.5.0" };

/**
 * Builds the full definition from the short form. For FINE_DINE, "kot.view" becomes industry.view,
 * industry.manage and kot.view; the domain RESTAURANT is repeated as parentDomain; the missing
 * status gives ACTIVE and 1.0.0; the missing navigation gives an empty list. Without isSubType the
 * spread adds nothing, so the key parentDomain is absent altogether and not merely undefined.
 * Permissions that are not needed must be left out, not written as an empty text, since splitting
 * that would yield one empty permission. The code serves as businessType too.
 */
const define = (industryCode: string, module: DescribedModule): IndustryModuleDefinition => ({
  industryCode,
  domain: module.domain,
  businessType: industryCode,
  ...(module.isSubType && { parentDomain: module.domain }),
  displayName: module.displayName,
  description: module.description,
  status: module.status ?? "ACTIVE",
  version: module.version ?? versionOf[module.status ?? "ACTIVE"],
  iconName: module.iconName,
  category: module.category,
  supportedFeatures: module.features.split(" "),
  defaultNavigation: module.navigation ? [module.navigation] : [],
  defaultPermissions: ["industry.view", "industry.manage", ...(module.permissions?.split(" ") ?? [])],
  defaultSettings: module.defaultSettings,
  requiredCoreDependencies: module.reliesOn.split(" "),
});

/**
 * Built once, when the module is first loaded, so all callers share the same definitions. Readonly
 * is checked by the compiler alone and covers the outer record only: the lists and settings inside
 * can still be changed at run time, and such a change would last for as long as the program runs.
 * A code that comes from outside is better looked up with findIndustryModule. The catalogue is an
 * ordinary object, so indexing it with a word such as "constructor" would return something
 * inherited and not undefined.
 */
export const INDUSTRY_MODULE_CATALOG: Readonly<Record<string, IndustryModuleDefinition>> = Object.fromEntries(
  Object.entries(described).map(([code, module]) => [code, define(code, module)]),
);

/**
 * Gives a new array on each call, in the order of the table above, so a caller may sort or shorten
 * it without disturbing others. The definitions in it are the catalogue's own objects, not copies,
 * and must not be changed. Modules at every stage are included: a caller that wants only released
 * ones has to filter by status, or MANUFACTURING and others marked COMING_SOON come along.
 */
export const listIndustryModuleDefinitions = (): IndustryModuleDefinition[] => Object.values(INDUSTRY_MODULE_CATALOG);

/** The definition of an exact, upper-case module code. */
export const findIndustryModule = (code: string): IndustryModuleDefinition | undefined =>
  Object.hasOwn(INDUSTRY_MODULE_CATALOG, code) ? INDUSTRY_MODULE_CATALOG[code] : undefined;

/**
 * The wording for the domains themselves, apart from that of the modules. The type demands an
 * entry for each IndustryDomain, so a new domain does not compile until it is named here. A new
 * module in an existing domain needs no change for the compiler, but the descriptions list kinds
 * of business by hand and do not follow the table. To find the modules of a domain, compare the
 * domain field of the definitions; this map holds no link to them.
 */
export const INDUSTRY_DOMAIN_MAP: Readonly<Record<IndustryDomain, { name: string; description: string }>> = {
  RESTAURANT: { name: "Restaurant & Food", description: "Dine-in, takeaway, cafes, kitchens and bakeries" },
  GENERAL_COMMERCE: { name: "General Commerce", description: "Retail, kirana, wholesale and distribution" },
  ELECTRONICS: { name: "Electronics", description: "Phones, computers and gadgets with repair" },
  AUTOMOTIVE: { name: "Automotive", description: "Vehicle sale, workshop, machinery and parts" },
  HOSPITALITY: { name: "Hospitality", description: "Hotels, lodges and guest houses" },
  HEALTHCARE: { name: "Healthcare", description: "Clinics, hospitals and laboratories" },
  SPECIALIZED: { name: "Specialized Trades", description: "Pharmacy, gas, salon, jewellery and more" },
};
