/*
 * Runs the website cases under their label and waits for them.
 */
import { Phase27TestSuite } from "./publicWebsite.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("27  Public website and search engines", Phase27TestSuite.runAllTests);
