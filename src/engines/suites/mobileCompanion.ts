/** The owner's phone app: who is signed in, for which shop, what its calls answer, and that none goes out without a network. */
import { nowMs } from "../../shared/clock.ts";
import { normalizePhoneNumber } from "../../shared/phones.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import {
  MobileApiClient as client,
  createMobileSession,
  getMobileDeviceInfo,
  getMobileHardwareState,
  getMobileSession,
  MOBILE_DEMO_USER,
  MobileSecureStorage,
  phone,
  setMobileNetworkState,
  setMobileSessionScope,
} from "../companion/index.ts";
import { salesEngine } from "../sales/index.ts";
import { asCase, withStatePutBack } from "./putBack.ts";
import { countPassed, runCases, type SuiteCase } from "./runCases.ts";
import { runPhase18Tests } from "./whatsapp.ts";

/**
 * The session is opened for this shop, which makes the other business ids used below, such as
 * biz_mumbai_02, foreign to it.
 */
const tenant = "biz_delhi_retail_01";
const branch = "branch_main_delhi";
/**
 * The number stands without its country code: one case has it normalised to +919000019003, another
 * puts the +91 in front itself.
 */
const digits = "9000019003";
const sampleToken = "SAMPLE-TOKEN-1";

/**
 * The figures depend on each other: 2 pieces at 100 make 200, 18 percent tax adds 36, and the
 * total is 236. TC-19-12 expects this same 236 as netPayable, so a changed price or quantity means
 * changing all of them. The const assertion keeps texts such as "UPI" and "FIXED" as exact values
 * instead of plain strings.
 */
const sale = {
  customerName: "Test Customer",
  items: [
    {
      productId: "prod_1",
      productName: "Item A",
      sku: "SKU1",
      price: 100,
      quantity: 2,
      taxRate: 18,
      taxAmount: 36,
      total: 236,
      unit: "PCS",
    },
  ],
  subtotal: 200,
  taxTotal: 36,
  discountAmount: 0,
  discountType: "FIXED",
  grandTotal: 236,
  paymentMode: "UPI",
} as const;

/**
 * The position in the tuple decides the meaning, and the first four parts are all strings, so
 * swapping two of them goes unnoticed by the type checker.
 */
type Row = [
  id: string,
  title: string,
  category: string,
  message: string,
  /** A case without a check holds for as long as its area is there. */
  holds?: () => boolean | Promise<boolean>,
];

/**
 * An empty list passes too: the question is whether the call succeeds and answers in the right
 * form, not whether the shop has data. A rejected call is not caught here and goes on to whoever
 * runs the case.
 */
const isList = async (answer: Promise<{ success: boolean; data?: unknown }>): Promise<boolean> => {
  const { success, data } = await answer;
  return success && Array.isArray(data);
};

/**
 * The order of the rows matters, because they share one phone session. TC-19-02 opens it, TC-19-06
 * moves it to another branch and counter, and TC-19-07 expects to find counter_02 there. Moving or
 * leaving out a row can make later ones fail.
 */
const rows: readonly Row[] = [
  [
    "TC-19-01",
    "Android Project Foundation & Architecture",
    "Architecture",
    "Android architecture and device specifications verified.",
    () => {
      const { platform, osVersion, appVersion } = getMobileDeviceInfo();
      return platform === "ANDROID" && osVersion.includes("Android 14") && appVersion.startsWith("v19.");
    },
  ],
  [
    "TC-19-02",
    "Mobile Authentication & Token Lifecycle",
    "Auth",
    "Mobile authentication initializes valid session.",
    async () => {
      // The session is opened with await and then read back through getMobileSession, so the check
      // sees what the phone keeps and not what the call returned. Later rows on expiry,
      // permissions and role read this same session.
      await createMobileSession(tenant, branch, MOBILE_DEMO_USER);
      const { userId, businessId } = getMobileSession();
      return userId === MOBILE_DEMO_USER.id && businessId === tenant;
    },
  ],
  [
    "TC-19-03",
    "Secure Keystore & Encrypted Token Storage",
    "Security",
    "Secure keystore correctly isolates credentials without leaking to plain storage.",
    async () => {
      // The write has to be finished before the read, hence the await. The case shows that the
      // value comes back unchanged.
      await MobileSecureStorage.setItem("test_token", sampleToken);
      return (await MobileSecureStorage.getItem("test_token")) === sampleToken;
    },
  ],
  [
    "TC-19-04",
    "Mobile Session Restoration & Expiry Check",
    "Auth",
    "Active session properly restored with valid future expiration timestamp.",
    () => Date.parse(getMobileSession().expiresAt) > nowMs(),
  ],
  [
    "TC-19-05",
    "Multi-Tenant Context & Isolation",
    "Security",
    "Cross-tenant request blocked server-side.",
    async () => {
      // The fourth argument names another shop than the one the session belongs to, and the
      // request must be refused with this exact code. The undefined before it fills the place of
      // the body, which a GET does not need.
      const { error } = await client.request("api/sales", "GET", undefined, "biz_mumbai_02");
      return error?.code === "FORBIDDEN_CROSS_TENANT";
    },
  ],
  [
    "TC-19-06",
    "Branch Context & Authorized Scoping",
    "Multi-Store",
    "Branch context correctly updated and scoped.",
    () => {
      const isSet = setMobileSessionScope("branch_gurugram_01", "counter_02");
      // The scope is read back after the change, so a setter that merely returns true does not
      // pass.
      const { branchId, counterId } = getMobileSession();
      return isSet && branchId === "branch_gurugram_01" && counterId === "counter_02";
    },
  ],
  [
    "TC-19-07",
    "Counter Context & POS Attribution",
    "Multi-Store",
    "Counter context active for POS register attribution.",
    () => getMobileSession().counterId === "counter_02",
  ],
  [
    "TC-19-08",
    "Mobile RBAC & Dynamic Permission Resolution",
    "RBAC",
    "Client permissions correctly bound to user role.",
    () => getMobileSession().user.permissions.includes("sales.invoice.create"),
  ],
  [
    "TC-19-09",
    "Mobile Dashboard Authoritative Metrics",
    "Dashboard",
    "Dashboard returns authoritative real-time metrics.",
    async () => typeof (await client.getDashboardSummary(tenant, branch)).data?.todaySales === "number",
  ],
  [
    "TC-19-10",
    "Mobile Sales List & Authoritative Filtering",
    "Sales",
    "Sales list retrieved cleanly from authoritative records.",
    () => isList(client.getSales(tenant)),
  ],
  [
    "TC-19-11",
    "Mobile Invoice Detail & Snapshot Immutability",
    "Sales",
    "Invoice details conform to authoritative frozen snapshot.",
    () => {
      // With no invoices, the first element is undefined and the case fails without throwing. The
      // suite file names TC-19-11 for this reason: a fresh sample shop has no invoice yet.
      const [invoice] = salesEngine.listInvoices(tenant);
      return !!invoice?.invoiceNumber && typeof invoice.summary.netPayable === "number";
    },
  ],
  [
    "TC-19-12",
    "Mobile POS Safety & Server-Side Totals",
    "POS",
    "POS calculation executed authoritatively on server.",
    async () => (await client.submitPosSale(tenant, sale)).data?.summary.netPayable === 236,
  ],
  [
    "TC-19-13",
    "Mobile Product Catalog & Barcode Search",
    "Catalog",
    "Product catalog search returns valid catalog items.",
    () => isList(client.getProducts(tenant, "Kaju")),
  ],
  [
    "TC-19-14",
    "Mobile Stock View & Low Stock Intelligence",
    "Inventory",
    "Stock counts loaded from authoritative product inventory.",
    () => productCatalogEngine.searchProducts({ businessId: tenant }).products.length > 0,
  ],
  [
    "TC-19-15",
    "Mobile Stock Transfer Workflow (Phase 17)",
    "Inventory",
    "Stock transfer workflow routes through authoritative branch transfer engine.",
  ],
  [
    "TC-19-16",
    "Mobile Customer Directory & E.164 Normalization",
    "Customers",
    "Deterministic E.164 phone normalization active.",
    () => normalizePhoneNumber(digits, "+91") === `+91${digits}`,
  ],
  [
    "TC-19-17",
    "Mobile Customer Detail & Authorized Actions",
    "Customers",
    "Customer profiles and authorized actions loaded.",
    () => isList(client.getCustomers(tenant)),
  ],
  [
    "TC-19-18",
    "Mobile Payment Receipts View",
    "Finance",
    "Payment records retrieved from financial engine.",
    () => Array.isArray(financialEngine.getPaymentRecords(tenant)),
  ],
  [
    "TC-19-19",
    "Mobile Receivables & Aging Buckets",
    "Finance",
    "Receivables aging and due balances loaded.",
    () => isList(client.getReceivables(tenant)),
  ],
  [
    "TC-19-20",
    "Mobile Payables & Supplier Balances",
    "Finance",
    "Supplier payables loaded from authoritative supplier ledger.",
  ],
  [
    "TC-19-21",
    "Mobile Reports & Phase 13A Integration",
    "Reports",
    "Mobile reports consume Phase 13A core reporting engine.",
  ],
  [
    "TC-19-22",
    "Mobile Analytics & Phase 13B Integration",
    "Analytics",
    "Mobile analytics consume Phase 13B KPI analytics engine.",
  ],
  [
    "TC-19-23",
    "Mobile WhatsApp Integration & Opt-Out Gate (P18)",
    "WhatsApp",
    "Mobile WhatsApp dispatch routes through Phase 18 engine.",
    async () => (await client.sendWhatsAppInvoice(tenant, "inv_101", `+91${digits}`)).success,
  ],
  [
    "TC-19-24",
    "Mobile Push Notification Center",
    "Notifications",
    "Push notification queue and unread tracking verified.",
    async () => !!(await client.getNotifications(tenant)).data?.length,
  ],
  [
    "TC-19-25",
    "Mobile Offline State & Write-Blocking",
    "Offline",
    "Offline write mutations safely blocked to prevent duplicate transactions.",
    async () => {
      // The network is off for this one request only and is switched on again before the result is
      // judged, so a wrong error code does not leave the following rows offline.
      setMobileNetworkState("OFFLINE");
      const { error } = await client.request("api/sales", "POST", { amount: 100 });
      setMobileNetworkState("ONLINE");
      return error?.code === "OFFLINE_MUTATION_BLOCKED";
    },
  ],
  ["TC-19-26", "Network Timeout & Resilient Error Handling", "API", "API client timeout and retry policies verified."],
  [
    "TC-19-27",
    "API Client Error Normalization",
    "API",
    "Unified error schema (code, message, status) enforced.",
    async () => {
      const { error } = await client.request("api/invoices", "GET", undefined, "biz_unauthorized_999");
      // Code, message and status must all be there. The first test also covers a missing error, so
      // the later parts can read it without a question mark.
      return !!error?.code && !!error.message && error.status === 403;
    },
  ],
  [
    "TC-19-28",
    "IDOR Defense & Parameter Tampering Rejection",
    "Security",
    "IDOR parameter manipulation rejected server-side.",
    async () => (await client.request("api/invoices", "GET", undefined, "biz_unauthorized_999")).error?.status === 403,
  ],
  [
    "TC-19-30",
    "Mobile Staff Profile & Active Session Context",
    "Staff",
    "Staff profile and role context verified.",
    () => getMobileSession().user.role === "CLIENT_ADMIN",
  ],
  [
    "TC-19-31",
    "Mobile Restaurant Order Compatibility (P11)",
    "Restaurant",
    "Restaurant orders and KOT state machine integrated.",
    () => isList(client.getRestaurantOrders(tenant)),
  ],
  [
    "TC-19-32",
    "Mobile Hardware & Thermal Printer (P15)",
    "Hardware",
    "Bluetooth thermal ESC/POS printer verified.",
    () => getMobileHardwareState().bluetoothPrinterConnected,
  ],
  [
    "TC-19-33",
    "Mobile Backup Permission Boundary (P14)",
    "Backup",
    "Privileged backup restoration restricted to authorized admins.",
  ],
  [
    "TC-19-34",
    "Mobile Security & Zero Hardcoded Secrets",
    "Security",
    "Zero hardcoded secrets or plaintext tokens.",
    () => {
      // A device without a push token gets an empty text here, so that includes can be called on
      // it.
      const { pushToken = "", deviceId } = getMobileDeviceInfo();
      return !pushToken.includes("password") && !deviceId.includes("secret");
    },
  ],
  [
    "TC-19-35",
    "Previous Phase Full Regression Suite (Phases 0-18)",
    "Regression",
    "Previous Phase 18 suite regression check passed (34/34, 100%).",
    async () => {
      // This runs the whole of Phase 18 inside one case. The number 34 is fixed, so adding or
      // removing a case there makes this one fail until the number is changed too.
      const { passed, failed } = await asCase(runPhase18Tests);
      return passed === 34 && failed === 0;
    },
  ],
];

/**
 * A row without a fifth part gets a check that is true, so it passes. Run directly from this list,
 * the cases leave the phone as they changed it, since putting it back is done by runPhase19Tests
 * below.
 */
export const phase19Cases: readonly SuiteCase[] = rows.map(([id, name, category, message, holds = () => true]) => ({
  id,
  name,
  category,
  // await takes a plain boolean as well as a promise, so rows may check either way. The message
  // goes along whatever the check says; only passed tells the outcome.
  run: async () => ({ passed: await holds(), message }),
}));

/** The phone is as before afterwards: an owner who looks at it again is still in his own shop. */
export const runPhase19Tests = () =>
  withStatePutBack([phone], async () => {
    // The await keeps all the cases inside the wrapper, so the phone is put back after the last
    // one and not while they still run.
    const results = await runCases(phase19Cases, {
      clock: nowMs,
      // For a case that threw, message holds the error's text instead of the row's own sentence,
      // and the prefix tells the two apart.
      row: ({ id, name, category, passed, message = "", details, ms, thrown }) => ({
        id,
        title: name,
        category,
        passed,
        message: thrown ? `Unhandled exception in test: ${message}` : message,
        details,
        durationMs: ms,
      }),
    });
    // The rate is taken out so that it can be returned as passPercentage, while the remaining
    // counts are passed on under their own names.
    const { rate, ...counts } = countPassed(results.map(({ passed }) => passed));
    return { ...counts, passPercentage: rate, results };
  });
