/** What each phase has settled. Where today's system goes another way, the decision says so. */
import type { SpecPhase } from "../phases.ts";

/**
 * One settled point of a phase. Everything is text for display, and the two optional fields are
 * left out where there is nothing to say, so a reader of this type has to expect undefined for
 * them.
 */
export interface ArchitectureDecision {
  /**
   * The phase's short name and a running number, such as "P4A-02". The numbers are written by
   * hand, so a new decision needs the next free one in its list.
   */
  id: string;
  title: string;
  category: string;
  /**
   * Comes from one of the two presets below in every entry, which keeps the wording equal
   * throughout.
   */
  status: string;
  /**
   * A free string to the compiler; the entries use "Critical" and "High", and a third word would
   * be accepted without complaint.
   */
  impact: string;
  description: string;
  /**
   * May be missing independently of the next field: P0-03 has a reason and no rejected
   * alternative, while P1-01 has it the other way round.
   */
  reason?: string;
  alternativesRejected?: string;
}

/**
 * Spread into decisions that the system already follows. It is spread first, so a status written
 * out in an entry would replace it. Without "as const" the value is typed as string, which suits
 * the field as it is; if that became a union of fixed words, both presets would need narrower
 * types.
 */
const stands = { status: "LOCKED" };
/**
 * For decisions that are settled but not yet how the system works. When such a plan is carried
 * out, its entry has to change to the other preset, and any sentence about today's state in its
 * description has to change too.
 */
const planned = { status: "LOCKED PLAN" };

/**
 * This list also answers for phase 0 itself. The lookup in decisionsOf has no phase0 key and gets
 * here through "??", just as phases 4B, 5A, 5B and 6A do, so dropping that fallback would leave
 * phase 0 without decisions as well. All five entries describe the system as it stands.
 */
const phase0Decisions: readonly ArchitectureDecision[] = [
  {
    ...stands,
    id: "P0-01",
    title: "A sale is written once",
    category: "Books",
    impact: "Critical",
    description: "Each event stands in one book. Dashboard, closing and reports add the books up and keep no copies.",
    reason: "A figure that stands in two places will differ one day.",
    alternativesRejected: "Posting every sale into a second ledger at night",
  },
  {
    ...stands,
    id: "P0-02",
    title: "The counter needs no network",
    category: "Offline",
    impact: "Critical",
    description: "Selling, collecting and printing work from the page's own books. The server hears of it later.",
    reason: "A queue does not wait for a connection.",
    alternativesRejected: "Asking the server for every bill number",
  },
  {
    ...stands,
    id: "P0-03",
    title: "A day that is over keeps what it showed",
    category: "Books",
    impact: "High",
    description: "Voids and corrections of earlier days count on the day on which they happen.",
    reason: "The evening's closing was printed and signed.",
  },
  {
    ...stands,
    id: "P0-04",
    title: "One core for every trade",
    category: "Product",
    impact: "High",
    description: "A trade is a profile with words, units and screens. No engine asks which trade it serves.",
  },
  {
    ...stands,
    id: "P0-05",
    title: "A shop's id in every key",
    category: "Tenants",
    impact: "Critical",
    description: "Tables of shops are keyed by shop first, and every query names the shop.",
    reason: "It keeps shops apart, and lets the tables be spread over several databases later.",
    alternativesRejected: "A database for each shop",
  },
];

/**
 * Mixes both kinds: P1-01 and P1-05 stand, the three between them are planned. Each planned one
 * ends with a sentence on what does the job today, so that a reader doesn't take the plan for the
 * present state. P1-03 is an example: the database is to refuse foreign rows, while guards and
 * keys do it now.
 */
const phase1Decisions: readonly ArchitectureDecision[] = [
  {
    ...stands,
    id: "P1-01",
    title: "One language in every tier",
    category: "Technology",
    impact: "High",
    description: "Page, server and Windows program are TypeScript and share types and rules.",
    alternativesRejected: "A server in another language with generated types",
  },
  {
    ...planned,
    id: "P1-02",
    title: "A workspace of packages",
    category: "Repository",
    impact: "High",
    description: "Four applications over seven packages. Today folders and a linter do the same work.",
  },
  {
    ...planned,
    id: "P1-03",
    title: "Row-level security",
    category: "Tenants",
    impact: "Critical",
    description: "The database refuses rows of other tenants by itself. Today guards and keys alone keep shops apart.",
    reason: "One forgotten condition must not show another shop's books.",
  },
  {
    ...planned,
    id: "P1-04",
    title: "Tokens that rotate",
    category: "Security",
    impact: "High",
    description: "Short access tokens with refresh tokens that work once. Today a sign-in has one random token.",
  },
  {
    ...stands,
    id: "P1-05",
    title: "The guard stands beside the path",
    category: "Security",
    impact: "Critical",
    description:
      "Every route names who may call it, in the table that mounts it. Only what concerns the own account asks for a role once more.",
    reason: "What stands in a table can be tested as a whole.",
  },
];

/**
 * The first and the last entry stand, the two in the middle are planned. Unlike in phase 1, the
 * planned texts here don't say what holds today, so the status alone tells a reader that support
 * sessions and the growing log are still plans.
 */
const phase2Decisions: readonly ArchitectureDecision[] = [
  {
    ...stands,
    id: "P2-01",
    title: "Operators are no shop users",
    category: "Operators",
    impact: "Critical",
    description:
      "The console has a sign-in of its own. A shop's owner can't become an operator by any setting of the shop.",
  },
  {
    ...planned,
    id: "P2-02",
    title: "No support session without a reason",
    category: "Support",
    impact: "Critical",
    description: "Support looks at a client's screens with a written reason, a banner and an end after thirty minutes.",
    alternativesRejected: "A general password for support",
  },
  {
    ...planned,
    id: "P2-03",
    title: "The log only grows",
    category: "Governance",
    impact: "High",
    description: "Each action of an operator leaves an entry that nobody can change or delete.",
  },
  {
    ...stands,
    id: "P2-04",
    title: "Nothing is deleted at once",
    category: "Clients",
    impact: "High",
    description: "A shop goes to the recycle bin first. Its members are refused, its records stay.",
  },
];

/**
 * Phase 4A has its own key in decisionsOf, so this list replaces that of phase 0 and is not added
 * to it. "??" steps in only for a missing list: if this one were emptied, the phase would show no
 * decisions and not those of phase 0. All four entries stand.
 */
const phase4aDecisions: readonly ArchitectureDecision[] = [
  {
    ...stands,
    id: "P4A-01",
    title: "A wizard that can be left",
    category: "Onboarding",
    impact: "High",
    description: "Each of the thirteen steps is saved by itself. Whoever comes back goes on where he was.",
  },
  {
    ...stands,
    id: "P4A-02",
    title: "Completing twice is harmless",
    category: "Onboarding",
    impact: "Critical",
    description: "A repeated completion keeps the one business and the time of the first one.",
    reason: "Slow networks make people press twice.",
  },
  {
    ...stands,
    id: "P4A-03",
    title: "A permanent business id",
    category: "Tenants",
    impact: "Critical",
    description: "Names, trade and owner may change. The id to which all records belong does not.",
    alternativesRejected: "Ids made from the shop's name",
  },
  {
    ...stands,
    id: "P4A-04",
    title: "Only admins change the settings",
    category: "Settings",
    impact: "High",
    description: "The server checks it at every change, and the change leaves an entry.",
  },
];

/** Phases without decisions of their own show those of phase 0. */
export const decisionsOf = (phase: SpecPhase): readonly ArchitectureDecision[] =>
  (
    ({ phase1: phase1Decisions, phase2: phase2Decisions, phase4a: phase4aDecisions }) as Partial<
      Record<SpecPhase, readonly ArchitectureDecision[]>
    >
  )[phase] ?? phase0Decisions;
