/*
 * Runs the onboarding and business profile cases when the module loads.
 */
import { runPhase4aTests } from "./phase4a.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("4A  Onboarding and business profile", runPhase4aTests);
