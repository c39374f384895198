/*
 * Makes Vitest tests of the WhatsApp cases, expecting none to fail.
 */
import { suiteTests } from "./suiteTests.ts";
import { runPhase18Tests } from "./whatsapp.ts";

await suiteTests("18  WhatsApp Business", runPhase18Tests);
