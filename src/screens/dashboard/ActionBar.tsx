/*
 * Builds the dashboard's row of quick actions from what the staff session permits. Each entry
 * becomes either a finished action or false; the false ones are dropped and the rest reach
 * ActionRow in the order written. Bill, expense and udhaar run callbacks of their own, while
 * purchase and cash-in ask the parent to open a layer.
 */
import { Banknote, BookUser, Plus, ShoppingBasket, Wallet } from "lucide-react";
import { ActionRow, type RowAction } from "../../ui/kit/fields/ActionRow.tsx";
import { useIndustry } from "../../ui/page/useIndustry.ts";
import type { ActiveStaffSession } from "../../utils/counterStaffEngine/session.ts";
import type { Layer } from "./layers.ts";

interface ActionBarProps {
  session: ActiveStaffSession;
  bill: Pick<RowAction, "onClick" | "shortcut">;
  onExpense(): void;
  onUdhaar(): void;
  onOpen(layer: Layer): void;
}

/** One tap for what a counter does all day; staff see what their modules allow. */
export function ActionBar({ session, bill, onExpense, onUdhaar, onOpen }: ActionBarProps) {
  const { profile } = useIndustry();
  // The supplier entry tests a flag that hides it, so it shows unless that is set; the others need
  // a permission that is true.
  const actions: readonly (RowAction | false)[] = [
    session.canAccessBilling && { label: "Naya Bill", icon: <Plus size={20} aria-hidden />, ...bill },
    session.canAccessExpenseEntry && {
      label: "Kharcha",
      icon: <Wallet size={18} aria-hidden />,
      onClick: onExpense,
    },
    session.canAccessKhata && { label: "Udhaar", icon: <BookUser size={18} aria-hidden />, onClick: onUdhaar },
    !session.hideSupplierPayments && {
      label: profile.purchases,
      icon: <ShoppingBasket size={18} aria-hidden />,
      onClick: () => onOpen({ is: "purchase" }),
    },
    session.canAccessExpenseEntry && {
      label: "Galla Cash-In",
      icon: <Banknote size={18} aria-hidden />,
      onClick: () => onOpen({ is: "galla" }),
    },
  ];
  const allowed = actions.filter((action) => action !== false);
  // With nothing allowed this yields false, which React renders as nothing, so no empty row
  // appears.
  return allowed.length > 0 && <ActionRow actions={allowed} />;
}
