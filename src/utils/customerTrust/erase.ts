/**
 * Takes away what is kept about a person who is to be forgotten: saved addresses, choices about messages, the wish for
 * offers, and name and contacts on tickets. Bills, ledgers, other consents and grievances stay, as the law demands, and
 * with them the shop's customer, who gets no more offers.
 */
import { phoneKey } from "../../shared/phones.ts";
import { customerEngine } from "../customerEngine/index.ts";
import { tellOfLegalChange } from "../legal/auditLog.ts";
import { ConsentEngine } from "../legal/consents.ts";
import { assertNoLegalHold, type Person } from "../legal/deletions.ts";
import { memory } from "./records.ts";
import type { SupportTicket } from "./types.ts";

const emailKey = (email = ""): string => email.trim().toLowerCase();

export function eraseCustomer({ customerId, email, phone, businessId }: Person): void {
  const address = emailKey(email);
  const ids = new Set(customerId && isKnown(customerId) ? [customerId] : idsBehind(address));
  // All holds are asked before the first record goes.
  for (const id of [customerId, ...ids]) for (const shop of shopsOf(ids, businessId)) assertNoLegalHold(shop, id);

  if (businessId) stopOffers(businessId, ids, address, [phone, ...phonesOf(ids)]);
  const { addresses, preferences, tickets } = memory.now;
  memory.now.addresses = addresses.filter((saved) => !ids.has(saved.customerId));
  for (const id of ids) preferences.delete(id);
  memory.now.tickets = tickets.map((ticket) => (ids.has(ticket.customerId) ? withoutPerson(ticket) : ticket));
  for (const { consentId, status, userId, userEmail } of ConsentEngine.getConsentsOfType("MARKETING")) {
    // A storefront knows its guests by their e-mail address alone.
    const isTheirs = ids.has(userId) || [userId, userEmail].some((text) => !!address && emailKey(text) === address);
    if (status !== "ACCEPTED" || !isTheirs) continue;
    ConsentEngine.withdrawConsent(consentId, { id: userId, name: "Customer", role: "CUSTOMER" });
  }
  tellOfLegalChange();
}

/** In the books of the shop that the request names, where customers have other ids than on the platform. */
function stopOffers(
  businessId: string,
  ids: ReadonlySet<string>,
  address: string,
  phones: readonly (string | undefined)[],
): void {
  const numbers = new Set(phones.map(phoneKey).filter(Boolean));
  for (const { id, email, mobile, whatsappNumber, whatsappOptIn } of customerEngine.getAllCustomers(businessId)) {
    const isTheirs =
      ids.has(id) ||
      (!!address && emailKey(email) === address) ||
      [mobile, whatsappNumber].some((number) => numbers.has(phoneKey(number)));
    if (isTheirs && whatsappOptIn !== "OPTED_OUT") customerEngine.setWhatsAppConsent(businessId, id, "OPTED_OUT");
  }
}

const phonesOf = (ids: ReadonlySet<string>): (string | undefined)[] =>
  [...memory.now.tickets, ...memory.now.grievances]
    .filter(({ customerId }) => ids.has(customerId))
    .map(({ customerPhone }) => customerPhone);

const ownRecords = () => {
  const { addresses, dataRequests, tickets, grievances } = memory.now;
  return [...addresses, ...dataRequests, ...tickets, ...grievances];
};

const isKnown = (customerId: string): boolean =>
  memory.now.accounts.has(customerId) ||
  memory.now.preferences.has(customerId) ||
  ConsentEngine.getConsentsByUser(customerId).length > 0 ||
  ownRecords().some((record) => record.customerId === customerId);

/** A request by a stranger names only an address; it may belong to customers who are known by more. */
function idsBehind(address: string): string[] {
  if (!address) return [];
  const { dataRequests, tickets, grievances } = memory.now;
  return [
    ...[...dataRequests, ...tickets, ...grievances]
      .filter(({ customerEmail }) => emailKey(customerEmail) === address)
      .map(({ customerId }) => customerId),
    ...ConsentEngine.getAllConsents()
      .filter(({ userEmail }) => emailKey(userEmail) === address)
      .map(({ userId }) => userId),
  ];
}

const shopsOf = (ids: ReadonlySet<string>, asked: string | undefined): Set<string | undefined> =>
  new Set([
    asked,
    ...ownRecords()
      .filter(({ customerId }) => ids.has(customerId))
      .map(({ businessId }) => businessId),
  ]);

const withoutPerson = (ticket: SupportTicket): SupportTicket => ({
  ...ticket,
  customerName: "",
  customerEmail: "",
  customerPhone: "",
  messages: ticket.messages.map((message) =>
    message.senderId === ticket.customerId ? { ...message, senderName: "" } : message,
  ),
});
