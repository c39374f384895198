/** Instalments as page and server both work them out: contracts, collections, locks and figures, without any storage. */
export * from "./collect.ts";
export * from "./contracts.ts";
export * from "./end.ts";
export * from "./lock.ts";
export * from "./metrics.ts";
export * from "./types.ts";
