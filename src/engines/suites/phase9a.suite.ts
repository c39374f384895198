/*
 * Runs the expense cases through suiteTests, called with no arguments.
 */
import { runPhase9aTests } from "./phase9a.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("9A  Expenses", () => runPhase9aTests());
