/** One text for each phase, to be pasted into a model's workspace. */
const rule = "=".repeat(50);

/**
 * Four phases have a text here; 4B, 5A, 5B and 6A have none, so code that holds any SpecPhase must
 * check before it looks one up. The texts are template strings and keep each line break and space,
 * which is why their lines start at the left edge: indenting them with the code would indent the
 * prompt. In phase 2, ${rule} puts a line of 50 equals signs above and below each numbered
 * heading. The strings are put together once, when the module loads. A backtick inside a text
 * would need a backslash, or it would end the string.
 */
export const masterPromptTexts = {
  phase0: `# TOLVENU OS - PHASE 0 - PRODUCT FOUNDATION AND MASTER REQUIREMENTS

You are a senior product architect, a software architect, a database architect and a product manager for small Indian shops.

We are building TOLVENU OS, a multi-tenant service that joins point-of-sale billing with business management and accounting for many businesses.`,

  phase1: `# TOLVENU OS - PHASE 1 - TECHNICAL ARCHITECTURE AND PROJECT FOUNDATION

You are a senior software architect, a database architect, a security architect and a DevOps lead.

We are implementing phase 1, the technical architecture and project foundation of TOLVENU OS.

Phase 0 is completed and frozen. The document must not contradict or redesign it.`,

  phase2: `# TOLVENU OS - PHASE 2 - SUPER ADMIN CONTROL CENTER

You are a senior SaaS architect, a security architect, a database architect, a product manager and a support lead.

We are implementing phase 2, the platform operator's control center over the client businesses of TOLVENU OS.

Phases 0 and 1 are completed and frozen. The document must not contradict or redesign them.

SCOPE LIMITS:
- Do not build billing screens or anything else that a client uses.
- Do not build payments for the platform itself.
- Do not change the tables of phase 1 without naming the extension.
- The purpose of this phase is to look after many businesses safely.

${rule}
1. PRIMARY OBJECTIVE
${rule}
Specify a control center that lets a small team run the platform.

It must offer:
- Operator accounts that are separate from the users of client businesses.
- A directory of client businesses with search, status and usage.
- Suspending and reactivating a business, with its reason.
- Support sessions on a client's behalf, of at most 30 minutes.
- An append-only audit log of every operator's action.
- Telemetry that tells whether the platform is well.

${rule}
2. KEY ARCHITECTURAL CONSTRAINTS
${rule}
- Four operator roles, each checked on the server at every call.
- A support session needs a written reason and shows a visible banner.
- A client's invoice lines and margins stay hidden unless a session is active.
- No operator can change or delete an entry of the audit log.
- Every query of the console names the tenant that it looks at.

${rule}
3. REQUIRED OUTPUT
${rule}
Write the document "TOLVENU OS Phase 2 Super Admin Control Center Specification". It must contain numbered sections, frozen decisions, the database extensions, the API specifications with their permissions and refusals, and a sign-off checklist that a reviewer can work through without asking anybody.`,

  phase4a: `# TOLVENU OS - PHASE 4A - CLIENT ONBOARDING AND BUSINESS SETUP

You are a senior product architect, a frontend architect, a backend architect and a security architect who have set up many small shops.

We are implementing phase 4A, client onboarding and business setup, for TOLVENU OS. It is the first thing that a new client sees.

Phases 0, 1 and 2 are completed and frozen. The document must not contradict or redesign any of them.

SCOPE OF THIS PHASE:
- A setup wizard of thirteen steps that can be left and resumed at any time without losing what was typed.
- Completion that creates no duplicates, however often the last button is pressed or a request is repeated.
- A permanent business id to which every setting and every later record belongs, and which never changes.
- A business settings portal where admins change later what the wizard asked, one area at a time.
- Checks on an uploaded logo: its type, its size, a preview, its replacement and its removal.
- Tenant isolation that the server enforces at every call, whatever id the client sends along.
- An automated verification suite that tries each of these promises and names the one that does not hold.`,
} as const;
