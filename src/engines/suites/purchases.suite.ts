/*
 * Sees that the shop has a supplier before the purchase cases look one up.
 */
import { ensureSupplier, runPhase8aTests } from "./purchases.ts";
import { suiteTests } from "./suiteTests.ts";

ensureSupplier("biz_delhi_retail_01");
await suiteTests("8A  Purchase foundation", () => runPhase8aTests());
