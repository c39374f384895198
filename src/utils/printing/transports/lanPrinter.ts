/** Bytes straight to a printer in the shop's network, for the programs that may open connections. */
import { connect } from "node:net";

export class LanPrinterFailure extends Error {
  constructor(
    readonly reason: "silence" | "connection" | "write",
    message: string,
    /** Some bytes went out before, so a part of the slip may lie on the paper. */
    readonly partlyPrinted: boolean,
  ) {
    super(message);
  }
}

const silenceLimitMs = 4000;
/**
 * A printer that drops the connection does so right after the last bytes; one that works may keep it open for long. It is
 * left open, since a slow printer is still reading then: cut off, it would print a part of the slip.
 */
const farewellMs = 1000;
/** As long as its cutter, its heat or a new roll may keep it from reading on. */
const readingLimitMs = 10 * 60_000;

/** Throws a `LanPrinterFailure` unless the printer has taken every byte. */
export function sendToLanPrinter(host: string, port: number, bytes: Uint8Array): Promise<void> {
  return new Promise((resolve, reject) => {
    const socket = connect({ host, port });
    let isSent = false;
    const fail = (reason: LanPrinterFailure["reason"], message: string) => {
      reject(new LanPrinterFailure(reason, message, socket.bytesWritten > 0));
      socket.destroy();
    };
    socket.setTimeout(silenceLimitMs, () => fail("silence", "the printer does not answer"));
    socket.on("error", ({ message }) => fail("connection", message));
    socket.on("close", () => (isSent ? resolve() : fail("connection", "the printer hung up")));
    // Some printers report their state; unread, it would turn the goodbye into a broken connection.
    socket.resume();
    socket.once("connect", () =>
      socket.write(bytes, (error) => {
        if (error) return fail("write", error.message);
        socket.end(() => {
          isSent = true;
          socket.setTimeout(readingLimitMs).unref();
          setTimeout(resolve, farewellMs).unref();
        });
      }),
    );
  });
}
