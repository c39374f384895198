import { expect, test } from "vitest";
import {
  isLegalRegistryPath,
  isMerchantAppPath,
  isStaffLoginPath,
  isSuperAdminPath,
  normalizeRoutePath,
  parseQrOrderPath,
} from "./paths.ts";

test("a guest's QR address names shop and table, also with blanks and broken encoding", () => {
  expect(parseQrOrderPath("/ORDER/Shop-1/T%2003/")).toEqual({ tenantSlug: "Shop-1", tableId: "T 03" });
  expect(parseQrOrderPath("/order/a%ZZ/T%2003")).toEqual({ tenantSlug: "a%ZZ", tableId: "T%2003" });
  expect(["/order/shop", "/order/a/b/c", "", undefined].map(parseQrOrderPath)).toEqual([null, null, null, null]);
});

test("addresses are recognised whatever their case and trailing slashes, and never by a mere beginning", () => {
  expect(["", "/TERMS//", undefined].map(normalizeRoutePath)).toEqual(["/", "/terms", "/"]);
  expect([isLegalRegistryPath("/TERMS/"), isLegalRegistryPath("/terms/extra")]).toEqual([true, false]);
  expect([isMerchantAppPath("/app/x"), isMerchantAppPath("/application")]).toEqual([true, false]);
  expect([isSuperAdminPath("/admin/x"), isSuperAdminPath("/administrator")]).toEqual([true, false]);
  expect(isStaffLoginPath("/Staff-Login/")).toBe(true);
});
