/*
 * Hands the cases on dues figures and collection work to suiteTests.
 */
import { runPhase10bTests } from "./phase10b.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("10B  Dues in figures and the work of collecting them", runPhase10bTests);
