import { runPhase15Tests } from "./hardware.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("15  Printers and hardware", runPhase15Tests);
// The lists keep what a run wrote; the next one finds the first devices where they were.
await suiteTests("15  Printers and hardware, again", runPhase15Tests);
