/** Whether a receipt printer's plain letters can say what a slip has to say. */
import { plainLetters } from "./textLines.ts";
import type { ReceiptPayload } from "./types.ts";

/** Whether a text in another script, or of pictures alone, would leave no readable word. */
export function vanishes(typed: string | undefined): boolean {
  const text = plainLetters(typed ?? "").trim();
  if (text && !/[!-~]/.test(text)) return true;
  if (!/\p{L}/u.test(text.replace(/[A-Za-z]/g, ""))) return false;
  // "पनीर (FULL)" and "चाय 200g" would leave the kitchen a portion or a weight, and no dish.
  const name = text.replace(/\([^)]*\)/g, " ");
  return !/(^|[^A-Za-z0-9])[A-Za-z]{2,}/.test(name);
}

/**
 * The first name or instruction that would print as blanks. Such a slip goes as a picture:
 * a ticket that says "1x" and nothing else is worse than none.
 */
export function unprintableText(receipt: ReceiptPayload): string | undefined {
  const { shopName, cashierName, customerName, tableLabel, kitchenNote, items } = receipt;
  const isKot = receipt.isKot === true;
  return [
    ...items.flatMap((item) => [item.name, item.note]),
    tableLabel,
    kitchenNote,
    cashierName,
    ...(isKot ? [] : [shopName, customerName]),
  ].find(vanishes);
}
