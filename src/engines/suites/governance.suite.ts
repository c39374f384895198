import { Phase30TestSuite } from "./governance.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("30  Governance", Phase30TestSuite.runAllTests);
// Nothing of the first run may be left.
await suiteTests("30  Governance, again", Phase30TestSuite.runAllTests);
