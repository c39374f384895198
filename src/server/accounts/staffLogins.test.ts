import { expect, test } from "vitest";
import { parseAccessLevel, readStaffLogin } from "./staffLogins.ts";

test.each([
  ["partner admin", "CO_ADMIN"],
  ["KOT helper", "CHEF_KITCHEN"],
  ["STAFF_MANAGER", "MANAGER"],
  ["OWNER", "CASHIER"],
  [undefined, "CASHIER"],
])("the level %s is read as %s", (text, level) => {
  expect(parseAccessLevel(text)).toBe(level);
});

test.each([
  [{ identifier: "098270 41200" }, "", "+919827041200"],
  [{ identifier: "Ravi Ji" }, "raviji@staff.quenvo.local", ""],
  [{ identifier: "Ravi@Example.in", phone: "9827041200" }, "ravi@example.in", "+919827041200"],
  [{ username: "ravi", phone: "123" }, "ravi@staff.quenvo.local", ""],
  [{ identifier: "रवि" }, "", ""],
])("the login %o is kept as %s %s", (body, email, phone) => {
  expect(readStaffLogin(body)).toMatchObject({ email, phone });
});
