import { expect, test } from "vitest";
import { findAccount, khataNameOf } from "./khata.ts";

const accounts = [
  { id: "c", name: "Suresh  Kumar", phone: "98XXXXXXXX" },
  { id: "b", name: "Ramesh", phone: "+91 90000 00002" },
  { id: "a", name: "Ramesh", phone: "9000000001" },
  { id: "d", name: "Gopal", phone: "0000000000" },
];

test.each([
  ["the id before all", { id: "a", name: "Suresh Kumar", phone: "9000000002" }, "a"],
  ["the mobile over the whole list, whatever the name", { name: "R. Lal", phone: "090000-00001" }, "a"],
  ["nobody, when only the name is equal and both have a mobile", { name: "Ramesh", phone: "9000000003" }, undefined],
  ["the name, when the account has no mobile", { name: " suresh kumar", phone: "9000000009" }, "c"],
  ["the name, when none was given", { name: "RAMESH", phone: "" }, "b"],
  ["nobody, when both only filled the field", { name: "Sita", phone: "0000000000" }, undefined],
  ["the name, when it is theirs, too", { name: "gopal", phone: "0000000000" }, "d"],
  ["nobody, when only one of them has a mobile", { name: "Gopal", phone: "9000000004" }, undefined],
  ["nobody, when only the other has a mobile", { name: "Ramesh", phone: "0000000000" }, undefined],
  ["nobody for a passing customer", { name: "Walk-in Customer (Grahak)", phone: "" }, undefined],
])("udhaar is booked on %s", (_, person, id) => expect(findAccount(accounts, person)?.id).toBe(id));

test("a passing customer's account is named by the mobile, or not opened", () => {
  expect(khataNameOf({ name: "Walk-in Guest", phone: "98260 41200" })).toBe("Customer 98260 41200");
  expect(khataNameOf({ name: "Walk-in Customer", phone: "98XXXXXXXX" })).toBe("");
  // Where ten digits are enough for credit, it must stand somewhere.
  expect(khataNameOf({ name: "", phone: "0000000000" })).toBe("Customer 0000000000");
});
