import { expect, test } from "vitest";
import { safeStorage } from "../safeStorage.ts";
import {
  auditLogsStore,
  completeOnboarding,
  getBusinessProfile,
  listBusinessMemberships,
  loadSavedProfileOverride,
  PROFILE_OVERRIDES_STORAGE_KEY,
  putBusinessProfile,
  removeBusinessLogo,
  saveOnboardingStep,
  updateBusinessProfile,
  uploadBusinessLogo,
} from "./index.ts";

const savedText = (id: string) => safeStorage.getItem(`${PROFILE_OVERRIDES_STORAGE_KEY}_${id}`);
const png = { fileName: "logo.png", mimeType: "IMAGE/PNG", sizeBytes: 3 * 1024 * 1024, fileUrl: "data:image/png,a" };

test("a new shop starts from a blank profile, keeps what it is told, and never changes its id", () => {
  expect(getBusinessProfile("t1")).toBeUndefined();
  updateBusinessProfile("t1", { businessName: "Gupta Kirana", businessId: "" }, "system_sync");
  expect(getBusinessProfile("t1")).toMatchObject({
    businessId: "t1",
    businessName: "Gupta Kirana",
    legalBusinessName: "My Quenvo",
    ownerMobile: "",
    invoiceSettings: { prefix: "BILL-", numberStart: 1001, defaultNotes: "Thank you for visiting!" },
  });
  expect(() => updateBusinessProfile("t1", { businessId: "t2" }, "x")).toThrow("SECURITY_VIOLATION");
  expect(auditLogsStore.filter((entry) => entry.businessId === "t1")).toHaveLength(1);
});

test("what another window saved wins at the next read, and a read without news costs nothing", () => {
  const first = updateBusinessProfile("t3", { businessName: "Old" }, "x");
  expect(getBusinessProfile("t3")).toBe(getBusinessProfile("t3"));
  safeStorage.setItem(
    `${PROFILE_OVERRIDES_STORAGE_KEY}_t3`,
    JSON.stringify({ ...first, businessName: "New", businessId: "other" }),
  );
  expect(getBusinessProfile("t3")).toMatchObject({ businessId: "t3", businessName: "New" });
  putBusinessProfile("t3", { ...first, businessName: "Restored in memory only" });
  expect(getBusinessProfile("t3")?.businessName).toBe("New");
  safeStorage.setItem(`${PROFILE_OVERRIDES_STORAGE_KEY}_t3`, "{damaged");
  expect(getBusinessProfile("t3")?.businessName).toBe("New");
  expect(loadSavedProfileOverride("t3")).toBeUndefined();
  // The next change writes another document in its place; what could not be read is still there.
  expect(safeStorage.getItem(`${PROFILE_OVERRIDES_STORAGE_KEY}_t3_damaged`)).toBe("{damaged");
});

test("a logo is taken up to its limit, and removed without a trace in the saved profile", () => {
  expect(uploadBusinessLogo("t4", png, "x")).toMatchObject({ monoLogoUrl: png.fileUrl, logoFileName: "logo.png" });
  expect(() => uploadBusinessLogo("t4", { ...png, sizeBytes: png.sizeBytes + 1 }, "x")).toThrow("(3.00MB) exceeds");
  expect(() => uploadBusinessLogo("t4", { ...png, mimeType: "text/html" }, "x")).toThrow("file type 'text/html'");
  const elsewhere = getBusinessProfile("t4")!;
  removeBusinessLogo("t4", "x");
  putBusinessProfile("t4", { ...elsewhere, updatedAt: "2026-01-01T00:00:00.000Z" }); // as a second window still holds it
  expect(getBusinessProfile("t4")).not.toHaveProperty("logoUrl");
  expect(savedText("t4")).not.toContain("logo.png");
});

test("onboarding moves on in memory only, and completing it again changes nothing", () => {
  const id = "biz_delhi_retail_01";
  expect(saveOnboardingStep(id, 4, { tagline: "Taza" }, "x")).toMatchObject({
    currentOnboardingStep: 5,
    tagline: "Taza",
  });
  expect(saveOnboardingStep(id, 4, {}, "x").completedSteps).toEqual([1, 4]);
  expect(saveOnboardingStep(id, 13, {}, "x").currentOnboardingStep).toBe(13);
  const first = completeOnboarding(id, "x");
  const second = completeOnboarding(id, "x");
  expect([first.alreadyCompleted, second.alreadyCompleted]).toEqual([false, true]);
  expect(second.profile.onboardingCompletedAt).toBe(first.profile.onboardingCompletedAt);
  expect(savedText(id)).toBeNull();
  expect(() => completeOnboarding("nobody", "x")).toThrow("Business not found with ID: nobody");
});

test("the switcher lists each shop once, the demonstration business as its owner's", () => {
  const shops = listBusinessMemberships("biz_demo_pharmacy");
  expect(shops.filter((shop) => shop.role === "OWNER").map((shop) => shop.businessId)).toEqual(["biz_delhi_retail_01"]);
  expect(shops.filter((shop) => shop.isCurrent)).toHaveLength(1);
  expect(shops.some((shop) => shop.businessId === "biz_demo_sweets")).toBe(false);
});
