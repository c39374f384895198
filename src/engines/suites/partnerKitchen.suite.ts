import { runPhase11dTests } from "./partnerKitchen.ts";
import { suiteTests } from "./suiteTests.ts";

// Nobody accepts the orders of these two, and the kitchen does not do it for them.
const failing = ["11D-SYNC-01", "11D-SYNC-02"];
await suiteTests("11D Partner restaurant's kitchen", runPhase11dTests, failing);
