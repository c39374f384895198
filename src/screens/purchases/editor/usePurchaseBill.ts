/*
 * Holds a purchase while it is typed and offers the actions that change or store it. The form's
 * text values are turned into engine input at each render, and that same input yields the totals
 * and is what `save` sends, so what is shown and what is stored start from the same figures.
 * Suppliers and goods are filed before they enter the form, which then keeps the filed ids. Saving
 * checks the bill first, then creates or updates the draft and hands it to `onSaved`.
 */
import { useEffect, useState } from "react";
import { type PurchaseDraft, purchaseEngine } from "../../../engines/purchases/index.ts";
import { supplierEngine } from "../../../engines/suppliers/index.ts";
import { useEntryDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { productCatalogEngine } from "../../../utils/productCatalogEngine/index.ts";
import { fileCounterGoods, fileSupplier, findCounterGoods, findProducts } from "../search.ts";
import { dueDateOf, type EditorFields, fieldsOfPurchase, inputOf, newPurchase, withProduct } from "./editorFields.ts";

export interface PurchaseEditorProps {
  businessId: string;
  actor: { userId: string; userName: string; role: string };
  /** The draft being changed; none for a new purchase. */
  purchase?: PurchaseDraft | undefined;
  /** What was typed when somebody left for another screen in the middle of it. */
  typed?: EditorFields | undefined;
  /**
   * May be called again with the same values, so it has to bear repeats.
   */
  onType(typed: EditorFields): void;
  /** Told of the stored draft; `isFinal` when it shall be completed right away. */
  onSaved(draft: PurchaseDraft, isFinal: boolean): void;
  onLeave(): void;
}

/**
 * Follows from what the hook returns; a member added there is at once known to head, lines and
 * terms.
 */
export type PurchaseBill = ReturnType<typeof usePurchaseBill>;

/** A supplier's bill while it is typed in: at each key the engine says what it comes to. */
export function usePurchaseBill({ businessId, actor, purchase, typed, onType, onSaved }: PurchaseEditorProps) {
  // Kept in state so that it is built once: building it anew would give the lines new keys and
  // break the comparison behind `hasTyped`.
  const [start] = useState(() => (purchase ? fieldsOfPurchase(purchase) : newPurchase()));
  const form = useForm<EditorFields>(typed ?? start);
  const toast = useToast(4000, "purchases");
  const { values } = form;
  const { lines } = values;
  useEntryDay(values.purchaseDate, (purchaseDate) => form.set({ purchaseDate }), !purchase);
  // Compares identity, not content. Work brought back through `typed` is another object than
  // `start`, so it counts as typed from the first render.
  const hasTyped = values !== start;
  // Has no dependency list and so runs after each render, passing on the latest values with the
  // latest `onType`.
  useEffect(() => {
    if (hasTyped) onType(values);
  });

  const supplier = values.supplierId ? supplierEngine.getSupplierById(businessId, values.supplierId) : undefined;
  const productOf = (productId: string) => productCatalogEngine.getProductById(businessId, productId);
  const input = inputOf(values);
  const totals = purchaseEngine.calculatePurchaseTotals(
    businessId,
    { state: supplier?.state, gstin: supplier?.gstin, creditDays: supplier?.creditDays },
    input.items,
    input.orderDiscountType,
    input.orderDiscountValue,
    values.paymentTerms,
    input.creditDays,
    input.paidAmount,
  );

  const chooseSupplier = (supplierId: string | null): boolean => {
    // An emptied choice leaves the form as it is; false tells the head not to move on to the bill
    // number.
    if (!supplierId) return false;
    const filed = fileSupplier(businessId, supplierId, { id: actor.userId, name: actor.userName });
    if (!filed.success) {
      form.refuse({ supplierId: `Pehle Suppliers mein theek karein: ${filed.error}` });
      return false;
    }
    const { id, creditDays } = filed.supplier;
    // Uses the id that filing answered, which need not be the one picked. Credit days of 15 become
    // "15", while 0 or none become "30"; the due day is cleared so that it follows them.
    form.set({ supplierId: id, creditDays: String(creditDays || 30), dueDate: "" });
    return true;
  };

  /** Answers the key of the product's line. */
  const add = (productId: string): string | undefined => {
    const { userId: id, userName: name } = actor;
    // Filing answers the id to look up in the catalogue, so it must come before `productOf`.
    const product = productOf(fileCounterGoods(businessId, productId, { id, name }));
    if (!product) return undefined;
    const [next, key] = withProduct(lines, product);
    form.set({ lines: next });
    return key;
  };
  const scan = (code: string) => {
    const goods = [...findProducts(businessId, code), ...findCounterGoods(businessId, code)];
    // The searches may also find goods by other text, so just an exact barcode counts. Catalogue
    // products stand first and win over counter goods with the same code.
    const found = goods.find(({ barcode }) => barcode === code);
    if (found) add(found.id);
    else toast.warning(`Barcode ${code} kisi product par nahi hai. Pehle use Products mein jodein.`);
  };

  // Answers the first reason against saving, or undefined when there is none. The supplier check
  // comes first because the later duplicate check needs `supplier.id`.
  const missing = (): string | undefined => {
    if (supplier?.status !== "ACTIVE") {
      form.refuse({ supplierId: "Supplier chunein." });
      return "Please select a supplier for the purchase draft.";
    }
    if (lines.length === 0) return "Purchase draft must contain at least one product line item.";
    // Written as a negation so that NaN is caught along with zero and negative quantities;
    // `quantity <= 0` would let NaN through.
    const empty = lines.find(({ quantity }) => !(quantity > 0));
    if (empty) return `Quantity for product "${productOf(empty.productId)?.name}" must be greater than zero.`;
    const number = values.supplierInvoiceNumber.trim();
    const { isDuplicateSupplierInvoiceNumber } = purchaseEngine;
    // Called apart from its engine, so the function has to work without `this`. The draft's own id
    // goes along because its number may already be stored.
    if (isDuplicateSupplierInvoiceNumber(businessId, supplier.id, number, purchase?.id, values.purchaseDate)) {
      form.refuse({ supplierInvoiceNumber: "Yeh bill number pehle se hai." });
      return `Supplier Invoice Number "${number}" already exists for this supplier.`;
    }
    return undefined;
  };
  const save = (isFinal: boolean) => {
    const refusal = missing();
    if (refusal) return toast.error(refusal);
    const outcome = purchase
      ? purchaseEngine.updatePurchaseDraft(businessId, { id: purchase.id, ...input }, actor)
      : purchaseEngine.createPurchaseDraft(businessId, input, actor);
    // Finalizing does not happen here: the draft is stored either way, and `isFinal` is merely
    // passed on. On failure the form stays as typed.
    if (outcome.success) return onSaved(outcome.draft, isFinal);
    toast.error(outcome.message || `Failed to ${purchase ? "update" : "create"} purchase draft.`);
  };

  const dueDate = dueDateOf(values);
  return { businessId, form, hasTyped, supplier, totals, dueDate, productOf, chooseSupplier, add, scan, save, toast };
}
