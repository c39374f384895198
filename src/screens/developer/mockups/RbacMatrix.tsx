/*
 * Shows which super-admin role holds which permission, computed on each render from two constant
 * tables. The one piece of state is the code of the chosen role: pressing a role's button stores
 * it, and the next render looks the role up for the description line and marks the table rows that
 * this role holds. The tick columns don't depend on that choice, because each cell asks for the
 * role of its own column. Nothing is loaded, sent or saved, so a fresh mount starts at SUPER_ADMIN
 * again.
 */
import { CircleCheck, CircleX, ShieldCheck } from "lucide-react";
import { useState } from "react";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import styles from "./Mockups.module.css";

/**
 * Each entry is permission code, label, category, in the order in which the rows are drawn. The
 * code is also the React key of its row, so it must stay unique. "as const" keeps the entries as
 * three-part tuples, which lets the callbacks below take them apart by position. A new entry
 * reaches SUPER_ADMIN by itself; the other two roles show "No" for it until their own lists name
 * its code.
 */
const adminPermissionCatalog = [
  ["clients.view", "View Client List & Profiles", "Client Management"],
  ["clients.manage", "Create & Edit Client Metadata", "Client Management"],
  ["clients.suspend", "Suspend or Reactivate Client", "Account Lifecycle"],
  ["impersonation.use", "Initiate Support Impersonation", "Customer Support"],
  ["audit.view", "Inspect System Audit Logs", "Security & Audit"],
  ["system.manage", "Global Platform Configs", "System Governance"],
] as const;

/**
 * One role is drawn twice from the same object: as a button above the table and as a column in it.
 */
interface AdminRole {
  /**
   * Serves as React key, as column heading and as the value kept in state, so two roles must not
   * share one.
   */
  code: "SUPER_ADMIN" | "ADMIN" | "SUPPORT";
  name: string;
  description: string;
  /**
   * Plain strings, so the compiler doesn't compare them with the catalog. A misspelt code would
   * still be counted on the role's button but would tick no row.
   */
  permissions: readonly string[];
}

/**
 * The order here is the order of the buttons and of the columns, and the first entry is the
 * fallback when a lookup finds nothing. SUPER_ADMIN maps over the catalog while the module loads,
 * so the catalog has to be declared above. With the present six entries the buttons read 6, 4 and
 * 2 permissions.
 */
const adminRoles: readonly AdminRole[] = [
  {
    code: "SUPER_ADMIN",
    name: "Super Administrator",
    description: "Runs the platform and may do everything, also what is added later.",
    permissions: adminPermissionCatalog.map(([code]) => code),
  },
  {
    code: "ADMIN",
    name: "Administrator",
    description: "Looks after the client businesses and changes no settings of the platform.",
    permissions: ["clients.view", "clients.manage", "clients.suspend", "audit.view"],
  },
  {
    code: "SUPPORT",
    name: "Support",
    description: "Helps a client with his own screens, for a written reason.",
    permissions: ["clients.view", "impersonation.use"],
  },
];

/**
 * The role's code is tested first, so SUPER_ADMIN holds whatever string is asked for and its own
 * list only feeds the count on its button. Other roles need an exact match: for SUPPORT,
 * "impersonation.use" gives true and "audit.view" gives false.
 */
const holds = ({ code, permissions }: AdminRole, permission: string): boolean =>
  code === "SUPER_ADMIN" || permissions.includes(permission);

/**
 * Takes no props. Two loops over the roles, one for the buttons and one inside each table row,
 * read the same list, so a role added there appears in both places without a change here.
 */
export function SuperAdminRbacMatrix() {
  // Keeps the code and not the role object, so the description is always read from the table
  // above.
  const [code, select] = useState<AdminRole["code"]>("SUPER_ADMIN");
  // The buttons pass on codes taken from adminRoles itself, so find succeeds for them. The
  // fallback satisfies the compiler, for which find may return undefined; its "!" relies on the
  // list not being empty.
  const role = adminRoles.find((one) => one.code === code) ?? adminRoles[0]!;
  // In the table body, "|| undefined" makes React leave data-held out for rows that the chosen
  // role lacks; a plain false would be written as data-held="false", and a style that asks only
  // whether the attribute exists would match every row. With SUPPORT chosen, two of six rows carry
  // it. The tick and the cross are the sole content of their cells and therefore have a spoken
  // label, while the shields stand beside text and are hidden from screen readers.
  return (
    <section className={styles.page}>
      <PageTitle
        title="Super Admin Role & Permission Matrix"
        badge={
          <StateBadge>
            <ShieldCheck size={12} aria-hidden /> Super Admin Access Control (RBAC)
          </StateBadge>
        }
        line={
          'A plan: super-admin permissions are separate from the client businesses\' roles, and every endpoint under "/api/v1/admin/*" checks these permission claims on the server.'
        }
      />
      <div className={styles.roles}>
        {adminRoles.map((one) => (
          <button key={one.code} type="button" aria-pressed={one.code === code} onClick={() => select(one.code)}>
            <small>
              {one.code} {one.code === "SUPER_ADMIN" && <ShieldCheck size={12} aria-hidden />}
            </small>
            <b>{one.name}</b>
            <small>{one.permissions.length} Permissions</small>
          </button>
        ))}
      </div>
      <p>
        <b>{role.name}</b> <StateBadge>{role.code}</StateBadge> {role.description}
      </p>
      <div className={styles.scroll}>
        <table className={styles.matrix}>
          <thead>
            <tr>
              {["Category", "Permission Description", ...adminRoles.map((one) => one.code)].map((head) => (
                <th key={head} scope="col">
                  {head}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {adminPermissionCatalog.map(([permission, label, category]) => (
              <tr key={permission} data-held={holds(role, permission) || undefined}>
                <td>{category}</td>
                <td>
                  <b>{label}</b>
                  <code>{permission}</code>
                </td>
                {adminRoles.map((one) => (
                  <td key={one.code}>
                    {holds(one, permission) ? (
                      <CircleCheck size={20} aria-label="Yes" />
                    ) : (
                      <CircleX size={20} aria-label="No" />
                    )}
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </section>
  );
}
