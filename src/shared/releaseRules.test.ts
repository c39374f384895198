/*
 * Checks the release rules that server, page and desktop program share: version order, which shops
 * get a release, and reading notes and feed.
 */
import { expect, test } from "vitest";
import { compareVersions, isReleaseForCategory, noteLines, readReleaseFeed } from "./releaseRules.ts";

test.each([
  ["1.0.10", "1.0.9", 1],
  ["v1.0.6", "1.0.5", 1],
  ["1.0.5", "V1.0.5", 0],
  ["1.0.6-beta", "1.0.6", 0],
  ["1.0.5.1", "1.0.5", 1],
  ["", "0.0.1", -1],
  ["2", "1.9.9", 1],
])("version %s against %s", (first, second, sign) => {
  // Only the sign counts, since compareVersions answers with the plain difference of the first
  // unequal parts.
  expect(Math.sign(compareVersions(first, second))).toBe(sign);
});

test("the page looks at three parts only", () => {
  expect(compareVersions("1.0.5.1", "1.0.5", 3)).toBe(0);
});

// The restaurant pair matches by the shared word, KIRANA and RETAIL as one trade, the two swapped
// names once their words are sorted.
test.each([
  ["RESTAURANT_CAFE", "restaurant_bar", true],
  ["KIRANA_STORE", "GENERAL_RETAIL", true],
  ["PHARMACY_MEDICAL", "MEDICAL_PHARMACY", true],
  ["ELECTRONICS_MOBILE", "MOBILE_ELECTRONICS", true],
  ["RESTAURANT", "RETAIL", false],
  [undefined, "RETAIL", true],
  ["", "RETAIL", true],
  ["KIRANA", "ALL", true],
])("a release for %s in a shop of %s", (release, shop, isFor) => {
  expect(isReleaseForCategory(release, shop)).toBe(isFor);
});

test("notes lose the signs before them, and the feed its quotes", () => {
  expect(noteLines("• Faster bills\n- Better khata\r\n\n* More")).toEqual(["Faster bills", "Better khata", "More"]);
  const feed = "version: '1.0.6'\nfiles:\n  - url: Setup.exe\n    sha512: ab==\n    size: 151\npath: Setup.exe\n";
  expect(readReleaseFeed(feed)).toEqual({ version: "1.0.6", sha512: "ab==", path: "Setup.exe", size: 151 });
  // Every field is undefined here, which toEqual treats like a missing one.
  expect(readReleaseFeed("<html>")).toEqual({});
});
