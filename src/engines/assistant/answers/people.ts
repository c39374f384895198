import { nowMs } from "../../../shared/clock.ts";
import { isCustomerOptedOut } from "../../../utils/whatsappBusiness/consent.ts";
import type { Figures } from "../context/group.ts";
import type { Debtor, receivables, suppliers } from "../context/people.ts";
import type { AiActionProposal, AiDataContext, AiProviderReply } from "../types.ts";
import { blocks, figure, plain, rupees } from "./words.ts";

const owes = ({ customerName, phone, outstanding, overdue }: Debtor): string =>
  `**${plain(customerName)}** (${phone || "No phone"}): ` +
  (outstanding < 0
    ? `**${rupees(-outstanding)} in advance**`
    : `**${rupees(outstanding)}** (Overdue: ${rupees(overdue)})`);

export function receivablesAnswer({
  businessId,
  businessName,
  metrics,
  periodLabel: period,
}: AiDataContext): AiProviderReply {
  const found: Figures<typeof receivables> = metrics;
  const { topDebtors = [], askedCustomers = [] } = found;
  const whoPays = askedCustomers.length > 0 ? askedCustomers.find(({ outstanding }) => outstanding > 0) : topDebtors[0];
  return {
    content: blocks(
      "👥 **Customer & Receivables Intelligence**",
      askedCustomers.map((customer) => `• ${owes(customer)}, paid ${rupees(customer.paid)} (${period})`),
      [
        figure("Registered Customers", `${found.totalCustomers ?? 0} accounts`),
        figure("Total Outstanding Receivables", rupees(found.totalReceivables)),
        figure("Overdue Receivables", rupees(found.overdueReceivables)),
        figure(`Collected, ${period}`, rupees(found.collected)),
        ...(found.openInstalments ? [figure("Still to Come on EMI Plans", rupees(found.openInstalments))] : []),
      ],
      topDebtors.length > 0
        ? [
            "📋 **Top Outstanding Customer Balances:**",
            ...topDebtors.map((debtor, at) => `• ${at + 1}. ${owes(debtor)}`),
          ]
        : ["✅ Zero outstanding overdue customer balances recorded."],
    ),
    suggestedQuestions: [
      "How much do I need to collect this week?",
      "Which products are low in stock?",
      "What is our total cash inflow?",
    ],
    actionProposal: whoPays && reminderFor(whoPays, businessId, businessName),
  };
}

function reminderFor(debtor: Debtor, businessId: string, businessName: string): AiActionProposal {
  const { customerId, customerName, phone, outstanding: amount } = debtor;
  const messageDraft = `Dear ${customerName}, payment reminder from ${businessName} for ${rupees(amount)}.`;
  const isOptedOut = phone !== "" && isCustomerOptedOut(businessId, phone);
  return {
    actionId: `act_wa_${nowMs()}`,
    actionType: "DRAFT_WHATSAPP_REMINDER",
    title: `Draft WhatsApp Payment Reminder for ${customerName}`,
    description: `Prepare gentle payment reminder draft for ${rupees(amount)}. Requires confirmation before sending.`,
    requiredPermission: "finance.receivable.collect",
    targetEntityId: customerId,
    targetEntityType: "CUSTOMER",
    parameters: { customerId, customerName, phone, amount, businessName, messageDraft, isOptedOut },
    previewData: { recipientName: customerName, phone, amountDue: amount, messageBody: messageDraft },
    isDangerous: false,
    confirmationRequired: true,
    status: isOptedOut ? "REJECTED" : "PROPOSED",
  };
}

export function supplierAnswer({ metrics, periodLabel: period }: AiDataContext): AiProviderReply {
  const found: Figures<typeof suppliers> = metrics;
  const { askedSuppliers = [] } = found;
  const owed = (found.suppliers ?? []).filter(({ payable }) => payable > 0);
  const line = ({ name, phone, payable }: (typeof owed)[number]) =>
    `**${plain(name)}** (${phone || "No phone"}): ` +
    (payable < 0 ? `**${rupees(-payable)} paid in advance**` : `**${rupees(payable)}**`);
  return {
    content: blocks(
      "🚚 **Suppliers, Purchases & Payables**",
      askedSuppliers.map((supplier) => `• ${line(supplier)}`),
      [
        figure("Total Payable to Suppliers", rupees(found.totalPayables)),
        figure(`Purchases, ${period}`, rupees(found.totalPurchases)),
        figure("Active Suppliers", `${found.totalSuppliers ?? 0} accounts`),
      ],
      owed.length > 0
        ? ["📋 **We Owe the Most to:**", ...owed.map((supplier, at) => `• ${at + 1}. ${line(supplier)}`)]
        : ["✅ Nothing is owed to any supplier."],
      "*Source: Supplier & Purchase Ledger.*",
    ),
    suggestedQuestions: [
      "Which customers have outstanding dues?",
      "Which products are low in stock?",
      "What was our operating profit this month?",
    ],
  };
}
