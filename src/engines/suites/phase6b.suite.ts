/*
 * Hands the cases on suppliers and their khata to suiteTests.
 */
import { runPhase6bTests } from "./phase6b.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("6B  Suppliers and their khata", runPhase6bTests);
