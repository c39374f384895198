/** What the assistant may offer to do: only harmless things, and what leaves the shop only after a person's yes. */
import { todayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { formatInr } from "../../shared/money.ts";
import { isCustomerOptedOut } from "../../utils/whatsappBusiness/consent.ts";
import { findPerson } from "../account/people.ts";
import { receivablesEngine } from "../receivables/index.ts";
import { type Asker, hasAiPermission } from "./rights.ts";
import type { AiActionProposal, AiActionResult, AiActionType, AiBlockedActionType, AiRequestContext } from "./types.ts";

/** Refused whatever the person's rights. */
export const AI_BLOCKED_ACTION_TYPES: readonly AiBlockedActionType[] = [
  "DELETE_INVOICE",
  "TRANSFER_FUNDS",
  "MODIFY_LEDGER",
  "ADJUST_STOCK",
  "CHANGE_PRICE",
  "UPDATE_GST_RATES",
  "MODIFY_PERMISSIONS",
  "AUTONOMOUS_PAYMENT",
];

/**
 * Compared one by one because the asked type may be any string, which includes on the narrower
 * typed list would not accept.
 */
const isBlocked = (actionType: string): boolean => AI_BLOCKED_ACTION_TYPES.some((blocked) => blocked === actionType);

/**
 * Everything is optional, since each action reads only the few fields it knows and fills in its
 * own defaults. Other names are let through as unknown.
 */
export interface AiActionParameters {
  reportKey?: string | undefined;
  reportTitle?: string | undefined;
  period?: string | undefined;
  customerId?: string | undefined;
  /**
   * Used only when no active customer with a number of his own is found.
   */
  phone?: string | undefined;
  /**
   * Used only when the books show nothing due from an active customer; otherwise the books decide.
   */
  amount?: number | undefined;
  businessName?: string | undefined;
  /**
   * True marks the customer as opted out. False doesn't override a refusal on record.
   */
  isOptedOut?: boolean | undefined;
  taskTitle?: string | undefined;
  dueDate?: string | undefined;
  [other: string]: unknown;
}

/**
 * What each action must supply itself. The remaining proposal fields are optional here because
 * proposeAiAction has defaults for them.
 */
type Offer = Pick<AiActionProposal, "title" | "description" | "requiredPermission" | "parameters" | "previewData"> &
  Partial<AiActionProposal>;

/**
 * Always answers with a proposal: a blocked or unknown action comes back as REJECTED with an
 * explanation instead of throwing. Nothing is carried out here; that waits for executeAiAction.
 */
export function proposeAiAction(
  actionType: AiActionType | (string & {}),
  parameters: AiActionParameters,
  request: AiRequestContext,
): AiActionProposal {
  // The blocked list is asked first, so an entry in the offers table could never revive a blocked
  // action.
  const offer = isBlocked(actionType)
    ? blocked(actionType, parameters)
    : (offers[actionType]?.(parameters, request) ?? unsupported(parameters));
  // The offer is spread last so that it overrides the defaults: a reminder sets
  // confirmationRequired to true, and a blocked action sets isDangerous and REJECTED.
  return {
    actionId: newId(`act_${request.businessId}`, 4),
    actionType,
    isDangerous: false,
    confirmationRequired: false,
    status: "PROPOSED",
    ...offer,
  };
}

/**
 * Beyond the REJECTED status it carries isDangerous, which makes resultOf refuse it even if
 * someone confirms it.
 */
const blocked = (actionType: string, parameters: AiActionParameters): Offer => ({
  title: "Action Blocked by Safety Policy",
  description: `The requested action '${actionType}' cannot be performed by AI to protect business and financial integrity.`,
  requiredPermission: "admin.super",
  parameters,
  previewData: { error: "DANGEROUS_ACTION_BLOCKED" },
  isDangerous: true,
  status: "REJECTED",
});

/**
 * Not marked as dangerous, since the type is merely unknown. If executed all the same, it gets no
 * further than the default case of resultOf.
 */
const unsupported = (parameters: AiActionParameters): Offer => ({
  title: "Action Not Supported",
  description: "The requested action is not supported in this version.",
  requiredPermission: "reports.view",
  parameters,
  previewData: {},
  status: "REJECTED",
});

/**
 * Keyed by plain strings and partial, so a lookup may find nothing and the caller must fall back
 * to unsupported. An action offered here also needs its case in resultOf, or it can be proposed
 * but never succeeds.
 */
const offers: Readonly<Partial<Record<string, (parameters: AiActionParameters, request: AiRequestContext) => Offer>>> =
  {
    // Only the key and the period go on as parameters, because resultOf uses the key as the route
    // to open; the title serves the wording alone.
    NAVIGATE_TO_REPORT: ({ reportKey = "sales-trend", period = "THIS_MONTH", reportTitle }) => ({
      title: `Open ${reportTitle || "Report"}`,
      description: `Navigate to the authoritative ${reportTitle || reportKey} view.`,
      requiredPermission: "reports.view",
      parameters: { reportKey, period },
      previewData: { targetView: reportKey, period },
    }),

    // Without an assessment for this customer the preview shows zeros, and the description names
    // him by his id.
    VIEW_CUSTOMER_RECEIVABLE: ({ customerId = "" }, { businessId }) => {
      const owed = receivablesEngine.assessCustomerCreditRisk(businessId, customerId);
      return {
        title: "View Customer Receivables",
        description: `Inspect outstanding dues and invoice aging for customer ${owed?.customerName || customerId}.`,
        requiredPermission: "finance.receivable.view",
        targetEntityId: customerId,
        targetEntityType: "CUSTOMER",
        parameters: { customerId },
        previewData: {
          customerName: owed?.customerName || "Customer",
          totalOutstanding: owed?.outstandingAmount ?? 0,
          overdueAmount: owed?.overdueAmount ?? 0,
        },
      };
    },

    // "ALL" appears only in the preview. The parameters keep the branch undefined when none was
    // chosen.
    VIEW_LOW_STOCK_ITEMS: (_, { branchId }) => ({
      title: "View Low Stock Inventory",
      description: "Open inventory alert center to review items falling below minimum safety threshold.",
      requiredPermission: "inventory.stock.view",
      parameters: { branchId },
      previewData: { filter: "LOW_STOCK", branchId: branchId ?? "ALL" },
    }),

    // Writes the whole message now, so the person confirms the very text that resultOf later hands
    // on.
    DRAFT_WHATSAPP_REMINDER: (given, { businessId }) => {
      const { customerId = "", businessName = "our store" } = given;
      const found = findPerson(businessId, customerId);
      // A customer who isn't active is treated as not found: his name, numbers and balance stay
      // out of the draft, and the given phone and amount are used instead.
      const person = found?.status === "ACTIVE" ? found : undefined;
      // The customer's own numbers come before the one given in the request. An empty string means
      // that there is none, and canSend is then false.
      const phone = person?.mobile || person?.alternateMobile || given.phone || "";
      // Consent is looked up by number, so without a number only the given flag counts.
      const isOptedOut = given.isOptedOut || (phone !== "" && isCustomerOptedOut(businessId, phone));
      // All that he owes, however many bills it stands on.
      const amount = person && person.due > 0 ? person.due : (given.amount ?? 0);
      const customerName = person?.name || "Customer";
      const messageDraft = `Dear ${customerName}, this is a gentle payment reminder from ${businessName}. Your outstanding balance is ${formatInr(amount, "upToThree")}. Kindly clear the payment at your earliest convenience. Thank you!`;
      // An opted-out customer gets a REJECTED draft that can still be looked at. A missing number
      // leaves it PROPOSED, but with canSend false.
      return {
        title: "Draft WhatsApp Payment Reminder",
        description: `Prepare a friendly payment reminder message for ${customerName}. Requires your review and confirmation before dispatch.`,
        requiredPermission: "finance.receivable.collect",
        targetEntityId: customerId,
        targetEntityType: "CUSTOMER",
        parameters: { customerId, phone, customerName, amount, messageDraft, isOptedOut },
        previewData: {
          recipientName: customerName,
          phone,
          amountDue: amount,
          messageBody: messageDraft,
          canSend: !isOptedOut && phone !== "",
        },
        confirmationRequired: true,
        status: isOptedOut ? "REJECTED" : "PROPOSED",
      };
    },

    // The default due date is worked out anew at each call, so it is the day of asking and not the
    // day the program started.
    CREATE_TASK: ({ taskTitle, dueDate = todayKey() }) => ({
      title: "Create Follow-up Reminder Task",
      description: `Add a task to your business organizer: "${taskTitle || "Business Follow-up"}"`,
      requiredPermission: "reports.view",
      parameters: { title: taskTitle || "Follow up with vendor/customer", dueDate },
      previewData: { taskTitle: taskTitle || "Follow up", dueDate },
      confirmationRequired: true,
    }),
  };

/**
 * An offer stays in its conversation while the customer pays, buys again or wants no more messages. Answers the reminder
 * as it would be written now, and nothing when there is nothing left to remind of.
 */
export function reminderNow(
  offered: AiActionProposal,
  request: AiRequestContext,
  businessName: string,
): AiActionProposal | undefined {
  const { actionType, targetEntityId: customerId = "", parameters, status } = offered;
  const person = findPerson(request.businessId, customerId);
  // Other kinds of offers, and reminders for someone who can't be found, go back untouched.
  if (actionType !== "DRAFT_WHATSAPP_REMINDER" || !person) return offered;
  if (person.due <= 0) return undefined;
  // The old phone and opt-out flag are deliberately not passed on, so number, balance and consent
  // are all read afresh.
  const present = proposeAiAction(actionType, { customerId, businessName }, request);
  // An unchanged reminder keeps its actionId. If 500 was offered and 200 has been paid since, the
  // due of 300 no longer matches and the new draft is returned, with an id of its own.
  return person.due === parameters.amount && present.status === status ? offered : present;
}

/** Sends nothing and stores nothing: the result says which screen opens next, and with what. */
export function executeAiAction(proposal: AiActionProposal, user: Asker, confirmed: boolean): AiActionProposal {
  // The result decides the status, whatever it was before. The proposal passed in isn't changed;
  // the caller gets a copy.
  const executionResult = resultOf(proposal, user, confirmed);
  return { ...proposal, status: executionResult.success ? "EXECUTED" : "FAILED", executionResult };
}

/**
 * Three checks come before any action: confirmation, danger and rights. Each failure returns a
 * message rather than throwing, so the caller can show it.
 */
function resultOf(proposal: AiActionProposal, user: Asker, confirmed: boolean): AiActionResult {
  const { actionType, requiredPermission, parameters, previewData } = proposal;
  const failed = (message: string): AiActionResult => ({ success: false, message });
  if (proposal.confirmationRequired && !confirmed)
    return failed("Action rejected: Explicit human confirmation is required.");
  // The type is tested again beside the flag, so a proposal built elsewhere without isDangerous is
  // refused as well.
  if (proposal.isDangerous || isBlocked(actionType))
    return failed("Security Policy: Dangerous financial modifications are blocked.");
  if (!hasAiPermission(user, [requiredPermission, "reports.view", "admin.all"]))
    return failed(`Permission Denied: User lacks required '${requiredPermission}' privilege.`);

  // Route and details are left out altogether when not given, so the result has no keys holding
  // undefined.
  const done = (message: string, targetRoute?: string, details?: AiActionResult["details"]): AiActionResult => ({
    success: true,
    message,
    ...(targetRoute !== undefined && { targetRoute }),
    ...(details && { details }),
  });
  // A missing parameter becomes an empty string instead of the word "undefined" in a message.
  const text = (name: string) => String(parameters[name] ?? "");
  switch (actionType) {
    case "NAVIGATE_TO_REPORT":
      return done(`Navigated to ${text("reportKey")}`, text("reportKey"), { period: text("period") });
    case "VIEW_CUSTOMER_RECEIVABLE": {
      const message = `Viewing receivable details for customer ${proposal.targetEntityId}`;
      return done(message, "receivables", previewData);
    }
    case "VIEW_LOW_STOCK_ITEMS":
      return done("Displaying low stock alert report", "inventory", previewData);
    case "DRAFT_WHATSAPP_REMINDER": {
      const name = text("customerName");
      const phone = text("phone");
      // A yes from the person doesn't outweigh the customer's own refusal: the flag stored when
      // the draft was made still stops it here.
      if (parameters.isOptedOut) return failed(`Customer ${name} has opted out of WhatsApp communications.`);
      // The details carry the number and the finished text for the "whatsapp" screen, so nothing
      // has to be composed again there.
      return done(`WhatsApp reminder draft prepared and queued for ${name} (${phone}).`, "whatsapp", {
        phone,
        message: text("messageDraft"),
        status: "DRAFT_READY",
      });
    }
    case "CREATE_TASK":
      // No screen is named, so the result has no targetRoute; the title and due date travel in the
      // details.
      return done(`Business task "${text("title")}" saved successfully.`, undefined, parameters);
    // Reached by types that have no case above, among them those that unsupported answered.
    default:
      return failed("Unknown action type.");
  }
}
