/** `npm start`: installs and builds what is missing or stale, then runs the server. */
import { installDependencies, run } from "./prepare.mjs";

installDependencies();
run(process.execPath, ["scripts/build.mjs"], "The program could not be built.");
await import("../build/server.js");
