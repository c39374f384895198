import { fileURLToPath } from "node:url";

/** The written steps from an empty database to today's tables; the built server has a copy beside it. */
export const migrations = { migrationsFolder: fileURLToPath(new URL("./migrations", import.meta.url)) };
