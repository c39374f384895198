import { deflateSync } from "node:zlib";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Call } from "../../http/route.ts";
import { menuScanRoutes } from "../../routes/menuScan.ts";
import { parseTextLinesFallback } from "./lines.ts";

// A PDF may be read for so many seconds, which on a machine that is busy with other tests pass before its thread has begun.
beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] }));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

const request = { headers: {}, socket: {} };
const scan = (body: Record<string, unknown>) =>
  menuScanRoutes[0]!.handle({ body, tenant: { tenantId: "annapurna" }, request } as unknown as Call);
const short = (text: string) =>
  parseTextLinesFallback(text).map(({ name, category, isVeg, halfPrice, fullPrice }) =>
    [name, category, isVeg ? "veg" : "non-veg", halfPrice ?? "-", fullPrice].join("|"),
  );

test("menu lines are read as they are printed", () => {
  const lines: [string, string[]][] = [
    ["Starters:\nPaneer Tikka 180 / 240", ["Paneer Tikka|Starters|veg|180|240"]],
    ["Beverages:\nChai 30\nSnacks:\nSamosa 20", ["Chai|Beverages|veg|-|30", "Samosa|Snacks|veg|-|20"]],
    ["Chicken Tikka - 220", ["Chicken Tikka|Main Course|non-veg|-|220"]],
    ["Chicken Curry Specials\r\nDal 90", ["Dal|Chicken Curry Specials|veg|-|90"]],
    ["Chicken 65 180", ["Chicken|Main Course|non-veg|65|180"]],
    ["Rs. 120 Dal Fry", ["Dal Fry|Main Course|veg|-|120"]],
    ["Butter Chicken Full Rs. 400 / Half Rs. 220", ["Butter Chicken|Main Course|non-veg|220|400"]],
    ["Cheese Burgers Rs.90/-", ["Cheese Burgers|Main Course|veg|-|90"]],
    ["Dal Makhani (Half) 120 (Full) 200", ["Dal Makhani|Main Course|veg|120|200"]],
    ["Party Thali Rs. 1,250", ["Party Thali|Main Course|veg|-|1250"]],
    [
      "Momos (8) 80\nEgg Curry (2 eggs) 90",
      ["Momos (8)|Main Course|veg|-|80", "Egg Curry (2 eggs)|Main Course|non-veg|-|90"],
    ],
    ["Chai (15)", ["Chai|Main Course|veg|-|15"]],
    ['Pizza 7" 150 9" 250', ['Pizza 7" 9"|Main Course|veg|150|250']],
    ["Lassi 80 60", ["Lassi|Main Course|veg|-|80"]],
    ["Veggie Burger 90", ["Veggie Burger|Main Course|non-veg|-|90"]],
    ["Thali\nTea 10", ["Tea|Thali|veg|-|10"]],
    ["1. Idli 40\n12) Masala Dosa ........ 90", ["Idli|Main Course|veg|-|40", "Masala Dosa|Main Course|veg|-|90"]],
    ["Cold Drink 300ml 40", ["Cold Drink 300ml|Main Course|veg|-|40"]],
    [
      "Water Bottle 1L 20\nLassi 1.5 ltr - 90",
      ["Water Bottle 1L|Main Course|veg|-|20", "Lassi 1.5 ltr|Main Course|veg|-|90"],
    ],
    ["Cake 1/2 kg 300/550\nPaneer 200 g", ["Cake 1/2 kg|Main Course|veg|300|550"]],
    ["Welcome to our restaurant\n₹ 50", []],
  ];
  for (const [text, dishes] of lines) expect(short(text), text).toEqual(dishes);
  // Not by the clock, which runs on while this machine is busy with other tests.
  const before = process.cpuUsage();
  short(`Tea ${"1".repeat(400_000)}ml`);
  expect(process.cpuUsage(before).user, "a line without an end holds nobody up").toBeLessThan(1_000_000);
});

/** A small PDF with one page; `content` is drawn as it is, or packed. */
function pdf(content: string, packed?: Buffer): string {
  const data = packed ?? Buffer.from(content, "latin1");
  const filter = packed ? "/Filter /FlateDecode " : "";
  const objects = [
    "<< /Type /Catalog /Pages 2 0 R >>",
    "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
    "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 612 792] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>",
    `<< ${filter}/Length ${data.length} >>\nstream\n${data.toString("latin1")}\nendstream`,
    "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>",
  ];
  let file = "%PDF-1.4\n";
  const places = objects.map((object, at) => {
    const place = file.length;
    file += `${at + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, "0")} 00000 n \n`;
  });
  const table = file.length;
  file += `xref\n0 6\n0000000000 65535 f \n${places.join("")}trailer\n<< /Size 6 /Root 1 0 R >>\nstartxref\n${table}\n%%EOF`;
  return Buffer.from(file, "latin1").toString("base64");
}

test("a PDF's text arrives dish by dish, also from two columns", async () => {
  const drawn = [
    "BT /F1 12 Tf 72 720 Td (Starters:) Tj",
    "0 -20 Td (Paneer Tikka 180 / 240) Tj 250 0 Td (Egg Roll 70) Tj",
    "-250 -20 Td (Hara Bhara Kabab) Tj 150 0 Td (160) Tj ET",
  ].join(" ");
  for (const file of [pdf(drawn), pdf("", deflateSync(drawn))]) {
    const answer = await scan({ fileBase64: `data:application/pdf;base64,${file}`, mimeType: "application/pdf" });
    expect(answer).toMatchObject({
      source: "PDF_NATIVE_PARSER",
      items: [
        { name: "Paneer Tikka", category: "Starters", halfPrice: 180, fullPrice: 240 },
        { name: "Egg Roll", isVeg: false, fullPrice: 70 },
        { name: "Hara Bhara Kabab", fullPrice: 160 },
      ],
    });
  }
});

test("what a PDF without its pages draws is still read", async () => {
  const drawn = "BT (Starters:) Tj 0 -20 Td (Veg \\(Dry\\) Kebab 210) Tj T* (Egg Roll 70) Tj ET";
  const file = (part: string | Buffer) =>
    Buffer.concat([
      Buffer.from("%PDF-1.4\n1 0 obj\n<<>>\nstream\n"),
      Buffer.from(part),
      Buffer.from("\nendstream\nendobj"),
    ]);
  for (const part of [drawn, deflateSync(drawn)]) {
    const answer = await scan({ fileBase64: file(part).toString("base64"), mimeType: "application/pdf" });
    expect(answer).toMatchObject({ items: [{ name: "Veg (Dry) Kebab", category: "Starters" }, { name: "Egg Roll" }] });
  }
});

test("a file made to burst is refused before it is unpacked, and one without dishes says what helps", async () => {
  const bomb = pdf("", deflateSync(Buffer.alloc(60_000_000, " ")));
  await expect(scan({ fileBase64: bomb, mimeType: "application/pdf" })).rejects.toMatchObject({
    status: 400,
    code: "UNREADABLE_FILE",
  });
  const words = Buffer.from(`%PDF-1.4\n${"stream\n".repeat(400_000)}`).toString("base64");
  await expect(scan({ fileBase64: words, mimeType: "application/pdf" })).rejects.toMatchObject({
    code: "UNREADABLE_FILE",
  });
  for (const file of [pdf("BT ET"), Buffer.from("no pdf at all").toString("base64")]) {
    await expect(scan({ fileBase64: file, mimeType: "application/pdf" })).rejects.toMatchObject({
      code: "AI_SCANNER_NOT_CONFIGURED",
    });
  }
  await expect(scan({ fileBase64: "AAAA" })).rejects.toMatchObject({ code: "VALIDATION_ERROR" });
  expect(await scan({ fileBase64: bomb, mimeType: "application/pdf", menuText: "Dal 90" })).toMatchObject({
    source: "TEXT_PARSER",
    items: [{ name: "Dal" }],
  });
});

test("with a model key photos are read by the model, and its answer is checked", async () => {
  vi.stubEnv("GEMINI_API_KEY", "key-for-tests");
  const items = [
    { name: " Masala Dosa ", fullPrice: "120", halfPrice: 60, supportsHalf: true },
    { name: "Fish Fry", category: "Starters", price: 210.4, supportsHalf: true, halfPrice: 300 },
    { name: "" },
    { name: "Free Papad" },
    { name: "Odd", fullPrice: "many" },
  ];
  const text = `\`\`\`json\n${JSON.stringify({ items })}\n\`\`\``;
  const asked = vi.fn(async (..._: Parameters<typeof fetch>) =>
    Response.json({ candidates: [{ content: { parts: [{ text }] } }] }),
  );
  vi.stubGlobal("fetch", asked);
  const answer = await scan({ fileBase64: "data:image/jpeg;base64,QUJD", mimeType: "image/jpeg" });
  expect(answer).toMatchObject({
    source: "GEMINI_VISION",
    count: 3,
    items: [
      { name: "Masala Dosa", category: "Main Course", isVeg: true, halfPrice: 60, fullPrice: 120 },
      { name: "Fish Fry", isVeg: false, supportsHalf: false, fullPrice: 210 },
      { name: "Free Papad", fullPrice: 1 },
    ],
  });
  expect(JSON.parse(String(asked.mock.calls[0]![1]!.body)).contents[0].parts[1]).toEqual({
    inlineData: { mimeType: "image/jpeg", data: "QUJD" },
  });

  vi.stubGlobal("fetch", async () => Response.json({ candidates: [{ content: { parts: [{ text: "Sorry!" }] } }] }));
  await expect(scan({ fileBase64: "QUJD", mimeType: "image/jpeg" })).rejects.toThrow("Unable to scan menu card.");
});
