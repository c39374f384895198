/** What the modules' feature keys mean, and which of them are offered together. */
import { listIndustryModuleDefinitions } from "./catalogue.ts";
import type { IndustryDomain, IndustryFeatureEntry, IndustryFeaturePack } from "./types.ts";

/**
 * Each entry is keyed by the feature id that the modules use in supportedFeatures, and holds the
 * display name first, then the description. INDUSTRY_FEATURE_REGISTRY is built from these entries
 * in the order written, so moving a line moves its row too. A key added here has to be listed by
 * at least one module in the catalogue: the registry looks its module up while this code is being
 * loaded, and a key without a module ends that load with a TypeError. The other way round nothing
 * fails at load; a module's key without an entry here merely gets no row.
 */
const meanings: Record<string, [name: string, description: string]> = {
  "restaurant.partner": ["Restaurant Partner App", "Menu, orders and kitchen in one partner portal"],
  "restaurant.menu": ["Menu Management", "Dishes, portions, prices and availability"],
  "restaurant.orders": ["Order Desk", "Dine-in, takeaway and delivery orders"],
  "restaurant.kitchen": ["Kitchen Tickets", "KOTs for every kitchen station"],
  "restaurant.kds": ["Kitchen Display", "Live kitchen screen with waiting times"],
  "restaurant.table_reservation": ["Table Reservation", "Bookings for tables and parties"],
  "qsr.token_display": ["Token Display", "Token numbers for counter orders"],
  "delivery.aggregator_dispatch": ["Delivery Dispatch", "Handing over orders of delivery platforms"],
  "cafe.kiosk_mode": ["Self-Order Kiosk", "Guests order at a screen of their own"],
  "cafe.barista_queue": ["Barista Queue", "Drinks in the order in which they were asked for"],
  "bakery.daily_batches": ["Daily Batches", "What was baked when, and until when it is fresh"],
  "bakery.custom_cake_orders": ["Custom Cake Orders", "Advance orders with design and delivery time"],
  "retail.catalog": ["Item Catalogue", "Items, prices and categories of the counter"],
  "retail.barcode": ["Barcode Billing", "Scan an item straight into the bill"],
  "retail.quick_checkout": ["Quick Checkout", "Cash and UPI bills in a few taps"],
  "grocery.weighted_items": ["Weighted Items", "Loose goods by gram and kilo"],
  "grocery.perishables_expiry": ["Perishables Expiry", "Alerts before fresh goods go bad"],
  "wholesale.tier_pricing": ["Tier Pricing", "Prices that follow the quantity"],
  "wholesale.credit_terms": ["Credit Terms", "Credit days and limits for each party"],
  "wholesale.bulk_dispatch": ["Bulk Dispatch", "Packing slips and transport details"],
  "distribution.route_dispatch": ["Route Dispatch", "Deliveries planned along a route"],
  "distribution.beat_planning": ["Beat Planning", "Which retailers are visited on which day"],
  "distribution.load_sheets": ["Load Sheets", "What goes onto which vehicle"],
  "electronics.serial_imei": ["Serial & IMEI Tracking", "Every device sold by its own number"],
  "electronics.warranty_claims": ["Warranty Claims", "Warranty dates and open claims"],
  "electronics.repair_jobcard": ["Repair Job Cards", "Repairs from intake to handover"],
  "electronics.pc_build_estimator": ["PC Build Estimates", "Parts that fit together, with a price"],
  "electronics.refurbished_tradein": ["Trade-In Devices", "Old devices taken in exchange"],
  "automotive.vehicle_registry": ["Vehicle Registry", "Vehicles by registration number"],
  "automotive.job_card": ["Workshop Job Cards", "Complaints, parts and labour of a visit"],
  "automotive.parts_labour_billing": ["Parts & Labour Billing", "One bill for parts and fitting"],
  "automotive.service_history": ["Service History", "Everything done on a vehicle"],
  "automotive.vehicle_investment_pnl": ["Vehicle-Wise Profit", "Purchase, repair and sale of each vehicle"],
  "automotive.rc_documentation": ["RC Documentation", "Steps and papers of the RC transfer"],
  "automotive.advance_booking": ["Advance Booking", "Token money for a vehicle"],
  "automotive.insurance_finance_tagging": ["Insurance & Finance", "Insurer, lender and commission of a sale"],
  "automotive.delivery_checklist": ["Delivery Checklist", "What is checked before the keys are handed over"],
  "automotive.mechanic_assignment": ["Mechanic Assignment", "Who works on which vehicle"],
  "machinery.hours_run_tracking": ["Hours-Run Tracking", "Running hours of each machine"],
  "machinery.preventive_maintenance": ["Preventive Maintenance", "Service due by hours or date"],
  "machinery.site_service_logs": ["Site Service Logs", "Work done at the customer's site"],
  "parts.catalog_oem_mapping": ["Part Number Mapping", "Equal parts under different numbers"],
  "parts.contractor_ledger": ["Contractor Ledger", "Credit accounts of contractors"],
  "parts.hydraulic_parts_tracking": ["Hydraulic Parts", "Cylinders, pumps and seal kits"],
  "hospitality.room_grid": ["Room Grid", "All rooms with their state"],
  "hospitality.guest_folio": ["Guest Folio", "Everything a guest has to pay"],
  "hospitality.checkin_checkout": ["Check-In & Check-Out", "Arrivals and departures of the day"],
  "hospitality.asset_management": ["Hotel Assets", "Furniture and equipment by room"],
  "hospitality.operating_pnl": ["Operating Profit", "Revenue, running costs and occupancy"],
  "hospitality.room_service_billing": ["Room Service Billing", "Food and services added to the room"],
  "hospitality.meal_plans": ["Meal Plans", "Meals included in the room price"],
  "healthcare.patient_records": ["Patient Records", "History, allergies and visits"],
  "healthcare.appointments": ["Appointments", "Doctor's times and tokens"],
  "healthcare.consultation_prescriptions": ["Consultation & Prescription", "Diagnosis, medicines and tests"],
  "healthcare.patient_billing": ["Patient Billing", "Consultation, tests and medicines in one bill"],
  "healthcare.doctor_roster": ["Doctor Roster", "Days, times and fees of the doctors"],
  "healthcare.ipd_admission": ["IPD Admission", "Beds and admitted patients"],
  "healthcare.diagnostic_tests": ["Diagnostic Tests", "Samples, packages and reports"],
  "gas.cylinder_inventory": ["Cylinder Stock", "Filled and empty cylinders"],
  "gas.delivery_routes": ["Delivery Routes", "Route sheets of the delivery staff"],
  "gas.empty_reconciliation": ["Empty Cylinder Count", "Empties returned against refills delivered"],
  "gas.sv_connection_deposits": ["Connection Deposits", "Deposits of new connections"],
  "pharmacy.batch_expiry": ["Batch & Expiry", "Batches with their expiry dates"],
  "pharmacy.schedule_h_register": ["Schedule H Register", "Medicines sold on prescription"],
  "pharmacy.doctor_prescription": ["Doctor & Prescription", "Doctor's name on the bill"],
  "manufacturing.bom": ["Bill of Materials", "What goes into a product"],
  "manufacturing.production_stages": ["Production Stages", "Work orders from stage to stage"],
  "manufacturing.scrap_tracking": ["Scrap Tracking", "Material lost in production"],
  "salon.appointments": ["Salon Appointments", "Bookings by stylist and chair"],
  "salon.stylist_commission": ["Stylist Commission", "Each stylist's share of a service"],
  "salon.service_packages": ["Service Packages", "Bridal packages and memberships"],
  "clothing.matrix_variants": ["Size & Colour Matrix", "One style in all sizes and colours"],
  "clothing.seasonal_catalog": ["Seasonal Catalogue", "Collections and clearance by season"],
  "jewellery.metal_rate_board": ["Metal Rate Board", "The day's gold and silver rates"],
  "jewellery.hallmark_tracking": ["Hallmark Tracking", "HUID of every ornament"],
  "jewellery.making_charges": ["Making Charges", "Making and wastage by ornament"],
  "service.job_cards": ["Service Job Cards", "Work, time and material of a job"],
  "service.technician_dispatch": ["Technician Dispatch", "Who goes to which customer"],
  "service.timesheets": ["Timesheets", "Hours worked on a job"],
};

/** One row for each feature, under the first module that offers it. */
export const INDUSTRY_FEATURE_REGISTRY: readonly IndustryFeatureEntry[] = Object.entries(meanings).map(
  ([featureId, [name, description]]) => {
    // Catalogue order decides when several modules support the same feature, because find stops at
    // the first match. RESTAURANT stands first in the catalogue, so a feature it supports is filed
    // under RESTAURANT even if a later module lists it as well. Reordering the catalogue can
    // therefore change the industryCode of a row without any edit here.
    const module = listIndustryModuleDefinitions().find((candidate) =>
      candidate.supportedFeatures.includes(featureId),
    )!;
    // The release stage is the module's, since features have none of their own: a feature whose
    // first module is BETA is shown as BETA, even if a later module that offers it is ACTIVE. The
    // value is copied once at load, so a row doesn't follow a later change to the definition.
    return { featureId, name, industryCode: module.industryCode, description, status: module.status };
  },
);

/**
 * Lets the table below be written with one call for each pack. The domain is checked by the
 * compiler, but the features are plain strings: a misspelt feature id compiles, and nothing here
 * compares it with the keys of meanings.
 */
const pack = (packId: string, name: string, domain: IndustryDomain, features: string[]): IndustryFeaturePack => ({
  packId,
  name,
  domain,
  features,
});

/**
 * A pack names a few features that belong together, not all that a domain has;
 * restaurant.table_reservation, for instance, is in none. One domain may have several packs, as
 * AUTOMOTIVE does with workshop and vehicle_trade, while GENERAL_COMMERCE, ELECTRONICS and
 * SPECIALIZED have no pack. Packs hold feature ids only, so names and descriptions have to be
 * looked up in the registry by featureId.
 */
export const INDUSTRY_FEATURE_PACKS: readonly IndustryFeaturePack[] = [
  pack("restaurant_floor", "Restaurant Floor & Kitchen", "RESTAURANT", [
    "restaurant.menu",
    "restaurant.orders",
    "restaurant.kds",
  ]),
  pack("workshop", "Workshop & Service", "AUTOMOTIVE", [
    "automotive.job_card",
    "automotive.parts_labour_billing",
    "automotive.service_history",
  ]),
  pack("vehicle_trade", "Vehicle Trade", "AUTOMOTIVE", [
    "automotive.vehicle_registry",
    "automotive.vehicle_investment_pnl",
    "automotive.rc_documentation",
  ]),
  pack("front_desk", "Hotel Front Desk", "HOSPITALITY", [
    "hospitality.room_grid",
    "hospitality.checkin_checkout",
    "hospitality.guest_folio",
  ]),
  pack("clinic_desk", "Clinic Desk", "HEALTHCARE", [
    "healthcare.patient_records",
    "healthcare.appointments",
    "healthcare.patient_billing",
  ]),
];

/**
 * The caller gets a new array and may sort it or add to it without disturbing the constant. The
 * rows inside are the same objects, however, so writing to a field of one changes it for every
 * later caller.
 */
export const listIndustryFeatureRegistry = (): IndustryFeatureEntry[] => [...INDUSTRY_FEATURE_REGISTRY];
/**
 * Copied as shallowly as the registry: the list is the caller's own, but the packs and their
 * features arrays are shared with INDUSTRY_FEATURE_PACKS.
 */
export const listIndustryFeaturePacks = (): IndustryFeaturePack[] => [...INDUSTRY_FEATURE_PACKS];
/**
 * Takes any string, so a domain from outside can be passed without a cast. The comparison is
 * exact: "AUTOMOTIVE" gives workshop and then vehicle_trade, while "automotive" or an unknown
 * domain gives an empty list, not an error. The matching packs are the shared objects, as in
 * listIndustryFeaturePacks.
 */
export const getFeaturePacksByDomain = (domain: string): IndustryFeaturePack[] =>
  INDUSTRY_FEATURE_PACKS.filter((candidate) => candidate.domain === domain);
