/** Sends a menu card to the scan and keeps the dishes that came back, until they are imported or thrown away. */

import { useCallback, useEffect, useRef, useState } from "react";
import { nowMs } from "../../../shared/clock.ts";
import { Refused, sentenceOf } from "../../../shared/refused.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { callServer } from "../../../utils/callServer.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { type CardFile, readCardFile } from "./cardFile.ts";
import { rowsOfScan, type ScannedItem, type ScanRow } from "./scanRows.ts";

/**
 * Only the newest scan may write to the state: each call aborts the one before it and checks its
 * own controller after the waiting is over. A failed scan leaves the earlier rows in place and
 * only sets the error.
 */
export function useMenuScan(businessId: string) {
  const [rows, setRows] = useState<readonly ScanRow[]>([]);
  const [error, setError] = useState("");
  const [isScanning, setScanning] = useState(false);
  const toast = useToast(2800, "menu");
  const running = useRef<AbortController>(undefined);
  // Leaving the screen aborts the scan that is still under way.
  useEffect(() => () => running.current?.abort(), []);

  const scan = useCallback(
    async (file: File | undefined, typed: string) => {
      running.current?.abort();
      const run = new AbortController();
      running.current = run;
      setScanning(true);
      setError("");
      try {
        // Without a file the card stays undefined, and spreading it into the body later adds
        // nothing, so typed text alone can be scanned.
        const card = file && (await readCardFile(file));
        const found = rowsOfScan(
          await askForItems(card, typed.trim(), run.signal),
          nowMs(),
          RestaurantOmniEngine.getCategories(businessId),
        );
        // Reading the file does not listen to the signal, so an aborted run is stopped here before
        // it replaces newer rows.
        if (run.signal.aborted) return;
        setRows(found);
        toast.success(`Detected ${found.length} dishes! Review & click Import All Items.`);
      } catch (failure) {
        if (!run.signal.aborted) setError(sentenceOf(failure, "Menu scan failed."));
      } finally {
        // An aborted run can end after its successor has begun; the comparison keeps it from
        // switching off the successor's busy state.
        if (running.current === run) setScanning(false);
      }
    },
    [toast, businessId],
  );
  return { rows, setRows, error, setError, isScanning, scan };
}

async function askForItems(card: CardFile | undefined, menuText: string, signal: AbortSignal): Promise<ScannedItem[]> {
  const answer = await callServer<{ items?: ScannedItem[] }>("/api/tenants/menu/scan-card", {
    body: { ...card, ...(menuText && { menuText }) },
    signal,
    refused: "Could not extract items from menu card.",
    lost: "Menu scan failed. Internet check karke dobara karein.",
  });
  if (!answer.success) throw new Refused("INVALID", answer.message);
  // An empty list counts as a failure, so the caller never swaps its rows for nothing.
  if (!answer.items?.length) {
    throw new Refused(
      "INVALID",
      "No menu items with prices were detected. Try a clearer photo or paste the menu text below.",
    );
  }
  return answer.items;
}
