/** What a shop writes to those who owe, when, and when it had better not. */
import { roundPaise } from "../../shared/money.ts";
import { findPerson } from "../account/people.ts";
import { dunningStages, reminderTemplates } from "./books.ts";
import { getReceivableByInvoice } from "./khataDues.ts";
import type { DunningStage, ReminderFields, ReminderTemplate } from "./types.ts";

/** Without a bill they speak of the "Account Balance", and its due date is "Immediate". */
const templates: readonly ReminderTemplate[] = [
  {
    id: "tmpl_due_soon",
    title: "Due soon",
    category: "UPCOMING",
    bodyTemplate:
      "Namaste {{customerName}}, ₹{{outstandingAmount}} is to be paid for {{invoiceNumber}}. Due date: {{dueDate}}. " +
      "Thank you for shopping with {{businessName}}.",
  },
  {
    id: "tmpl_due_today",
    title: "Due today",
    category: "DUE",
    bodyTemplate:
      "Namaste {{customerName}}, ₹{{outstandingAmount}} for {{invoiceNumber}} is due today. " +
      "You can pay by UPI or at the counter. {{businessName}}",
  },
  {
    id: "tmpl_overdue_1_7",
    title: "A few days late",
    category: "OVERDUE",
    bodyTemplate:
      "Namaste {{customerName}}, ₹{{outstandingAmount}} for {{invoiceNumber}} is still open. Due date: {{dueDate}}. " +
      "If you have paid already, please ignore this message. {{businessName}}",
  },
  {
    id: "tmpl_overdue_8_30",
    title: "Second reminder",
    category: "OVERDUE",
    bodyTemplate:
      "Dear {{customerName}}, we still wait for ₹{{outstandingAmount}} for {{invoiceNumber}}. Due date: {{dueDate}}. " +
      "Please tell us when we may expect it. {{businessName}}",
  },
  {
    id: "tmpl_overdue_31_plus",
    title: "Last reminder",
    category: "FINAL",
    bodyTemplate:
      "Dear {{customerName}}, ₹{{outstandingAmount}} for {{invoiceNumber}} is long overdue. Due date: {{dueDate}}. " +
      "Please settle it this week, so that we can go on giving you credit. {{businessName}}",
  },
];

export const getDefaultReminderTemplates = (): readonly ReminderTemplate[] => templates;

/**
 * A shop's own list replaces the defaults as a whole: with one template of its own it gets that
 * one and no default beside it. An empty list counts as none, so the defaults come back.
 */
export function getReminderTemplates(businessId: string): readonly ReminderTemplate[] {
  const own = reminderTemplates.read(businessId);
  return own.length > 0 ? own : templates;
}

/**
 * The default stages point at templates by id, such as tmpl_due_soon, so an edited list has to
 * keep the ids that the shop's stages name.
 */
export const saveReminderTemplates = (businessId: string, edited: readonly ReminderTemplate[]): void =>
  void reminderTemplates.replace(businessId, edited);

/**
 * Amounts come out with two decimals and no grouping: 1250.5 without an invoice number reads as
 * ₹1250.50 for "Account Balance". An empty invoice number or due date counts as missing.
 */
export function renderReminderTemplate({ bodyTemplate }: ReminderTemplate, fields: ReminderFields): string {
  const { customerName, invoiceNumber, outstandingAmount, dueDate, businessName } = fields;
  const texts: Readonly<Record<string, string>> = {
    customerName,
    invoiceNumber: invoiceNumber || "Account Balance",
    outstandingAmount: roundPaise(outstandingAmount).toFixed(2),
    dueDate: dueDate ? new Date(dueDate).toLocaleDateString("en-IN") : "Immediate",
    businessName,
  };
  // A function does the replacing, so a $& in a customer's name goes in as it stands; a
  // replacement string would expand it. Object.hasOwn keeps {{toString}} from finding an inherited
  // member, and a name that is not in the table stays visible in the message.
  return bodyTemplate.replace(/\{\{(\w+)\}\}/g, (placeholder, name) =>
    Object.hasOwn(texts, name) ? texts[name]! : placeholder,
  );
}

/**
 * The list can call stage above its definition because function declarations are hoisted; as a
 * const it would throw while the module loads. The template ids have to match those in templates.
 */
const stages: readonly DunningStage[] = [
  stage(1, "Upcoming Due Date (3 Days Before)", -3, "WHATSAPP", "tmpl_due_soon", "LOW"),
  stage(2, "Due Date Notification (Today)", 0, "WHATSAPP", "tmpl_due_today", "MEDIUM"),
  stage(3, "First Overdue Notice (7 Days Past Due)", 7, "WHATSAPP", "tmpl_overdue_1_7", "HIGH"),
  stage(4, "Second Overdue Notice (15 Days Past Due)", 15, "EMAIL", "tmpl_overdue_8_30", "HIGH"),
  stage(5, "Final Overdue Escalation (30 Days Past Due)", 30, "EMAIL", "tmpl_overdue_31_plus", "URGENT"),
];

function stage(
  stageNumber: number,
  name: string,
  daysOffset: number,
  channel: DunningStage["channel"],
  templateId: string,
  priority: DunningStage["priority"],
): DunningStage {
  return { stageNumber, name, daysOffset, channel, templateId, enabled: true, priority };
}

export const getDefaultDunningStages = (): readonly DunningStage[] => stages;

/**
 * Same rule as for templates: a single stage of its own puts all five defaults out of use for that
 * shop.
 */
export function getDunningStages(businessId: string): readonly DunningStage[] {
  const own = dunningStages.read(businessId);
  return own.length > 0 ? own : stages;
}

export const saveDunningStages = (businessId: string, edited: readonly DunningStage[]): void =>
  void dunningStages.replace(businessId, edited);

/** Whoever has paid must not be asked for money. */
export function canSendPaymentReminder(
  businessId: string,
  invoiceId?: string,
  customerId?: string,
): { canSend: boolean; reason?: string } {
  // The invoice is judged first, and the customer is looked at when the invoice raises no
  // objection: a paid invoice of an inactive customer is refused as paid. An id that is left out
  // or empty skips its check.
  const reason = (invoiceId && invoiceObjection(businessId, invoiceId)) || customerObjection(businessId, customerId);
  return reason ? { canSend: false, reason } : { canSend: true };
}

/**
 * Gives the objection in words, or undefined when there is none. PAID and VOIDED are tested before
 * the amount, so that they get their own wording and not the one about an amount of 0.
 */
function invoiceObjection(businessId: string, invoiceId: string): string | undefined {
  const receivable = getReceivableByInvoice(businessId, invoiceId);
  if (!receivable) return "Receivable invoice not found.";
  if (receivable.status === "PAID") return "Safety Check: Invoice is already fully PAID.";
  if (receivable.status === "VOIDED") return "Safety Check: Invoice has been VOIDED or cancelled.";
  return receivable.outstandingAmount > 0 ? undefined : "Safety Check: Invoice outstanding amount is 0.";
}

/**
 * Looks at the customer's balance and not at one bill: an invoice with 500 still open brings no
 * reminder if netOutstanding is 0 or below.
 */
function customerObjection(businessId: string, customerId: string | undefined): string | undefined {
  if (!customerId) return undefined;
  const customer = findPerson(businessId, customerId);
  if (!customer) return "Customer not found.";
  if (customer.status !== "ACTIVE") return `Customer is ${customer.status}.`;
  return customer.netOutstanding > 0 ? undefined : "Safety Check: Customer net outstanding balance is 0.";
}
