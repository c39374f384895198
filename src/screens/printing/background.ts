import type { ShopWork } from "../../ui/page/view.ts";
import { autoReconnectBluetoothPrinter } from "../../utils/printing/index.ts";

/** The printer of yesterday is ready before today's first bill. */
export const reconnectPrinter: ShopWork = () => {
  void autoReconnectBluetoothPrinter();
  return undefined;
};
