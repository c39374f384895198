/*
 * Hands suiteTests the wrapped tryPhase25, since the bare runPhase25Tests changes shared engine
 * state.
 */
import { tryPhase25 } from "./legalPolicies.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("25  Legal documents, consents and deletion", tryPhase25);
