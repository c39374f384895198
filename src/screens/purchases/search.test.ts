import { expect, test } from "vitest";
import { RawMaterialSupplierEngine } from "../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { supplierEngine } from "../../engines/suppliers/index.ts";
import { fileSupplier, findSuppliers } from "./search.ts";

const govind = { id: "govind", name: "Govind" };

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
  const file = (id: string) => fileSupplier("dairy", id, govind);
  expect(file(bhola!.id)).toMatchObject({ success: false, error: expect.stringContaining("Mobile") });
  const filed = file(ramu!.id);
  expect(filed).toMatchObject({ supplier: { name: "Ramu", taxRegistrationType: "UNREGISTERED" } });
  expect(file(ramu!.id)).toEqual(filed);
  expect(known()).toEqual([
    ["Bhola", 2080],
    ["Ramu", 2080],
  ]);
});

test("whoever is owed again after he was archived is offered once, and a bill can be written for him", () => {
  const gupta = { name: "Gupta", mobile: "9826041206" };
  const buy = (purchaseAmount: number) => {
    const goods = { supplierName: gupta.name, supplierMobile: gupta.mobile, category: "Kirana", itemName: "Cheeni" };
    RawMaterialSupplierEngine.addPurchaseEntry("kirana", { ...goods, unit: "Kg", purchaseAmount });
  };
  const paidAhead = { ...gupta, openingBalance: 4500, openingBalanceType: "ADVANCE" } as const;
  const made = supplierEngine.createSupplier("kirana", govind, paidAhead);
  if (!made.success) throw new Error(made.message);
  buy(4500);
  supplierEngine.archiveSupplier("kirana", govind, made.supplier.id);
  buy(700);
  fileSupplier("kirana", findSuppliers("kirana", undefined)[0]!.id, govind);
  const chosen = supplierEngine.getSupplierById("kirana", made.supplier.id);
  expect(chosen?.status).toBe("ACTIVE");
  expect(findSuppliers("kirana", chosen)).toMatchObject([{ name: "Gupta", totalPayable: 700 }]);
});
