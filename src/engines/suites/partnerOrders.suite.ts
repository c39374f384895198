/*
 * Hands the partner order cases to suiteTests and awaits it.
 */
import { runPhase11cTests } from "./partnerOrders.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("11C Partner restaurant's orders", runPhase11cTests);
