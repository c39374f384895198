/*
 * Runs the dues cases under one titled heading and waits for them.
 */
import { runPhase10bTests } from "./duesAnalytics.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("10B  Dues in figures and the work of collecting them", runPhase10bTests);
