/*
 * Runs the reports cases through suiteTests as soon as it loads.
 */
import { runPhase13aTests } from "./phase13a.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("13A  Reports", runPhase13aTests);
