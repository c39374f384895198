/*
 * Runs the partner account cases and afterwards puts the stored partner records back.
 */
import { partnerTexts, runPhase11aTests } from "./partnerAccounts.ts";
import { withStatePutBack } from "./putBack.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("11A Partner accounts", () => withStatePutBack([partnerTexts], runPhase11aTests));
