/** The planned workspace: four applications over seven packages, and the folder that does the same work today. */
export interface WorkspacePackage {
  name: string;
  /**
   * Decides the icon and the badge of the row, and which filter lets it through.
   */
  type: "app" | "package";
  /**
   * The folder in the plan. The folder that does the work today stands in the description, after
   * "Today:", as with "apps/web" and src/screens.
   */
  path: string;
  description: string;
  tech: string;
  /**
   * Headings for the reader, not identifiers that could be imported.
   */
  exports: readonly string[];
  /**
   * Names of other entries in this list. An empty array makes the explorer show a sentence about a
   * self-contained package in place of the list, as for the types and config packages.
   */
  dependencies: readonly string[];
}

/**
 * The names of the packages are constants because each is used both as an entry's name and among
 * the dependencies of others. A misspelt constant doesn't compile, while a misspelt string would
 * pass unnoticed. The four applications write their names directly, since no entry depends on
 * them.
 */
const types = "@tolvenu/types";
const validation = "@tolvenu/validation";
const auth = "@tolvenu/auth";
const ui = "@tolvenu/ui";
const database = "@tolvenu/database";
const config = "@tolvenu/config";
const utils = "@tolvenu/utils";

/**
 * Applications come first, then packages, and the explorer opens on the first entry, so the list
 * must not be empty. The dependencies must stay free of circles, so that an order of building
 * exists: types and config need nothing, then validation, auth, utils and database can follow,
 * then ui, which needs utils, and the applications last. Only the API depends on the database
 * package, and the mobile application does without ui.
 */
export const workspacePackages: readonly WorkspacePackage[] = [
  {
    name: "@tolvenu/web",
    type: "app",
    path: "apps/web",
    description: "The merchant's page and the public website. Today: src/screens.",
    tech: "React, Vite",
    exports: ["Billing counter", "Khata", "Stock", "Reports", "Website"],
    dependencies: [types, validation, auth, ui, config, utils],
  },
  {
    name: "@tolvenu/mobile",
    type: "app",
    path: "apps/mobile",
    description: "The owner's Android app. Today: a demonstration in src/screens/companion.",
    tech: "React Native",
    exports: ["Day at a glance", "Small counter", "Dues"],
    dependencies: [types, validation, auth, config, utils],
  },
  {
    name: "@tolvenu/admin",
    type: "app",
    path: "apps/admin",
    description: "The operators' console over all shops. Today: src/screens/admin.",
    tech: "React, Vite",
    exports: ["Directory of shops", "Support", "Releases"],
    dependencies: [types, validation, auth, ui, config, utils],
  },
  {
    name: "@tolvenu/api",
    type: "app",
    path: "apps/api",
    description: "One HTTP service for many shops. Today: server.ts and src/server.",
    tech: "Node.js, Express",
    exports: ["Routes", "Guards", "Nightly duties"],
    dependencies: [types, validation, auth, database, config, utils],
  },
  {
    name: types,
    type: "package",
    path: "packages/types",
    description: "Records that every program speaks of. Today: the types beside each engine.",
    tech: "TypeScript",
    exports: ["Bill", "Customer", "Product", "Business"],
    dependencies: [],
  },
  {
    name: validation,
    type: "package",
    path: "packages/validation",
    description: "Checks of what people type. Today: src/shared/phones.ts and its neighbours.",
    tech: "TypeScript",
    exports: ["GSTIN", "Mobile numbers", "Amounts"],
    dependencies: [types],
  },
  {
    name: auth,
    type: "package",
    path: "packages/auth",
    description: "Sessions, roles and modules. Today: src/shared/staffModules.ts and src/server/accounts.",
    tech: "TypeScript",
    exports: ["Sessions", "Roles", "Permissions"],
    dependencies: [types],
  },
  {
    name: ui,
    type: "package",
    path: "packages/ui",
    description: "Widgets that know no engine. Today: src/ui/kit.",
    tech: "React, Mantine",
    exports: ["Buttons", "Tables", "Dialogs", "Figures"],
    dependencies: [types, utils],
  },
  {
    name: database,
    type: "package",
    path: "packages/database",
    description: "Schema, client and migrations. Today: src/db.",
    tech: "Prisma, PostgreSQL 16",
    exports: ["Schema", "Client", "Migrations"],
    dependencies: [types, config],
  },
  {
    name: config,
    type: "package",
    path: "packages/config",
    description: "Settings of the tools for all others. Today: the files in the repository's root.",
    tech: "JSON",
    exports: ["TypeScript settings", "Lint rules"],
    dependencies: [],
  },
  {
    name: utils,
    type: "package",
    path: "packages/utils",
    description: "Money, days and texts. Today: src/shared.",
    tech: "TypeScript",
    exports: ["Money", "Days", "Lists"],
    dependencies: [types],
  },
];
