/*
 * Runs the expense cases for their default business under "9A".
 */
import { runPhase9aTests } from "./expenses.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("9A  Expenses", () => runPhase9aTests());
