import { expect, test } from "vitest";
import { afterHearing, barPercent, updateText } from "./desktopUpdate.ts";

test("a download tells its progress and speed; a program that is up to date says nothing", () => {
  const downloading = (bytesPerSecond: number) => updateText({ status: "downloading", percent: 45, bytesPerSecond });
  expect(downloading(2_500_000)).toContain("45% (2.38 MB/s)");
  expect(downloading(900_000)).toContain("45% (879 KB/s)");
  expect(updateText({ status: "downloading" })).toMatch(/ 0%$/);
  expect(updateText({ status: "up-to-date" })).toBeNull();
  expect([undefined, 0, 45, 130].map(barPercent)).toEqual([2, 2, 45, 100]);
});

test("a check that nobody asked for shows nothing unless it finds something; a download tells its end", () => {
  const hear = (...heard: string[]) =>
    heard.map((status) => ({ status })).reduce(afterHearing, undefined as ReturnType<typeof afterHearing>)?.status;
  expect(hear("checking", "error")).toBeUndefined();
  expect(hear("checking", "available", "checking", "error")).toBe("available");
  expect(hear("downloading", "error", "checking")).toBe("error");
  expect(hear("downloading", "error", "checking", "up-to-date")).toBe("up-to-date");
});
