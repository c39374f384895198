import { expect, test } from "vitest";
import { cornerBeside } from "./freeCorner.ts";

const toast = { width: 334, height: 46 };
const counter = { width: 1366, height: 768 };
const box = (left: number, top: number, right: number, bottom: number) => ({ left, top, right, bottom });

test.each([
  ["nothing there", counter, [], { right: 12, bottom: 12 }],
  ["beside a bill panel", counter, [box(1026, 586, 1366, 768)], { right: 352, bottom: 12 }],
  ["above a phone's bottom bar", { width: 360, height: 740 }, [box(0, 616, 360, 684)], { right: 12, bottom: 136 }],
  ["above a dialog's foot", counter, [box(223, 700, 1143, 768)], { right: 12, bottom: 80 }],
  [
    "beside the panel and above the bar",
    counter,
    [box(1026, 586, 1366, 768), box(250, 700, 1026, 768)],
    { right: 352, bottom: 80 },
  ],
  ["not moved by a total elsewhere", counter, [box(266, 186, 575, 278)], { right: 12, bottom: 12 }],
])("a toast finds its place: %s", (_name, view, boxes, place) => {
  expect(cornerBeside(toast, boxes, view)).toEqual(place);
});
