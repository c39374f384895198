/*
 * Runs the product catalog cases through suiteTests at load time.
 */
import { runPhase5aTests } from "./phase5a.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("5A  Product catalog", runPhase5aTests);
