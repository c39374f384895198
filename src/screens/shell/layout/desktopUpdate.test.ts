import { expect, test } from "vitest";
import { barPercent, updateText } from "./desktopUpdate.ts";

test("a download tells its progress and speed; a program that is up to date says nothing", () => {
  const downloading = (bytesPerSecond: number) => updateText({ status: "downloading", percent: 45, bytesPerSecond });
  expect(downloading(2_500_000)).toContain("45% (2.38 MB/s)");
  expect(downloading(900_000)).toContain("45% (879 KB/s)");
  expect(updateText({ status: "downloading" })).toMatch(/ 0%$/);
  expect(updateText({ status: "up-to-date" })).toBeNull();
  expect([undefined, 0, 45, 130].map(barPercent)).toEqual([2, 2, 45, 100]);
});
