/*
 * Shows one employee's resolved permissions in a dialog, with his status, scopes and roles above
 * the list. It changes nothing and keeps no state: the engine is read again at each render.
 */
import { Check } from "lucide-react";
import { StaffRbacEngine as staff } from "../../../engines/staffRoles/index.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import styles from "./Directory.module.css";
import { EmployeeState } from "./pieces.tsx";

interface RightsPanelProps {
  businessId: string;
  employeeId: string;
  onClose(): void;
}

/** What an employee's roles allow him at this moment. */
export function RightsPanel({ businessId, employeeId, onClose }: RightsPanelProps) {
  // This call takes the employee first and the business second, while getEmployeeById below takes
  // them the other way round. Both are strings, so the compiler would not notice a swap.
  const rights = staff.resolveEffectivePermissions(employeeId, businessId);
  return (
    <Dialog title={staff.getEmployeeById(businessId, employeeId)?.displayName ?? employeeId} onClose={onClose}>
      <Details
        items={[
          ["Status:", <EmployeeState key="status" status={rights.status} />],
          ["Branch Scope:", rights.branchScope || "All Branches"],
          ["Counter Scope:", rights.counterScope || "All Counters"],
          ["Assigned Roles:", rights.roles.join(", ")],
        ]}
      />
      <h3>Granted Permissions ({rights.permissions.length})</h3>
      <ul className={styles.granted}>
        {rights.permissions.map((id) => (
          <li key={id}>
            <Check size={16} aria-hidden /> {id}
          </li>
        ))}
      </ul>
    </Dialog>
  );
}
