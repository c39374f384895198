/*
 * Runs the backup cases under their heading and waits for them to finish.
 */
import { runPhase14Tests } from "./backup.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("14  Backup and recovery", runPhase14Tests);
