/*
 * Runs the assistant cases as one suite, awaited on load.
 */
import { runPhase21Tests } from "./assistant.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("21  AI assistant", runPhase21Tests);
