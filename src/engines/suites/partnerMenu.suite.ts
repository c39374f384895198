import { runPhase11bTests } from "./partnerMenu.ts";
import { suiteTests } from "./suiteTests.ts";

// A foreign dish is refused with an error instead of not being found.
await suiteTests("11B Partner restaurant's menu", runPhase11bTests, ["TC-11B-26"]);
