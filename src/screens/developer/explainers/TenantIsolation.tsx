/*
 * Explains in fixed pictures and words how the rows of many tenants are kept apart in one
 * database. It has neither state nor props: two constant lists, the three steps of a request and
 * the four rules, are mapped to cards inside the shared frame. The snippets are display text and
 * nothing here runs them or checks a tenant.
 */
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Explainer } from "./Explainer.tsx";
import styles from "./Explainers.module.css";

/**
 * The three steps tell one continuous example, so their ids must agree. The token carries
 * tenant_id "biz_sharma", the query asks for invoice "inv_42" with that same tenant, and the
 * returned row repeats both. The snippets contain line breaks and indentation as characters, which
 * survive because they are drawn in a pre element. The titles carry their own numbers and serve as
 * React keys, so moving a step means renumbering its title.
 */
const steps = [
  {
    title: "1. JWT Auth Middleware",
    text: "At sign-in the API issues a signed token with the user's and the tenant's id. Middleware reads these claims from every request. (Today the token is random, and the server looks both ids up.)",
    code: '// JWT Payload Context\n{\n  "sub": "usr_asha",\n  "tenant_id": "biz_sharma",\n  "role": "OWNER"\n}',
  },
  {
    title: "2. Query Scoping Engine",
    text: "The query builder adds the condition on the tenant's id to every SQL statement.",
    code: "// Auto-Injected SQL\nSELECT * FROM invoices\nWHERE id = 'inv_42'\n  AND tenant_id = 'biz_sharma';",
  },
  {
    title: "3. Isolated Data Return",
    text: "The database returns the tenant's own rows. One client can never read, inspect or change another client's records.",
    code: '// Return Payload\n{\n  "success": true,\n  "data": [\n    { "id": "inv_42", "tenant_id": "biz_sharma" }\n  ]\n}',
  },
] as const;

/**
 * Each rule is a tuple of title, tag and text, unpacked by position in the render, so the order of
 * the three strings matters. The title is the React key and must not repeat.
 */
const rules = [
  [
    "Mandatory tenant_id Column",
    "Index Rule",
    "Every business table (products, invoices, stock movements, ledgers, expenses, payments) carries an indexed tenant id key.",
  ],
  [
    "User vs Tenant Decoupling",
    "Auth Rule",
    "User accounts and business tenants are separate records. One user can own or staff several stores.",
  ],
  [
    "Support Impersonation Audit",
    "Admin Rule",
    "When a super admin logs in as a client, a short-lived token is issued, and the admin's id, the tenant's id, the time and the support reason go into the immutable audit log. (Planned.)",
  ],
  [
    "Cross-Tenant ID Mismatch Defense",
    "Gateway Rule",
    "A request whose body names another tenant than its token is aborted at once with HTTP 403 Forbidden.",
  ],
] as const;

/**
 * Steps and rules appear in the order of their lists. Text in brackets, such as "(Planned.)", is
 * what separates the plan from today's state for the reader, so it has to follow the server when
 * that changes.
 */
export const TenantIsolationExplainer = () => (
  <Explainer
    badge="Multi-Tenant Architecture"
    caption="Row-Level Security Scoping"
    title="Tenant Data Isolation & Security Boundaries"
    tools={<StateBadge tone="green">Absolute Zero Data Leakage Guarantee</StateBadge>}
    line="Many business tenants share one central database cluster and are kept apart row by row. Every API request takes its tenant from the verified token and bounds every database statement by it."
  >
    <div className={styles.cards}>
      {steps.map(({ title, text, code }) => (
        <section key={title} className={styles.card}>
          <h3>{title}</h3>
          <p>{text}</p>
          <pre>{code}</pre>
        </section>
      ))}
    </div>
    <h3>Tenant Security Mandates & Safeguards</h3>
    <div className={styles.cards}>
      {rules.map(([title, tag, text]) => (
        <section key={title} className={styles.card}>
          <h4>
            {title} <StateBadge>{tag}</StateBadge>
          </h4>
          <p>{text}</p>
        </section>
      ))}
    </div>
  </Explainer>
);
