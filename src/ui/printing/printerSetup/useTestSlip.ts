import { useMemo, useState } from "react";
import {
  buildSampleTestReceipt,
  getReceiptShopHeader,
  printReceiptViaPrinter,
  printViaNetwork,
  type ReceiptPayload,
  type ThermalPrinterPrefs,
} from "../../../engines/printing/index.ts";
import { nowIso } from "../../../shared/clock.ts";
import { defaultShopName } from "../../../utils/printing/receiptFacts.ts";
import { useIndustry } from "../../page/useIndustry.ts";
import type { useSetupTask } from "./useSetupTask.ts";

export type TestTicket = "BILL" | "KOT";

interface TestSlipOptions {
  businessId: string | undefined;
  shopName: string;
  prefs: ThermalPrinterPrefs;
  change(changes: Partial<ThermalPrinterPrefs>): void;
  run: ReturnType<typeof useSetupTask>["run"];
}

/** A slip to try the printer with, as this shop's would look. */
export function useTestSlip({ businessId, shopName, prefs, change, run }: TestSlipOptions) {
  const { isRestaurant } = useIndustry();
  const [ticket, setTicket] = useState<TestTicket>("BILL");
  const testSlip = useMemo(
    () => testTicketOf(ticket, businessId, shopName, prefs.cleanKotMode, isRestaurant),
    [ticket, businessId, shopName, prefs.cleanKotMode, isRestaurant],
  );

  const printTest = () =>
    run("TEST_PRINT", "Test print failed. Verify printer power/pairing or switch mode.", async () => {
      const slip = { ...testSlip, framing: undefined };
      if (prefs.mode !== "WIFI") return (await printReceiptViaPrinter(slip)).message;
      const { message } = await printViaNetwork(slip, prefs);
      // There is a printer at this address, and from now on bills go to it.
      change({ wifiIp: prefs.wifiIp });
      return message;
    });

  return { ticket, setTicket, testSlip, printTest };
}

function testTicketOf(
  ticket: TestTicket,
  businessId: string | undefined,
  shopName: string,
  cleanKotMode: boolean,
  isRestaurant: boolean,
): ReceiptPayload {
  const header = getReceiptShopHeader(businessId);
  const shop = { ...header, shopName: header.shopName === defaultShopName ? shopName : header.shopName };
  if (ticket === "BILL")
    return { ...buildSampleTestReceipt(shopName, isRestaurant), ...shop, phone: shop.phone || "90000 00000" };
  return {
    ...shop,
    billNumber: "KOT-14",
    tableLabel: "Table 3",
    orderType: "DINE_IN",
    createdAtIso: nowIso(),
    isKot: true,
    cleanKotMode,
    kitchenNote: "Less Spicy, Extra Onion",
    items: [
      { name: "Chicken Biryani (HALF)", quantity: 2, price: 0 },
      { name: "Butter Naan (FULL)", quantity: 4, price: 0 },
    ],
    grandTotal: 0,
  };
}
