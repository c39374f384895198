import ExcelJs from "exceljs";
import { expect, test } from "vitest";
import { readListFile } from "./listFile.ts";

async function workbook(): Promise<ArrayBuffer> {
  const book = new ExcelJs.Workbook();
  const sheet = book.addWorksheet("Suppliers");
  sheet.addRow(["Name", "Mobile", "Limit"]);
  sheet.addRow([
    { richText: [{ text: "Gupta, " }, { text: "Sons" }] },
    9811111121,
    { formula: "1000*2", result: 2000 },
  ]);
  sheet.getCell("A4").value = "बड़ा Dairy";
  return (await book.xlsx.writeBuffer()) as unknown as ArrayBuffer;
}

test("a list is read from every form in which spreadsheets save it, and an old workbook says what to do", async () => {
  const read = async (...parts: BlobPart[]) => {
    const list = await readListFile(new Blob(parts));
    return list.success ? list.text : list.error;
  };
  expect(await read(await workbook())).toBe('Name,Mobile,Limit\n"Gupta, Sons",9811111121,2000\n,,\nबड़ा Dairy,,');
  expect(await read("PK Traders,बड़ा Dairy")).toBe("PK Traders,बड़ा Dairy");
  expect(
    await read(
      new Uint16Array(
        [0xfeff, ..."Name\tMobile"].map((sign) => (typeof sign === "number" ? sign : sign.charCodeAt(0))),
      ),
    ),
  ).toBe("Name\tMobile");
  expect(await read(new Uint8Array([0x43, 0x61, 0x66, 0xe9]))).toBe("Café");
  expect(await read(new Uint8Array([0xd0, 0xcf, 0x11, 0xe0]))).toMatch(/Save it as .xlsx or CSV/);
  expect(await read(new Uint8Array([0x50, 0x4b, 3, 4]))).toMatch(/could not be read/);
});
