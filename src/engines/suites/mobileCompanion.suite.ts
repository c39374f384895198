import { runPhase19Tests } from "./mobileCompanion.ts";
import { suiteTests } from "./suiteTests.ts";

// A fresh sample shop has no invoice yet and no connected number.
await suiteTests("19  Mobile companion", runPhase19Tests, ["TC-19-11", "TC-19-23"]);
