import { expect, test } from "vitest";
import { readCsv, toCsv } from "./csv.ts";

test("a list comes back from a spreadsheet's file as it was, and runs no formula there", () => {
  const rows = [
    ["Name", "Amount", "Phone"],
    ['=HYPERLINK("http://x")', "-12.5", "+91 98260-12345"],
    ["@SUM(1,99)", "-3.2%", ""],
    ['Chai "special", बड़ा\nkulhad', "1,24,860", "-"],
  ];
  const file = toCsv(rows);
  expect(file).toContain(`"'=HYPERLINK(""http://x"")"`);
  expect(file).toContain(`,-12.5,+91 98260-12345`);
  expect(file).toContain(",-3.2%,");
  expect(readCsv(`\uFEFF${file}`)).toEqual(rows);
  expect(readCsv('Naam;Baaki\r\n"Asha; Indore";500\r\n\r\n')).toEqual([
    ["Naam", "Baaki"],
    ["Asha; Indore", "500"],
  ]);
});
