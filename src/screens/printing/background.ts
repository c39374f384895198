import { autoReconnectBluetoothPrinter } from "../../engines/printing/index.ts";
import type { ShopWork } from "../../ui/page/view.ts";

/** The printer of yesterday is ready before today's first bill. */
export const reconnectPrinter: ShopWork = () => {
  void autoReconnectBluetoothPrinter();
  return undefined;
};
