import { expect, test } from "vitest";
import writeExcelFile from "write-excel-file/node";
import { readListFile } from "./listFile.ts";

const workbook = () =>
  writeExcelFile([["Name", "Mobile", "Limit"], ["Gupta, Sons", 9811111121, 2000], [], ["बड़ा Dairy"]]).toBuffer();

test("a list is read from every form in which spreadsheets save it, and an old workbook says what to do", async () => {
  const read = async (...parts: BlobPart[]) => {
    const list = await readListFile(new Blob(parts));
    return list.success ? list.text : list.error;
  };
  expect(await read((await workbook()) as BlobPart)).toBe(
    'Name,Mobile,Limit\n"Gupta, Sons",9811111121,2000\n,,\nबड़ा Dairy,,',
  );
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
