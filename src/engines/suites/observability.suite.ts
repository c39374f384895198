import { Phase33TestSuite } from "./observability.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("33  Observability", Phase33TestSuite.runAllTests);
