/*
 * Runs the app shell cases as one suite, awaited on load.
 */
import { runPhase4bTests } from "./appShell.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("4B  App shell", runPhase4bTests);
