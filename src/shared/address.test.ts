import { expect, test } from "vitest";
import { addressFromLine, oneLineAddress } from "./address.ts";

test.each([
  "12 MG Road, Indore",
  "Gandhi Chowk",
  "",
  "Shop 4, Near Temple, Main Road, Ujjain",
  "5 MG Road, Indore, Madhya Pradesh, 452001",
])("%j comes back from its fields as it was", (line) => expect(oneLineAddress(addressFromLine(line))).toBe(line));

test("fields known before tell a line's parts apart, and leave nothing beside a new address", () => {
  const known = { ...addressFromLine("Main Road, Ujjain"), state: "Madhya Pradesh", postalCode: "456001" };
  expect(addressFromLine(oneLineAddress(known), known)).toBe(known);
  expect(addressFromLine("5 MG Road, Indore, Madhya Pradesh, 452001")).toMatchObject({
    addressLine1: "5 MG Road",
    city: "Indore",
    state: "Madhya Pradesh",
    postalCode: "452001",
  });
  const moved = "12 Sarafa, Near Rajwada, Indore";
  expect(oneLineAddress(addressFromLine(moved, { ...known, addressLine2: "Palasia" }))).toBe(moved);
  expect(["Station Road, Dewas", "Indore", "12 MG Road", ""].map((line) => addressFromLine(line).city)).toEqual([
    "Dewas",
    "Indore",
    "India",
    "India",
  ]);
});
