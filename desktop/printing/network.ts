/** Bytes straight to a printer of the shop's network. */
import { connect } from "node:net";
import { asText } from "./names.ts";

export interface NetworkPrintAnswer {
  success: boolean;
  bytesSent?: number;
  error?: string;
}

const silenceLimitMs = 4000;

export async function networkPrint(job?: {
  host?: string;
  port?: number | string;
  rawBase64?: string;
}): Promise<NetworkPrintAnswer> {
  const host = asText(job?.host);
  const port = Number(job?.port) || 9100;
  if (!host || !job?.rawBase64) return { success: false, error: "Missing printer host or ESC/POS data." };
  const bytes = Buffer.from(job.rawBase64, "base64");
  try {
    await send(host, port, bytes);
    return { success: true, bytesSent: bytes.length };
  } catch (error) {
    return { success: false, error: (error as Error).message || `Failed connecting to ${host}:${port}` };
  }
}

function send(host: string, port: number, bytes: Buffer): Promise<void> {
  return new Promise((resolve, reject) => {
    // A port that is none is refused here, by throwing.
    const socket = connect({ host, port });
    const finish = (error?: Error) => {
      if (error) reject(error);
      else resolve();
      socket.destroy();
    };
    socket.setTimeout(silenceLimitMs, () => finish(new Error(`Printer timeout at ${host}:${port}`)));
    socket.on("error", finish);
    // Some printers report their state; unread, it would break the connection off at its end.
    socket.resume();
    socket.once("connect", () =>
      socket.write(bytes, (error) => {
        if (error) finish(error);
        else socket.end(() => finish());
      }),
    );
  });
}
