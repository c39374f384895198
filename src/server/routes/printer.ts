/** Prints on a shop's LAN printer for a page that has no desktop shell and cannot open a connection itself. */
import { lookup } from "node:dns/promises";
import { isIPv4 } from "node:net";
import { buildEscPosReceiptBytes } from "../../utils/printing/escPosBuilder.ts";
import { type LanPrinterFailure, sendToLanPrinter } from "../../utils/printing/transports/lanPrinter.ts";
import type { ReceiptPayload } from "../../utils/printing/types.ts";
import { picture } from "../http/body.ts";
import { clientAddress, isThisMachine } from "../http/clientAddress.ts";
import { type Call, Refusal, type Route, refuse } from "../http/route.ts";
import { settings } from "../settings.ts";

export const printerRoutes: Route[] = [
  {
    method: "POST",
    path: "/api/printer/network-print",
    guard: { modules: ["PRINTER_DEVICES"] },
    largestBody: picture,
    failureCode: "PRINTER_ERROR",
    handle: async ({ body, request }) => {
      const host = String(body.host || body.ip || "").trim();
      if (!isPrinterHost(host)) refuseHost();
      const isListed = settings.printerHosts.includes(host.toLowerCase());
      if (!isListed && !isInOwnNetwork(clientAddress(request))) refuseFromOutside();
      const port = body.port === undefined || body.port === null ? 9100 : Number(body.port);
      if (!Number.isInteger(port) || port < 1 || port > 65_535)
        refuse(400, "INVALID_PRINTER_PORT", "Printer TCP port must be between 1 and 65535 (default 9100).");
      if (!isListed && !isPrinterPort(port))
        refuse(400, "INVALID_PRINTER_PORT", "Printers listen on port 9100 to 9109, 515 or 631.");

      const paperWidth = body.paperWidth === "58mm" ? "58mm" : "80mm";
      const bytes = printBytes(body, paperWidth);
      if (bytes.length < 1 || bytes.length > largestJob)
        refuse(400, "INVALID_PRINT_BUFFER", "ESC/POS print payload size is invalid.");

      const target = `${host}:${port}`;
      if (body.dryRun) return { dryRun: true, target, paperWidth, bytesPrepared: bytes.length };
      const address = await addressOf(host, target);
      await sendToLanPrinter(address, port, bytes).catch((failure) => refuseUnprinted(target, failure));
      return { target, paperWidth, bytesSent: bytes.length };
    },
  },
];

const largestJob = 256 * 1024;
/** Several hundred lines. All tills wait while the server sets a slip. */
const longestReceipt = 100_000;

const refuseHost = () =>
  refuse(400, "INVALID_PRINTER_HOST", "Please provide a valid LAN/Wi-Fi printer IP address (e.g. 192.168.1.100).");

/** A shop's page that stands in another network than this server would print among strangers, or look around there. */
const refuseFromOutside = () =>
  refuse(
    403,
    "PRINTER_NOT_REACHABLE",
    "This server does not stand in your shop's network. Print with the Windows Desktop app, or let the operator name the printer in PRINTER_HOSTS.",
  );

const isInOwnNetwork = (address: string): boolean => isPrivateAddress(address) || isThisMachine(address);
const isPrinterPort = (port: number): boolean => (port >= 9100 && port <= 9109) || port === 515 || port === 631;

function printBytes(body: Call["body"], paperWidth: "58mm" | "80mm"): Uint8Array {
  const raw = typeof body.rawBase64 === "string" ? body.rawBase64.trim() : "";
  if (raw) return Buffer.from(raw, "base64");
  if (!body.receipt || typeof body.receipt !== "object")
    refuse(400, "MISSING_RECEIPT_PAYLOAD", "Either receipt payload or rawBase64 ESC/POS bytes are required.");
  const receipt = body.receipt as ReceiptPayload;
  const { logoUrl: _, monoLogoUrl: __, ...words } = receipt;
  if (JSON.stringify(words).length > longestReceipt)
    refuse(400, "INVALID_PRINT_BUFFER", "ESC/POS print payload size is invalid.");
  const items = (Array.isArray(receipt.items) ? receipt.items : []).filter(
    (item) => typeof item === "object" && item !== null,
  );
  return buildEscPosReceiptBytes({ ...receipt, items }, paperWidth, receipt.framing, "india");
}

/** The network that this server stands in is not the caller's to explore: only private addresses count as a shop's LAN. */
function isPrinterHost(host: string): boolean {
  if (settings.printerHosts.includes(host.toLowerCase())) return true;
  if (isIPv4(host)) return isPrivateAddress(host);
  // "2130706433", "0x7f000001" and "127.1" are addresses in disguise.
  const endsInNumber = /(^|\.)(\d+|0x[0-9a-f]*)\.?$/i.test(host);
  return /^[a-z0-9][a-z0-9.-]{1,60}$/i.test(host) && !endsInNumber && host.toLowerCase() !== "localhost";
}

const isPrivateAddress = (address: string): boolean => /^(10\.|192\.168\.|172\.(1[6-9]|2\d|3[01])\.)/.test(address);

/** Resolved once and connected to as resolved, so that a name cannot point elsewhere a moment later. */
async function addressOf(host: string, target: string): Promise<string> {
  if (isIPv4(host)) return host;
  const found = await lookup(host, { family: 4 }).catch((error: Error) => refuseConnection(target, error));
  const isListed = settings.printerHosts.includes(host.toLowerCase());
  return isListed || isPrivateAddress(found.address) ? found.address : refuseHost();
}

const refuseConnection = (target: string, { message }: Error, partlyPrinted = false): never => {
  throw new Refusal(
    502,
    "PRINTER_CONNECTION_FAILED",
    `Could not reach printer at ${target} (${message}). If printing to local shop Wi-Fi, use the Windows Desktop .exe app.`,
    { partlyPrinted },
  );
};

function refuseUnprinted(target: string, failure: LanPrinterFailure): never {
  const { reason, message, partlyPrinted } = failure;
  if (reason === "connection") return refuseConnection(target, failure, partlyPrinted);
  if (reason === "write")
    throw new Refusal(502, "PRINTER_WRITE_FAILED", message || "Failed writing ESC/POS bytes to printer.", {
      partlyPrinted: true,
    });
  throw new Refusal(
    504,
    "PRINTER_TIMEOUT",
    `Timed out connecting to thermal printer at ${target}. Ensure the printer is powered on and reachable.`,
    { partlyPrinted },
  );
}
