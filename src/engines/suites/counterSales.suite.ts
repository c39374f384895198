/*
 * Runs the till's cases for one fixed business under the label 7A.
 */
import { runPhase7aTests } from "./counterSales.ts";
import { suiteTests } from "./suiteTests.ts";

await suiteTests("7A  Point of sale", () => runPhase7aTests("biz_delhi_retail_01"));
