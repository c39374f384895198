/** Whose order it is: a customer whom the shop knows, by his id or his number, or a new one. */
import { nowMs } from "../../shared/clock.ts";
import { normalizePhoneNumber } from "../../shared/phones.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import type { ResolvedCustomer, StorefrontPerson } from "./types.ts";

const storefront = { id: "usr_online_store", name: "Online Storefront" };

export function resolveStorefrontCustomer(businessId: string, person: StorefrontPerson): ResolvedCustomer {
  const phone = normalizePhoneNumber(person.phone);
  const registered =
    person.registeredCustomerId && customerEngine.getCustomerById(businessId, person.registeredCustomerId);
  const known = registered || (phone && findByPhone(businessId, phone));
  if (known) {
    return {
      customerId: known.id,
      customerName: known.name || person.fullName,
      customerPhone: known.mobile || phone,
      isNew: false,
    };
  }

  const email = person.email?.trim();
  const made = customerEngine.createCustomer(businessId, storefront, {
    name: person.fullName.trim() || "Online Customer",
    groupId: customerEngine.getActiveCustomerGroups(businessId)[0]?.id ?? "grp_retail_01",
    mobile: phone,
    mayShare: true,
    ...(email && { email }),
    customerType: "INDIVIDUAL",
    notes: "Registered via Online Storefront",
    // Only who has said so gets offers.
    ...(person.wantsOffers !== undefined && { whatsappOptIn: person.wantsOffers ? "OPTED_IN" : "OPTED_OUT" }),
  });
  if (made.success) {
    const { id, name, mobile } = made.customer;
    return { customerId: id, customerName: name, customerPhone: mobile, isNew: true };
  }
  return {
    customerId: `cust_fallback_${nowMs()}`,
    customerName: person.fullName.trim() || "Online Customer",
    customerPhone: phone,
    isNew: true,
  };
}

const findByPhone = (businessId: string, phone: string) =>
  customerEngine
    .getBusinessCustomers(businessId)
    .find(({ mobile, whatsappNumber }) =>
      [mobile, whatsappNumber].some((number) => normalizePhoneNumber(number) === phone),
    );
