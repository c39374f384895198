/*
 * Hands the dues run to the suite wrapper and waits until it settles.
 */
import { runPhase10aTests } from "./dues.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("10A  Dues and collections", runPhase10aTests);
