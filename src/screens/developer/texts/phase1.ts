/** The technical architecture as it was planned. Each section says where today's system goes another way. */

import type { SpecSection } from "./section.ts";

/**
 * Gives the sections below their category labels and then, in one readonly array, the text of each
 * section; nothing here computes or runs, the data is built once when the module loads. A label
 * that several sections carry is a constant, so its spelling can't drift between them: this one
 * goes to sections 101 and 102. If one of the two were typed by hand and differed by a letter, a
 * comparison by text would see two categories instead of one. Labels needed once, as in sections
 * 105 and 111, are written directly in the section.
 */
const stack = "Phase 1 Tech Stack";
/**
 * Shared by sections 103 and 104, which stand next to each other in the array. Editing the text
 * renames the category of both at once. The value is plain text and has no link to the folders or
 * packages that those sections describe.
 */
const repository = "Phase 1 Monorepo";
/**
 * Carried by section 106 alone, the one section here that tells mostly of the way a request takes
 * today. That is why its summary does not begin with "A plan:" and its content lacks the sentence
 * "This section describes a plan." Where the plan differs, as with row-level security in stage 8,
 * the text says so on the spot.
 */
const backend = "Phase 1 Backend";
/**
 * Shared by the four sections 107 to 110, so a change here moves all of them together. To put just
 * one of them under another heading, change the category in that section and leave this constant
 * alone.
 */
const security = "Phase 1 Security & Tenant";

/**
 * Ids run from 101 to 111 in array order, and the number in a title is the id less 100: id 108 is
 * "8. Isolation of tenants". Inserting or moving a section means renumbering ids and titles by
 * hand. Contents and snippets are template strings, so a backtick or a dollar sign with a brace
 * must be escaped; without the backslash before \${tenantId} in section 108, the module would look
 * for a variable of that name while loading. The compiler checks neither the code nor the file
 * paths inside these strings, so a renamed file has to be corrected here too.
 */
export const phase1SpecSections: readonly SpecSection[] = [
  {
    id: 101,
    slug: "phase-1-directives",
    title: "1. Directives of the phase",
    category: stack,
    summary:
      "A plan: what the architecture phase settles, which rules every later piece has to keep, and which of them today's system keeps in another way.",
    keyTakeaways: [
      "Architecture only, no features",
      "Tenants are isolated at three layers",
      "Money is exact, never a binary fraction",
      "Clients never reach the database",
    ],
    promptSnippet: `// Directives of phase 1
export const directives = {
  scope: "ARCHITECTURE_ONLY",
  isolation: ["API_AUTHORISATION", "REPOSITORY_SCOPE", "ROW_LEVEL_SECURITY"],
  money: { type: "DECIMAL", rounding: "HALF_EVEN" },
  clientsTouchDatabase: false,
};`,
    content: `
### Directives of the phase

This section describes a plan. What stands today is told in phase 0.

### Rules

1. The phase settles the architecture and builds no feature.
2. A tenant's data is isolated at three layers: the API checks the membership, repositories add the tenant to every query, and the database refuses rows of others by itself.
3. Web, mobile and admin share one code base for rules, types and checks.
4. Money is kept in fixed-point decimals and rounded half to even.
5. No client speaks to the database.

### Today

- The first two layers of rule 2 stand: guards before every route, and the shop's id in every key. Row-level security does not.
- Money is rounded to the paisa, halves upwards, by one function: roundPaise in src/shared/money.ts.`,
  },
  {
    id: 102,
    slug: "technology-of-each-tier",
    title: "2. Technology of each tier",
    category: stack,
    summary:
      "A plan: the technology chosen for website, client app, Android app, admin panel, API and database, with its limits and how far it carries.",
    keyTakeaways: ["TypeScript in every tier", "PostgreSQL as the only database", "Each limit has an answer"],
    diagramType: "monorepo_tree",
    promptSnippet: `// Technology of each tier
export const tiers = {
  web: "React",
  mobile: "React Native",
  admin: "React",
  api: "Node.js",
  database: "PostgreSQL 16",
};`,
    content: `
### Technology of each tier

This section describes a plan.

| Tier | Technology | Advantage | Limit, and its answer | Carries |
| --- | --- | --- | --- | --- |
| Website | React, drawn ahead | Quick first picture | Texts need a build: keep them in one place | any number of visitors |
| Client app | React | One language with the API | Large lists: draw only what is seen | years of bills |
| Android app | React Native | Shares rules with the web | Printers need native code: one small layer | one shop each |
| Admin panel | React | Same widgets | Other rights: own guards | all shops |
| API | Node.js | Shares types with clients | One core per process: start several | thousands of shops |
| Database | PostgreSQL 16 | Exact money, strong rules | One writer: split by shop | tens of thousands of shops |

### Today

- Client app, admin panel and website are one React page with code fetched for each view.
- The API is one Express service; a Windows program surrounds the page.
- The Android app is only shown inside the page.`,
  },
  {
    id: 103,
    slug: "one-repository",
    title: "3. One repository",
    category: repository,
    summary:
      "A plan: why applications and shared packages live in one repository, and which application depends on which package.",
    keyTakeaways: [
      "A change of a type reaches all clients in one commit",
      "Packages never import applications",
      "Every application uses the same checks",
    ],
    diagramType: "monorepo_tree",
    promptSnippet: `# pnpm-workspace.yaml
packages:
  - "apps/*"
  - "packages/*"
# rule: apps import packages, never each other`,
    content: `
### One repository

This section describes a plan.

### Reasons

1. One change of a shared type is one commit, and the compiler finds every place that it breaks.
2. One version of each library, one set of rules for style and tests.
3. A new engineer clones once and starts everything.

### Who uses what

\`\`\`
            types  validation  auth  ui  database  config  utils
  web         x        x        x    x               x       x
  mobile      x        x        x                    x       x
  admin       x        x        x    x               x       x
  api         x        x        x         x          x       x
\`\`\`

### Today

There is one repository without packages. Folders take their place: src/shared is what types, utils and validation were to be, src/ui/kit is the ui package, and src/db the database package. The linter holds who may import whom.`,
  },
  {
    id: 104,
    slug: "folder-tree",
    title: "4. Folder tree and build pipeline",
    category: repository,
    summary:
      "A plan: where every application and shared package lives, and in which order they are built, so that a change rebuilds only what depends on it.",
    keyTakeaways: [
      "Applications never import one another",
      "Shared rules live in packages",
      "What did not change is not built again",
    ],
    content: `
### Folder tree and build pipeline

This section describes a plan.

\`\`\`
  apps/
    web/          merchant's page and website
    mobile/       Android app
    admin/        operator's panel
    api/          HTTP service
  packages/
    types/        records that all speak of
    validation/   checks of input
    auth/         tokens, roles, permissions
    ui/           widgets
    database/     schema and client
    config/       settings of tools
    utils/        money, days, texts
\`\`\`

### Order of a build

1. types and config, which need nothing.
2. validation, utils, auth, database and ui.
3. The four applications, side by side.

### Today

npm start builds what is stale, and the folders are those of section 5 in phase 0.`,
    codeSnippet: `{
  "tasks": {
    "build": {
      "dependsOn": ["^build"],
      "outputs": ["dist/"]
    },
    "test": {
      "dependsOn": ["build"],
      "inputs": ["src/", "tests/"]
    },
    "lint": {},
    "dev": { "cache": false, "persistent": true }
  },
  "globalDependencies": ["tsconfig.json"]
}`,
    language: "json",
  },
  {
    id: 105,
    slug: "what-each-application-does",
    title: "5. What each application does",
    category: "Phase 1 Architecture",
    summary:
      "A plan: the work of website, client app, admin panel and Android app, and what each of them leaves to the others.",
    keyTakeaways: [
      "The website sells, the client app works",
      "The admin panel never bills",
      "The Android app shows and rings up, and keeps no books of its own",
    ],
    content: `
### What each application does

This section describes a plan.

### Public website

- Explains the product, takes enquiries and shows legal texts.
- Knows no shop's data.

### Client web application

- Everything that a shop does in a day: bills, khata, stock, purchases, expenses, reports, staff.
- Asks the API for whatever other devices must know.

### Platform administration panel

- The list of shops, their status, support and releases.
- Sees no bill lines unless a support session is open.

### Android application

- The owner's view of the day, and a small counter.

### Today

All four are parts of one page: src/screens/website, the areas of the shell, src/screens/admin and src/screens/companion. The last one is a demonstration.`,
  },
  {
    id: 106,
    slug: "eight-stages-of-a-request",
    title: "6. Eight stages of a request",
    category: backend,
    summary:
      "The way of a request from the network to the database, what is checked at each stage, and what controllers, services and repositories may do.",
    keyTakeaways: [
      "A refused request costs next to nothing",
      "The guard runs before the body is read",
      "A handler acts only for a known shop",
    ],
    diagramType: "backend_pipeline",
    promptSnippet: `// A request's way to its handler
app.use(answerOrigin);
app.use(setSecurityHeaders);
app.use("/api", limitRate);
const admission = await admit(request, route);
const body = await readBody(request, response, route);
send(response, await route.handle({ body, ...admission }));`,
    content: `
### Eight stages of a request

### The stages

\`\`\`
  1 ingress  2 headers  3 rate limit  4 session
  5 shop and module  6 input  7 handler  8 database
\`\`\`

1. The origin is answered: foreign pages may not read the API.
2. Security headers are set.
3. Each caller has a share of requests a minute.
4. The token leads to a person.
5. The guard of the route looks for his place in the shop.
6. The body is read up to the length that the route needs.
7. The handler acts and answers, or refuses with a code and a sentence.
8. Queries name the shop first.

### Who may do what

- A controller reads input and writes the answer. Today that is the handler in src/server/routes.
- A service holds the rules. Today these are the other folders of src/server.
- A repository alone speaks SQL: src/db/repositories.

The plan adds row-level security as a second lock in stage 8. It does not stand.`,
  },
  {
    id: 107,
    slug: "users-businesses-roles",
    title: "7. Users, businesses and roles",
    category: security,
    summary:
      "A plan: how a person, a business, the membership between them, its role and the permissions belong together, and how the business is switched.",
    keyTakeaways: [
      "A membership joins a person and a business",
      "A role belongs to the membership, not to the person",
      "Ids from a client are always checked",
    ],
    diagramType: "tenant_architecture",
    promptSnippet: `// Never trust the id that a client sends
const member = await memberships.find({
  userId: session.userId,
  businessId: request.businessId,
});
if (!member) throw new Forbidden();
const invoices = await db.invoice.findMany({
  where: { businessId: member.businessId },
});`,
    content: `
### Users, businesses and roles

This section describes a plan.

\`\`\`
  User --- BusinessMember --- Business
                 |
               Role --- RolePermission --- Permission
\`\`\`

1. A user is a person with an e-mail address or a mobile number.
2. A business is a tenant. It owns every record that it writes down.
3. A member has one role in one business, and another one elsewhere.
4. Switching the business gives a new token for the other tenant.

### Today

- The tables are user, tenant, tenantMember and role in src/db/schema.ts.
- Instead of permissions a member has modules that the owner opens to him: src/shared/staffModules.ts.
- A switch changes the shop for which the session stands. The token stays.`,
  },
  {
    id: 108,
    slug: "isolation-of-tenants",
    title: "8. Isolation of tenants",
    category: security,
    summary:
      "A plan: three ways to keep tenants apart, why a shared schema with a tenant column was chosen, and how the database learns who is asking.",
    keyTakeaways: [
      "A database for each tenant is too dear for small shops",
      "A shared schema needs a lock in the database itself",
      "The tenant is set anew for each transaction",
    ],
    diagramType: "rls_security",
    promptSnippet: `// Sets the tenant for one transaction
export const forTenant = (tenantId: string) =>
  db.$extends({
    query: {
      $allOperations: ({ args, query }) =>
        db.$transaction([
          db.$executeRaw\`SELECT set_config('app.tenant', \${tenantId}, TRUE)\`,
          query(args),
        ]),
    },
  });`,
    content: `
### Isolation of tenants

This section describes a plan.

### Three ways

1. A database for each tenant: the strongest wall, and a thousand databases to look after.
2. A schema for each tenant: migrations run a thousand times.
3. One schema with a tenant column: cheap, and one forgotten condition shows everything.

The third was chosen, with row-level security against the forgotten condition.

\`\`\`
ALTER TABLE invoice ENABLE ROW LEVEL SECURITY;
CREATE POLICY own_rows ON invoice
  USING (business_id = current_setting('app.tenant'));
\`\`\`

### Today

One schema with the shop's id first in every key stands. The policies do not. In their place every repository takes the shop as its first argument, and src/server/routes/guards.test.ts tries each route as a stranger.`,
  },
  {
    id: 109,
    slug: "passwords-and-tokens",
    title: "9. Passwords and tokens",
    category: security,
    summary:
      "A plan: how passwords are stored, how short-lived access tokens and rotating refresh tokens work together, and how a business signs up.",
    keyTakeaways: [
      "A password is never stored in a form that can be read",
      "A refresh token works once",
      "A stolen token is noticed when it is used again",
    ],
    content: `
### Passwords and tokens

This section describes a plan.

### Signing in

1. The password is hashed with a salt of its own and a slow function.
2. An access token lives for fifteen minutes.
3. A refresh token gives the next pair and is then worthless. If it comes back, all tokens of that sign-in end.

### Signing up

\`\`\`
  name and mobile -> one-time code -> password
       -> business is made -> owner is its first member -> set-up wizard
\`\`\`

### Today

- Passwords and staff PINs are hashed with scrypt: src/server/accounts/secrets.ts.
- There is one random token for each sign-in, and the database keeps only its hash. It ends with the sign-out or its last day, and nothing rotates.
- Wrong tries are counted for each address and each account: src/server/accounts/guessing.ts.`,
  },
  {
    id: 110,
    slug: "identity-and-tenant",
    title: "10. Identity apart from the tenant",
    category: security,
    summary:
      "A plan: why a person's identity is a record of its own, what the membership adds to it, and which roles every new business begins with.",
    keyTakeaways: [
      "One person, many businesses, one password",
      "Who leaves a business keeps the account",
      "New businesses begin with default roles",
    ],
    content: `
### Identity apart from the tenant

This section describes a plan.

### Why

1. An accountant works for ten shops and has one password.
2. A cashier who leaves loses the membership. His other shops never hear of it.
3. A business can be sold: its records stay, the owner's membership changes.

### Default roles

- Owner: everything, also giving the business away.
- Admin: everything but that.
- Manager: reports, purchases and staff.
- Cashier: bills, khata and drawer.
- Viewer: looks and changes nothing.

### Today

The roles are OWNER, CO_ADMIN and the staff's own: manager, cashier, waiter, kitchen and helper. What staff may open is the owner's choice for each member, in Staff & Permissions.`,
  },
  {
    id: 111,
    slug: "initial-database-schema",
    title: "11. Initial database schema",
    category: "Phase 1 Database",
    summary:
      "A plan: the first eight models for identity, tenants, roles, the audit log and sessions. Today's tables stand in src/db/schema.ts.",
    keyTakeaways: [
      "Eight models are enough to sign in and belong to a business",
      "A session keeps only the hash of its token",
      "The audit log is never changed",
    ],
    diagramType: "schema_erd",
    content: `
### Initial database schema

This section describes a plan. Today's tables are written for another toolkit, in src/db/schema.ts, and "npm run migration" makes a migration from them.

### What corresponds to what

- User is the table user, Business is tenant, BusinessMember is tenant_member.
- Role is role. Permissions became the modules of a member.
- AuditLog is audit_log for the back office, and staff_deed for what staff did.
- Session is session.

### Reading the models

Every id is a text that the database makes by itself. Relations are left out below, so that each model shows its own fields only.`,
    codeSnippet: `model User {
  id           String    @id @default(cuid())
  email        String    @unique
  phone        String?   @unique
  fullName     String
  passwordHash String
  isActive     Boolean   @default(true)
  isVerified   Boolean   @default(false)
  lastLoginAt  DateTime?
  createdAt    DateTime  @default(now())
  updatedAt    DateTime  @updatedAt
}

model Business {
  id        String   @id @default(cuid())
  legalName String
  tradeName String
  slug      String   @unique
  currency  String   @default("INR")
  timezone  String   @default("Asia/Kolkata")
  status    String   @default("ACTIVE")
  createdAt DateTime @default(now())
  updatedAt DateTime @updatedAt
}

model BusinessMember {
  id         String   @id @default(cuid())
  userId     String
  businessId String
  roleId     String
  status     String   @default("ACTIVE")
  createdAt  DateTime @default(now())
  updatedAt  DateTime @updatedAt

  @@unique([userId, businessId])
  @@index([businessId])
}

model Role {
  id          String   @id @default(cuid())
  businessId  String?
  code        String
  name        String
  description String
  isSystem    Boolean  @default(false)
  createdAt   DateTime @default(now())

  @@unique([businessId, code])
}

model Permission {
  id          String   @id @default(cuid())
  code        String   @unique
  module      String
  description String
  createdAt   DateTime @default(now())
}

model RolePermission {
  roleId       String
  permissionId String

  @@id([roleId, permissionId])
}

model AuditLog {
  id         String   @id @default(cuid())
  businessId String
  userId     String
  action     String
  entity     String
  entityId   String
  before     Json?
  after      Json?
  ipAddress  String?
  createdAt  DateTime @default(now())

  @@index([businessId, createdAt])
}

model Session {
  id               String    @id @default(cuid())
  userId           String
  businessId       String?
  refreshTokenHash String    @unique
  expiresAt        DateTime
  revokedAt        DateTime?
  createdAt        DateTime  @default(now())
}`,
    language: "prisma",
  },
];
