/*
 * Runs the purchase return cases, wrapped so that no argument reaches them.
 */
import { runPhase8cTests } from "./phase8c.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("8C  Purchase returns", () => runPhase8cTests());
