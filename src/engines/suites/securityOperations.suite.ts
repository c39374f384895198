import { Phase35TestSuite } from "./securityOperations.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("35  Security operations", Phase35TestSuite.runAllTests);
// Nothing of the first run may be left.
await suiteTests("35  Security operations, again", Phase35TestSuite.runAllTests);
