/*
 * Runs isSafeLinkUrl over lists of addresses that share one expected verdict.
 */
import { expect, test } from "vitest";
import { isSafeLinkUrl } from "./safeLink.ts";

test.each([
  [true, ["/offers", "  /offers ", "https://a.example/x", "HTTPS://A.example"]],
  [
    false,
    ["//evil.example", "/\\evil.example", "/\t/evil.example", "/x?<script", "/x?onerror=", "JavaScript:alert(1)"],
  ],
  [false, ["data:text/html,x", "vbscript:x", "ftp://a.example", "mailto:a@b.example", "a.example", "", " ", 7, null]],
])("safe is %s for all of %j", (isSafe, addresses) => {
  // Keeps the addresses judged otherwise than expected, so a failure names them.
  expect(addresses.filter((address) => isSafeLinkUrl(address) !== isSafe)).toEqual([]);
});
