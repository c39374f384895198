/*
 * Keeps the voucher on screen and tells its vendor of the payment by WhatsApp. Showing and sending
 * are separate steps: `show` puts a voucher up, and `send` or `sendQuietly` delivers the message
 * and writes the outcome into `status`.
 */
import { useState } from "react";
import {
  RawMaterialSupplierEngine as khata,
  type SupplierPaymentVoucher,
} from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { phoneWith91 } from "../../../shared/phones.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { paymentMessage } from "./vendorKhata.ts";

const noNumber = "Add vendor 10-digit mobile number to send WhatsApp update.";

/** The payment voucher on screen, and how its vendor hears of the money. */
export function useVoucher(businessId: string, businessName: string) {
  const [shown, setShown] = useState<SupplierPaymentVoucher>();
  const [status, setStatus] = useState("");
  const whatsApp = useWhatsApp();

  /** `mayOpenChat` only after a tap that asked for it: nobody wants a chat to open by itself. */
  const tell = async (voucher: SupplierPaymentVoucher, mayOpenChat: boolean) => {
    // Read from the engine at the moment of sending, so a payment booked just before is already in
    // it.
    const state = khata.getState(businessId);
    const vendor = state.suppliers.find(({ id }) => id === voucher.supplierId);
    // The number on the voucher goes first; the vendor's present one fills in when the voucher has
    // none.
    const mobile = voucher.supplierMobile || vendor?.mobile || "";
    const message = paymentMessage(voucher, state, businessName);
    const phone = phoneWith91(mobile);
    // A quiet update without a usable number stops here. After a tap it goes on, because the
    // fallback text may still be of use in a chat.
    if (!phone && !mayOpenChat) return setStatus(noNumber);
    const result = await whatsApp.send({
      route: "/api/tenants/whatsapp/send-message",
      body: { phone, message, isVendorUpdate: !mayOpenChat },
      phone: mobile,
      ...(mayOpenChat && { fallbackText: message }),
    });
    if (result?.how === "sent") setStatus(`✓ Auto-WhatsApp update delivered to ${voucher.supplierName} (+${phone})`);
    else if (!phone) setStatus(noNumber);
    else setStatus('Shop WhatsApp session disconnected — tap "Send WhatsApp Update" below to send immediately.');
  };

  return {
    shown,
    status,
    show: (voucher: SupplierPaymentVoucher) => {
      // Clears the outcome of the previous voucher, which would otherwise appear under the new
      // one. Call this before sending, or it wipes the fresh result.
      setStatus("");
      setShown(voucher);
    },
    close: () => setShown(undefined),
    send: (voucher: SupplierPaymentVoucher) => void tell(voucher, true),
    /** Only over the shop's own WhatsApp. */
    sendQuietly: (voucher: SupplierPaymentVoucher) => void tell(voucher, false),
  };
}
