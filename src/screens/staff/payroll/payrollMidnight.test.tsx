import { act, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, expect, test } from "vitest";
import { StaffPayrollEngine } from "../../../engines/staff/staffPayrollEngine.ts";
import { setClock } from "../../../shared/clock.ts";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import { StaffPayrollScreen } from "./StaffPayrollScreen.tsx";

const shop = "biz_payroll_midnight";
afterEach(() => setClock());

test("a register that stood open overnight marks who came this morning", async () => {
  setClock(() => new Date(2026, 11, 31, 22, 0).getTime());
  StaffPayrollEngine.upsertStaffMember(shop, { name: "Ramesh", rateMode: "DAILY", perDayRate: 500 } as never);
  render(<StaffPayrollScreen businessId={shop} />, { wrapper: KitProvider });

  setClock(() => new Date(2027, 0, 1, 9, 0).getTime());
  act(() => void window.dispatchEvent(new Event("focus")));
  await userEvent.click(screen.getByRole("button", { name: /^Ramesh: Present/ }));
  expect(StaffPayrollEngine.getState(shop).attendanceMarks).toMatchObject([{ date: "2027-01-01", status: "PRESENT" }]);
});
