/*
 * Draws the badges that tell how a person stands: one if he has left, with the day when it is
 * known, and one for his login. Whether he works and whether a login is found are settled
 * separately and then combined. Someone still working without a login gets a badge saying so;
 * someone who left without one gets just the first.
 */
import { dayText } from "../../../shared/days.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import type { PayrollStaffProfile } from "../../../utils/payroll/index.ts";
import { isWorking } from "./payrollRules.ts";
import type { Payroll } from "./usePayroll.ts";

/** Whether somebody still works here, and what his login allows: who has left must not stay signed in unseen. */
export function PersonState({ payroll, staff }: { payroll: Payroll; staff: PayrollStaffProfile }) {
  const login = payroll.loginOf(staff)?.login;
  const hasLeft = !isWorking(staff);
  const isOpen = login?.status === "ACTIVE";
  // For somebody who has left, an active login is red and any other gray. For somebody working,
  // active is green and any other yellow.
  const tone = hasLeft ? (isOpen ? "red" : "gray") : isOpen ? "green" : "yellow";
  return (
    <>
      {hasLeft && <StateBadge>Inactive{staff.leftDate && ` (${dayText(staff.leftDate)})`}</StateBadge>}
      {login && (
        <StateBadge tone={tone}>
          Login: {login.status} ({login.allowedModules.length} modules)
        </StateBadge>
      )}
      {!login && !hasLeft && <StateBadge>No App Login Yet</StateBadge>}
    </>
  );
}
