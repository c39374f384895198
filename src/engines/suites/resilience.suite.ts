import { Phase34TestSuite } from "./resilience.ts";
import { suiteTests } from "./suiteTests.ts";

const withTimeLimits = ["TC-34-09", "TC-34-20", "TC-34-30"];
const run = () => Phase34TestSuite.runAllTests(withTimeLimits);

await suiteTests("34  Resilience", run);
// Nothing of the first run may be left.
await suiteTests("34  Resilience, again", run);
