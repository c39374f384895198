import { expect, test } from "vitest";
import { profileOf } from "./person.ts";
import type { PayrollStaffProfile } from "./types.ts";

const profile = (id: string, name: string, phone: string, linkedStaffAccountId?: string): PayrollStaffProfile => ({
  id,
  name,
  phone,
  linkedStaffAccountId,
  roleType: "WAITER",
  roleLabel: "Waiter / Steward",
  joinedDate: "2026-11-01",
  rateMode: "DAILY",
  perDayRate: 333,
  weeklySalary: 2331,
  monthlySalary: 9990,
});
const ravi = profile("p1", "Ravi", "98261 00001");
const suresh = profile("p2", "Suresh Kumar", "98261 00002", "somebody");

test.each([
  ["the name of somebody with a login of his own", { fullName: "Suresh Kumar" }, undefined],
  ["a name that two people have", { fullName: "ramesh" }, undefined],
  ["a phone written another way", { phoneNumber: "+91 98261-00001", fullName: "Ramesh" }, "p1"],
  ["the linked login before all", { memberId: "somebody", phoneNumber: "9826100001" }, "p2"],
])("%s finds the right profile or none", (_, person, id) => {
  const team = [ravi, suresh, profile("p3", "Ramesh", ""), profile("p4", "Ramesh", "")];
  expect(profileOf(team, person)?.id).toBe(id);
});
