/** What every view of the app shell is given, and how an area offers its views. */
import type { ComponentType } from "react";
import type { StaffModuleKey } from "../shared/staffModules.ts";

/** Who is signed in; a screen hands this on to its engine, so that the books name the right person. */
export interface ViewActor {
  id: string;
  name: string;
  email: string;
  /** The session's role code, such as `OWNER` or `STAFF_CASHIER`. */
  roleCode: string;
  isAdmin: boolean;
  allowedModules: readonly StaffModuleKey[];
}

export interface ViewProps {
  businessId: string;
  actor: ViewActor;
  /** Opens another view; a settings tab may follow a ":" ("settings:thermal-printer"). */
  openView(target: string): void;
  /** The tab named behind the ":" when this view was opened. */
  tab?: string;
}

/** One view as its area offers it; the screen's code is fetched when it is first opened. */
export interface ViewDefinition {
  load(): Promise<{ default: ComponentType<ViewProps> }>;
}

/** An area's table, kept in `src/screens/<area>/views.ts` and joined by the shell. */
export type AreaViews = Record<string, ViewDefinition>;
