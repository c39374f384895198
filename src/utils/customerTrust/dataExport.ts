/** What a customer takes along of his data, made when he asks for it and stored nowhere. Tickets and grievances are not in it. */
import { nowIso } from "../../shared/clock.ts";
import { only } from "../../shared/given.ts";
import { newId } from "../../shared/ids.ts";
import { logChange } from "../legal/auditLog.ts";
import { ConsentEngine, type ConsentRecord } from "../legal/consents.ts";
import { assertOwnRecord, type TrustActor } from "../legal/rights.ts";
import { sampleCustomer } from "../legal/sampleCustomer.ts";
import { getAccountStatus } from "./accounts.ts";
import { getAddresses } from "./addresses.ts";
import { getDataRequests } from "./dataRequests.ts";
import { getNotificationPreferences } from "./preferences.ts";
import type { AccountStatusRecord, CustomerAddress, NotificationPreference, PrivacyDataRequest } from "./types.ts";

/**
 * The parts of a consent that go into the export; a field that is not named here, such as the
 * user's e-mail address, stays out.
 */
const aboutConsent = only("consentId", "consentType", "policyType", "policyVersion", "status", "acceptedAt", "source");
const aboutRequest = only("requestId", "requestType", "status", "createdAt");

export interface OrderSummary {
  orderId: string;
  orderNumber: string;
  orderStatus: string;
  paymentStatus: string;
  /** Rupees. */
  grandTotal: number;
  createdAt: string;
}

export interface CustomerDataExport {
  exportId: string;
  customerId: string;
  customerEmail: string;
  generatedAt: string;
  profile: {
    id: string;
    name: string;
    email: string;
    phone: string;
    accountStatus: AccountStatusRecord["status"];
    /**
     * Filled for the sample customer only.
     */
    createdAt?: string;
  };
  notificationPreferences: readonly NotificationPreference[];
  savedAddresses: CustomerAddress[];
  /**
   * Derived from the picker above, so that the type follows whenever its list of fields changes.
   */
  legalConsents: ReturnType<typeof aboutConsent<ConsentRecord>>[];
  ordersSummary: { totalOrders: number; orders: OrderSummary[] };
  privacyRequests: ReturnType<typeof aboutRequest<PrivacyDataRequest>>[];
  securityNotice: string;
}

/**
 * Builds both forms of the order's name from one number: "8912" gives ord_2026_8912 and
 * ORD-2026-8912.
 */
const sampleOrder = (number: string, grandTotal: number, createdAt: string): OrderSummary => ({
  orderId: `ord_2026_${number}`,
  orderNumber: `ORD-2026-${number}`,
  orderStatus: "COMPLETED",
  paymentStatus: "PAID",
  grandTotal,
  createdAt,
});

const sampleOrders = [
  sampleOrder("8912", 1250, "2026-02-27T18:30:00.000Z"),
  sampleOrder("8204", 840, "2026-02-15T12:15:00.000Z"),
  sampleOrder("7401", 2100, "2026-01-20T20:00:00.000Z"),
];

export function generateCustomerDataExport(
  customerId: string,
  email = `${customerId}@customer.example`,
  name = "Authorized Customer",
  actor: TrustActor = { id: customerId, name, role: "CUSTOMER" },
): CustomerDataExport {
  // Comes before anything is gathered, so a refused call leaves neither an export nor a log entry.
  assertOwnRecord(actor, customerId, "Cannot export another customer data");
  // Only the sample customer has invented orders; real ones are told what is really kept.
  const isSample = customerId === sampleCustomer.id;
  const orders = isSample ? sampleOrders : [];
  const savedAddresses = getAddresses(customerId);
  // Others have no phone number of their own in this export, so it is that of their default
  // address, and "" for whoever has saved none.
  const phone = isSample ? sampleCustomer.phone : (savedAddresses.find(({ isDefault }) => isDefault)?.phone ?? "");
  // Put together from what the neighbouring modules return at this moment. Requests come through
  // getDataRequests, which has already dropped the notes of the staff.
  const made: CustomerDataExport = {
    exportId: newId("dexp", 5),
    customerId,
    customerEmail: email,
    generatedAt: nowIso(),
    profile: {
      id: customerId,
      name,
      email,
      phone,
      accountStatus: getAccountStatus(customerId),
    },
    notificationPreferences: getNotificationPreferences(customerId).preferences,
    savedAddresses,
    legalConsents: ConsentEngine.getConsentsByUser(customerId).map(aboutConsent),
    ordersSummary: { totalOrders: orders.length, orders },
    privacyRequests: getDataRequests(customerId).map(aboutRequest),
    securityNotice:
      "This export contains your personal data as processed by Tolvenu OS. Sensitive authentication tokens, passwords, raw payment gateway secrets, and other tenants data have been strictly excluded in compliance with statutory privacy regulations.",
  };
  // Set afterwards, so that for everybody else the key is absent altogether.
  if (isSample) made.profile.createdAt = "2026-01-15T08:00:00.000Z";
  // The export is not stored, so this entry is what remains of it. It is filed under the
  // customer's id, not under exportId.
  logChange(actor, {
    action: "DATA_EXPORT_GENERATED",
    targetType: "DATA_EXPORT",
    targetId: customerId,
    details: `Personal data export package generated for customer ${customerId}`,
  });
  return made;
}
