/** `npm run bench`: prints the system's figures beside what they may be at most. `npm run bench saveBill` prints one. */
import { installDependencies, run } from "./prepare.mjs";

installDependencies();
const args = ["--import", "tsx", "scripts/bench/support/run.ts", ...process.argv.slice(2)];
run(process.execPath, args, "Not every figure could be measured.");
