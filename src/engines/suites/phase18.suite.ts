/*
 * Passes the WhatsApp Business cases to suiteTests and awaits the outcome.
 */
import { runPhase18Tests } from "./phase18.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("18  WhatsApp Business", runPhase18Tests);
