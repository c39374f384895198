import { Phase33TestSuite } from "./observability.ts";
import { suiteTests } from "./suiteTests.ts";

const withTimeLimits = ["TC-33-68"];
const run = () => Phase33TestSuite.runAllTests(withTimeLimits);

await suiteTests("33  Observability", run);
// Nothing of the first run may be left.
await suiteTests("33  Observability, again", run);
