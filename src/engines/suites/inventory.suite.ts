/*
 * Hands the stock cases to suiteTests under the heading 5B.
 */
import { runPhase5bTests } from "./inventory.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("5B  Stock and its ledger", () => runPhase5bTests());
