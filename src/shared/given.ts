/** What a screen hands over, made fit for the books: no blank texts, and no amounts below nothing. */
import { roundRupee } from "./money.ts";

export const trimmed = (text: string | undefined | null): string | undefined => text?.trim() || undefined;

export const positive = (value: unknown): number => Math.max(0, Number(value) || 0);
export const wholeRupees = (value: unknown): number => Math.max(0, roundRupee(Number(value) || 0));
