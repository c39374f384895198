/** What the kitchen pays its vendors leaves the drawer or the bank, in one step with the vendor's khata. */
import { isCashless } from "../../shared/waysToPay.ts";
import { currentActor } from "../../utils/actor.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { moveToSupplier } from "../../utils/financialEngine/moveMoney.ts";
import {
  KitchenInventoryEngine,
  type KitchenVendorPayment,
  type RawMaterialPurchase,
  type RawMaterialPurchaseInput,
} from "./kitchenInventoryEngine.ts";

interface Paid {
  id: string;
  amount: number;
  mode: string;
  vendorId: string;
  vendor: string;
  what: string;
}

function pay(businessId: string, { id, amount, mode, vendorId, vendor, what }: Paid): void {
  if (!(amount > 0) || mode === "CREDIT") return;
  const { id: actorId = "counter", name } = currentActor();
  moveToSupplier(businessId, {
    supplierId: vendorId,
    amount,
    method: mode === "CASH" || isCashless(mode) ? mode : "BANK_TRANSFER",
    paymentId: id,
    partyName: vendor,
    description: `${vendor}: ${what}`,
    actor: { id: actorId, name },
  });
}

/** Goods for the kitchen, and what was paid for them at once. */
export const buyForKitchen = (businessId: string, input: RawMaterialPurchaseInput): RawMaterialPurchase =>
  allOrNothing(() => {
    const { purchase } = KitchenInventoryEngine.recordRawMaterialPurchase(businessId, input);
    const {
      id,
      paidAmount: amount,
      paymentMode: mode,
      supplierId: vendorId = id,
      supplierName: vendor,
      materialName: what,
    } = purchase;
    pay(businessId, { id, amount, mode, vendorId, vendor, what });
    return purchase;
  });

export const payKitchenVendor = (
  businessId: string,
  input: Parameters<typeof KitchenInventoryEngine.recordSupplierPayment>[1],
): KitchenVendorPayment =>
  allOrNothing(() => {
    const payment = KitchenInventoryEngine.recordSupplierPayment(businessId, input);
    const { id, amount, paymentMode: mode, supplierId: vendorId, supplierName: vendor, note } = payment;
    pay(businessId, { id, amount, mode, vendorId, vendor, what: note || "Kist" });
    return payment;
  });
