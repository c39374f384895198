/*
 * Runs the whole industry module engine through its one public object, with real storage code
 * underneath, and checks the results a shop would see. Storage is emptied before each test, so
 * every test begins without a session or saved configuration and gets RESTAURANT as its primary
 * industry unless it says otherwise. Most checks write through one engine method and read back
 * through another, which proves that the change was stored and not merely returned. The audit log
 * and the outbox serve as witnesses that a change was noted, or that a refused one left no trace.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { type AuthSession, storeAuthSession } from "../../utils/authSession.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { IndustryModuleEngine as Engine } from "./index.ts";

const owner = { actorId: "u1", actorEmail: "owner@shop.example", actorRole: "OWNER" };
/**
 * Differs from owner in the role alone, so a refusal can only come from the role.
 */
const biller = { ...owner, actorRole: "STAFF_BILLER" };
const biz = "biz1";
/**
 * Reads the configuration anew on each call, so it shows the stored state after the latest change.
 */
const moduleOf = (code: string) => Engine.getIndustryConfig(biz).installedModules[code]!;
/**
 * Newest first, as the audit log is sorted.
 */
const actions = () => Engine.getIndustryAuditLog(biz).map((entry) => entry.action);

beforeEach(() => safeStorage.clear());
// Two tests set the clock; this keeps their time from reaching the next test.
afterEach(() => setClock());

test("the catalogue offers 34 modules whose features are all explained", () => {
  const modules = Engine.listIndustryModuleDefinitions();
  // The order is checked along with the number because the feature registry files a feature under
  // the first module that lists it.
  expect([modules.length, modules[0]!.industryCode, modules[33]!.industryCode]).toEqual([
    34,
    "RESTAURANT",
    "SERVICE_BUSINESS",
  ]);
  expect(Engine.findIndustryModule("FINE_DINE")).toMatchObject({ parentDomain: "RESTAURANT", version: "1.0.0" });
  expect(Engine.findIndustryModule("CAFE")).not.toHaveProperty("parentDomain");
  // Codes are case-sensitive, and "toString" must not be found merely because every plain object
  // inherits a property of that name.
  expect([Engine.findIndustryModule("restaurant"), Engine.findIndustryModule("toString")]).toEqual([
    undefined,
    undefined,
  ]);
  // Checks the direction that loading the registry doesn't: every feature of a module needs an
  // explanation.
  const explained = new Set(Engine.listIndustryFeatureRegistry().map((feature) => feature.featureId));
  expect(modules.flatMap((module) => module.supportedFeatures).filter((key) => !explained.has(key))).toEqual([]);
  expect(Engine.getFeaturePacksByDomain("AUTOMOTIVE")).toHaveLength(2);
});

test("a shop begins as what it signed up as, also where it was once begun as another trade's", () => {
  // Signs the same business up under another category and reads its configuration again, with no
  // clearing in between. The first answer must therefore not stick: GROCERY gives way to RETAIL.
  const begunAs = (businessCategory: string) => {
    storeAuthSession({
      token: "t",
      user: { id: "u1", role: "OWNER" },
      tenant: { id: biz, businessCategory },
    } as AuthSession);
    return Engine.getIndustryConfig(biz).primaryIndustry;
  };
  expect(begunAs("KIRANA_GENERAL_RETAIL")).toBe("GROCERY");
  expect(begunAs("Hardware / Sanitary")).toBe("RETAIL");
  expect(begunAs("Wholesale / Distributor")).toBe("WHOLESALE");
  // Puts the choice below a second later than the reads above it.
  setClock(Date.now() + 1000);
  Engine.initializeIndustryConfig(biz, "CLOTHING", [], owner);
  // The category alone would give RETAIL, as above, but the industry chosen through
  // initializeIndustryConfig wins.
  expect(begunAs("Hardware / Sanitary")).toBe("CLOTHING");
});

test("a module is switched on, off, suspended and taken up again, each change noted once", () => {
  expect(moduleOf("RESTAURANT")).toMatchObject({ status: "ENABLED", moduleId: "mod_biz1_restaurant" });
  // A module that was never switched on still has an entry, with no features enabled.
  expect(moduleOf("HOTEL")).toMatchObject({ status: "AVAILABLE", enabledFeatures: [] });
  // Enabling twice is answered with a message, not an error, and writes no audit entry.
  expect(Engine.enableIndustryModule(biz, "RESTAURANT", owner).message).toContain("already enabled");
  expect(actions()).toEqual([]);

  Engine.enableIndustryModule(biz, "HOTEL", owner);
  expect(moduleOf("HOTEL").enabledFeatures).toHaveLength(5);
  // A reason of blanks counts as none. Disabling, further down, accepts even an empty one.
  expect(() => Engine.suspendIndustryModule(biz, "HOTEL", owner, "   ")).toThrow("Mandatory suspension reason");
  Engine.suspendIndustryModule(biz, "HOTEL", owner, "Licence check");
  expect(moduleOf("HOTEL")).toMatchObject({ status: "SUSPENDED", suspendedReason: "Licence check" });
  Engine.reactivateIndustryModule(biz, "HOTEL", owner);
  expect(moduleOf("HOTEL")).not.toHaveProperty("suspendedReason");
  expect(() => Engine.reactivateIndustryModule(biz, "HOTEL", owner)).toThrow("not currently SUSPENDED");
  Engine.disableIndustryModule(biz, "HOTEL", owner, "");
  expect(Engine.disableIndustryModule(biz, "HOTEL", owner).message).toContain("already disabled");
  // The outbox is read oldest first. The four events match the four real changes; the refused
  // calls and the repeated enable and disable added none.
  expect(Engine.getIndustryOutboxEvents(biz).map((event) => event.eventType)).toEqual([
    "INDUSTRY_MODULE_ENABLED",
    "INDUSTRY_MODULE_SUSPENDED",
    "INDUSTRY_MODULE_REACTIVATED",
    "INDUSTRY_MODULE_DISABLED",
  ]);
  expect(Engine.getIndustryAuditLog("biz2")).toEqual([]);
});

test("a refused change leaves everything as it was", () => {
  const before = Engine.getIndustryConfig(biz);
  expect(() => Engine.enableIndustryModule(biz, "HOTEL", biller)).toThrow("PERMISSION_DENIED");
  // The primary code is valid and only the lower-case secondary one is not, yet the whole call is
  // refused, so the primary industry must not have moved either.
  expect(() => Engine.initializeIndustryConfig(biz, "HOTEL", ["hotel"], owner)).toThrow(
    "secondary industry code 'hotel'",
  );
  expect(() => Engine.suspendIndustryModule(biz, "NOPE", owner, "x")).toThrow("not installed for business 'biz1'");
  expect(Engine.getIndustryConfig(biz)).toEqual(before);
  expect(actions()).toEqual([]);
});

test("settings add up, versions may fall, and a new primary industry leaves the old one running", () => {
  // GROCERY was not switched on here, and its settings can be changed all the same.
  Engine.updateIndustryModuleSettings(biz, "GROCERY", { expiryAlertDays: 10 }, owner);
  Engine.updateIndustryModuleSettings(biz, "GROCERY", { weightScaleIntegration: true }, owner);
  // The second call named only weightScaleIntegration, so the 10 from the first must survive.
  expect(moduleOf("GROCERY").settings).toEqual({ weightScaleIntegration: true, expiryAlertDays: 10 });
  Engine.upgradeIndustryModuleVersion(biz, "RESTAURANT", "0.1.0", owner);
  expect(moduleOf("RESTAURANT").version).toBe("0.1.0");
  // Both the secondary industries and the actor may be left out.
  expect(Engine.initializeIndustryConfig(biz, "HOTEL")).toMatchObject({ primaryDomain: "HOSPITALITY" });
  expect([moduleOf("HOTEL").status, moduleOf("RESTAURANT").status]).toEqual(["ENABLED", "ENABLED"]);
});

test("the audit trail keeps the newest thousand entries of each business", () => {
  let ms = 1_700_000_000_000;
  // Moves on a millisecond at each reading, so no two entries share a timestamp. With equal ones
  // the stable sort would leave them oldest first.
  setClock(() => ++ms);
  const note = (businessId: string, n: number) =>
    Engine.logIndustryAuditEvent({ businessId, ...owner, action: `A${n}` });
  // This is the oldest entry in the shared document, so it would be the first to go if the limit
  // counted all businesses together.
  note("biz2", 0);
  for (let n = 1; n <= 1003; n++) note(biz, n);
  expect(actions()).toHaveLength(1000);
  // Of 1003 entries the first three, A1 to A3, are dropped.
  expect([actions()[0], actions()[999]]).toEqual(["A1003", "A4"]);
  expect(Engine.getIndustryAuditLog("biz2")).toHaveLength(1);
});

test("a damaged document starts afresh instead of failing", () => {
  safeStorage.setItem(Engine.INDUSTRY_MODULE_STORAGE_KEYS.INDUSTRY_CONFIGS, "{broken");
  expect(Engine.getIndustryConfig(biz).primaryIndustry).toBe("RESTAURANT");
});

test("vehicles and workshop: costs, profit and what is left to pay", () => {
  const vehicle = {
    registrationNumber: "DL01AB1234",
    make: "Lehar",
    model: "X",
    manufacturingYear: 2021,
    fuelType: "PETROL",
    currentStatus: "UNDER_REPAIR",
    purchaseCost: 450000,
    transportCost: 5000,
    repairCost: 15000,
    partsCost: 10000,
    labourCost: 4000,
    documentationCost: 3500,
    otherExpenses: 2500,
  };
  // The seven costs add up to 490000, and 540000 - 490000 = 50000. The margin is taken on the
  // selling price: 50000 / 540000 is 9.26 percent.
  expect(Engine.computeVehicleProfitability({ ...vehicle, sellingPrice: 540000 })).toEqual({
    totalInvestment: 490000,
    profitOrLoss: 50000,
    marginPercent: 9.26,
    isProfitable: true,
  });
  expect(Engine.registerAutomotiveVehicle(biz, vehicle, owner)).not.toHaveProperty("profitOrLoss");
  const jobCard = Engine.createAutomotiveJobCard(
    biz,
    {
      customerId: "c",
      customerName: "C",
      vehicleRegistration: "DL01AB1234",
      vehicleMakeModel: "Lehar X",
      complaint: "Brakes",
      parts: [
        { partName: "Disc", quantity: 1, unitCost: 1500, unitPrice: 2200, total: 0 },
        { partName: "Pads", quantity: 1, unitCost: 1000, unitPrice: 1800, total: 0 },
      ],
      labour: [
        { description: "Fit", hours: 1.5, hourlyRate: 400, total: 0 },
        { description: "Test", hours: 1, hourlyRate: 350, total: 0 },
      ],
      discount: 200,
      taxAmount: 350,
      paidAmount: 0,
      advanceAmount: 2000,
      status: "IN_REPAIR",
    },
    owner,
  );
  expect(actions()).toEqual(["VERTICAL_RECORD_CREATED", "VERTICAL_RECORD_CREATED"]);
  // Line totals were passed as 0 and are ignored. Parts are 2200 + 1800 = 4000, labour 1.5 × 400 +
  // 350 = 950; less 200 discount plus 350 tax makes 5100, and the advance of 2000 leaves 3100.
  expect(jobCard).toMatchObject({ partsTotal: 4000, labourTotal: 950, finalAmount: 5100, outstandingAmount: 3100 });
});

test("a hotel room is taken at check-in and needs cleaning after check-out", () => {
  const room = {
    roomNumber: "101",
    roomType: "DELUXE",
    acType: "AC",
    capacity: 2,
    rate: 2500,
    status: "AVAILABLE",
    amenities: [],
  };
  const { id: roomId } = Engine.addHospitalityRoom(biz, room, owner);
  expect(() => Engine.addHospitalityRoom(biz, room, owner)).toThrow("Room number '101' already exists");
  // Room numbers need to be unique within one business only, so biz2 may have its own 101.
  Engine.addHospitalityRoom("biz2", room, owner);
  const booking = Engine.createHospitalityBooking(
    biz,
    {
      guestName: "G",
      guestPhone: "",
      roomId,
      roomNumber: "101",
      roomType: "DELUXE",
      checkIn: "",
      expectedCheckOut: "",
      rate: 2500,
      numberOfNights: 2,
      extraCharges: 500,
      paidAmount: 2000,
      status: "CHECKED_IN",
    },
    owner,
  );
  // Two nights at 2500 make 5000; with 500 extra and 2000 paid, 3500 is left.
  expect(booking).toMatchObject({ roomCharges: 5000, outstandingAmount: 3500 });
  expect(Engine.listHospitalityRooms(biz)[0]!.status).toBe("OCCUPIED");
  expect(Engine.updateHospitalityBookingStatus(biz, booking.id, "CHECKED_OUT", owner).actualCheckOut).toBeTruthy();
  expect(Engine.listHospitalityRooms(biz)[0]!.status).toBe("CLEANING");
  // A booking id of biz1 is unknown to biz2.
  expect(() => Engine.updateHospitalityBookingStatus("biz2", booking.id, "X", owner)).toThrow("not found");
});

test("cylinders never fall below none, and survive a purge that clears the rest", () => {
  // The opening stock is 150 filled and 50 empty, and both changes are added to it.
  expect(Engine.adjustGasCylinderStock(biz, "DOMESTIC_14_2KG", -5, 5, owner)).toMatchObject({
    filledCylinders: 145,
    emptyCylinders: 55,
  });
  expect(Engine.adjustGasCylinderStock(biz, "COMMERCIAL_19KG", -500, 0, owner).filledCylinders).toBe(0);
  Engine.initializeIndustryConfig(biz, "GAS_AGENCY");
  Engine.purgeIndustryDataForBusiness(biz);
  expect(actions()).toEqual([]);
  // The stock adjusted above outlives the purge, while the audit log and the GAS_AGENCY choice are
  // gone.
  expect(Engine.getGasCylinderInventory(biz).map((cylinders) => cylinders.filledCylinders)).toEqual([145, 0]);
  expect(Engine.getIndustryConfig(biz).primaryIndustry).toBe("RESTAURANT");
});

test("another business's industry data is refused and the attempt is logged", () => {
  // Keeps the expected warning out of the test output and records it for the check below.
  const warned = vi.spyOn(console, "warn").mockImplementation(() => {});
  expect(() => Engine.assertIndustryTenantAccess("a", "b")).toThrow("TENANT_ISOLATION_VIOLATION");
  expect(warned).toHaveBeenCalledWith(expect.stringContaining("Tenant a attempted to access b"));
  warned.mockRestore();
});
