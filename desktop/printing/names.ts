/** What the name of a printer tells about it. */
import { receiptEpson } from "../../src/utils/printing/detection.ts";

export interface ThermalMeta {
  vendor: string;
  paperWidth: "58mm" | "80mm";
  isLikelyThermal: boolean;
}

const vendors: [RegExp, string][] = [
  [/epson|tm-t|tm-m/, "Epson"],
  [/xprinter|xp-58|xp-80|xp-q|xp-n/, "Xprinter"],
  [/rongta|rp58|rp80|rp326|rpp02/, "Rongta"],
  [/tvs|rp-?3160|rp-?3200|rp-?45|msp/, "TVS Electronics"],
  [/rugtek|bp02/, "Rugtek"],
];
const narrow = /pos-?58|pos58|xp-?58|rp-?58|rpp02|mtp-?2|mtp-?3|printer001|58mm|2-?inch|bp02/;
const thermal =
  /pos-?58|pos-?80|generic\s*\/?\s*text|thermal|rpp02|mtp-?2|mtp-?3|xp-?58|xp-?80|printer001|bluetooth|xprinter|rongta|tvs|rugtek|bixolon|usb\s*printing/;

export function classifyThermalMeta(name: string, extraText = ""): ThermalMeta {
  const text = `${name} ${extraText}`.toLowerCase();
  return {
    vendor: vendors.find(([pattern]) => pattern.test(text))?.[1] ?? "Generic ESC/POS",
    paperWidth: narrow.test(text) ? "58mm" : "80mm",
    isLikelyThermal: thermal.test(text) || receiptEpson.test(text),
  };
}

const receiptQueue =
  /rpp02|mtp|xp-|printer001|bt|bluetooth|thermal|pos|generic\s*\/?\s*text|58|80|xprinter|bixolon|tvs/i;

/** Wider than the classifier: somebody is looking for a small printer that goes by any name. */
export const looksLikeReceiptQueue = (name: string): boolean => receiptQueue.test(name) || receiptEpson.test(name);

/** Queues that end in a file or a telephone line. */
export const isPaperless = (name: string): boolean => /microsoft print to pdf|onenote|xps|fax/i.test(name);

export const isComPort = (port: string | undefined): port is string => /^COM\d+$/.test(port ?? "");

/** What a person or Windows wrote, as a port: " com5 " is COM5. */
export const asPort = (text: unknown): string | undefined =>
  String(text ?? "")
    .trim()
    .toUpperCase() || undefined;

export const asText = (value: unknown): string => String(value ?? "").trim();
