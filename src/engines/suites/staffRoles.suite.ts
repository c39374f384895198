/*
 * Runs the staff and role cases and waits for them.
 */
import { runPhase16Tests } from "./staffRoles.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("16  Staff and roles", runPhase16Tests);
