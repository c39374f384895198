/** A shop whose books hold as many postings as wanted, and its profit and loss. */
import "../../../src/ui/page/styles.css";
import ProfitAndLossDashboard from "../../../src/screens/finance/profit/ProfitAndLossDashboard.tsx";
import type { ViewProps } from "../../../src/ui/page/view.ts";
import { openDocuments, whenSaved } from "../../../src/utils/documents/index.ts";
import { costs, revenue } from "../../../src/utils/financialEngine/saleBooks.ts";
import { timeOpening } from "./timeOpening.tsx";

const businessId = "busy";

const soldShop = {
  /** Half of the postings are revenue, half the cost of what was sold; over two years, oldest first. */
  async fill(postings: number) {
    const sales = Array.from({ length: postings / 2 }, (_, at) => {
      const createdAt = new Date(Date.now() - 730 * 86_400_000 * (1 - at / (postings / 2))).toISOString();
      return { businessId, saleId: `sale_${at}`, createdAt, taxable: 100 + (at % 900) };
    });
    revenue.replace(
      businessId,
      sales.map(({ taxable, ...sale }, at) => ({
        ...sale,
        id: `rev_${at}`,
        invoiceId: `inv_${at}`,
        saleDate: sale.createdAt,
        currency: "INR",
        taxableAmount: taxable,
        netRevenue: taxable,
        grossAmount: taxable * 1.18,
        totalTaxAmount: taxable * 0.18,
        cgstAmount: taxable * 0.09,
        sgstAmount: taxable * 0.09,
        igstAmount: 0,
        createdByUserId: "u1",
      })),
    );
    costs.replace(
      businessId,
      sales.map(({ taxable, ...sale }, at) => ({
        ...sale,
        id: `cogs_${at}`,
        saleItemId: `item_${at}`,
        productId: "p1",
        productName: "Tea",
        sku: "TEA",
        quantity: 1,
        unitCost: taxable * 0.7,
        totalCost: taxable * 0.7,
        costingMethod: "FIFO",
        inventoryMovementId: `mov_${at}`,
      })),
    );
    return whenSaved();
  },
  timeOpening: () => {
    const props = { businessId, shop: { name: "Busy Shop" } } as unknown as ViewProps<"finance-pnl">;
    return timeOpening(<ProfitAndLossDashboard {...props} />);
  },
};

declare global {
  interface Window {
    soldShop?: typeof soldShop;
  }
}

await openDocuments();
window.soldShop = soldShop;
