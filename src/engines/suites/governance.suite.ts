import { Phase30TestSuite } from "./governance.ts";
import { suiteTests } from "./suiteTests.ts";

/** They ask for the connections to other services, which nothing judges yet. */
const untilConnectionsAreJudged = ["TC-30-01", "TC-30-13", "TC-30-21"];

await suiteTests("30  Governance", Phase30TestSuite.runAllTests, untilConnectionsAreJudged);
// Nothing of the first run may be left.
await suiteTests("30  Governance, again", Phase30TestSuite.runAllTests, untilConnectionsAreJudged);
