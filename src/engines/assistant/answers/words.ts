/** How figures and lines stand in an answer. */
import { formatInr } from "../../../shared/money.ts";

export const rupees = (amount = 0): string => formatInr(amount, "upToThree");
export const percent = (share = 0): string => `${share.toFixed(1)}%`;

/** "• **Units Sold:** **12 items**" */
export const figure = (name: string, value: string, more = ""): string =>
  `• **${name}:** **${value}**${more && ` ${more}`}`;

/** A name out of the books is text and nothing else: it can neither begin a line nor stand out as a figure. */
export const plain = (name = ""): string => name.replace(/[*\s]+/g, " ").trim();

/** Blocks apart, lines beneath each other; what is missing leaves no gap. */
export const blocks = (...parts: readonly (string | readonly (string | false | undefined)[])[]): string =>
  parts
    .map((part) => (typeof part === "string" ? part : part.filter(Boolean).join("\n")))
    .filter(Boolean)
    .join("\n\n");

/** "(+12.5% vs previous period)"; nothing without a change. */
export const growth = (change = 0): string =>
  change === 0 ? "" : `(${change > 0 ? "+" : ""}${percent(change)} vs previous period)`;
