import { Phase32TestSuite } from "./jobs.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("32  Background jobs", Phase32TestSuite.runAllTests);
// Nothing of the first run may be left.
await suiteTests("32  Background jobs, again", Phase32TestSuite.runAllTests);
