import { useEffect, useState } from "react";
import {
  autoReconnectBluetoothPrinter,
  type DetectedPrinter,
  listDesktopPrinters,
  type PrintQueue,
  scanDesktopBluetoothPrinters,
} from "../../../engines/printing/index.ts";
/** What Windows knows of printers, and what a search has found. */
export function useFoundPrinters(isDesktop: boolean, refresh: () => void) {
  const [queues, setQueues] = useState<PrintQueue[]>([]);
  const [bluetoothDevices, setBluetoothDevices] = useState<DetectedPrinter[]>([]);
  const [detected, setDetected] = useState<DetectedPrinter[]>([]);

  // What the counter already has shows without a click; whatever fails here is asked for again by a button.
  useEffect(() => {
    if (!isDesktop) return;
    listDesktopPrinters().then(setQueues, () => undefined);
    scanDesktopBluetoothPrinters().then(setBluetoothDevices, () => undefined);
    void autoReconnectBluetoothPrinter().then((isBack) => isBack && refresh());
  }, [isDesktop, refresh]);

  return { queues, setQueues, bluetoothDevices, setBluetoothDevices, detected, setDetected };
}
