import { Phase28TestSuite } from "./measurement.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("28  Cookie consent and measurement", Phase28TestSuite.runAllTests);
// Nothing of the first run may be left.
await suiteTests("28  Cookie consent and measurement, again", Phase28TestSuite.runAllTests);
