/** An order is a sale once it is paid: its money, its tax and what its goods had cost stand where those of every sale do. */
import { gstHalves } from "../../shared/bill.ts";
import { nowIso } from "../../shared/clock.ts";
import { roundPaise } from "../../shared/money.ts";
import { financialEngine, moveMoney } from "../../utils/financialEngine/index.ts";
import { movements } from "../../utils/financialEngine/moneyBook.ts";
import { salesEngine } from "../sales/index.ts";
import { inCatalogueUnits } from "./catalogue.ts";
import type { OnlineOrder, PaidBy, StoreActor } from "./types.ts";

export function bookSale(order: OnlineOrder, method: PaidBy | "BANK_TRANSFER", actor: StoreActor): void {
  const { businessId, orderId, orderNumber, customerName, items, pricingSnapshot } = order;
  const { grandTotal, taxTotal } = pricingSnapshot;
  if (grandTotal <= 0) return;
  moveMoney(businessId, {
    purpose: "Online order",
    amount: grandTotal,
    method,
    paymentId: orderId,
    saleId: orderId,
    partyName: customerName,
    reference: orderNumber,
    actor,
  });
  financialEngine.recordRevenueEntry({
    businessId,
    saleId: orderId,
    invoiceId: orderId,
    saleDate: nowIso(),
    grossAmount: grandTotal,
    taxableAmount: roundPaise(grandTotal - taxTotal),
    ...gstHalves(taxTotal),
    igstAmount: 0,
    createdByUserId: actor.id,
  });
  salesEngine.recordCogsEntries({
    businessId,
    saleId: orderId,
    items: items.map(({ productId, productName, sku, quantity: sold, unitPrice, unit }, at) => {
      const quantity = inCatalogueUnits(businessId, productId, sold, unit);
      return {
        id: `${orderId} ${at}`,
        productId,
        productName,
        sku,
        quantity,
        unitCode: unit,
        unitPrice: (unitPrice * sold) / quantity,
      };
    }),
    inventoryMovementMap: {},
  });
}

export function forgetSales(businessId: string, orderIds: ReadonlySet<string>): void {
  const isOther = ({ saleId = "" }: { saleId?: string }) => !orderIds.has(saleId);
  const { revenue, costs } = financialEngine.saleLists;
  movements.advance(businessId, movements.read(businessId).filter(isOther));
  revenue.advance(businessId, revenue.read(businessId).filter(isOther));
  costs.advance(businessId, costs.read(businessId).filter(isOther));
}
