/** The phases that the mode shows, and what each begins with. */
export type SpecPhase = "phase0" | "phase1" | "phase2" | "phase4a" | "phase4b" | "phase5a" | "phase5b" | "phase6a";

/**
 * Names what can be opened in this mode. The phases below use it for their start view and for
 * their tools, so a tool that points to an unknown view fails to compile.
 */
export type DevViewId =
  | "spec"
  | "decisions"
  | "client-app-shell"
  | "phase4b-tester"
  | "onboarding-wizard"
  | "business-settings"
  | "phase4a-tester"
  | "admin-dashboard"
  | "admin-rbac"
  | "monorepo"
  | "backend"
  | "schema"
  | "cascade"
  | "tenant";

/**
 * What the mode needs to know about one phase. All fields are required, so an entry either writes
 * each of them or takes it from a spread.
 */
interface Phase {
  /** "Phase 4A"; the later ones have no tab in the header. */
  name: string;
  hasTab: boolean;
  key: string;
  title: string;
  /**
   * A section's number, not a position in a list: phase 0 has 1, which is the id of its first
   * section in texts/phase0.ts.
   */
  firstSection: number;
  /**
   * The view with which the phase begins. It may be one of the phase's own tools, as in phase 4A,
   * or "spec", which no phase lists among its tools.
   */
  view: DevViewId;
  listName: string;
  /**
   * Pairs of label and view, in order. The same view may stand in several phases:
   * "business-settings" is offered by 4A and 4B.
   */
  tools: readonly (readonly [name: string, view: DevViewId])[];
}

/**
 * Shared through "later" by every phase that brings no tools of its own, phase 0 among them, so a
 * change here shows in all of those.
 */
const productTools = [
  ["Transaction Cascade", "cascade"],
  ["Multi-Tenant SaaS Model", "tenant"],
] as const;
/**
 * Defaults for phases that differ in little. They lack name and key, which each user has to add;
 * the compiler asks for both because the result must be a whole Phase.
 */
const later = {
  hasTab: false,
  title: "Phase 0 Product Spec",
  firstSection: 361,
  view: "client-app-shell",
  listName: "Phase 0 Product Modules",
  tools: productTools,
} as const;

/**
 * The Record type demands an entry for every SpecPhase, so a new phase can't be forgotten here.
 * Where "...later" is used it has to come first, since properties written after a spread win:
 * phase 0 thereby turns hasTab from false to true and firstSection from 361 to 1. Phases 5A, 5B
 * and 6A override nothing and so keep the title, section, view and tools of "later".
 */
export const phases: Readonly<Record<SpecPhase, Phase>> = {
  phase0: {
    ...later,
    name: "Phase 0",
    key: "P0",
    hasTab: true,
    firstSection: 1,
    view: "spec",
  },
  phase1: {
    name: "Phase 1",
    key: "P1",
    hasTab: true,
    title: "Phase 1 Tech Architecture",
    firstSection: 101,
    view: "spec",
    listName: "Phase 1 Tech Sections",
    tools: [
      ["Monorepo Package Map", "monorepo"],
      ["Request Pipeline (8 Layers)", "backend"],
      ["Prisma Schema & ERD", "schema"],
    ],
  },
  phase2: {
    name: "Phase 2",
    key: "P2",
    hasTab: true,
    title: "Phase 2 Super Admin",
    firstSection: 201,
    view: "spec",
    listName: "Phase 2 Admin Sections",
    tools: [
      ["Super Admin Control Center", "admin-dashboard"],
      ["Admin Role & Permission Matrix", "admin-rbac"],
    ],
  },
  phase4a: {
    name: "Phase 4A",
    key: "P4A",
    hasTab: true,
    title: "Phase 4A Client Onboarding",
    firstSection: 331,
    view: "onboarding-wizard",
    listName: "Phase 0 Product Modules",
    tools: [
      ["13-Step Onboarding Wizard", "onboarding-wizard"],
      ["Business Settings Portal", "business-settings"],
      ["Phase 4A Audit & Test Suite", "phase4a-tester"],
    ],
  },
  phase4b: {
    ...later,
    name: "Phase 4B",
    key: "P4B",
    hasTab: true,
    title: "Phase 4B Client App Shell",
    tools: [
      ["Client App Shell & Dashboard", "client-app-shell"],
      ["Phase 4B Automated Audit Suite", "phase4b-tester"],
      ["Business Settings Portal", "business-settings"],
    ],
  },
  phase5a: { ...later, name: "Phase 5A", key: "P5A" },
  phase5b: { ...later, name: "Phase 5B", key: "P5B" },
  phase6a: { ...later, name: "Phase 6A", key: "P6A" },
};

/**
 * Keeps the order in which the entries are written above, as Object.keys does for names that are
 * not whole numbers. It returns plain strings, hence the cast, which holds because the Record type
 * admits no other keys.
 */
export const allPhases = Object.keys(phases) as readonly SpecPhase[];
