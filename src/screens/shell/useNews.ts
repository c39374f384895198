import { useEffect } from "react";
import { showToast } from "../../ui/kit/hooks/useToast.ts";

/**
 * Says aloud what happens beside the open view: entries that reached the server, and a guest's order at a table. Of other
 * shops the server keeps receipts only: who heard of synced bills would make no backup.
 */
export function useNews(isRestaurant: boolean, withGuestOrders: boolean): void {
  useEffect(() => {
    const onSync = (event: Event) => {
      const message = (event as CustomEvent<{ message?: string } | undefined>).detail?.message;
      if (message) showToast(message, "success", 5000);
    };
    const onQrOrder = (event: Event) => {
      const kot = (event as CustomEvent<{ kot?: { tableLabel?: string; kotNumber?: number } } | undefined>).detail?.kot;
      if (kot) showToast(`New QR Order · ${kot.tableLabel || "Table"} (KOT #${kot.kotNumber ?? ""})`, "success", 6000);
    };
    if (isRestaurant) window.addEventListener("quenvo:offline-sync-toast", onSync);
    if (withGuestOrders) window.addEventListener("quenvo:qr-order-alert", onQrOrder);
    return () => {
      window.removeEventListener("quenvo:offline-sync-toast", onSync);
      window.removeEventListener("quenvo:qr-order-alert", onQrOrder);
    };
  }, [isRestaurant, withGuestOrders]);
}
