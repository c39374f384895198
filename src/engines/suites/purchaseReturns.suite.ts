/*
 * Hands the purchase return cases to suiteTests as the module loads.
 */
import { runPhase8cTests } from "./purchaseReturns.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("8C  Purchase returns", () => runPhase8cTests());
