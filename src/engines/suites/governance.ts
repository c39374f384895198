/** The platform's readiness as its checks tell it, and an incident and an action item on their way through the governance desk. */
import {
  GOVERNANCE_ADMIN as admin,
  COMPLIANCE_OFFICER,
  type DomainSummary,
  OperationalGovernanceEngine as engine,
  GOVERNANCE_PERMISSIONS,
  JUNIOR_OPERATOR,
} from "../operations/index.ts";
import { maskSecretValue } from "../operations/masks.ts";
import { sampleSecret } from "./fixtures.ts";
import { found, groupedSuite, outcome, saidBy } from "./groupedSuite.ts";

/**
 * Must be as long as the run of dots that maskSecretValue puts in: the comparisons below look for
 * exactly this text after the visible prefix.
 */
const mask = "•".repeat(8);
/**
 * The expected domain codes, written out here instead of read from the engine, so that a domain
 * dropped there is noticed. Their order does not matter.
 */
const domains = [
  "CORE_PLATFORM",
  "LEGAL_COMPLIANCE",
  "CUSTOMER_TRUST",
  "WEBSITE_SEO",
  "COOKIE_ANALYTICS",
  "INTEGRATIONS",
  "SECURITY_AUDIT",
];

/**
 * Finds a check by its id. A missing one ends the case with a message naming the id, so a renamed
 * check is not mistaken for an unhealthy one.
 */
const check = ({ items }: DomainSummary, id: string) =>
  found(
    items.find((item) => item.id === id),
    `The check ${id} is missing`,
  );
/** A check that must hold on a sound platform. */
const isHealthy = (summary: DomainSummary, id: string) => {
  // The current state goes into the outcome beside the status, so that a failure shows what the
  // check saw.
  const { status, currentState } = check(summary, id);
  return outcome(status === "HEALTHY", status, currentState);
};
/**
 * Relies on the engine listing the newest incident first. It asks again at each call, so it also
 * finds one that an earlier case has just opened.
 */
const newestIncident = () => found(engine.getIncidents()[0], "There is no incident");

/**
 * The cases share one engine, and the order of the last group matters: an incident is opened,
 * acknowledged, mitigated and resolved by separate cases, and the final case resets the engine.
 * Moving the reset forward, or running one of the middle cases alone, changes which incident they
 * find.
 */
export const Phase30TestSuite = groupedSuite(
  {
    phase: 30,
    title: "Operational Intelligence, System Health & Governance Center Test Suite",
    engines: [engine],
    says: { thrown: "Unexpected test execution exception" },
  },
  [
    [
      "Group 1: Overall System Health & Orchestration",
      [
        [
          "All Seven Operational Domains Are Evaluated",
          () => {
            // Seven codes that include all seven expected ones leave no room for a duplicate or an
            // unknown domain. The cast is needed because the expected list holds plain strings.
            const codes = engine.getAllDomainSummaries().map(({ domain }) => domain as string);
            return outcome(codes.length === 7 && domains.every((domain) => codes.includes(domain)), codes.join(", "));
          },
        ],
        [
          "Provider Credentials Are Masked by Their Kind",
          () => {
            const keyId = sampleSecret("gatewayLiveId");
            // The first nine characters reach up to and including the second underscore. They tell
            // the provider and the mode and may stay readable; what follows is the part to hide.
            const prefix = keyId.slice(0, 9);
            const rest = keyId.slice(9);
            const secret = sampleSecret("webhookSecret");
            const masked = [keyId, "G-123456789", secret, ""].map(maskSecretValue);
            const [ofKey = "", ofMeasurement, ofSecret = "", ofNothing] = masked;
            // The results are compared by their beginnings, so a mask may still show a few
            // characters at the end. What must not appear is the start of the hidden part, its
            // first seven characters.
            return outcome(
              ofKey.startsWith(prefix + mask) &&
                !ofKey.includes(rest.slice(0, 7)) &&
                ofMeasurement === `G-${mask}` &&
                ofSecret.startsWith(secret.slice(0, 6) + mask) &&
                ofNothing === "NOT_CONFIGURED",
              masked.join(", "),
            );
          },
        ],
        [
          "Evaluating Changes Nothing",
          () => {
            // Two snapshots are taken one straight after the other. If evaluating added records or
            // changed a state that counts, the second score could differ from the first.
            const [first, second] = [engine.getSystemSnapshot(), engine.getSystemSnapshot()].map(
              ({ readinessScore }) => readinessScore.overallScore,
            );
            return outcome(first === second, `${first} and ${second}`);
          },
        ],
        [
          "Every Health Check Item Is Complete",
          () => {
            const items = engine.getAllDomainSummaries().flatMap((summary) => summary.items);
            const texts = [
              "id",
              "domain",
              "component",
              "title",
              "status",
              "severity",
              "currentState",
              "reason",
              "detectedAt",
              "lastCheckedAt",
              "recommendedAction",
              "sourceEngine",
            ] as const;
            // Empty texts count as missing. The two flags are tested by type instead, because
            // false is a proper answer for them and a plain truth test would reject it.
            const wrong = items.find(
              (item) =>
                texts.some((field) => !item[field]) ||
                typeof item.blocksProduction !== "boolean" ||
                typeof item.configurationRequired !== "boolean",
            );
            // The length is tested as well, since an empty list has no incomplete item and would
            // otherwise pass.
            return outcome(items.length > 0 && !wrong, `${items.length} items`, wrong?.id ?? "all complete");
          },
        ],
      ],
    ],
    [
      "Group 2: Core Platform & Observability",
      [
        ["Roles and Staff of the Sample Shop", () => isHealthy(engine.evaluateCorePlatformHealth(), "core_auth_rbac")],
        [
          "Readiness Counts Every Check of the Platform",
          () => {
            const summaries = engine.getAllDomainSummaries();
            // The score is worked out from the same summaries that are counted next, so a
            // difference can only come from checks left out or counted twice.
            const { totalChecks } = engine.calculateOperationalReadinessScore(summaries);
            const counted = summaries.flatMap(({ items }) => items).length;
            return outcome(totalChecks === counted, `${totalChecks} of ${counted}`);
          },
        ],
      ],
    ],
    [
      "Group 3: Legal, Compliance, Trust & Support Governance",
      [
        [
          "A Grievance Officer Can Be Reached",
          () => {
            const { status, details } = check(engine.evaluateCustomerTrustHealth(), "trust_grievance_officer");
            // The verdict need not be a boolean: when all holds, this expression yields the
            // officer's email, and an empty name or address counts as a failure.
            return outcome(status === "HEALTHY" && details?.officerName && details.officerEmail, status, details);
          },
        ],
        [
          "Published Policies Are Counted",
          () => {
            const { details } = check(engine.evaluateLegalComplianceHealth(), "legal_mandatory_policies");
            // A missing count becomes NaN, which is not greater than 0, so absent details fail the
            // case instead of throwing.
            return outcome(Number(details?.publishedCount) > 0, details);
          },
        ],
      ],
    ],
    [
      "Group 4: Website, SEO & App Distribution Operational Readiness",
      [
        ["Public Pages Have Paths and Titles", () => isHealthy(engine.evaluateWebsiteSeoHealth(), "web_public_routes")],
        ["Sitemap and Crawler Rules Stand", () => isHealthy(engine.evaluateWebsiteSeoHealth(), "web_sitemap_robots")],
      ],
    ],
    [
      "Group 5: Cookie, Analytics & Attribution Telemetry Health",
      [
        [
          "The Measurement ID Is Shown Masked",
          () => {
            const { details } = check(engine.evaluateCookieAnalyticsHealth(), "analytics_ga4_measurement");
            // Only the presence of the mask is tested. A missing value turns into the text
            // "undefined", which has no dots in it and fails.
            return outcome(String(details?.measurementIdMasked).includes(mask), details);
          },
        ],
        [
          "Four Cookie Categories, Whatever a Visitor Answered",
          () => isHealthy(engine.evaluateCookieAnalyticsHealth(), "analytics_cookie_banner"),
        ],
      ],
    ],
    [
      "Group 6: Integrations, Sync Health & Security Auditing",
      [
        [
          "Connections of the Sample Shop Are Watched",
          () => {
            // This summary can be absent, so it is fetched through a guard that gives its own
            // message before the check is looked up.
            const summary = found(engine.getDomainSummary("INTEGRATIONS"), "The integrations are not judged yet");
            const { details } = check(summary, "integ_connection_health");
            return outcome(Number(details?.totalConnections) > 0, details);
          },
        ],
        [
          "A Credential Handed to the Gateway Is Redacted",
          () => isHealthy(engine.evaluateSecurityAuditHealth(), "sec_secret_redaction_guard"),
        ],
      ],
    ],
    [
      "Group 7: Incidents, Action Center, RBAC & Governance Lifecycle",
      [
        [
          "Other People Have Only Their Listed Permissions",
          () => {
            // Tries every known permission on both people, so one granted by mistake is noticed as
            // well as one that is lacking.
            const held = [COMPLIANCE_OFFICER, JUNIOR_OPERATOR].map((actor) =>
              GOVERNANCE_PERMISSIONS.filter((permission) => engine.hasPermission(actor, permission)),
            );
            // Joining tests content and number at once: a second permission would add a comma and
            // another name, and the text would no longer equal "HEALTH_VIEW".
            return outcome(held[0]?.length === 3 && held[1]?.join() === "HEALTH_VIEW", held);
          },
        ],
        [
          "An Incident Is Opened With Its Trail",
          () => {
            const incident = engine.createIncident(
              {
                title: "Automated Test Synthetic Incident",
                source: "Phase30TestEngine",
                severity: "LOW",
                affectedDomain: "CORE_PLATFORM",
                affectedComponent: "SYNTHETIC_CHECK",
                summary: "Verifying complete incident lifecycle",
              },
              admin,
            );
            const { incidentId, status, auditTrail } = incident;
            // Joined into one text, so the comparison below demands exactly one entry in the trail
            // of a new incident.
            const actions = auditTrail.map(({ action }) => action).join();
            const isNew = incidentId.startsWith("INC-") && status === "OPEN" && actions === "INCIDENT_CREATED";
            return outcome(isNew, incidentId, status, actions);
          },
        ],
        [
          "The Newest Open Incident Is Acknowledged",
          () => {
            const open = found(engine.getIncidents({ status: "OPEN" })[0], "No open incident found to acknowledge");
            const answer = engine.acknowledgeIncident(open.incidentId, admin, "Test acknowledged note");
            // The status is read from the object fetched before the call. That works only as long
            // as the engine changes its own record and hands out that record, not a copy. The two
            // incident cases that follow depend on the same thing.
            return outcome(answer.success && open.status === "ACKNOWLEDGED" && open.acknowledgedAt, saidBy(answer));
          },
        ],
        [
          "An Acknowledged Incident Is Mitigated",
          () => {
            // Prefers the incident acknowledged just before. If none has that status, the newest
            // one is tried whatever its state.
            const incident = engine.getIncidents({ status: "ACKNOWLEDGED" })[0] ?? newestIncident();
            const note = "Temporary traffic throttling applied";
            const answer = engine.mitigateIncident(incident.incidentId, admin, note);
            return outcome(answer.success && incident.status === "MITIGATED", saidBy(answer), incident.status);
          },
        ],
        [
          "The Newest Incident Is Resolved",
          () => {
            // Takes the newest incident without asking for its status. In a full run this is the
            // one opened above, provided nothing newer has been added since.
            const incident = newestIncident();
            const note = "Root cause patched and verified";
            const answer = engine.resolveIncident(incident.incidentId, admin, note);
            return outcome(answer.success && incident.status === "RESOLVED" && incident.resolvedAt, saidBy(answer));
          },
        ],
        [
          "An Action Item Is Acknowledged and Knows Its Screen",
          () => {
            const { actionId } = found(engine.getActionItems()[0], "There is no action item");
            const answer = engine.acknowledgeAction(actionId, admin, "Review underway");
            // The action exists only on a successful answer. After a refusal it stays undefined,
            // and the case fails with the engine's reply instead of an exception.
            const action = answer.success ? answer.action : undefined;
            return outcome(action?.status === "ACKNOWLEDGED" && action.targetView, saidBy(answer), action?.targetView);
          },
        ],
        [
          "Events Are Kept, and a Reset Brings Back the Beginning",
          () => {
            engine.recordEvent({
              domain: "SECURITY_AUDIT",
              type: "CONFIG_VERIFIED",
              severity: "INFO",
              message: "Automated test suite completed synthetic check",
              actor: "Phase30TestEngine",
            });
            // Searches the last ten events for a piece of the message recorded just above, so the
            // two texts must be changed together. The search comes before the reset, which may
            // clear the events.
            const isKept = engine.getRecentEvents(10).some(({ message }) => message.includes("synthetic check"));
            // Puts the engine back for whoever uses it next, which includes a second run of this
            // suite. The snapshot taken afterwards shows that all seven domains can still be
            // evaluated.
            engine.resetToInitialState();
            const count = engine.getSystemSnapshot().domainSummaries.length;
            return outcome(isKept && count === 7, `event found: ${isKept}`, `${count} domains`);
          },
        ],
      ],
    ],
  ],
);
