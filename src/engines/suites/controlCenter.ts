/** What operators change for visitors, customers and partners, read back where those people see it; and who may not change it. */
import { DEFAULT_LEGAL_ENTITY_CONFIG } from "../../config/legalEntity.ts";
import { LegalAuditLogger, LegalPolicyEngine } from "../../utils/legal/index.ts";
import { PublicWebsiteEngine } from "../../utils/publicWebsite/index.ts";
import {
  AnalyticsEventGateway,
  ATTRIBUTION_KEY,
  COOKIE_CONSENT_KEY,
  CookieConsentEngine,
  GA_CONFIG_KEY,
  GoogleAnalyticsIntegration,
  MarketingAttributionEngine,
} from "../measurement/index.ts";
import {
  CONTROL_CENTER_ADMIN as admin,
  CONTROL_CENTER_PERMISSIONS,
  AdminControlCenterEngine as engine,
  SAMPLE_TENANT_ADMIN,
  SAMPLE_TENANT_STAFF,
} from "../operations/index.ts";
import { sampleSecret } from "./fixtures.ts";
import { found, groupedSuite, outcome, saidBy, websiteWords } from "./groupedSuite.ts";
import { storedTexts } from "./putBack.ts";

/**
 * The app that two cases below try to edit, one with an acceptable change and one with a refused
 * link.
 */
const consumerApp = "app_festiqo_consumer";
/**
 * Writes the draft policy only; publishing it and the other permitted changes are done by the
 * control center's admin.
 */
const tester = { id: "admin_test", name: "Tester", role: "SUPER_ADMIN" };

/**
 * Puts six engines back to their initial state, and is handed to the suite as its begin step.
 * Cases below compare with initial values, such as the default grievance address, so they would
 * fail on leftovers.
 */
const resetAll = () => {
  for (const each of [
    engine,
    LegalPolicyEngine,
    CookieConsentEngine,
    AnalyticsEventGateway,
    GoogleAnalyticsIntegration,
    MarketingAttributionEngine,
  ]) {
    each.resetToInitialState();
  }
};

/**
 * The cases change shared state: published terms, the grievance address, an app's name. Since the
 * suite is run twice in a row, a second run must find the same start as the first. The engines
 * list is therefore wider than resetAll, adding the legal log, the public website and the texts
 * stored under three keys. A case that touches another engine needs that engine considered here
 * too.
 */
export const Phase29TestSuite = groupedSuite(
  {
    phase: 29,
    title: "Admin Legal, Compliance & Website Control Center Test Suite",
    engines: [
      engine,
      LegalPolicyEngine,
      LegalAuditLogger,
      PublicWebsiteEngine,
      CookieConsentEngine,
      AnalyticsEventGateway,
      GoogleAnalyticsIntegration,
      MarketingAttributionEngine,
      storedTexts(COOKIE_CONSENT_KEY, ATTRIBUTION_KEY, GA_CONFIG_KEY),
    ],
    begin: resetAll,
    says: websiteWords,
  },
  [
    [
      "Control Center & Dashboard",
      [
        [
          "Twelve Modules Tell Their State",
          () => {
            const modules = engine.getModuleHealthStatuses();
            // An empty list would satisfy every(), so the length check on the next line is what
            // rules out missing modules.
            const isComplete = modules.every(({ status, summary }) => status && summary);
            return outcome(modules.length === 12 && isComplete, modules.map(({ moduleKey }) => moduleKey).join(", "));
          },
        ],
        [
          "The Overview Counts What the Lists Show",
          () => {
            const { totalPublicPages, totalPublishedPolicies } = engine.getOverviewMetrics();
            const published = LegalPolicyEngine.getPolicies({ status: "PUBLISHED" }).length;
            // Each total is compared with a list fetched separately, so a figure that is fixed or
            // out of date shows up as soon as the list differs.
            const isRight = totalPublicPages === engine.getPublicPagesList().length;
            return outcome(isRight && totalPublishedPolicies === published, totalPublicPages, totalPublishedPolicies);
          },
        ],
      ],
    ],
    [
      "Legal & Policy Management",
      [
        [
          "Published Terms Are the Terms That Visitors Read",
          () => {
            // Resets once more because the case expects version 2 exactly. Terms published earlier
            // would push the number higher, say to 3, and fail it.
            LegalPolicyEngine.resetToInitialState();
            const { policyId } = LegalPolicyEngine.createDraftPolicy(
              {
                policyType: "TERMS_OF_SERVICE",
                title: "Master Customer Terms v2",
                summary: "Updated customer terms",
                content: "## Terms\n\nWhat has changed.",
                audience: "CUSTOMER",
              },
              tester,
            );
            // Drafting goes through the policy engine but publishing through the control center,
            // which proves that both work on the same policies.
            const answer = engine.publishPolicyWithAudit(policyId, admin, "Official release note");
            // Stays undefined on a refusal, so the checks below come out false and the answer's
            // own words are reported instead of an exception.
            const policy = answer.success ? answer.policy : undefined;
            // The draft was filed as TERMS_OF_SERVICE, yet it is looked up as PUBLIC_TERMS. The
            // case passes only if the policy engine treats the first as an answer to the second
            // and returns the very policy just published.
            const read = LegalPolicyEngine.getPublishedPolicyByType("PUBLIC_TERMS");
            const isRead = read?.policyId === policyId;
            const isSecond = policy?.status === "PUBLISHED" && policy.versionNumber === 2;
            return outcome(isSecond && isRead, saidBy(answer), policy?.versionNumber, `read by visitors: ${isRead}`);
          },
        ],
        [
          "Customers and Both Kinds of Partners Have Documents",
          () => {
            // flatMap takes an audience given as a single value or as an array. The set is typed
            // as string so that the plain strings in wanted can be looked up in it.
            const audiences = new Set<string>(LegalPolicyEngine.getAllPolicies().flatMap(({ audience }) => audience));
            const wanted = ["CUSTOMER", "RESTAURANT_PARTNER", "DELIVERY_PARTNER"];
            return outcome(
              wanted.every((audience) => audiences.has(audience)),
              [...audiences].join(", "),
            );
          },
        ],
      ],
    ],
    [
      "Consent & Partner Agreements",
      [
        [
          "Partner Agreements Are Listed With Their State",
          () => {
            const agreements = engine.getPartnerAgreementsOverview();
            const roles = agreements.map(({ targetRole, status }) => `${targetRole} ${status}`);
            return outcome(
              agreements.some(({ status }) => status === "CURRENT"),
              roles.join(", "),
            );
          },
        ],
      ],
    ],
    [
      "Privacy, Support & Grievance",
      [
        [
          "The Grievance Officer of the Company Is Named",
          () => {
            const { grievanceContactName, grievanceEmail } = engine.getLegalEntityConfig();
            // Holds only while the address is still the default, so this case must not see the
            // change made by the next one.
            const isRight = grievanceEmail === DEFAULT_LEGAL_ENTITY_CONFIG.grievanceEmail;
            return outcome(grievanceContactName.includes("Grievance") && isRight, grievanceContactName, grievanceEmail);
          },
        ],
        [
          "A Corrected Grievance Address Stands on the Legal Pages",
          () => {
            const grievanceEmail = "officer@platform.example";
            const answer = engine.updateLegalEntityConfig({ grievanceEmail }, admin);
            // The text is nothing but the placeholder, so the result must equal the new address
            // exactly. It is read through the policy engine, not from the control center that
            // saved it.
            const shown = LegalPolicyEngine.interpolateContent("[GRIEVANCE EMAIL]");
            return outcome(answer.success && shown === grievanceEmail, saidBy(answer), shown);
          },
        ],
      ],
    ],
    [
      "Website, SEO & Apps",
      [
        [
          "Four Apps Are Distributed",
          () => {
            const ids = engine.getAdminApps().map(({ appId }) => appId);
            const wanted = [consumerApp, "app_quenvo_restaurant", "app_tolvenu_admin_suite"];
            // Accepts the delivery app under either of two ids, with or without "_fleet". The
            // anchors turn down anything longer, such as "app_festiqo_delivery_old".
            const hasDelivery = ids.some((id) => /^app_festiqo_delivery(_fleet)?$/.test(id));
            const hasAll = wanted.every((id) => ids.includes(id)) && hasDelivery;
            // Three wanted ids and one delivery id are four different ones, so a length of 4
            // leaves no room for a duplicate or a fifth app.
            return outcome(ids.length === 4 && hasAll, ids.join(", "));
          },
        ],
        [
          "A Corrected App Stands on the Download Page",
          () => {
            const appName = "Festiqo Food & Grocery App";
            const description = "Updated official customer app description";
            const answer = engine.updateAppDistribution(consumerApp, { appName, description }, admin);
            // Read from the public website's engine, because the answer alone would show only what
            // the control center believes it saved.
            const shown = found(PublicWebsiteEngine.getAppById(consumerApp), "The app is gone").appName;
            const isDone = answer.success && answer.app.appName === appName;
            return outcome(isDone && shown === appName, saidBy(answer), shown);
          },
        ],
        [
          "An Unsafe Link and an Unknown App Are Refused",
          () => {
            // Each request has a single thing wrong: the first names a real app but gives a script
            // as its link, the second has a harmless name but an unknown id. One success among
            // them fails the case.
            const answers = [
              engine.updateAppDistribution(consumerApp, { webUrl: "javascript:alert(1)" }, admin),
              engine.updateAppDistribution("app_of_nobody", { appName: "X" }, admin),
            ];
            return outcome(!answers.some(({ success }) => success), ...answers.map(saidBy));
          },
        ],
      ],
    ],
    [
      "Cookie, Analytics & Attribution",
      [
        [
          "Every Cookie Has a Purpose and an Owner",
          () => {
            const cookies = engine.getCookieStorageInventory();
            const isComplete = cookies.every(({ purpose, provider, retention }) => purpose && provider && retention);
            // The count must be above zero because every() is true for an empty inventory.
            return outcome(cookies.length > 0 && isComplete, `${cookies.length} cookies`);
          },
        ],
        [
          "Analytics Events Name the Consent They Need",
          () => {
            const events = engine.getAnalyticsCatalog();
            // Any empty value fails, so an event that needs no special consent still has to name a
            // category.
            const isComplete = events.every(({ consentRequired }) => consentRequired);
            return outcome(events.length > 0 && isComplete, `${events.length} events`);
          },
        ],
      ],
    ],
    [
      "RBAC, Tenant Isolation & Security",
      [
        [
          "A Shop's Administrator and Staff Are Refused Every Platform Permission",
          () => {
            // Collects each permission granted to either actor, and the list must end up empty. A
            // permission granted to both would be counted twice.
            const allowed = [SAMPLE_TENANT_ADMIN, SAMPLE_TENANT_STAFF].flatMap((actor) =>
              CONTROL_CENTER_PERMISSIONS.filter((permission) => engine.authorizeAction(actor, permission).authorized),
            );
            // Tries a real change as well, so the refusal is proved where the action happens and
            // not only in the permission check.
            const answer = engine.updateLegalEntityConfig({ legalEntityName: "Mine" }, SAMPLE_TENANT_ADMIN);
            return outcome(!allowed.length && !answer.success, `${allowed.length} allowed`, saidBy(answer));
          },
        ],
        [
          "The Legal Log Keeps No Secrets",
          () => {
            // Both values are kept in variables so that the logged text can be searched for them
            // afterwards.
            const key = sampleSecret("cardGatewayKey");
            const password = sampleSecret("password");
            const { details } = LegalAuditLogger.log({
              actorId: "test_sec",
              actorName: "Security Tester",
              actorRole: "SUPER_ADMIN",
              action: "CONFIG_UPDATED",
              targetId: "sec_test",
              targetType: "CONFIG",
              details: `Updated apiKey: "${key}" with password: "${password}"`,
              metadata: { token: sampleSecret("webToken") },
            });
            const isRedacted = /\[REDACTED_(API_KEY|SECRET)\]/.test(details);
            // A marker alone would not do, since one secret could be masked and the other left;
            // both values must also be absent from the text.
            return outcome(isRedacted && !details.includes(key) && !details.includes(password), details);
          },
        ],
      ],
    ],
  ],
);
