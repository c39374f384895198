/** The register's codes as people read them. */
import type { ConnectionType, DeviceType, PrintedDocument } from "../../../engines/hardware/index.ts";

export const deviceNames: Record<DeviceType, string> = {
  PRINTER: "Printer",
  BARCODE_SCANNER: "Barcode scanner",
  CASH_DRAWER: "Cash drawer",
};
export const connectionNames: Record<ConnectionType, string> = {
  SYSTEM_PRINT: "This computer's printers",
  BLUETOOTH: "Bluetooth",
  USB: "USB",
  NETWORK: "Wi-Fi / LAN",
  LOCAL_BRIDGE: "Local bridge",
};
export const documentNames: Record<PrintedDocument, string> = {
  RECEIPT: "Receipt",
  INVOICE: "Invoice",
  KOT: "Kitchen ticket (KOT)",
  DELIVERY_NOTE: "Delivery note",
};
export const papers = [
  { value: "58MM", label: "58 mm" },
  { value: "80MM", label: "80 mm" },
  { value: "A4", label: "A4" },
];

export const optionsOf = (names: Record<string, string>) =>
  Object.entries(names).map(([value, label]) => ({ value, label }));

export const paperName = (paper?: string): string => papers.find(({ value }) => value === paper)?.label ?? "–";

/** "counter_01" reads "Counter 1". */
export const placeName = (id = ""): string => id.replace(/_0*/g, " ").replace(/^./, (first) => first.toUpperCase());
