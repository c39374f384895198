import { build } from "esbuild";
import { beforeAll, expect, test } from "vitest";
import { startStandInPrinter } from "../src/utils/printing/testing/standInPrinter.ts";
import type { ReceiptPayload } from "../src/utils/printing/types.ts";
import { openPage } from "./support/browser.ts";
import { signUpShop } from "./support/shop.ts";

/** The page's printing, as a script that any page of the running server can load. */
let printing: string;
beforeAll(async () => {
  const bundle = await build({
    entryPoints: ["src/engines/printing/index.ts"],
    bundle: true,
    write: false,
    format: "iife",
    globalName: "printing",
    define: { "import.meta.env": "{}", "import.meta.url": "location.href" },
  });
  printing = bundle.outputFiles[0]!.text;
});

const receipt: ReceiptPayload = {
  shopName: "Gupta Kirana Store",
  billNumber: "BILL-1043",
  createdAtIso: "2026-03-05T09:35:00Z",
  items: Array.from({ length: 30 }, (_, at) => ({ name: `पनीर बटर मसाला ${at + 1}`, quantity: 2, price: 1250000 })),
  grandTotal: 75000000,
};

test.each(["58mm", "80mm"] as const)(
  "the print dialog gets one page as wide as %s paper, and as long as the slip",
  async (paperWidth) => {
    const page = await openPage("/terms");
    // Stands in the place of the system's dialog, which no test can press a button in.
    await page.context().addInitScript(`window.print = () => {
    top.printed = "<!DOCTYPE html>" + document.documentElement.outerHTML;
    dispatchEvent(new Event("afterprint"));
  }`);
    await page.reload();
    await page.addScriptTag({ content: printing });
    const answer = await page.evaluate(
      `printing.saveThermalPrinterPrefs({ paperWidth: "${paperWidth}" }); printing.printReceipt(${JSON.stringify(receipt)})`,
    );
    expect(answer).toEqual({ ok: true, message: `Opened ${paperWidth} USB / System Print dialog.` });
    await page.waitForFunction("window.printed");
    await page.waitForFunction("!document.querySelector('iframe[title=Print]')");

    const slip = await page.context().newPage();
    await slip.setContent(String(await page.evaluate("window.printed")));
    const widest = await slip.evaluate(
      "Math.max(...[...document.querySelectorAll('body *')].map((e) => e.getBoundingClientRect().right))",
    );
    const edge = await slip.evaluate("document.body.getBoundingClientRect().right");
    expect(widest).toBeLessThanOrEqual(Number(edge));

    const pages = pageSizesMm(await slip.pdf({ preferCSSPageSize: true, printBackground: true }));
    expect(pages).toHaveLength(1);
    expect(pages[0]!.width).toBeCloseTo(paperWidth === "58mm" ? 58 : 80, 0);
    const slipMm = Number(await slip.evaluate("document.body.getBoundingClientRect().height")) * (25.4 / 96);
    expect(pages[0]!.height - slipMm).toBeGreaterThanOrEqual(0);
    expect(pages[0]!.height - slipMm).toBeLessThan(4);
  },
);

test("a ticket in Hindi reaches the kitchen's printer, drawn dot by dot", async () => {
  const printer = await startStandInPrinter();
  const page = await (await signUpShop("Restaurant / Cafe")).open();
  await page.addScriptTag({ content: printing });
  const prefs = { mode: "WIFI", wifiIp: "127.0.0.1", wifiPort: printer.port, paperWidth: "80mm" };
  const ticket = { ...receipt, isKot: true, items: receipt.items.slice(0, 2) };
  const answer = await page.evaluate(
    `printing.saveThermalPrinterPrefs(${JSON.stringify(prefs)}); printing.printReceiptViaPrinter(${JSON.stringify(ticket)})`,
  );
  expect(answer).toMatchObject({ ok: true });
  // The server waits a second for a printer that is still reading; the cut comes last.
  await expect.poll(() => printer.jobs[0]?.includes("\x1dV")).toBe(true);
  await printer.stop();
  const [job = Buffer.alloc(0)] = printer.jobs;
  const bands = job.toString("latin1").split("\x1dv0\0").slice(1);
  // Eight dots in a byte, in bands of 24 rows: from margin to margin, and black enough to be read.
  expect(Math.max(...bands.map((band) => band.charCodeAt(0)))).toBe(71);
  const inked = job.filter((byte) => byte !== 0).length;
  expect(inked / job.length).toBeGreaterThan(0.1);
});

function pageSizesMm(pdf: Buffer): { width: number; height: number }[] {
  const boxes = [...pdf.toString("latin1").matchAll(/\/MediaBox\s*\[0 0 ([\d.]+) ([\d.]+)\]/g)];
  return boxes.map(([, width, height]) => ({
    width: (Number(width) / 72) * 25.4,
    height: (Number(height) / 72) * 25.4,
  }));
}
