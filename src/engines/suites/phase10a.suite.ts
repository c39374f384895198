/*
 * Runs the dues and collections cases through suiteTests on load.
 */
import { runPhase10aTests } from "./phase10a.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("10A  Dues and collections", runPhase10aTests);
