/** Who is signed in on the played phone, which device it is, and what it has been told. */
import { nowMs } from "../../shared/clock.ts";
import type { MobileDeviceInfo, MobileHardwareState, MobilePushNotification, MobileUser } from "./types.ts";

/**
 * The default business of a session and the owner of the sample notifications. They must agree, or
 * the default sign-in would not see its own alerts.
 */
export const sampleBusiness = "biz_delhi_retail_01";

/**
 * Sessions hold this very object, not a copy of it, so a change made to it would show in every
 * session that uses it.
 */
export const MOBILE_DEMO_USER: MobileUser = {
  id: "usr_mobile_demo_01",
  name: "Demo Owner",
  email: "demo.owner@example.com",
  mobile: "+91 90000 19001",
  photoUrl: "",
  role: "CLIENT_ADMIN",
  permissions: [
    "sales.invoice.view",
    "sales.invoice.create",
    "sales.pos",
    "inventory.product.view",
    "inventory.product.create",
    "inventory.stock.view",
    "inventory.stock.adjust",
    "customer.view",
    "customer.create",
    "payment.view",
    "payment.create",
    "receivable.view",
    "reports.view",
    "analytics.view",
    "whatsapp.view",
    "whatsapp.send",
    "hardware.view",
    "hardware.manage",
  ],
  createdAt: "2026-08-01T10:00:00.000Z",
  activeSessions: [],
};

/**
 * A starting state, not the live one. The phone spreads it into an object of its own, so going
 * offline there leaves this one ONLINE for the next fresh phone.
 */
export const sampleDevice: MobileDeviceInfo = {
  deviceId: "android_pixel_8_pro_001",
  deviceModel: "Google Pixel 8 Pro",
  osVersion: "Android 14 (API Level 34)",
  appVersion: "v19.0.0-build.410",
  platform: "ANDROID",
  biometricsSupported: true,
  biometricsEnrolled: true,
  pushToken: "sample_push_registration_001",
  networkState: "ONLINE",
  batteryLevel: 92,
  isCharging: false,
};

/**
 * Flat like the device, so a one-level spread is enough to keep the phone's copy apart from it. A
 * nested object added here would be shared.
 */
export const sampleHardware: MobileHardwareState = {
  bluetoothPrinterConnected: true,
  printerName: "TVS RP-3200 Star ESC/POS (Bluetooth)",
  printerAddress: "00:11:22:33:44:55",
  barcodeScannerActive: true,
  scannerMode: "CAMERA",
};

/**
 * A function rather than a constant, because both the objects and their times must be fresh:
 * marking one as read must not carry over to a phone begun anew, and the ages count from the
 * moment of the call.
 */
export function sampleNotifications(): MobilePushNotification[] {
  // Minutes back from now, as an ISO time in UTC: ago(15) is 900,000 ms earlier, and ago(5 * 60)
  // is five hours earlier.
  const ago = (minutes: number) => new Date(nowMs() - minutes * 60_000).toISOString();
  // Newest first, at 15 minutes, two hours and five hours. The first two start unread and the last
  // one read, an order and a mix that the suite relies on.
  return [
    {
      id: "push_notif_001",
      businessId: sampleBusiness,
      title: "New High-Value Sale ₹4,850",
      body: "Invoice #INV-2026-889 finalized by Cashier at Counter 1.",
      type: "SALE",
      data: { invoiceId: "inv_889" },
      deepLink: "tolvenu://invoice/inv_889",
      isRead: false,
      timestamp: ago(15),
    },
    {
      id: "push_notif_002",
      businessId: sampleBusiness,
      title: "Low Stock Alert: Kaju Katli (Special)",
      body: "Current stock is 4 units (Reorder threshold: 10 units).",
      type: "LOW_STOCK",
      data: { productId: "prod_kaju_katli" },
      deepLink: "tolvenu://stock/prod_kaju_katli",
      isRead: false,
      timestamp: ago(2 * 60),
    },
    {
      id: "push_notif_003",
      businessId: sampleBusiness,
      title: "Payment Received: ₹15,000 via UPI",
      body: "Sample Traders settled their outstanding balance.",
      type: "PAYMENT",
      data: { paymentId: "pay_772" },
      deepLink: "tolvenu://payment/pay_772",
      isRead: true,
      timestamp: ago(5 * 60),
    },
  ];
}
