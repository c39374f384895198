/*
 * Runs the staff and roles cases under their heading through suiteTests.
 */
import { runPhase16Tests } from "./phase16.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("16  Staff and roles", runPhase16Tests);
