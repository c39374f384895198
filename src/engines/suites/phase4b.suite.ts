/*
 * Gives suiteTests the app shell cases and waits for them.
 */
import { runPhase4bTests } from "./phase4b.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("4B  App shell", runPhase4bTests);
