/*
 * Runs the stock ledger cases, called without arguments through a closure.
 */
import { runPhase5bTests } from "./phase5b.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("5B  Stock and its ledger", () => runPhase5bTests());
