/*
 * Runs the onboarding cases as suite 4A and awaits their outcome.
 */
import { runPhase4aTests } from "./onboarding.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("4A  Onboarding and business profile", runPhase4aTests);
