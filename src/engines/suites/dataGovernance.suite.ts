import { Phase37TestSuite } from "./dataGovernance.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("37  Data governance", Phase37TestSuite.runAllTests);
// Nothing of the first run may be left.
await suiteTests("37  Data governance, again", Phase37TestSuite.runAllTests);
