/**
 * All routes of the server, with their guards. The table mounts them and is walked by a test that calls each one
 * as owner, co-admin, every staff role, a stranger and nobody. A new area adds its line here.
 */
import type { Route } from "../http/route.ts";
import { assistantRoutes } from "./assistant.ts";
import { authRoutes } from "./auth.ts";
import { businessRoutes } from "./businesses.ts";
import { closingRoutes } from "./closing.ts";
import { customerTrustRoutes } from "./customerTrust.ts";
import { domainRoutes } from "./domains.ts";
import { emiRoutes } from "./emi.ts";
import { governanceRoutes } from "./governance.ts";
import { healthRoutes } from "./health.ts";
import { inventoryRoutes } from "./inventory.ts";
import { khataRoutes } from "./khata.ts";
import { menuScanRoutes } from "./menuScan.ts";
import { migrationRoutes } from "./migration.ts";
import { omniSyncRoutes } from "./omniSync.ts";
import { payrollRoutes } from "./payroll.ts";
import { platformConsoleRoutes } from "./platformConsole.ts";
import { platformSignInRoutes } from "./platformSignIn.ts";
import { posRoutes } from "./pos.ts";
import { printerRoutes } from "./printer.ts";
import { publicFormRoutes } from "./publicForms.ts";
import { publicMenuRoutes } from "./publicMenu.ts";
import { publicWebsiteRoutes } from "./publicWebsite.ts";
import { releaseRoutes } from "./releases.ts";
import { reviewRoutes } from "./reviews.ts";
import { staffRoutes } from "./staff.ts";
import { staffActivityRoutes } from "./staffActivity.ts";
import { syncRoutes } from "./sync.ts";
import { systemRoutes } from "./system.ts";
import { tenantRoutes } from "./tenants.ts";
import { whatsAppRoutes } from "./whatsapp.ts";

export const routes: readonly Route[] = [
  ...healthRoutes,
  ...systemRoutes,
  ...authRoutes,
  ...tenantRoutes,
  ...staffRoutes,
  ...payrollRoutes,
  ...staffActivityRoutes,
  ...businessRoutes,
  ...syncRoutes,
  ...inventoryRoutes,
  ...khataRoutes,
  ...emiRoutes,
  ...posRoutes,
  ...printerRoutes,
  ...omniSyncRoutes,
  ...menuScanRoutes,
  ...publicMenuRoutes,
  ...whatsAppRoutes,
  ...reviewRoutes,
  ...platformSignInRoutes,
  ...platformConsoleRoutes,
  ...publicFormRoutes,
  ...releaseRoutes,
  ...closingRoutes,
  ...migrationRoutes,
  ...governanceRoutes,
  ...customerTrustRoutes,
  ...domainRoutes,
  ...publicWebsiteRoutes,
  ...assistantRoutes,
];
