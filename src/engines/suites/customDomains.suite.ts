import { runPhase24Tests } from "./customDomains.ts";
import { suiteTests } from "./suiteTests.ts";

// Nobody has put the sample domain's proof into the DNS.
await suiteTests("24  Custom domains", runPhase24Tests, ["TC-CC-29"]);
