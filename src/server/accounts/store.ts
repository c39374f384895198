/**
 * Where accounts are kept: people, their shops, their places in them, sign-in sessions and one-time codes.
 * With a database these are its rows; without one a smaller set lives in memory until the process ends.
 */
import { isDatabaseConfigured } from "../../db/client.ts";
import { databaseStore } from "./databaseStore.ts";
import { memoryStore } from "./memoryStore.ts";
import type { AccountStore } from "./records.ts";

export type * from "./records.ts";

export const accounts = (): AccountStore => (isDatabaseConfigured ? databaseStore : memoryStore);
