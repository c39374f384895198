import { Phase36TestSuite } from "./securityAudit.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("36  Security audit", Phase36TestSuite.runAllTests);
// Nothing of the first run may be left.
await suiteTests("36  Security audit, again", Phase36TestSuite.runAllTests);
