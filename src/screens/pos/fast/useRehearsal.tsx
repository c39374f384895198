/**
 * What runs for the first time takes a slow PC twice as long, and the first customer is waiting. So the counter rings up a
 * bill for nobody as soon as it has a pause: worked out from one of the shop's items, drawn out of sight, and thrown away.
 * It stands in no book, moves no stock, and nothing hears of it. A tap meanwhile goes first: React draws what is hidden in
 * small pieces, between everything else.
 */
import { Activity, type ReactNode, useEffect, useRef, useState } from "react";
import { whenIdle } from "../../../ui/kit/hooks/whenIdle.ts";
import { packRecords } from "../../../utils/documents/packedRecords.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { BillPanel, type BillWays } from "./BillPanel.tsx";
import { fastBill, fastLines, fastTotals, nextFastDraft, tapped } from "./fastBill.ts";
import type { FastBill } from "./useFastBill.ts";

const longEnoughMs = 4000;

export function useRehearsal(businessId: string, fast: FastBill, ways: BillWays): ReactNode {
  const [scene, setScene] = useState<ReactNode>();
  const atFirst = useRef({ businessId, fast, ways });
  useEffect(() => {
    if (!import.meta.env.PROD) return;
    let end: ReturnType<typeof setTimeout>;
    const cancel = whenIdle(() => {
      const rehearsed = rehearse(atFirst.current.businessId, atFirst.current.fast);
      if (!rehearsed) return;
      setScene(
        <Activity mode="hidden">
          <BillPanel fast={rehearsed} {...atFirst.current.ways} />
        </Activity>,
      );
      end = setTimeout(() => setScene(undefined), longEnoughMs);
    });
    return () => {
      cancel();
      clearTimeout(end);
    };
  }, []);
  return scene;
}

/** One of the first item, just saved, over the next bill with another one in it. */
function rehearse(businessId: string, fast: FastBill): FastBill | undefined {
  const [item] = fast.items;
  if (!item) return undefined;
  const open = tapped({ ...nextFastDraft(fast.draft), mode: "CASH" }, item.id);
  const lines = fastLines(fast.items, open);
  const made = fastBill(lines, open, fast.gst);
  if ("refusal" in made) return undefined;
  const savedBill = DukanStoreEngine.previewQuickBill(made.bill, businessId);
  // As it would be laid out for the disk, among the newest others.
  packRecords([savedBill, ...DukanStoreEngine.getState(businessId).bills.slice(0, 30)]);
  return { ...fast, open, lines, totals: fastTotals(lines, open, fast.gst), draft: { ...open, savedBill } };
}
