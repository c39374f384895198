import { expect, test } from "vitest";
import { joinEdits, newProductFields, productInputOf, proposedSku } from "./productForm.ts";

test.each([
  ["Kaju Katli", "SKU-KAJ-1000"],
  ["1 Gulab", "SKU-PRDPRDG-1000"],
  ["A B", "SKU-APRDB-1000"],
  ["", "SKU-PRD-1000"],
])("a SKU is proposed for %j", (name, sku) => {
  expect(proposedSku(name, 0)).toBe(sku);
});

test("two people save one product: their changes go together, and only the same field asks again", () => {
  const opened = { ...newProductFields("c", "u"), name: "Cheeni" };
  const hers = { ...opened, sellingPrice: "46", mrp: "48" };
  const his = { ...opened, name: "Cheeni (khuli)", mrp: "47" };
  expect(joinEdits(opened, { ...hers, mrp: opened.mrp }, his)).toEqual({
    fields: { ...his, sellingPrice: "46" },
    conflicts: {},
  });
  const mrp = 'Someone made this "47" meanwhile. Save again to keep yours.';
  expect(joinEdits(opened, hers, his).conflicts).toEqual({ mrp });
  expect(joinEdits(his, hers, his).fields.mrp).toBe("48");
});

test("what was left empty follows from the rest", () => {
  const fields = {
    ...newProductFields("c", "u"),
    name: " Toor Dal ",
    sellingPrice: "150",
    mrp: "0",
    hsnCode: " ",
    brandId: "",
  };
  expect(productInputOf({ ...fields, taxType: "TAX_EXEMPT", gstRate: "18" }, true)).toMatchObject({
    name: "Toor Dal",
    sku: expect.stringMatching(/^SKU-\d{6}$/),
    barcode: expect.stringMatching(/^BC\d{8}$/),
    brandId: undefined,
    mrp: 150,
    taxConfig: { gstRate: 0, hsnCode: "" },
  });
  expect(productInputOf(fields, true, 18).taxConfig).toMatchObject({ gstRate: 18, isUsualRate: true });
  expect(productInputOf(fields, false)).toMatchObject({ brandId: "", priceChangeReason: "" });
});
