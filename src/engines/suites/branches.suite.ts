/*
 * Runs the branch cases under their heading and waits for them.
 */
import { runPhase17Tests } from "./branches.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("17  Branches", runPhase17Tests);
