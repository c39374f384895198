/*
 * Runs the customer cases as one named suite on load.
 */
import { runPhase6aTests } from "./customers.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("6A  Customers and their khata", runPhase6aTests);
