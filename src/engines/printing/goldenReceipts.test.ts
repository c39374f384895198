/**
 * Every kind of slip as it comes out of both printers, kept as text files that a person can read in a review.
 * After a wanted change: `npx vitest run --project unit src/engines/printing/goldenReceipts -u`, then read the difference.
 */
import { beforeAll, expect, test } from "vitest";
import type { QuickBill } from "../../utils/dukanStoreEngine/types.ts";
import { updateBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { buildEscPosReceiptBytes } from "../../utils/printing/escPosBuilder.ts";
import { unprintableText } from "../../utils/printing/printable.ts";
import { columnsOf } from "../../utils/printing/receiptLines.ts";
import { paperOf } from "../../utils/printing/testing/paper.ts";
import type { ReceiptPayload } from "../../utils/printing/types.ts";
import type { RestaurantBill, TableOrderItem } from "../../utils/restaurantOmniEngine/types.ts";
import { kotReceipt, restaurantReceipt, retailReceipt } from "./billReceipts.ts";
import { buildReceiptHtml } from "./document/index.ts";
import { buildSampleTestReceipt, getReceiptShopHeader } from "./shopHeader.ts";

const biz = "golden_shop";
/**
 * A function, because the profile is written only in beforeAll, after the module has loaded; a
 * header read at load time would miss it.
 */
const shop = () => getReceiptShopHeader(biz);
/**
 * Months count from 0, so 2 is March. The parts are local time, so the moment is 15:05 on the
 * clock of whichever machine runs the tests.
 */
const madeAt = new Date(2026, 2, 5, 15, 5).toISOString();

beforeAll(() => {
  updateBusinessProfile(
    biz,
    {
      businessName: "Gupta Kirana Store",
      tagline: "Sasta aur achha",
      ownerName: "Ramesh Gupta",
      ownerMobile: "90000 10001",
      fssaiNumber: "10020011000123",
      address: {
        addressLine1: "Shop 12, Sabzi Mandi Road",
        addressLine2: "Near Hanuman Mandir",
        city: "Indore",
        state: "Madhya Pradesh",
        postalCode: "452001",
        country: "India",
      },
      taxSettings: {
        gstin: "23AAAGK1001A1Z5",
        taxStatus: "REGISTERED",
        legalName: "Gupta Kirana Store",
        registeredState: "Madhya Pradesh",
        defaultTaxPreference: "EXCLUSIVE",
        eInvoicingEnabled: false,
      },
      invoiceSettings: {
        prefix: "BILL-",
        numberStart: 1001,
        showLogo: true,
        showGstin: true,
        showAddress: true,
        showPhone: true,
        showEmail: false,
        headerNote: "",
        defaultNotes: "Bika hua saman 7 din mein bill ke saath hi badla jayega.",
        termsAndConditions: "",
      },
    },
    "test",
  );
});

/**
 * The name doubles as the id, so two items of one name in a bill would share an id.
 */
const item = (name: string, price: number, quantity = 1) => ({ id: name, name, price, quantity });

/**
 * A cash bill of 240 + 2 × 45 = 330. Changes replace whole fields and nothing is added up again,
 * so a case with other items has to bring its own totals.
 */
const bill = (changes: Partial<QuickBill>): QuickBill => ({
  id: "bill_1",
  billNumber: "BILL-1043",
  customerName: "Walk-in Customer",
  items: [item("Chakki Atta 5kg", 240), item("Cheeni", 45, 2)],
  subTotal: 330,
  gstTotal: 0,
  grandTotal: 330,
  paymentMode: "CASH",
  cashPaid: 330,
  upiPaid: 0,
  udhaarAmount: 0,
  isGstBill: false,
  createdByName: "Ramesh Gupta",
  createdByRole: "OWNER",
  actorLabel: "Admin (Ramesh Gupta)",
  createdAt: madeAt,
  ...changes,
});

/**
 * Reads the shop header at each call. Options come last and could replace it.
 */
const retail = (changes: Partial<QuickBill>, options = {}) =>
  retailReceipt(bill(changes), { shop: shop(), ...options });

const dish = (name: string, unitPrice: number, qty: number, more: Partial<TableOrderItem> = {}): TableOrderItem => ({
  dishId: name,
  name,
  portion: "FULL",
  unitPrice,
  unitMakingCost: 0,
  qty,
  isVeg: true,
  ...more,
});

/**
 * The sums agree: 320 + 4 × 45 + 120 = 620, less 20 discount is 600, 5% tax adds 30 and rounding
 * takes 0.5, which gives 629.5, paid as 229.5 in cash and 400 by UPI. A case that spreads this
 * bill must keep its own figures in step.
 */
const table: RestaurantBill = {
  id: "rb_1",
  billNumber: "KV-1062",
  tableLabel: "Table 12",
  orderType: "DINE_IN",
  items: [
    dish("Chicken Tikka Masala Special", 320, 1),
    dish("Butter Naan", 45, 4),
    dish("Veg Biryani", 120, 1, { portion: "HALF" }),
  ],
  subTotalBeforeDiscount: 620,
  discountAmount: 20,
  offerLabel: "Opening Offer",
  roundOffAdjustment: -0.5,
  gstEnabled: true,
  gstSlabPercent: 5,
  gstAmount: 30,
  cgstAmount: 15,
  sgstAmount: 15,
  grossTotal: 629.5,
  makingCostTotal: 0,
  paymentMode: "SPLIT",
  cashPaid: 229.5,
  upiPaid: 400,
  customerName: "Sunita Sharma",
  customerPhone: "9000010002",
  createdByRole: "STAFF",
  createdByName: "Ravi",
  actorLabel: "Waiter (Ravi)",
  createdAt: madeAt,
  isToday: true,
};

/**
 * Each key is both the test's title and the name of its golden file, so a renamed key looks for a
 * new file. The values are functions, so that receipts are made inside the tests, once the profile
 * exists. Both tests below walk this record, so a new entry is also checked for width.
 */
const goldens: Record<string, () => ReceiptPayload> = {
  retail: () => retail({}),
  "gst-split": () =>
    retail(
      { isGstBill: true, gstTotal: 18.37, grandTotal: 348, cashPaid: 348 },
      { gst: { slabPercent: 5, splitCgstSgst: true } },
    ),
  // 18% of 330 is 59.4, which makes 389.4, and the tax stays in one piece instead of being halved.
  // The bill also carries a long invoice number beside its bill number.
  igst: () =>
    retail(
      {
        isGstBill: true,
        invoiceNumber: "ZR-KESTRAVA_POS-482913",
        gstTotal: 59.4,
        grandTotal: 389.4,
        paymentMode: "UPI",
      },
      { gst: { slabPercent: 18, splitCgstSgst: false }, gstin: "23AAAGK1001A1Z5" },
    ),
  // All three ways of paying at once: 100 + 30 + 200 = 330. The customer's name has 36 characters,
  // which tries the wrapping on narrow paper.
  udhaar: () =>
    retail({
      customerName: "Ramesh Kumar Vishwakarma (Kirayedar)",
      customerPhone: "9000010003",
      paymentMode: "SPLIT",
      cashPaid: 100,
      upiPaid: 30,
      udhaarAmount: 200,
    }),
  "split-payment": () => restaurantReceipt(table, shop()),
  "long-names": () =>
    retail({
      items: [
        item("Chicken Tikka Masala Special", 320),
        item("Supercalifragilistic Extra Long Masala Namkeen Mix Family Pack 1kg", 360, 12),
        ...Array.from({ length: 8 }, (_, index) => item(`Toffee ${index + 3}`, 1)),
        item("Dahi", 60, 2.25),
      ],
      subTotal: 4783,
      grandTotal: 4783,
    }),
  // Fractions in price and quantity: 38.5 × 1.25 = 48.125 has a third decimal that paise cannot
  // show. Only one item names a unit. The discount of 0.38 brings 4331.88 to 4331.5.
  paise: () =>
    retail({
      items: [
        item("Toffee", 2.5),
        item("Tomato", 38.5, 1.25),
        { ...item("Chawal", 120, 0.25), unit: "Kg" },
        item("Rice loose", 64, 12.25),
        item("Oil", 1165.75, 3),
      ],
      subTotal: 4331.88,
      discountAmount: 0.38,
      grandTotal: 4331.5,
    }),
  // Wide amounts beside small ones: 98765.5 × 12.25 = 1209877.375, while the mat costs 850. The
  // payment parts, 1250000 + 10210727 + 1000000, come to the grand total of 12460727, an amount of
  // eight digits.
  lakhs: () =>
    retail({
      items: [item("Lehar Hatchback 2021 (White)", 1250000), item("Gold chain", 98765.5, 12.25), item("Mat", 850)],
      subTotal: 2460727.38,
      grandTotal: 12460727,
      paymentMode: "SPLIT",
      cashPaid: 1250000,
      upiPaid: 10210727,
      udhaarAmount: 1000000,
    }),
  "hindi-script": () => retail({ items: [item("पनीर (FULL)", 240), item("Doodh दूध", 64)] }),
  "hindi-beside-english": () =>
    retail({
      customerName: "Asha",
      items: [item("Paneer पनीर 200g", 90), item("₹10 Chips — Masala", 10, 3), item("Haldiram’s Café Crème 2×50g", 50)],
    }),
  "hindi-address": () => ({
    ...retail({}),
    tagline: "सस्ता और अच्छा",
    address: "दुकान 12, सब्ज़ी मंडी, इंदौर, 452001",
    footerText: "फिर आइए",
  }),
  "online-order": () =>
    restaurantReceipt(
      {
        ...table,
        billNumber: "ZOM-1063",
        tableLabel: "Zomato #4821",
        orderType: "ZOMATO_SWIGGY",
        platform: "ZOMATO",
        packagingCharge: 25,
        grossTotal: 645,
        gstEnabled: false,
      },
      shop(),
    ),
  "kitchen-ticket": () =>
    kotReceipt(
      {
        kotNumber: 14,
        tableLabel: "Parcel Counter 12",
        orderType: "PARCEL",
        waiterName: "Ravi",
        note: "Less spicy, extra onion, no garlic for the child",
        createdAt: madeAt,
        items: [
          dish("Chicken Tikka Masala Special", 0, 2, { portion: "HALF" }),
          dish("Paneer Butter Masala", 0, 1, { itemNote: "Jain" }),
        ],
      },
      { cleanKotMode: true },
    ),
  "dark-test-slip": () => ({
    ...buildSampleTestReceipt("Gupta Kirana Store"),
    billNumber: "TEST-4821",
    createdAtIso: madeAt,
    framing: { printBrightness: "DARK", cutFeedLines: 2 },
  }),
};

/** What a person reads in a document, one line for each row. */
const textOf = (html: string) =>
  html
    .replace(/^.*<body>/s, "")
    .replace(/<\/(td|th|span)>/g, "  ")
    .replace(/\n/g, "")
    .replace(/<\/(div|tr)>/g, "\n")
    .replace(/<[^>]*>/g, "")
    .replaceAll("&#8377;", "₹")
    .replaceAll("&mdash;", "—")
    .replace(/ *\n\s*/g, "\n")
    .trim();

// The receipt is made once, so both paper widths and the document show the same data.
test.each(Object.entries(goldens))("%s prints as reviewed", async (name, make) => {
  const receipt = make();
  // Text the printer has no letters for; when it is empty, the printed slips themselves are the
  // golden text.
  const lost = unprintableText(receipt);
  // Both widths go into one file, each under its own heading. The bytes and the paper that reads
  // them must get the same width, or the lines would break in the wrong places.
  const slips = (["58mm", "80mm"] as const).map((paperWidth) => {
    const slip = paperOf(buildEscPosReceiptBytes(receipt, paperWidth), columnsOf(paperWidth));
    return `${paperWidth}\n${slip}`;
  });
  // With unprintable letters the golden holds the document's text instead, and the slips built
  // above are left out of it. The order of steps in textOf matters: cell ends become spaces and
  // row ends become line breaks before the remaining tags are stripped, otherwise the columns and
  // rows would run together.
  const shown = lost
    ? `The receipt printer has no letters for "${lost}"; the printable document says:\n\n${textOf(buildReceiptHtml(receipt))}\n`
    : slips.join("\n");
  // The comparison reads a file and is asynchronous; without await the test could end before a
  // difference is reported.
  await expect(shown).toMatchFileSnapshot(`golden/${name}.golden.txt`);
});

// Compares the line feeds sent with the lines seen on paper: a line too long for the columns would
// take up a further line and upset the count.
test.each(["58mm", "80mm"] as const)("no line of any slip runs over the edge of %s paper", (paperWidth) => {
  for (const [name, make] of Object.entries(goldens)) {
    const bytes = buildEscPosReceiptBytes(make(), paperWidth);
    // Counts each byte of value 0x0a wherever it stands, so one inside a command's parameter or an
    // image would count as a line too.
    const sentLines = bytes.filter((byte) => byte === 0x0a).length;
    // Trimming drops blank space at both ends, and one line of the paper's text has no line feed
    // to match it: 20 feeds must show as 21 lines.
    const printedLines = paperOf(bytes, columnsOf(paperWidth)).trim().split("\n").length - 1;
    // The name is the failure message, since one test loops over all slips and stops at the first
    // that fails.
    expect(printedLines, name).toBe(sentLines);
  }
});
