/** The operator's control centre as it was planned. */

import type { SpecSection } from "./section.ts";

/**
 * Holds the four sections on the operator's side as plain data, with ids 201 to 204 and title
 * numbers that start again at 1, so 203 is "3. Support sessions on behalf of a client". Every
 * section has a category of its own, which is why the labels stand inline. Where part of a plan
 * exists, a closing "Today" passage tells what stands; section 203 has none, because its text says
 * that it stands only as a mock-up. Setting names and screen titles are quoted as words: nothing
 * is read from them, and renaming one elsewhere leaves the old name here.
 */
export const phase2SpecSections: readonly SpecSection[] = [
  {
    id: 201,
    slug: "operator-accounts",
    title: "1. Operators and their roles",
    category: "Phase 2 Operators",
    summary:
      "A plan: who runs the platform, why operators are no users of any shop, and what each of their roles may do.",
    keyTakeaways: [
      "Operators and shop users are separate accounts",
      "Each action asks for a permission on the server",
      "Support sees and does not change",
    ],
    content: `
### Operators and their roles

This section describes a plan. The matrix under "Admin Role & Permission Matrix" shows it.

- An operator signs in at an address of its own and never appears in a shop's staff list.
- Every route of the console checks the permission on the server.
- Only a super admin changes settings of the platform.

#### Today

The console stands in src/screens/admin, and one guard called "platform" opens its routes to the people named in the settings SUPER_ADMIN_EMAIL and ADMIN_RECOVERY_EMAIL. Separate operator roles do not stand.`,
  },
  {
    id: 202,
    slug: "client-directory",
    title: "2. Directory of client businesses",
    category: "Phase 2 Clients",
    summary:
      "A plan: how operators find a business, what they see of it, and what suspending it does to the people who work there.",
    keyTakeaways: ["Search by name, owner, id or e-mail", "Suspending ends sessions", "Nothing is deleted"],
    content: `
### Directory of client businesses

This section describes a plan. The mock-up "Super Admin Control Center" can be tried out; its businesses are samples.

- The list shows names, owner, status and how much a business uses.
- A suspended business can't sign in. Its records stay untouched, and reactivating gives everything back.

#### Today

The real directory is in src/screens/admin/shops. A shop in the recycle bin refuses its members from the next request on.`,
  },
  {
    id: 203,
    slug: "support-impersonation",
    title: "3. Support sessions on behalf of a client",
    category: "Phase 2 Support",
    summary:
      "A plan: how support looks at a client's screens with a written reason, a visible banner, an end after thirty minutes and an entry in the log.",
    keyTakeaways: ["No session without a reason", "Thirty minutes at most", "The log names both sides"],
    content: `
### Support sessions on behalf of a client

This section describes a plan. It stands only as a mock-up.

- The operator writes down why. Without a reason no session begins.
- A banner shows that somebody else is looking, since when and for what.
- The session ends by its button, or after thirty minutes.
- Invoice lines and margins stay hidden from the console without such a session.`,
  },
  {
    id: 204,
    slug: "platform-audit-log",
    title: "4. Audit log and telemetry",
    category: "Phase 2 Governance",
    summary:
      "A plan: what the platform writes down about its operators, why nobody can change it, and which figures tell whether it is well.",
    keyTakeaways: ["Entries are only added", "Each entry has who, what, when and why", "Figures never hold shop data"],
    content: `
### Audit log and telemetry

This section describes a plan.

- Each action of an operator leaves an entry with the state before and after.
- Figures count requests, errors and waiting work, and name no customer.

#### Today

The operations views (src/screens/operations) show alerts, jobs, logs and drills with engines that live in the page's memory. Each of them says on its screen what is only a sample.`,
  },
];
