/*
 * Loading this module runs the backup and recovery cases through suiteTests.
 */
import { runPhase14Tests } from "./phase14.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("14  Backup and recovery", runPhase14Tests);
