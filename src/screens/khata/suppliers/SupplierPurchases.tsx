import { SUPPLIER_EVENTS } from "../../../engines/account/supplierKhata.ts";
import {
  PURCHASES_UPDATED_EVENT,
  type PurchaseDraft,
  type PurchaseReturn,
  purchaseReturnEngine,
} from "../../../engines/purchases/index.ts";
import { purchasesBehind } from "../../../engines/reports/index.ts";
import type { Supplier } from "../../../engines/suppliers/index.ts";
import { dmy } from "../../../shared/days.ts";
import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { type Column, rupeeColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { Records } from "../parties/Records.tsx";

const ever = { preset: "CUSTOM", startDate: "2000-01-01", endDate: "9999-12-31" } as const;

/** What was bought from the supplier, whichever book has it, and what went back. */
export function SupplierPurchases({ supplier: { businessId, id: supplierId } }: { supplier: Supplier }) {
  const { purchases, returns } = useStore(() => {
    const query = { businessId, supplierId, status: "COMPLETED", limit: Number.MAX_SAFE_INTEGER } as const;
    return {
      purchases: purchasesBehind({ businessId, supplierId, ...ever }),
      returns: purchaseReturnEngine.queryPurchaseReturns(query).returns,
    };
  }, `${PURCHASES_UPDATED_EVENT} ${SUPPLIER_EVENTS}`);
  if (purchases.length === 0) {
    if (!isDemonstrationBusiness(businessId)) {
      return <EmptyText hint="Purchases mein bill likhte hi woh yahan dikhega.">Abhi koi kharid nahi</EmptyText>;
    }
    return (
      <EmptyText hint="The Phase 6B Supplier Foundation is fully ready to integrate with future Purchase Orders, Purchase Invoices, Supplier Payments, and Purchase Returns in Phase 7+.">
        Purchases & Payables Module
      </EmptyText>
    );
  }
  return (
    <>
      <Records title="Purchases" rows={purchases} columns={purchaseColumns} empty="" />
      {returns.length > 0 && <Records title="Purchase Returns" rows={returns} columns={returnColumns} empty="" />}
    </>
  );
}

const purchaseColumns: Column<PurchaseDraft>[] = [
  { key: "number", label: "Purchase #", phone: "name", cell: ({ purchaseNumber }) => <b>{purchaseNumber}</b> },
  { key: "date", label: "Date", tight: true, phone: "time", cell: ({ purchaseDate }) => dmy(purchaseDate) },
  { key: "bill", label: "Supplier Invoice", cell: ({ supplierInvoiceNumber }) => supplierInvoiceNumber || "–" },
  { key: "items", label: "Items", number: true, phone: "hidden", cell: ({ items }) => items.length },
  { key: "due", label: "Due Date", tight: true, phone: "hidden", cell: ({ dueDate }) => dmy(dueDate) },
  rupeeColumn("total", "Total", ({ grandTotal }) => grandTotal, "amount"),
];

const returnColumns: Column<PurchaseReturn>[] = [
  { key: "number", label: "Return #", phone: "name", cell: ({ returnNumber }) => <b>{returnNumber}</b> },
  { key: "date", label: "Date", tight: true, phone: "time", cell: ({ returnDate }) => dmy(returnDate) },
  { key: "against", label: "Against", cell: ({ originalPurchaseNumber }) => originalPurchaseNumber },
  rupeeColumn("total", "Total", ({ grandTotal }) => grandTotal, "amount"),
];
