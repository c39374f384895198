/** The staff directory: employees, what their roles allow, sessions, invitations, and who changed what. */
import { useMemo, useState } from "react";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { useSavedToasts } from "../../../ui/page/useSavedToast.ts";
import styles from "./Directory.module.css";
import { DepartmentForm, EmployeeForm, InvitationForm, RoleForm } from "./DirectoryForms.tsx";
import { Employees } from "./Employees.tsx";
import type { Layer } from "./pieces.tsx";
import { type RecordList, RecordLists } from "./RecordLists.tsx";
import { RightsPanel } from "./RightsPanel.tsx";

/**
 * userName and userRole serve only to build the actor that is handed to the engine with each
 * change.
 */
interface StaffDirectoryProps {
  businessId: string;
  userName: string;
  userRole: string;
  onOpenTestRunner(): void;
}

type List = "employees" | RecordList;

/**
 * Keeps two independent states, the chosen list and the open layer. The lists never open a form
 * themselves: they pass a Layer to onOpen, and the matching form or panel is drawn here beside the
 * list.
 */
export function StaffDirectory({ businessId, userName, userRole, onOpenTestRunner }: StaffDirectoryProps) {
  const say = useSavedToasts(4000, "staff-directory");
  // The same object is kept until the name or role changes, so children do not get a new actor on
  // each render. The id is a fixed text; only name and role differ between users.
  const actor = useMemo(() => ({ id: "user_active_actor", name: userName, role: userRole }), [userName, userRole]);
  const [list, setList] = useState<List>("employees");
  // Undefined means nothing is open. One value holds the layer, so opening another replaces it.
  // Editing sets { is: "employee", employee }, while "New employee" leaves employee out and the
  // form receives undefined.
  const [layer, setLayer] = useState<Layer>();
  const close = () => setLayer(undefined);
  const lists = (
    <Chips<List>
      label="Directory"
      items={[
        { value: "employees", label: "Employees" },
        { value: "roles", label: "Roles" },
        { value: "sessions", label: "Sessions" },
        { value: "invitations", label: "Invitations" },
        { value: "log", label: "Log" },
      ]}
      value={list}
      onChange={setList}
    />
  );
  // setLayer can serve as onOpen directly because a Layer is an object; React would call a
  // function passed to it instead of storing it. onOpenTestRunner stays out, as only Employees
  // takes it.
  const common = { businessId, actor, say, onOpen: setLayer };

  return (
    <>
      <p className={styles.notice}>
        Sign-in and module rights are set under Logins, pay under Haziri. This directory only records people, roles and
        invitations; nothing is sent.
      </p>
      <div className={styles.lists}>{lists}</div>
      {list === "employees" ? (
        <Employees {...common} onOpenTestRunner={onOpenTestRunner} />
      ) : (
        <RecordLists {...common} list={list} />
      )}
      {layer?.is === "employee" && (
        <EmployeeForm businessId={businessId} actor={actor} employee={layer.employee} say={say} onClose={close} />
      )}
      {layer?.is === "role" && <RoleForm businessId={businessId} actor={actor} say={say} onClose={close} />}
      {layer?.is === "invitation" && <InvitationForm businessId={businessId} actor={actor} say={say} onClose={close} />}
      {layer?.is === "department" && <DepartmentForm businessId={businessId} say={say} onClose={close} />}
      {layer?.is === "rights" && <RightsPanel businessId={businessId} employeeId={layer.employeeId} onClose={close} />}
    </>
  );
}
