import { Phase26TestSuite } from "./customerTrust.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("26  Customer trust", Phase26TestSuite.runAllTests);
// Nothing of the first run may be left.
await suiteTests("26  Customer trust, again", Phase26TestSuite.runAllTests);
