/*
 * Hands the industry module cases to the shared suite wrapper on load.
 */
import { runPhase12Tests } from "./industries.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("12  Industry modules", runPhase12Tests);
