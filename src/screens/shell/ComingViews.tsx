/**
 * The views whose modules are still to come; each says what it is going to hold. Where somebody runs a real shop it says
 * where the same work is done until then, and leads there.
 */
import { BookOpen, ReceiptIndianRupee, Undo2 } from "lucide-react";
import type { ReactNode } from "react";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { VIEWS, type ViewId } from "../../shared/views.ts";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ModulePlaceholderScreen } from "../../ui/page/ModulePlaceholderScreen.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

interface Meanwhile {
  hint: string;
  view: ViewId;
}

const coming = (title: string, description: string, icon: ReactNode, { hint, view }: Meanwhile) => ({
  default: ({ businessId, openView }: ViewProps) =>
    isDemonstrationBusiness(businessId) ? (
      <ModulePlaceholderScreen
        title={title}
        description={description}
        icon={icon}
        onQuickActionClick={() => openView("dashboard")}
        actionText="Return to Dashboard"
      />
    ) : (
      <EmptyText icon={icon} hint={hint} actionLabel={VIEWS[view].name} onAction={() => openView(view)}>
        <span role="heading" aria-level={1}>
          {title}
        </span>
      </EmptyText>
    ),
});

export const salesReturns = coming(
  "Sales Returns & Credit Notes",
  "Customer goods return workflow, inventory restock adjustments, and credit note ledger entries.",
  <Undo2 />,
  {
    hint: "Saman wapas aaya? Uska bill kholkar badlein ya void karein: stock aur khata saath mein theek hote hain.",
    view: "sales-invoices",
  },
);

export const partyLedger = coming(
  "Party Ledger Accounts",
  "Double-entry debit/credit ledger statements, statement PDF exports, and payment reconciliation.",
  <BookOpen />,
  { hint: "Har grahak ka poora len-den uske Udhaar Khata mein hai.", view: "customer-detailed-khata" },
);

export const payments = coming(
  "Payments & Receipts",
  "Cash, UPI, card, and bank transfer transaction vouchers with party ledger adjustments.",
  <ReceiptIndianRupee />,
  { hint: "Udhaar ki vasooli Udhaar Khata mein likhein, dukan ka kharcha yahan:", view: "finance-expenses" },
);
