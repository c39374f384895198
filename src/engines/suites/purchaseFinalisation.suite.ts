/*
 * Runs the purchase cases for the default business under their label.
 */
import { runPhase8bTests } from "./purchaseFinalisation.ts";
import { suiteTests } from "./suiteTests.ts";

// The arrow keeps any argument of the caller from becoming the business id.
await suiteTests("8B  Completing purchases", () => runPhase8bTests());
