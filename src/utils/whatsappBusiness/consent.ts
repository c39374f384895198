/** Who may be written to. The wish stands at the customer; numbers without a customer have a list of their own. */
import { normalizePhoneNumber } from "../../shared/phones.ts";
import { customerEngine } from "../customerEngine/index.ts";
import type { Customer } from "../customerEngine/types.ts";

const standaloneOptOutRegistry = new Map<string, boolean>();
const keyOf = (businessId: string, phone: string): string => `${businessId}_${normalizePhoneNumber(phone)}`;

/** The first active customer whose mobile or WhatsApp number it is. */
export function findCustomerByPhone(businessId: string, phone: string): Customer | undefined {
  const number = normalizePhoneNumber(phone);
  if (!number) return undefined;
  return customerEngine
    .getBusinessCustomers(businessId)
    .find(
      ({ mobile, whatsappNumber }) =>
        normalizePhoneNumber(mobile) === number || normalizePhoneNumber(whatsappNumber) === number,
    );
}

export const isCustomerOptedOut = (businessId: string, phone: string): boolean =>
  standaloneOptOutRegistry.get(keyOf(businessId, phone)) === true ||
  findCustomerByPhone(businessId, phone)?.whatsappOptIn === "OPTED_OUT";

export function recordCustomerOptOut(businessId: string, phone: string, optedOut: boolean): void {
  standaloneOptOutRegistry.set(keyOf(businessId, phone), optedOut);
  const customer = optedOut ? findCustomerByPhone(businessId, phone) : undefined;
  if (customer) customerEngine.setWhatsAppConsent(businessId, customer.id, "OPTED_OUT");
}
