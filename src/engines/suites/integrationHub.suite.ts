/*
 * Hands the integration hub cases to the shared suite wrapper on load.
 */
import { runIntegrationHubTests } from "./integrationHub.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("INT  Integration hub", runIntegrationHubTests);
