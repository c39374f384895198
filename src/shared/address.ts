/** A shop's address as one line for receipts, and back into fields from the one text that the server keeps. */

import { isStateName } from "./gstStates.ts";

export interface AddressFields {
  addressLine1: string;
  addressLine2: string;
  city: string;
  state: string;
  postalCode: string;
  country: string;
}

/** The filled fields joined by commas; "India" goes without saying on an Indian counter's receipt. */
export function oneLineAddress(address: Partial<AddressFields> | null | undefined): string {
  const { addressLine1, addressLine2, city, state, postalCode } = address ?? {};
  return [addressLine1, addressLine2, city, state, postalCode]
    .map((part) => part?.trim() ?? "")
    .filter((part) => part && part !== "India")
    .join(", ");
}

/**
 * Street, town, state and PIN code of a one-line address, as they stand at its end; a sign-up asks for the town alone. The
 * fields known before tell the parts apart as long as they say the same. Of another address nothing stays beside the new
 * one: it would go out to menus and bills.
 */
export function addressFromLine(line: string | null | undefined, known?: AddressFields): AddressFields {
  const whole = line?.trim() ?? "";
  if (known && whole === oneLineAddress(known)) return known;
  const [beforePin, postalCode] = cutLast(whole, (part) => /^\d{6}$/.test(part));
  const [text, state] = cutLast(beforePin, isStateName);
  const comma = text.lastIndexOf(",");
  const isTownAlone = comma < 0 && !/\d/.test(text);
  const town = comma < 0 && !isTownAlone ? "" : text.slice(comma + 1).trim();
  return {
    addressLine1: town ? text.slice(0, Math.max(0, comma)).trim() : text,
    addressLine2: "",
    city: town || "India",
    state: state || "India",
    postalCode,
    country: known?.country || "India",
  };
}

/** The line without its last part, and that part, if it is what is looked for. */
function cutLast(line: string, isWanted: (part: string) => boolean): [rest: string, part: string] {
  const comma = line.lastIndexOf(",");
  const last = line.slice(comma + 1).trim();
  return comma > 0 && isWanted(last) ? [line.slice(0, comma).trim(), last] : [line, ""];
}

/** The town of a one-line address: its last part that is no PIN code. */
export function extractCityFromAddress(address: unknown): string {
  const parts = String(address ?? "")
    .split(",")
    .map((part) => part.trim())
    .filter(Boolean);
  return parts.findLast((part) => !/^\d{6}$/.test(part)) ?? parts.at(-1) ?? "";
}
