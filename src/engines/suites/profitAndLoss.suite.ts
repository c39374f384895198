/*
 * Runs the analytics and profit cases of profitAndLoss.ts through suiteTests.
 */
import { runPhase9c3Tests } from "./profitAndLoss.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("9C-3  Analytics and profit", runPhase9c3Tests);
