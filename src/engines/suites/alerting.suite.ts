import { Phase31TestSuite } from "./alerting.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("31  Alerting", Phase31TestSuite.runAllTests);
// Nothing of the first run may be left.
await suiteTests("31  Alerting, again", Phase31TestSuite.runAllTests);
