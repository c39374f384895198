/*
 * Runs the product catalog cases as suite 5A and waits for them.
 */
import { runPhase5aTests } from "./catalog.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("5A  Product catalog", runPhase5aTests);
