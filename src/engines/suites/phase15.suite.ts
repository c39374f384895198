import { runPhase15Tests } from "./phase15.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("15  Printers and hardware", runPhase15Tests);
// The lists keep what a run wrote; the next one finds the first devices where they were.
await suiteTests("15  Printers and hardware, again", runPhase15Tests);
