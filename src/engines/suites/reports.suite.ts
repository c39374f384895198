/*
 * Hands the report cases to suiteTests under the title 13A.
 */
import { runPhase13aTests } from "./reports.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("13A  Reports", runPhase13aTests);
