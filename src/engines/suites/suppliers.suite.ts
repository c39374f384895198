/*
 * Makes Vitest tests of the supplier checks, expecting none to fail.
 */
import { suiteTests } from "./suiteTests.ts";
import { runPhase6bTests } from "./suppliers.ts";

await suiteTests("6B  Suppliers and their khata", runPhase6bTests);
