/*
 * Shows the shop's employees with search, filters, header buttons and a set of tools on each row.
 * useDirectory holds the search and filter values and runs the query against the staff engine; the
 * rows it finds go to Directory with one of two column sets, wide or phone. A row's tools either
 * ask the parent to open a layer through onOpen, or change the engine through tried, which turns
 * the outcome into a toast. No handler here reloads the rows after a change: that rests on the
 * update event handed to useDirectory.
 */
import { Button } from "@mantine/core";
import { Archive, Pencil, Plus, ShieldCheck, UserCheck, UserX } from "lucide-react";
import type { ReactNode } from "react";
import {
  type EmployeeProfile,
  type EmployeeStatus,
  isOfTheShop,
  isSampleEmployee,
  STAFF_ROLES_UPDATED_EVENT,
  StaffRbacEngine as staff,
} from "../../../engines/staffRoles/index.ts";
import { dmy, time12 } from "../../../shared/days.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useDirectory } from "../../../ui/kit/hooks/useDirectory.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { SelfTest } from "../../../ui/kit/layers/SelfTest.tsx";
import { type Column, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { type Choices, Directory } from "../../../ui/kit/lists/Directory.tsx";
import styles from "./Directory.module.css";
import { EmployeeState, type ListProps, RowKey, tones, tried } from "./pieces.tsx";

export function Employees({
  businessId,
  actor,
  say,
  onOpen,
  onOpenTestRunner,
}: ListProps & { onOpenTestRunner(): void }) {
  const isNarrow = useNarrow();
  // The starting values, "ALL" and the empty strings, reach the engine unchanged and are also the
  // first choice of each filter below, so the two places must stay in step. isOfTheShop is applied
  // after the engine's own search, so a row must pass both.
  const found = useDirectory(
    { search: "", status: "ALL" as EmployeeStatus | "ALL", departmentId: "", roleId: "" },
    ({ search, status, departmentId, roleId }) => ({
      rows: staff.getEmployees(businessId, { searchQuery: search, status, departmentId, roleId }).filter(isOfTheShop),
      totalPages: undefined,
    }),
    STAFF_ROLES_UPDATED_EVENT,
  );
  const departments = staff.getDepartments(businessId);
  const roles = staff.getRoles(businessId);
  // Serves both directions: an ACTIVE row passes INACTIVE and an INACTIVE row passes ACTIVE. The
  // two keys take the same place in the row, which is why restSpot has to come before the change.
  const setStatus = (employee: EmployeeProfile, status: EmployeeStatus) => {
    // The second tap would undo the first.
    restSpot();
    // The engine call is wrapped in a function because tried must run it inside its own try;
    // called directly here, a throw would escape the click handler and no toast would appear.
    tried(
      say,
      () => staff.changeEmployeeStatus(businessId, employee.employeeId, status, actor),
      `Employee status updated to ${status}.`,
      "Failed to change status.",
    );
  };
  // Once the status is ARCHIVED, none of the three status conditions in deedsOf holds, so the row
  // keeps only its permissions and edit keys.
  const archive = ({ employeeId }: EmployeeProfile) =>
    tried(
      say,
      () => staff.archiveEmployee(businessId, employeeId, actor, "Archived via staff dashboard"),
      "Employee successfully archived (historical records preserved).",
      "Failed to archive employee.",
    );

  // Both column sets draw their tools from here, so a rule changed here holds for wide and phone
  // alike. ACTIVE and INACTIVE rows get four keys, SUSPENDED gets three because it has neither
  // Deactivate nor Reactivate, and ARCHIVED gets two.
  const deedsOf = (employee: EmployeeProfile) => (
    <span className={styles.deeds}>
      <RowKey
        title="View Effective Permissions"
        icon={ShieldCheck}
        onClick={() => onOpen({ is: "rights", employeeId: employee.employeeId })}
      />
      <RowKey title="Edit Profile & Roles" icon={Pencil} onClick={() => onOpen({ is: "employee", employee })} />
      {employee.status === "ACTIVE" && (
        <RowKey title="Deactivate" icon={UserX} onClick={() => setStatus(employee, "INACTIVE")} />
      )}
      {employee.status === "INACTIVE" && (
        <RowKey title="Reactivate" icon={UserCheck} onClick={() => setStatus(employee, "ACTIVE")} />
      )}
      {employee.status !== "ARCHIVED" && (
        <RowKey title="Archive Staff" icon={Archive} onClick={() => archive(employee)} />
      )}
    </span>
  );
  // The filter keys must match the names in the query values above. The status choices come from
  // the keys of tones, so a status added there also turns up in the filter.
  return (
    <Directory
      title="Employees"
      label="Employees"
      actions={
        <>
          <SelfTest businessId={businessId} label="Test suite" onClick={onOpenTestRunner} />
          <Button variant="default" onClick={() => onOpen({ is: "department" })}>
            Add department
          </Button>
          <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => onOpen({ is: "employee" })}>
            New employee
          </Button>
        </>
      }
      list={found}
      search="Name, code, phone"
      filters={{
        status: [["ALL", "All statuses"], ...Object.keys(tones).map((status) => [status, status] as const)],
        departmentId: [["", "All departments"], ...departments.map((one) => [one.departmentId, one.name] as const)],
        roleId: [["", "All roles"], ...roles.map(({ roleId, name }) => [roleId, name] as const)] as Choices,
      }}
      columns={isNarrow ? phoneColumns(deedsOf) : columnsOf(businessId, deedsOf)}
      onOpen={({ employeeId }) => onOpen({ is: "rights", employeeId })}
      rows={found.answer.rows}
      keyOf={({ employeeId }) => employeeId}
      empty={{ text: "Koi employee nahi mila", narrowedHint: "Search ya filter badal kar dekhein." }}
    />
  );
}

/**
 * The column builders stand outside the component and cannot reach actor, say or onOpen, so the
 * finished tools are handed in as a function.
 */
type DeedsOf = (employee: EmployeeProfile) => ReactNode;

/**
 * Departments and roles are read once for each build of the columns and shared by all cells,
 * instead of being fetched again for each row.
 */
function columnsOf(businessId: string, deedsOf: DeedsOf): Column<EmployeeProfile>[] {
  const departments = staff.getDepartments(businessId);
  const roles = staff.getRoles(businessId);
  return [
    {
      key: "person",
      label: "Employee",
      // Indexing an empty string gives undefined, so the fallback keeps that word out of the
      // initials: "Asha" with an empty last name gives "A".
      cell: ({ firstName, lastName, displayName, email, phone }) => (
        <NameCell
          icon={<span className={styles.initials}>{`${firstName[0] ?? ""}${lastName[0] ?? ""}`}</span>}
          name={displayName}
        >
          {email} • {phone}
        </NameCell>
      ),
    },
    { key: "code", label: "Code", tight: true, cell: ({ employeeCode }) => employeeCode },
    {
      key: "roles",
      label: "Roles",
      // Names follow the order of the shop's role list, not the order of assignment: with roles A,
      // B and assigned ids of B, A the cell reads "A, B". An id without a matching role is left
      // out.
      cell: ({ assignedRoleIds }) =>
        roles
          .filter(({ roleId }) => assignedRoleIds.includes(roleId))
          .map(({ name }) => name)
          .join(", "),
    },
    {
      key: "work",
      label: "Designation",
      width: "13rem",
      // An empty title also falls back, because of ||. The department falls back only when no
      // department matches the id, because of ??.
      cell: ({ designationTitle, departmentId }) => (
        <NameCell name={designationTitle || "Staff Member"}>
          {departments.find((department) => department.departmentId === departmentId)?.name ?? "General Operations"}
        </NameCell>
      ),
    },
    {
      key: "place",
      label: "Scope",
      // A missing or empty id means no restriction and is shown as all branches or all counters;
      // otherwise the id itself is shown, not a name.
      cell: ({ branchId, counterId }) => (
        <NameCell name={branchId ? `Branch: ${branchId}` : "All Branches"}>
          {counterId ? `Counter: ${counterId}` : "All Counters"}
        </NameCell>
      ),
    },
    {
      key: "status",
      label: "Status",
      // The sample mark takes the place of the status, so an INACTIVE sample still reads SAMPLE
      // here while its tools follow the real status.
      cell: (employee) =>
        isSampleEmployee(employee) ? <StateBadge>SAMPLE</StateBadge> : <EmployeeState status={employee.status} />,
    },
    {
      key: "seen",
      label: "Last active",
      tight: true,
      cell: (employee) => {
        // The sample test comes before the date is looked at, so a sample row shows the dash even
        // if it carries a lastActiveAt.
        const { lastActiveAt } = employee;
        if (isSampleEmployee(employee)) return "–";
        return lastActiveAt ? <NameCell name={dmy(lastActiveAt)}>{time12(lastActiveAt)}</NameCell> : "Never logged in";
      },
    },
    {
      key: "deeds",
      label: "",
      cell: deedsOf,
    },
  ];
}

/**
 * Needs no businessId because it looks up no names: roles, scope and last activity are left out on
 * a narrow screen. The phone values give a column its place in the narrow layout.
 */
const phoneColumns = (deedsOf: DeedsOf): Column<EmployeeProfile>[] => [
  { key: "person", label: "Employee", phone: "name", cell: ({ displayName }) => displayName },
  { key: "code", label: "Code", phone: "beside", cell: ({ employeeCode }) => employeeCode },
  { key: "status", label: "Status", cell: (one) => (isSampleEmployee(one) ? "SAMPLE" : one.status) },
  { key: "work", label: "Designation", cell: ({ designationTitle }) => designationTitle || "Staff Member" },
  { key: "deeds", label: "", phone: "tools", cell: deedsOf },
];
