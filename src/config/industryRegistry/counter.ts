/** The part of the industry registry that every counter needs at once: which kind of shop it is, and its words. */
export { resolveIndustryType, wordsOfTrade } from "./resolve.ts";
export type { IndustryType, IndustryWords } from "./types.ts";
export { DEFAULT_INDUSTRY, INDUSTRY_WORDS, sellsOnInstalments, sellsSinglePieces } from "./words.ts";
