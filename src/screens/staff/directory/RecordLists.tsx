/** Roles, sessions, invitations and the log, each as a plain table. */
import { Button } from "@mantine/core";
import { Plus, Trash2 } from "lucide-react";
import { STAFF_ROLES_UPDATED_EVENT, StaffRbacEngine as staff } from "../../../engines/staffRoles/index.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { countOf } from "../../../shared/words.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { DataTable, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import styles from "./Directory.module.css";
import { type ListProps, RowKey, tried } from "./pieces.tsx";

/**
 * A name added here needs a table in the lookup of RecordLists and a chip in StaffDirectory, whose
 * own list type extends this one.
 */
export type RecordList = "roles" | "sessions" | "invitations" | "log";

/**
 * Draws the one table that list names and passes it all the other props. The tables read the
 * engine while rendering and subscribe to nothing themselves, so they rely on the useStore call
 * here to be drawn again after a change.
 */
export function RecordLists({ list, ...props }: ListProps & { list: RecordList }) {
  // The capital letter matters: JSX takes a lowercase name for an HTML tag. The lookup object is
  // new on each render but its components are not, so React keeps the table mounted until list
  // changes.
  const Table = { roles: Roles, sessions: Sessions, invitations: Invitations, log: Log }[list];
  // Every change is logged, so the newest entry tells when to read again.
  useStore(() => staff.getStaffAuditLog(props.businessId)[0]?.logId, STAFF_ROLES_UPDATED_EVENT);
  return (
    <div className={styles.page}>
      <Table {...props} />
    </div>
  );
}

/**
 * All four tables accept the same props, though some use fewer, so that RecordLists can render
 * whichever it picked with a single spread.
 */
type TableProps = ListProps;

/**
 * Falls back to the id when the engine finds no employee, so the row still says whom it belongs
 * to. An empty display name is kept, since ?? replaces only null and undefined.
 */
const nameOf = (businessId: string, employeeId: string) =>
  staff.getEmployeeById(businessId, employeeId)?.displayName ?? employeeId;

/**
 * Lists system and custom roles together; isSystem decides both the badge and whether a row can be
 * deleted.
 */
function Roles({ businessId, actor, say, onOpen }: TableProps) {
  // If the engine throws, tried shows an error toast instead of the success text. The list is not
  // touched here; it follows from the engine's next read.
  const remove = (roleId: string) =>
    tried(
      say,
      () => staff.deleteCustomRole(businessId, roleId, actor),
      "Custom role removed.",
      "Failed to delete role.",
    );
  return (
    <>
      <Button
        className={styles.add}
        leftSection={<Plus size={18} aria-hidden />}
        onClick={() => onOpen({ is: "role" })}
      >
        New custom role
      </Button>
      <DataTable
        label="Roles"
        rows={staff.getRoles(businessId)}
        keyOf={({ roleId }) => roleId}
        columns={[
          {
            key: "name",
            label: "Role",
            phone: "name",
            cell: ({ name, description }) => <NameCell name={name}>{description}</NameCell>,
          },
          {
            key: "kind",
            label: "Kind",
            phone: "badge",
            cell: ({ isSystem }) => (
              <StateBadge tone={isSystem ? "gray" : "blue"}>{isSystem ? "System" : "Custom"}</StateBadge>
            ),
          },
          {
            key: "rights",
            label: "Permissions",
            number: true,
            // Counts the entries in the role's own permission list; what an employee ends up with
            // is resolved separately in RightsPanel.
            cell: ({ permissions }) => countOf(permissions.length, "permission"),
          },
          {
            key: "deeds",
            label: "",
            phone: "tools",
            // For a system role the expression is false, which React draws as nothing, so the cell
            // stays empty.
            cell: ({ roleId, isSystem }) =>
              !isSystem && <RowKey title="Delete Role" icon={Trash2} onClick={() => remove(roleId)} />,
          },
        ]}
      />
    </>
  );
}

/**
 * Reverses the engine's order, so the last session in its list comes first. toReversed returns a
 * copy; reverse would reorder the array the engine handed out.
 */
function Sessions({ businessId, actor, say }: TableProps) {
  const revoke = (sessionId: string) =>
    tried(
      say,
      () => staff.revokeStaffSession(businessId, sessionId, actor),
      "Session revoked.",
      "Failed to revoke session.",
    );
  return (
    <DataTable
      label="Sessions"
      rows={staff.getStaffSessions(businessId).toReversed()}
      keyOf={({ sessionId }) => sessionId}
      empty={<EmptyText>Abhi koi session record nahi hai</EmptyText>}
      columns={[
        {
          key: "device",
          label: "Device",
          phone: "name",
          // The name is looked up at each render, so a renamed employee appears under the new name
          // on old sessions too.
          cell: ({ employeeId, deviceName, browser }) => (
            <NameCell name={nameOf(businessId, employeeId)}>
              {deviceName} · {browser}
            </NameCell>
          ),
        },
        { key: "since", label: "Since", tight: true, cell: ({ loginAt }) => dateTimeText(loginAt) },
        {
          key: "state",
          label: "State",
          phone: "badge",
          cell: ({ isActive }) => (
            <StateBadge tone={isActive ? "green" : "gray"}>{isActive ? "ACTIVE" : "ENDED"}</StateBadge>
          ),
        },
        {
          key: "deeds",
          label: "",
          phone: "tools",
          // Ended sessions stay in the list as a record but get no key, so revoke is offered only
          // while isActive is true.
          cell: ({ sessionId, isActive }) =>
            isActive && <RowKey title="Revoke Session" icon={Trash2} onClick={() => revoke(sessionId)} />,
        },
      ]}
    />
  );
}

/**
 * Shows invitations of every status, in reverse of the engine's order and from a copy, as Sessions
 * does. The key and the yellow badge both depend on the status being exactly PENDING.
 */
function Invitations({ businessId, actor, say, onOpen }: TableProps) {
  // Only the PENDING rows reach this, and the engine may still refuse by throwing, which ends in
  // the error toast.
  const cancel = (invitationId: string) =>
    tried(
      say,
      () => staff.cancelInvitation(businessId, invitationId, actor),
      "Invitation cancelled.",
      "Failed to cancel invitation.",
    );
  return (
    <>
      <Button
        className={styles.add}
        leftSection={<Plus size={18} aria-hidden />}
        onClick={() => onOpen({ is: "invitation" })}
      >
        Record invitation
      </Button>
      <DataTable
        label="Invitations"
        rows={staff.getInvitations(businessId).toReversed()}
        keyOf={({ invitationId }) => invitationId}
        empty={
          <EmptyText hint="Yahan sirf record rehta hai, koi message nahi jaata.">Koi invitation nahi hai</EmptyText>
        }
        columns={[
          {
            key: "who",
            label: "Person",
            phone: "name",
            cell: ({ fullName, email }) => <NameCell name={fullName}>{email}</NameCell>,
          },
          { key: "until", label: "Valid until", tight: true, cell: ({ expiresAt }) => dateTimeText(expiresAt) },
          {
            key: "state",
            label: "State",
            phone: "badge",
            // The badge follows the stored status alone; expiresAt is shown in its own column and
            // is not compared with the clock here.
            cell: ({ status }) => <StateBadge tone={status === "PENDING" ? "yellow" : "gray"}>{status}</StateBadge>,
          },
          {
            key: "deeds",
            label: "",
            phone: "tools",
            cell: ({ invitationId, status }) =>
              status === "PENDING" && (
                <RowKey title="Cancel Invitation" icon={Trash2} onClick={() => cancel(invitationId)} />
              ),
          },
        ]}
      />
    </>
  );
}

/**
 * Keeps the engine's order, unlike sessions and invitations: RecordLists takes entry 0 as the
 * newest, so reversing here would put the oldest on top. It has no tools column, so entries can
 * only be read.
 */
const Log = ({ businessId }: TableProps) => (
  <DataTable
    label="Log"
    rows={staff.getStaffAuditLog(businessId)}
    keyOf={({ logId }) => logId}
    columns={[
      { key: "what", label: "What", phone: "name", cell: ({ details }) => details },
      { key: "who", label: "By", cell: ({ actorName }) => actorName },
      { key: "when", label: "When", tight: true, phone: "time", cell: ({ timestamp }) => dateTimeText(timestamp) },
    ]}
  />
);
