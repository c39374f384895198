/** The views whose modules are still to come; each says what it is going to hold. */
import { BookOpen, ReceiptIndianRupee, Undo2 } from "lucide-react";
import type { ReactNode } from "react";
import { ModulePlaceholderScreen } from "../../ui/page/ModulePlaceholderScreen.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

const coming = (title: string, description: string, icon: ReactNode) => ({
  default: ({ openView }: ViewProps) => (
    <ModulePlaceholderScreen
      title={title}
      description={description}
      icon={icon}
      onQuickActionClick={() => openView("dashboard")}
      actionText="Return to Dashboard"
    />
  ),
});

export const salesReturns = coming(
  "Sales Returns & Credit Notes",
  "Customer goods return workflow, inventory restock adjustments, and credit note ledger entries.",
  <Undo2 />,
);

export const partyLedger = coming(
  "Party Ledger Accounts",
  "Double-entry debit/credit ledger statements, statement PDF exports, and payment reconciliation.",
  <BookOpen />,
);

export const payments = coming(
  "Payments & Receipts",
  "Cash, UPI, card, and bank transfer transaction vouchers with party ledger adjustments.",
  <ReceiptIndianRupee />,
);
