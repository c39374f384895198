import { expect, test } from "vitest";
import { RawMaterialSupplierEngine } from "../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { fileSupplier, findSuppliers } from "./search.ts";

test("a bill can be written for whom only the vendor khata knows, and what he is owed stays one khata", () => {
  const buy = (supplierName: string, supplierMobile: string) =>
    RawMaterialSupplierEngine.addPurchaseEntry("dairy", {
      supplierName,
      supplierMobile,
      category: "Doodh Wala",
      itemName: "Doodh",
      unit: "Litre",
      purchaseAmount: 2080,
    });
  buy("Ramu", "9460055501");
  buy("Bhola", "");
  const known = () => findSuppliers("dairy", undefined).map(({ name, totalPayable }) => [name, totalPayable]);
  const [bhola, ramu] = findSuppliers("dairy", undefined);
  const file = (id: string) => fileSupplier("dairy", id, { id: "govind", name: "Govind" });
  expect(file(bhola!.id)).toMatchObject({ success: false, error: expect.stringContaining("Mobile") });
  const filed = file(ramu!.id);
  expect(filed).toMatchObject({ supplier: { name: "Ramu", taxRegistrationType: "UNREGISTERED" } });
  expect(file(ramu!.id)).toEqual(filed);
  expect(known()).toEqual([
    ["Bhola", 2080],
    ["Ramu", 2080],
  ]);
});
