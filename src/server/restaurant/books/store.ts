/** Where restaurants' books are kept: in the database when there is one, else in a file for each shop. */
import { isDatabaseConfigured } from "../../../db/client.ts";
import { databaseStore } from "./databaseStore.ts";
import { fileStore } from "./fileStore.ts";
import type { BookStore } from "./types.ts";

export const bookStore = (): BookStore => (isDatabaseConfigured ? databaseStore : fileStore);
