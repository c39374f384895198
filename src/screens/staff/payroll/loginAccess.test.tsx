import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { StaffPayrollEngine } from "../../../engines/staff/staffPayrollEngine.ts";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import { CounterStaffEngine, type StaffAccountRecord } from "../../../utils/counterStaffEngine/index.ts";
import { LoginAccessForm } from "./LoginAccessForm.tsx";
import type { Payroll } from "./usePayroll.ts";

test("a grocer's helper is given what stands ticked, and no kitchen", async () => {
  const businessId = "biz_grocer";
  const profile = StaffPayrollEngine.upsertStaffMember(businessId, {
    name: "Chotu",
    phone: "9826041200",
    roleType: "HELPER",
  } as never);
  const add = vi
    .spyOn(CounterStaffEngine, "addVerifiedStaff")
    .mockResolvedValue({ id: "login_1" } as StaffAccountRecord);
  const payroll = { businessId, loginOf: () => undefined, say: { success: vi.fn() } } as unknown as Payroll;
  render(<LoginAccessForm payroll={payroll} profile={profile} onSaved={vi.fn()} onClose={vi.fn()} />, {
    wrapper: KitProvider,
  });
  await userEvent.type(screen.getByLabelText(/^Password/), "4321");
  await userEvent.click(screen.getByRole("checkbox", { name: /Inventory/ }));
  await userEvent.click(screen.getByRole("button", { name: "Create login" }));
  expect(add.mock.lastCall?.[1]).toMatchObject({ accessLevel: "HELPER", allowedModules: ["INVENTORY_STOCK"] });
});
