import { Phase29TestSuite } from "./controlCenter.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("29  Control center", Phase29TestSuite.runAllTests);
// Nothing of the first run may be left.
await suiteTests("29  Control center, again", Phase29TestSuite.runAllTests);
