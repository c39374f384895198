import { expect } from "vitest";

// The page runs in the shops' zone, a server in any: a wrong border of a day shows only where the two differ.
if (!/\/src\/(server|db)\//.test(expect.getState().testPath ?? "")) process.env.TZ = "Asia/Kolkata";
