import { useCallback, useRef, useState } from "react";
import { type PrintResult, printReceipt, type ReceiptPayload } from "../../engines/printing/index.ts";

export interface Printing {
  /** Prints a slip, and says how it went; `fallback` stands where the printer gave no reason. */
  print(payload: ReceiptPayload, fallback?: string): Promise<PrintResult | undefined>;
  /** How the last print went; empty while one runs. */
  message: string;
  /** A print is running; another press does nothing. */
  busy: boolean;
}

export function usePrint(): Printing {
  const isRunning = useRef(false);
  const [busy, setBusy] = useState(false);
  const [message, setMessage] = useState("");

  const print = useCallback(async (payload: ReceiptPayload, fallback = "Opening system print dialog.") => {
    if (isRunning.current) return undefined;
    isRunning.current = true;
    setBusy(true);
    setMessage("");
    try {
      const result = await printReceipt(payload);
      setMessage(result.message || fallback);
      return result;
    } catch (error) {
      const reason = (error as Error).message || fallback;
      setMessage(reason);
      return { ok: false, message: reason };
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }, []);
  return { print, message, busy };
}
