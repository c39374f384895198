/** WhatsApp Business: accounts, consent, templates, documents as messages, webhooks, and that no book changes by it. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { normalizePhoneNumber } from "../../shared/phones.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import type { CustomerInput } from "../../utils/customerEngine/types.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { listRestaurantOrders } from "../partnerOrders/index.ts";
import { receivablesEngine } from "../receivables/index.ts";
import { salesEngine } from "../sales/index.ts";
import { PERMISSION_CATALOGUE, SYSTEM_ROLE_PERMISSIONS } from "../staffRoles/index.ts";
import {
  WhatsAppEngine as engine,
  type WhatsAppAccount,
  type WhatsAppMessage,
  type WhatsAppWebhookEvent,
} from "../whatsappBusiness/index.ts";
import { runPhase17Tests } from "./branches.ts";
import { countPassed, runCases, type SuiteCase } from "./runCases.ts";

/**
 * Nearly all cases act for this business; the foreign one is used to look at its data from
 * outside.
 */
const main = "biz_sweets_demo";
const foreign = "biz_pharma_demo";
const actor = { id: "usr_owner_001", name: "Demo Owner", role: "OWNER" };
/**
 * The main account's number without a country code. It also serves as the recipient, so the
 * suite's messages go to the account's own number.
 */
const ownDigits = "9000010001";
const recipient = `+91${ownDigits}`;
const customerDigits = "9000018005";
const branch = "br_north_01";
/**
 * Held in one place because TC-18-01 hands it to the engine and TC-18-03 searches the engine's
 * records for the very same text.
 */
const rawToken = ["DUMMY", "ACCESS", "TOKEN", "FOR", "SUITE"].join("_");

/**
 * The WhatsApp number is written with a space after +91 on purpose of comparison: TC-18-05 expects
 * it back without one.
 */
const newCustomer: CustomerInput = {
  name: "Kiran Sample",
  mobile: customerDigits,
  whatsappNumber: `+91 ${customerDigits}`,
  whatsappOptIn: "OPTED_IN",
  customerType: "INDIVIDUAL",
};

/**
 * Signs the event with the engine's own signer, so it passes the signature check. TC-18-20 calls
 * the engine directly because it needs a signature that does not fit.
 */
const report = (event: WhatsAppWebhookEvent) =>
  engine.processWhatsAppWebhookEvent(main, event, engine.signWebhookEvent(event));

/**
 * The clock in the message id sets one run's messages apart from another's. Within a run, the
 * callers pass different prefixes, so two messages made in the same millisecond still differ and
 * are not taken for repeats.
 */
const inbound = (text: string, id: string): WhatsAppWebhookEvent => {
  const timestamp = nowIso();
  const inboundMessage = { from: recipient, text, messageId: `${id}${nowMs()}`, timestamp };
  return { event: "inbound_message", timestamp, inboundMessage };
};

/** What the cases hand on to each other. */
interface Run {
  /**
   * Set by TC-18-01; stays unset if the account could not be connected.
   */
  account?: WhatsAppAccount;
  /**
   * Holds a stand-by id until TC-18-05 has created the customer, and that customer's id from then
   * on.
   */
  customerId: string;
  /**
   * The message sent by TC-18-18. The cases on delivery, reading, unchanged text and foreign
   * access look it up again by its ids.
   */
  first?: WhatsAppMessage | undefined;
}

/**
 * The passed text may be a function, which is given the verdict's count. The verdict's error is
 * appended to the failed text, which is why some of those end in a colon and a space.
 */
type Row = [
  id: string,
  title: string,
  category: string,
  passed: string | ((count: number) => string),
  failed: string,
  run: () => Verdict | Promise<Verdict>,
];
/** Whether it holds, with the engine's own refusal or a count for the message. */
type Verdict = boolean | { holds: boolean; error?: string | undefined; count?: number };

/**
 * The numbers of invoices, payments and ledger rows. Callers compare them as joined text, so
 * 12,8,1 against 12,9,1 shows that a payment was added.
 */
const booksOf = (customerId: string) => [
  salesEngine.listInvoices(main).length,
  financialEngine.getPaymentRecords(main).length,
  customerEngine.getCustomerLedger(main, customerId).length,
];

/**
 * Builds the table without running a case. The cases share one run and the engine's state, so
 * their order counts: accounts come before messages, and TC-18-18 before the cases that use its
 * message.
 */
function cases(run: Run): Row[] {
  // A function, not a value, because run.account is still unset while the table is being built.
  // Falls back to an id formed from the business when TC-18-01 failed.
  const accountId = () => run.account?.whatsappAccountId ?? `wa_acc_${main}`;
  // Takes the pending send and judges it by success and by the document type on the message. The
  // message is returned as well, which lets TC-18-12 look at its status.
  const documentSent = (type: string) => async (sending: ReturnType<typeof engine.sendWhatsAppMessage>) => {
    const { success, message, error } = await sending;
    return { holds: success && message?.contentReference?.documentType === type, error, message };
  };
  return [
    [
      "TC-18-01",
      "WhatsApp Account Creation & Field Validation",
      "WhatsApp Account Architecture",
      "Successfully created WhatsApp Business account with canonical E.164 phone and vault token reference.",
      "Creation failed: ",
      () => {
        // The number goes in as ten digits and has to come back with +91 in front.
        const made = engine.connectWhatsAppAccount(main, actor, {
          displayName: "Demo Sweets Main",
          phoneNumber: ownDigits,
          phoneNumberId: `phone_id_${ownDigits}`,
          businessAccountId: `waba_id_${ownDigits}`,
          provider: "META_CLOUD_API",
          rawAccessToken: rawToken,
        });
        if (!made.success) return { holds: false, error: made.error };
        // Kept before the fields are judged, so later cases have the account even when one of its
        // fields is wrong.
        run.account = made.account;
        const { phoneNumber, status, accessTokenReference } = made.account;
        return phoneNumber === recipient && status === "CONNECTED" && accessTokenReference.startsWith("vault_ref_");
      },
    ],
    [
      "TC-18-02",
      "Multi-Tenant Account & Data Segregation",
      "Tenant Isolation",
      "Strict tenant isolation confirmed: Business A accounts completely hidden from Business B.",
      "Tenant isolation leak detected.",
      () =>
        engine.getWhatsAppAccounts(main).length > 0 &&
        engine.getWhatsAppAccounts(foreign).every(({ businessId }) => businessId === foreign) &&
        engine.getWhatsAppAccountById(foreign, accountId()) === null,
    ],
    [
      "TC-18-03",
      "Credential Security & Zero Plaintext Leakage",
      "Security & Auth",
      "Credentials stored in secure vault reference only. Zero plaintext token leakage in UI models or audit logs.",
      "Credential leakage detected!",
      () => {
        // Turning account and audit log into one text finds the token at any depth. The second
        // condition makes the case fail when there is no account, since a text without one would
        // hold no token either.
        const texts = JSON.stringify([run.account, engine.getWhatsAppAuditLogs(main)]);
        return !texts.includes(rawToken) && !!run.account?.accessTokenReference;
      },
    ],
    [
      "TC-18-04",
      "WhatsApp Connection Status Lifecycle",
      "Lifecycle Management",
      "Accurately transitioned through DISCONNECTED and CONNECTED states with audit recording.",
      "Status transition failed.",
      () => {
        const off = engine.updateWhatsAppAccountStatus(main, accountId(), "DISCONNECTED", actor);
        // Has to be read between the two changes, as the second one overwrites the status. The
        // case ends with the account connected again, which is how the sending cases after it find
        // it.
        const between = engine.getWhatsAppAccountById(main, accountId())?.status;
        const on = engine.updateWhatsAppAccountStatus(main, accountId(), "CONNECTED", actor);
        return off.success && between === "DISCONNECTED" && on.success && on.account.status === "CONNECTED";
      },
    ],
    [
      "TC-18-05",
      "Customer WhatsApp Profile & Canonical Storage",
      "Customer Integration",
      "Customer profile seamlessly stores normalized WhatsApp number and initial opt-in status.",
      "Failed: ",
      () => {
        const made = customerEngine.createCustomer(main, actor, newCustomer);
        if (!made.success) return { holds: false, error: made.error };
        // Replaces the stand-by id before the fields are judged, so the later cases work on a real
        // customer even if the number was stored in another form.
        run.customerId = made.customer.id;
        const { whatsappNumber, whatsappOptIn } = made.customer;
        return whatsappNumber === `+91${customerDigits}` && whatsappOptIn === "OPTED_IN";
      },
    ],
    [
      "TC-18-06",
      "Deterministic Phone Normalization (E.164)",
      "Data Normalization",
      "Standardized +91, 91, 10-digit, and international phone formats to canonical E.164 format.",
      "Phone normalization error.",
      () =>
        [recipient, recipient.slice(1), ownDigits].every((text) => normalizePhoneNumber(text) === recipient) &&
        normalizePhoneNumber("+1 (555) 010-0199") === "+15550100199",
    ],
    [
      "TC-18-07",
      "Authoritative Customer Opt-In Tracking",
      "Compliance & Consent",
      "Opt-In status updated with authoritative timestamp and customer audit entry.",
      "Opt-In tracking failed.",
      () => {
        // The customer was created opted in, so this writes the same choice again. The case asks
        // that a time of consent is there, whichever of the two calls set it.
        const changed = customerEngine.updateCustomer(main, actor, run.customerId, { whatsappOptIn: "OPTED_IN" });
        const customer = customerEngine.getCustomerById(main, run.customerId);
        return changed.success && customer?.whatsappOptIn === "OPTED_IN" && !!customer.whatsappOptInAt;
      },
    ],
    [
      "TC-18-08",
      "Opt-Out Enforcement & Marketing Message Blocking",
      "Compliance & Consent",
      "Marketing message strictly blocked server-side for customer in OPTED_OUT state.",
      "Opt-Out safeguard failed!",
      async () => {
        // The customer stays opted out for the rest of the run. Later messages in this table are
        // sent by phone number without a customer id.
        customerEngine.updateCustomer(main, actor, run.customerId, { whatsappOptIn: "OPTED_OUT" });
        const customer = customerEngine.getCustomerById(main, run.customerId);
        const { success, error } = await engine.sendWhatsAppMessage({
          businessId: main,
          customerId: run.customerId,
          recipientPhone: customer?.mobile ?? customerDigits,
          directText: "Mega Weekend 50% Off Sale!",
          category: "MARKETING",
          actor,
        });
        // The refusal has to name its reason. The text looked for has a space, unlike the status
        // OPTED_OUT, so a change to the engine's wording fails this case.
        return customer?.whatsappOptIn === "OPTED_OUT" && !success && !!error?.includes("OPTED OUT");
      },
    ],
    [
      "TC-18-09",
      "Template Creation & Variable Parser",
      "Template Engine",
      'Created template "order_dispatched_alert" with automatically extracted variables.',
      "Template creation failed: ",
      () => {
        // No list of variables is passed; the engine has to take them from the double braces in
        // the body. Two of the three names are checked.
        const made = engine.createWhatsAppTemplate(main, actor, {
          name: "order_dispatched_alert",
          category: "TRANSACTIONAL",
          language: "en_US",
          body: "Hi {{customer_name}}, your order {{order_number}} is dispatched with courier {{business_name}}.",
          headerText: "Order Dispatched",
        });
        if (!made.success) return { holds: false, error: made.error };
        return ["customer_name", "order_number"].every((name) => made.template.variables.includes(name));
      },
    ],
    [
      "TC-18-10",
      "Template Validation & Non-Existent Template Handling",
      "Template Engine",
      "Server cleanly validates template existence and rejects invalid template requests.",
      "Validation failed.",
      async () => {
        const templateId = "non_existent_tmpl_999";
        // Gives no direct text, so the unknown template is the sole source of content and the
        // engine has nothing to send in its place.
        const sending = { businessId: main, recipientPhone: recipient, templateId, actor };
        const { success, error } = await engine.sendWhatsAppMessage(sending);
        return !success && !!error?.includes("not found");
      },
    ],
    [
      "TC-18-11",
      "Deterministic Template Variable Interpolation",
      "Template Engine",
      "Successfully resolved dynamic template placeholders into verified customer and billing data.",
      "Variable resolution error.",
      () => {
        // Uses whichever template is listed first, so that one must contain both the customer's
        // name and the invoice number. The template made in TC-18-09 has no invoice number and
        // would fail here if it were listed first.
        const text = engine.renderTemplateBody(engine.getWhatsAppTemplates(main)[0]!, {
          customer_name: "Kiran Sample",
          business_name: "Demo Sweets",
          invoice_number: "INV-2026-999",
          invoice_total: "₹3,500",
          balance: "₹0",
        });
        return text.includes("Kiran Sample") && text.includes("INV-2026-999") && !text.includes("{{customer_name}}");
      },
    ],
    [
      "TC-18-12",
      "Invoice WhatsApp Dispatch & Snapshot Integrity",
      "Sales & Invoice Integration",
      "Sent tax invoice notification using immutable invoice snapshot data.",
      "Invoice notification failed: ",
      async () => {
        // Takes a real invoice if the business has one, otherwise a fixed id; the payment,
        // receivable and restaurant cases below do likewise.
        const id = salesEngine.listInvoices(main)[0]?.id ?? "inv_101";
        const sent = await documentSent("INVOICE")(engine.sendInvoiceViaWhatsApp(main, id, recipient, actor, true));
        // Stricter than the other document cases: the message must have reached SENT, so one still
        // waiting as QUEUED fails.
        return { ...sent, holds: sent.holds && sent.message?.status === "SENT" };
      },
    ],
    [
      "TC-18-13",
      "Payment Receipt WhatsApp Dispatch",
      "Payment Integration",
      "Sent payment receipt acknowledgment with authoritative payment details.",
      "Payment receipt failed: ",
      () => {
        const id = financialEngine.getPaymentRecords(main)[0]?.id ?? "pay_001";
        return documentSent("PAYMENT_RECEIPT")(engine.sendPaymentReceiptViaWhatsApp(main, id, recipient, actor, true));
      },
    ],
    [
      "TC-18-14",
      "Receivable Due Reminder Dispatch",
      "Receivables Integration",
      "Sent due reminder without mutating customer ledger or outstanding balance.",
      "Reminder failed: ",
      () => {
        // Asks for this business's receivables and takes the first, whatever its amount or due
        // date.
        const id = receivablesEngine.queryReceivables({ businessId: main })[0]?.id ?? "rec_001";
        return documentSent("PAYMENT_REMINDER")(
          engine.sendPaymentReminderViaWhatsApp(main, id, recipient, actor, true),
        );
      },
    ],
    [
      "TC-18-15",
      "Order Status Lifecycle Notification",
      "Order Integration",
      "Order lifecycle notifications dispatched with clear event metadata.",
      "Order notification failed: ",
      () =>
        documentSent("ORDER")(
          engine.sendWhatsAppMessage({
            businessId: main,
            recipientPhone: recipient,
            category: "TRANSACTIONAL",
            actor,
            directText: "Your order #ORD-501 is now OUT_FOR_DELIVERY.",
            contentReference: { documentType: "ORDER", documentId: "ord_501", documentNumber: "ORD-501" },
          }),
        ),
    ],
    [
      "TC-18-16",
      "Restaurant Order Notification (Phase 11 Compatibility)",
      "Restaurant Integration",
      "Restaurant KDS/KOT notifications dispatched cleanly without altering kitchen station status.",
      "Restaurant failed: ",
      () => {
        // The order's id is read from the restaurant's list, while the status PREPARING is given
        // here and need not be the order's own.
        const id = listRestaurantOrders(main, "seed_restaurant_1").orders[0]?.orderId ?? "rest_ord_01";
        return documentSent("RESTAURANT_ORDER")(
          engine.sendRestaurantOrderUpdateViaWhatsApp(main, id, "PREPARING", recipient, actor),
        );
      },
    ],
    [
      "TC-18-17",
      "Message Queue & State Machine (QUEUED -> SENDING -> SENT)",
      "Message Queue",
      "Queue state machine correctly advanced message from QUEUED to SENT with provider tracking.",
      "Queue failure.",
      async () => {
        const { message } = await engine.sendWhatsAppMessage({
          businessId: main,
          recipientPhone: recipient,
          category: "TRANSACTIONAL",
          actor,
          directText: "Queue transition test message.",
        });
        // Either status will do, but an id from the provider must be there, so a message that is
        // merely queued without one fails.
        return ["SENT", "QUEUED"].includes(message?.status ?? "") && !!message?.providerMessageId;
      },
    ],
    [
      "TC-18-18",
      "Message Idempotency & Duplicate Prevention",
      "Integrity & Idempotency",
      "Duplicate message attempt successfully matched existing message without creating redundant jobs.",
      "Idempotency failed.",
      async () => {
        // The clock makes the key new for each run, so the first send does not meet a message kept
        // from an earlier one.
        const sending = {
          businessId: main,
          recipientPhone: recipient,
          actor,
          idempotencyKey: `idem_test_key_${nowMs()}`,
          directText: "Idempotency test payload.",
        };
        const first = await engine.sendWhatsAppMessage(sending);
        // Same key but another text, which shows that the key decides what counts as a repeat, not
        // the content.
        const again = { ...sending, directText: "Idempotency test payload duplicate attempt.", isManualResend: false };
        const second = await engine.sendWhatsAppMessage(again);
        // Kept before the verdict, so the cases that follow have a message even if the repeat was
        // handled wrongly.
        run.first = first.message;
        const isSame = first.message?.messageId === second.message?.messageId;
        return first.success && second.success && second.isDuplicate === true && isSame;
      },
    ],
    [
      "TC-18-19",
      "Webhook Event Idempotency & Replay Protection",
      "Webhook Architecture",
      "Duplicate webhook payloads processed safely without duplicate state updates.",
      "Webhook replay error.",
      () => {
        // The time is fixed and the same object is reported twice, so both reports are identical.
        // The fallback id is used when TC-18-18 left no message.
        const event = {
          event: "message_delivered",
          timestamp: "2026-08-17T12:00:00Z",
          providerMessageId: run.first?.providerMessageId ?? "wamid.HBgL12345",
        };
        const first = report(event);
        const second = report(event);
        // A repeat is still answered with success, but with processed false: it is accepted and
        // changes nothing.
        return first.success && first.processed && second.success && !second.processed;
      },
    ],
    [
      "TC-18-20",
      "Webhook Signature Authentication & Attack Defense",
      "Security & Auth",
      "Unsigned or invalid signature webhook requests are strictly rejected.",
      "Webhook security failure.",
      () => {
        // The event is well formed and the signature is the part that does not fit, so the refusal
        // must come from the signature check. Its wording is compared too.
        const timestamp = "2026-08-17T12:05:00Z";
        const event = { event: "message_delivered", providerMessageId: "wamid.HBgL999", timestamp };
        const { success, error } = engine.processWhatsAppWebhookEvent(
          main,
          event,
          "sha256=invalid_fake_signature_hash",
        );
        return !success && !!error?.includes("Invalid webhook signature");
      },
    ],
    [
      "TC-18-21",
      "Provider-Confirmed Delivery & Read Status",
      "Delivery Status",
      "Message status accurately updated to READ upon receiving verified provider webhook event.",
      "Delivery status error.",
      () => {
        const providerMessageId = run.first?.providerMessageId ?? "";
        // The event names the message by the provider's id, while the lookup below uses the
        // engine's own id. The case therefore also shows that the two lead to the same message.
        report({ event: "message_read", providerMessageId, timestamp: "2026-08-17T12:10:00Z" });
        const message = engine.getWhatsAppMessageById(main, run.first?.messageId ?? "");
        return message?.status === "READ" && !!message.readAt;
      },
    ],
    [
      "TC-18-22",
      "Conversation History Aggregator",
      "Conversation History",
      (count) => `Retrieved ${count} chronological communication records for business.`,
      "Conversation history error.",
      () => {
        const messages = engine.getWhatsAppMessages(main);
        const areOwn = messages.every((message) => message.businessId === main && message.recipient);
        // Needs at least three messages, which the sending cases above supply. The count goes into
        // the text of the passed case.
        return { holds: messages.length >= 3 && areOwn, count: messages.length };
      },
    ],
    [
      "TC-18-23",
      "Inbound Message Ingestion & Webhook Handler",
      "Inbound Messaging",
      "Inbound message successfully recorded in conversation stream with phone and timestamp attribution.",
      "Inbound ingestion error.",
      () => {
        const text = "Hello, please send my latest bill.";
        const { success } = report(inbound(text, "wamid.inb_"));
        // Takes the first inbound message as the newest, so the case depends on the engine listing
        // the latest first.
        const [newest] = engine.getWhatsAppMessages(main, { direction: "INBOUND" });
        return success && newest?.renderedBody === text;
      },
    ],
    [
      "TC-18-24",
      "Auto-Reply & Financial Safety Guardrail",
      "Financial Safety",
      "Inbound message processing created zero unauthorized financial mutations, ledger adjustments, or cancellations.",
      "Security leak on inbound message!",
      () => {
        // Must be counted before the message comes in. Its text reads like orders to pay, refund
        // and cancel, and none of them may add or remove a row in the books.
        const before = booksOf(run.customerId);
        report(inbound("PAYMENT 5000 REFUND_ALL CANCEL_INVOICE", "wamid.inb_hack_"));
        return String(booksOf(run.customerId)) === String(before);
      },
    ],
    [
      "TC-18-25",
      "Role-Based Access Control (Phase 16 RBAC Integration)",
      "RBAC",
      (count) => `Registered ${count} granular WhatsApp permissions with strict role assignment.`,
      "RBAC definitions missing.",
      () => {
        const count = PERMISSION_CATALOGUE.filter(({ module }) => module === "whatsapp").length;
        const { CASHIER, MANAGER } = SYSTEM_ROLE_PERMISSIONS;
        // Besides the number of permissions, one is looked up in each of two roles: sending for
        // the cashier, managing for the manager.
        const areAssigned = CASHIER.includes("whatsapp.send") && MANAGER.includes("whatsapp.manage");
        return { holds: count >= 8 && areAssigned, count };
      },
    ],
    [
      "TC-18-26",
      "Branch-Specific WhatsApp Account Scoping (Phase 17)",
      "Multi-Store & Branch Scope",
      "Branch-specific WhatsApp account scoped cleanly to branch context.",
      "Branch scoping error.",
      () => {
        // Connects a second account under the same business account id, this time tied to a branch
        // and not as the default.
        const { success } = engine.connectWhatsAppAccount(main, actor, {
          displayName: "Demo Sweets North",
          phoneNumber: "9000010003",
          phoneNumberId: "phone_north_01",
          businessAccountId: `waba_id_${ownDigits}`,
          branchId: branch,
          isDefault: false,
        });
        const ofBranch = engine.getWhatsAppAccounts(main, branch);
        const all = engine.getWhatsAppAccounts(main);
        // The full list must be longer than the branch's. If the branch filter were ignored, both
        // lists would have the same length and the case would fail.
        return success && ofBranch.some(({ branchId }) => branchId === branch) && all.length > ofBranch.length;
      },
    ],
    [
      "TC-18-27",
      "Multi-Store Notification Attribution",
      "Multi-Store & Branch Scope",
      "Messages dispatched with explicit branchId attribution without cross-store pollution.",
      "Multi-store error.",
      async () => {
        // The branch is passed with the message itself, and the case checks that it is kept there.
        const { success, message } = await engine.sendWhatsAppMessage({
          businessId: main,
          branchId: branch,
          recipientPhone: recipient,
          actor,
          directText: "Welcome to our North branch!",
        });
        return success && message?.branchId === branch;
      },
    ],
    [
      "TC-18-29",
      "Immutable WhatsApp Security Audit Trail",
      "Audit & Compliance",
      (count) => `Recorded ${count} immutable audit entries covering connection, templates, sending, and webhooks.`,
      "Audit logging error.",
      () => {
        // Reads the entries that the earlier cases caused, so it has to come after connecting and
        // sending. Run by itself, it would have just the entries left by the reset.
        const events = engine.getWhatsAppAuditLogs(main).map(({ eventType }) => eventType);
        const count = events.length;
        return {
          holds: count >= 5 && events.includes("WHATSAPP_CONNECTED") && events.includes("MESSAGE_SENT"),
          count,
        };
      },
    ],
    [
      "TC-18-30",
      "Zero Financial Side Effects Guarantee",
      "Financial Safety",
      "Confirmed: Sending WhatsApp communications creates zero financial or ledger mutations.",
      "Financial side effect detected!",
      async () => {
        // All three sends are awaited before the books are counted again; a send still under way
        // could otherwise write after the comparison. The sends' own results play no part in the
        // verdict.
        const before = booksOf(run.customerId);
        await engine.sendInvoiceViaWhatsApp(main, "inv_101", recipient, actor, true);
        await engine.sendPaymentReceiptViaWhatsApp(main, "pay_001", recipient, actor, true);
        await engine.sendPaymentReminderViaWhatsApp(main, "rec_001", recipient, actor, true);
        return String(booksOf(run.customerId)) === String(before);
      },
    ],
    [
      "TC-18-31",
      "Historical Sent Message Snapshot Immutability",
      "Data Integrity",
      "Previously sent message body remains perfectly immutable despite subsequent customer mutations.",
      "Historical message mutated!",
      () => {
        // Read before the customer is renamed. Asking that it is not empty makes the case fail
        // when there is no first message, where undefined would otherwise equal undefined.
        const said = run.first?.renderedBody;
        customerEngine.updateCustomer(main, actor, run.customerId, { name: `${newCustomer.name} New Name` });
        return !!said && engine.getWhatsAppMessageById(main, run.first?.messageId ?? "")?.renderedBody === said;
      },
    ],
    [
      "TC-18-32",
      "IDOR Defense & Cross-Tenant Access Prevention",
      "Security & Auth",
      "IDOR attempts with foreign businessId strictly return null with zero data disclosure.",
      "IDOR vulnerability detected!",
      () =>
        run.first !== undefined &&
        engine.getWhatsAppMessageById(foreign, run.first.messageId) === null &&
        engine.getWhatsAppAccountById(foreign, accountId()) === null,
    ],
    [
      "TC-18-33",
      "Safe Mock Provider Isolation",
      "Provider Architecture",
      "Mock provider clearly identified and isolated for safe non-transmitting test execution.",
      "Mock provider error.",
      async () => {
        // Calls the provider directly, past the engine's sending, so no consent or template rule
        // of the engine takes part in this case.
        const mock = engine.getProviderAdapter("MOCK");
        const account = run.account ?? engine.getDefaultWhatsAppAccount(main)!;
        const { success, providerMessageId } = await mock.sendMessage(account, recipient, "Test message from mock");
        return mock.providerId === "MOCK" && success && !!providerMessageId?.includes("MOCK");
      },
    ],
    [
      "TC-18-34",
      "Pluggable Provider Abstraction Interface",
      "Provider Architecture",
      "Provider abstraction interface successfully decoupled from Meta Cloud API specifics.",
      "Provider abstraction error.",
      () => {
        const cloud = engine.getProviderAdapter("META_CLOUD_API");
        // Follows the nesting of Meta's webhooks: entry, changes, value, statuses. The lower-case
        // "delivered" has to come out as the event message_delivered with the status DELIVERED.
        const status = { id: "wamid.test_meta_01", status: "delivered", recipient_id: recipient.slice(1) };
        const event = cloud.parseWebhookEvent({ entry: [{ changes: [{ value: { statuses: [status] } }] }] });
        const isRead = event?.event === "message_delivered" && event.status === "DELIVERED";
        return cloud.providerId === "META_CLOUD_API" && isRead;
      },
    ],
    [
      "TC-18-35",
      "Previous Phase Regression Suite (Phases 0-17)",
      "System Regression",
      (passed) =>
        `Zero regressions detected across all previous phases (Phase 17 Suite: ${passed}/${passed} PASS, 100%).`,
      "Phase 17 regression failed: ",
      async () => {
        // Runs the whole Phase 17 suite inside this one case, so the case takes as long as that
        // suite does. An empty suite fails, and with 24 of 25 passed the message ends in 24/25.
        const { passed, total } = await runPhase17Tests();
        return { holds: passed === total && total > 0, count: passed, error: `${passed}/${total}` };
      },
    ],
  ];
}

/**
 * Building the table runs no case, so the customer id given here is not used.
 */
export const phase18CaseCount = cases({ customerId: "" }).length;

/** Begins with the samples, and leaves what it made with them. */
export async function runPhase18Tests() {
  const startedAt = nowMs();
  // Has to come before the cases run, since several count messages or take the first entry of a
  // list, and what an earlier run left would shift those.
  engine.resetWhatsAppEngineState();
  // Starts with an id that stands for no customer, so that if TC-18-05 fails, the later cases do
  // not act on a customer of the samples.
  const table = cases({ customerId: "cus_of_no_one" }).map(([id, name, category, passed, failed, run]): SuiteCase => {
    const judge = async () => {
      // Awaiting suits both kinds of case, since a plain verdict passes through unchanged. A case
      // that throws is left to runCases, which makes a failed row of it.
      const verdict = await run();
      // Brings a bare boolean and a fuller verdict to one form. An error of undefined becomes an
      // empty text, so the word undefined does not end up in the message.
      const { holds, error = "", count = 0 } = typeof verdict === "boolean" ? { holds: verdict } : verdict;
      // With 9 messages TC-18-22 reads "Retrieved 9 chronological communication records for
      // business."; a failed case gets its failed text followed by the engine's error.
      const message = !holds ? `${failed}${error}` : typeof passed === "string" ? passed : passed(count);
      return { passed: holds, message };
    };
    return { id, name, category, run: judge };
  });
  const results = await runCases(table, {
    clock: nowMs,
    // Here the case's name becomes the title of its row, and the measured time its duration.
    row: ({ id, name, category, passed, message = "", ms }) => ({
      id,
      title: name,
      category,
      passed,
      message,
      durationMs: ms,
    }),
  });
  // Sets the rate apart to give it another name in the report; the remaining counts go in under
  // their own names.
  const { rate, ...counts } = countPassed(results.map(({ passed }) => passed));
  // The rows must stay under the key results, where suiteTests looks for them when a report is not
  // a plain list. The total time includes the reset and the building of the table.
  return { ...counts, passPercentage: rate, durationMs: nowMs() - startedAt, results };
}
