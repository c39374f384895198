/*
 * Runs the purchase completion cases through a closure that passes no arguments.
 */
import { runPhase8bTests } from "./phase8b.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("8B  Completing purchases", () => runPhase8bTests());
