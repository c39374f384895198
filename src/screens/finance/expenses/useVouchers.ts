import { useMemo, useState } from "react";
import { PROFIT_EVENTS } from "../../../engines/account/profit.ts";
import { drawerUser, type ExpenseDraft, expenseEngine } from "../../../engines/expenses/index.ts";
import { useDirectory } from "../../../ui/kit/hooks/useDirectory.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { counterEntry, findKharcha, paperBehind } from "./kharcha.ts";

export type VoucherLayer = "quick" | "categories" | "recurring" | "finalize" | "void" | "pay";
export type Vouchers = ReturnType<typeof useVouchers>;

/** The list of all kharcha, the one that is looked at, and what is done with it. */
export function useVouchers({ businessId, actor: person }: Pick<ViewProps, "businessId" | "actor">) {
  const actor = useMemo(
    () => ({ userId: person.id || "usr_current", userName: person.name || "Shop Owner", role: person.role }),
    [person],
  );
  const list = useDirectory(
    { search: "", category: "", status: "" },
    (criteria) => findKharcha(businessId, criteria),
    PROFIT_EVENTS,
  );
  const [layer, setLayer] = useState<VoucherLayer>();
  const [openId, setOpenId] = useState<string>();
  /** A voucher that the list pays or posts without opening it. */
  const [rowId, setRowId] = useState<string>();
  /** "new", or the draft that is being changed. */
  const [edited, setEdited] = useState<"new" | ExpenseDraft>();
  const [unwanted, setUnwanted] = useState<ExpenseDraft>();
  const toast = useToast();
  const say = useSavedToast();
  const shownId = rowId ?? openId;
  const opened = shownId === undefined ? undefined : paperBehind(businessId, shownId);

  return {
    businessId,
    actor,
    list,
    categories: expenseEngine.listExpenseCategories(businessId),
    say: (text: string) => void say(text),
    layer,
    openLayer: setLayer,
    openLayerOf: (id: string, wanted: VoucherLayer) => {
      setRowId(id);
      setLayer(wanted);
    },
    closeLayer: () => {
      setRowId(undefined);
      setLayer(undefined);
    },
    openId,
    opened,
    /** What was only written at the counter has no voucher to show. */
    atCounter: openId !== undefined && !opened ? counterEntry(businessId, openId) : undefined,
    open: setOpenId,
    close: () => setOpenId(undefined),
    edited,
    edit: setEdited,
    unwanted,
    askToDelete: setUnwanted,

    cancel: (id: string) => {
      const answer = expenseEngine.cancelExpenseDraft(businessId, id, actor, "Cancelled by user");
      if (!answer.success) return toast.error(answer.error || "Failed to cancel draft");
      setOpenId(undefined);
      void say("Expense draft cancelled.");
    },
    /** Answers why not. */
    remove: ({ id }: ExpenseDraft): string | undefined => {
      const answer = expenseEngine.deleteExpenseDraft(businessId, id, actor);
      if (!answer.success) return answer.error || "Failed to delete draft";
      setUnwanted(undefined);
      void say("Expense draft deleted.");
      return undefined;
    },
    /** The money of a voided voucher comes back; that of a quick expense stands in the drawer's own list. */
    tellOfVoid: ({ expenseNumber, createdByUserId, drawerEntryId }: ExpenseDraft) => {
      if (createdByUserId !== drawerUser) return void say(`${expenseNumber} void ho gaya, paisa wapas likh diya.`);
      if (drawerEntryId && expenseEngine.removeDrawerEntry(businessId, drawerEntryId, actor.userName)) {
        return void say(`${expenseNumber} void ho gaya. Galla ka kharcha Recycle Bin me hai.`);
      }
      // An older one does not know its entry in the drawer.
      toast.warning(
        `${expenseNumber} void ho gaya. Galla me yeh kharcha abhi likha hai, use Bills History se hatayein.`,
      );
    },
    tellOfQuickExpense: (text: string, refusal?: string) => {
      if (refusal) toast.warning(`Galla ka kharcha likh diya. Voucher nahi bana: ${refusal}`);
      else void say(text);
    },
  };
}
