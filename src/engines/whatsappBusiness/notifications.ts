/** A document of the books as a message to its customer. The books are only read. */
import { nowIso } from "../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { roundPaise } from "../../shared/money.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { notSent, sendWhatsAppMessage } from "../../utils/whatsappBusiness/messages.ts";
import { sampleRecipient } from "../../utils/whatsappBusiness/samples.ts";
import { getWhatsAppTemplates } from "../../utils/whatsappBusiness/templates.ts";
import type {
  TemplateVariables,
  WhatsAppActor,
  WhatsAppMessageResult,
  WhatsAppSendRequest,
  WhatsAppTemplate,
} from "../../utils/whatsappBusiness/types.ts";
import { findOrderOfBusiness } from "../partnerOrders/queries.ts";
import { receivablesEngine } from "../receivables/index.ts";
import { salesEngine } from "../sales/index.ts";
import { sampleInvoice, sampleOrder, samplePayment, sampleReceivable } from "./sampleDocuments.ts";

/**
 * Shared by the invoice, the receipt and the reminder, which refuse before a template is looked
 * for when no number is found.
 */
const noPhone = "No phone number available for customer.";
/**
 * The default actors all carry one id, so only the name tells which desk a message came from when
 * the caller passes no actor.
 */
const actorNamed = (name: string): WhatsAppActor => ({ id: "usr_sys", name });

/** Samples stand in for missing documents only where nobody real would get them. */
const sampleFor = <T>(businessId: string, ref: string, prefix: string, make: () => T): T | undefined =>
  ref.startsWith(prefix) && isDemonstrationBusiness(businessId) ? make() : undefined;
/**
 * Last resort of the receipt and the reminder, tried after the caller's number and those on the
 * customer's record.
 */
const sampleRecipientOf = (businessId: string): string => (isDemonstrationBusiness(businessId) ? sampleRecipient : "");

/**
 * What a sender hands to notify. The request leaves out template, direct text and recipient,
 * because notify fills these in itself and a sender should not set them twice.
 */
interface Notification {
  request: Omit<WhatsAppSendRequest, "templateId" | "directText" | "recipientPhone">;
  phone: string | undefined;
  /**
   * A preference within the category, not a filter: when no template answers to it, notify still
   * takes the first one of the pool.
   */
  isMeant(template: WhatsAppTemplate): boolean;
  variables: TemplateVariables;
  /** Said when the business has no template of the kind. */
  directText: string;
}

/**
 * The common last step of the four senders: it chooses the wording from the business's templates
 * and passes the whole on to sendWhatsAppMessage, whose result goes back unchanged.
 */
function notify({ request, phone, isMeant, variables, directText }: Notification): Promise<WhatsAppMessageResult> {
  // The category alone decides the pool, so a reminder (UTILITY) is not worded by a template that
  // is filed as TRANSACTIONAL.
  const pool = getWhatsAppTemplates(request.businessId, request.category);
  const template = pool.find(isMeant) ?? pool[0];
  // Either a template with its variables or the direct text goes along, not both. A business with
  // a single template in the category therefore gets that one, and directText is dropped.
  const wording = template ? { templateId: template.templateId, variables } : { directText };
  return sendWhatsAppMessage({ ...request, recipientPhone: phone ?? "", ...wording });
}

/**
 * Builds the isMeant test for notify. Either sign is enough: for an invoice, a template named
 * "bill_ready" is taken if it lists the variable invoice_number, and so is one named
 * "invoice_note" without it.
 */
const speaksOf = (name: string, variable?: string) => (template: WhatsAppTemplate) =>
  template.name.includes(name) || (variable !== undefined && template.variables.includes(variable));

/** What was left to the khata at the sale, less what came in for it since. */
const outstandingOf = (businessId: string, invoice: string): number =>
  receivablesEngine.queryReceivables({ businessId }).find(({ invoiceId }) => invoiceId === invoice)
    ?.outstandingAmount ?? 0;

/**
 * Finds the invoice by id or by number, settles the recipient, works out what is still owed and
 * hands all of it to notify. A failure to find something comes back as a result and is not thrown.
 */
export async function sendInvoiceViaWhatsApp(
  businessId: string,
  invoiceRef: string,
  phone?: string,
  actor = actorNamed("Billing Cashier"),
  isManualResend = false,
): Promise<WhatsAppMessageResult> {
  // The books are asked first, so a sample cannot hide a real invoice. The prefix test is
  // case-sensitive: "inv_999" may yield a sample, while a missing "INV-999" is reported as not
  // found.
  const invoice =
    salesEngine.listInvoices(businessId).find(({ id, invoiceNumber }) => [id, invoiceNumber].includes(invoiceRef)) ??
    sampleFor(businessId, invoiceRef, "inv_", () => sampleInvoice(phone || sampleRecipient));
  if (!invoice) return notSent(`Invoice "${invoiceRef}" not found in business records.`);

  // Name and number come from the snapshot on the invoice, not from the customer's present record
  // as with receipts and reminders.
  const { customerId, customerName, mobile } = invoice.customerSnapshot;
  // The caller's number wins. An empty one counts as not given and falls through to the one on the
  // invoice.
  const recipient = phone || mobile;
  if (!recipient) return notSent(noPhone);
  const { invoiceNumber } = invoice;
  // An invoice without a summary is treated as one of 0, in the record as well as in the text.
  const total = invoice.summary?.netPayable ?? 0;
  // Read from the receivables, so later payments count. An invoice with no receivable there has a
  // balance of 0 and is shown as paid in full. With a total of 500 and 379.5 outstanding,
  // paid_amount below becomes 120.5.
  const balance = outstandingOf(businessId, invoice.id);
  const name = customerName || "Valued Customer";
  return notify({
    request: {
      businessId,
      customerId,
      category: "TRANSACTIONAL",
      actor,
      isManualResend,
      contentReference: {
        documentType: "INVOICE",
        documentId: invoice.id,
        documentNumber: invoiceNumber,
        amount: total,
        balance,
      },
    },
    phone: recipient,
    isMeant: speaksOf("invoice", "invoice_number"),
    variables: {
      customer_name: name,
      business_name: invoice.businessSnapshot?.businessName || "Tolvenu Store",
      invoice_number: invoiceNumber,
      invoice_total: total,
      balance,
      paid_amount: roundPaise(total - balance),
    },
    directText: `Hello ${name}, your invoice ${invoiceNumber} for ₹${total} is ready. Balance: ₹${balance}.`,
  });
}

/**
 * Works like the invoice, but starts from a payment record, which names its customer by id only;
 * name and number are therefore looked up.
 */
export async function sendPaymentReceiptViaWhatsApp(
  businessId: string,
  paymentRef: string,
  phone?: string,
  actor = actorNamed("Accountant"),
  isManualResend = false,
): Promise<WhatsAppMessageResult> {
  // A payment is found by its id or by its reference number; the sample is tried only after both
  // have failed.
  const payment =
    financialEngine
      .getPaymentRecords(businessId)
      .find(({ id, referenceNumber }) => [id, referenceNumber].includes(paymentRef)) ??
    sampleFor(businessId, paymentRef, "pay_", samplePayment);
  if (!payment) return notSent(`Payment record "${paymentRef}" not found.`);

  const { id, customerId, amount, paymentMethod, createdAt } = payment;
  const customer = customerOf(businessId, customerId);
  // The first number that is not empty is used: the caller's, the customer's mobile, the
  // customer's WhatsApp number, then the sample one of a demonstration business.
  const recipient = phone || customer?.mobile || customer?.whatsappNumber || sampleRecipientOf(businessId);
  if (!recipient) return notSent(noPhone);
  // A payment without a reference number is quoted by its id, so the customer has something to
  // refer to in either case.
  const reference = payment.referenceNumber || id;
  const name = customer?.name ?? "Customer";
  return notify({
    request: {
      businessId,
      customerId,
      category: "TRANSACTIONAL",
      actor,
      isManualResend,
      contentReference: { documentType: "PAYMENT_RECEIPT", documentId: id, documentNumber: reference, amount },
    },
    phone: recipient,
    isMeant: speaksOf("payment", "paid_amount"),
    variables: {
      customer_name: name,
      paid_amount: amount,
      invoice_number: reference,
      balance: "0",
      payment_date: new Date(createdAt || nowIso()).toLocaleDateString(),
    },
    directText: `Dear ${name}, payment of ₹${amount} received via ${paymentMethod}. Ref: ${reference}.`,
  });
}

/**
 * Reminds of one receivable, found by its own id or by the number of its invoice. The amount asked
 * for is what is outstanding, while the original amount goes only into the content reference.
 */
export async function sendPaymentReminderViaWhatsApp(
  businessId: string,
  receivableRef: string,
  phone?: string,
  actor = actorNamed("Credit Control"),
  isManualResend = false,
): Promise<WhatsAppMessageResult> {
  const receivable =
    receivablesEngine
      .queryReceivables({ businessId })
      .find(({ id, invoiceNumber }) => [id, invoiceNumber].includes(receivableRef)) ??
    sampleFor(businessId, receivableRef, "rec_", sampleReceivable);
  if (!receivable) return notSent(`Receivable record "${receivableRef}" not found.`);

  const { id, customerId, invoiceNumber, originalAmount, outstandingAmount, dueDate } = receivable;
  const customer = customerOf(businessId, customerId);
  const recipient = phone || customer?.mobile || customer?.whatsappNumber || sampleRecipientOf(businessId);
  if (!recipient) return notSent(noPhone);
  // The present name of the customer goes before the one written on the receivable, which serves
  // when there is no customer record.
  const name = customer?.name ?? receivable.customerName;
  // Only the wording gets "Immediate" for a missing date; the content reference below keeps
  // dueDate as it was.
  const due = dueDate || "Immediate";
  return notify({
    request: {
      businessId,
      customerId,
      category: "UTILITY",
      actor,
      isManualResend,
      contentReference: {
        documentType: "PAYMENT_REMINDER",
        documentId: id,
        documentNumber: invoiceNumber,
        amount: originalAmount,
        balance: outstandingAmount,
        dueDate,
      },
    },
    phone: recipient,
    isMeant: speaksOf("reminder", "due_date"),
    variables: {
      customer_name: name,
      business_name: creditorName(businessId),
      balance: outstandingAmount,
      invoice_number: invoiceNumber,
      due_date: due,
    },
    directText: `Hi ${name}, payment of ₹${outstandingAmount} for invoice ${invoiceNumber} is due on ${due}.`,
  });
}

/**
 * A payment or receivable may lack a customer id, as the samples do. The result is then undefined
 * without a lookup, and the callers turn to their fallback names and numbers.
 */
const customerOf = (businessId: string, customerId: string | undefined) =>
  customerId ? customerEngine.getCustomerById(businessId, customerId) : undefined;

/** A customer pays the shop that he knows. */
const creditorName = (businessId: string): string =>
  (!isDemonstrationBusiness(businessId) && getBusinessProfile(businessId)?.businessName) || "Tolvenu OS Merchant";

/** Each change of an order is news of its own. */
export async function sendRestaurantOrderUpdateViaWhatsApp(
  businessId: string,
  orderRef: string,
  newStatus: string,
  phone?: string,
  actor = actorNamed("Restaurant Staff"),
): Promise<WhatsAppMessageResult> {
  // Of the samples this one needs the longest prefix: a missing "rest_7" is reported as not found
  // even in a demonstration business.
  const order = findOrderOfBusiness(businessId, orderRef) ?? sampleFor(businessId, orderRef, "rest_ord_", sampleOrder);
  if (!order) return notSent(`Restaurant order "${orderRef}" not found.`);

  const { orderId, orderNumber, customerSnapshot, pricingSnapshot, restaurantSnapshot } = order;
  const name = customerSnapshot?.customerName || "Guest";
  const total = pricingSnapshot?.grandTotal ?? 0;
  // The updates of one order share a document id, so the second would be answered as a duplicate
  // of the first. Marking each as a manual resend lets "preparing" and then "ready" both go out.
  return notify({
    request: {
      businessId,
      customerId: customerSnapshot?.customerId,
      category: "TRANSACTIONAL",
      actor,
      isManualResend: true,
      contentReference: {
        documentType: "RESTAURANT_ORDER",
        documentId: orderId,
        documentNumber: orderNumber,
        amount: total,
      },
    },
    phone,
    // Written out because speaksOf takes one name only, and here either of two will do.
    isMeant: ({ name: called }) => called.includes("restaurant") || called.includes("order"),
    variables: {
      customer_name: name,
      order_number: orderNumber,
      order_status: newStatus,
      invoice_total: total,
      business_name: restaurantSnapshot?.restaurantName || "Tolvenu Restaurant",
    },
    directText: `Hello ${name}, your order #${orderNumber} is now ${newStatus}. Total: ₹${total}.`,
  });
}
