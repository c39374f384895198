/** Whether refusing cookies really stops measurement: consent, gateway, attribution and tag are driven together. */
import { ConsentEngine, LegalAuditLogger, LegalPolicyEngine } from "../../utils/legal/index.ts";
import {
  ATTRIBUTION_KEY,
  MarketingAttributionEngine as attribution,
  COOKIE_CONSENT_KEY,
  CookieConsentEngine as consent,
  ConversionFunnelTracker as funnel,
  GA_CONFIG_KEY,
  AnalyticsEventGateway as gateway,
  GoogleAnalyticsIntegration as tag,
} from "../measurement/index.ts";
import { sampleSecret } from "./fixtures.ts";
import { type GroupOfCases, groupedSuite, outcome, websiteWords } from "./groupedSuite.ts";
import { storedTexts } from "./putBack.ts";

/**
 * Cases compare with === against this text, so a value that is only partly masked, or left out
 * altogether, counts as not redacted.
 */
const redacted = "[REDACTED_SENSITIVE_PII]";
const email = "visitor@customer.example";
/**
 * Without the spaces this is +919811100051. The leading plus is why the address case below encodes
 * it: a bare plus in a query string is read as a space.
 */
const mobile = "+91 98111 00051".replace(/ /g, "");
const site = "https://festiqo.example";

/** What really lies in the browser, past the engines. */
const stored = (key: string): string | null => globalThis.localStorage.getItem(key);
/**
 * find stops at the first match, so this gives the newest entry as long as the log lists the
 * newest first. It is undefined when no such event was logged, which is why callers read it with
 * ?. and then fail their comparison.
 */
const newestEntryOf = (eventName: string) => gateway.getAuditLog().find((entry) => entry.eventName === eventName);

/**
 * The reset comes first so that the acceptance counts as a first decision: a choice left by an
 * earlier case would otherwise lend it its time. Callers use the returned record for its
 * consentId, consentedAt and status.
 */
function acceptedAnew() {
  consent.resetToInitialState();
  return consent.acceptAll();
}

/** Each event that subscribers hear of while something happens. */
function heardDuring(act: () => void): string[] {
  const heard: string[] = [];
  // subscribe hands back the function that ends the subscription. It has to be kept, since it is
  // the one way used here to leave again.
  const leave = gateway.subscribe(({ eventName }) => heard.push(eventName));
  // If act throws, the subscription still ends. Otherwise this listener would stay with the shared
  // gateway through the cases that follow.
  try {
    act();
  } finally {
    leave();
  }
  // The list holds only what was delivered while act ran. An event sent later, after act has
  // returned, is not in it, so act must do its work synchronously.
  return heard;
}

/** The same event before and after the visitor has taken his consent back. */
function acrossWithdrawal(eventName: string, category: string, first: object, second: object) {
  // The consent is set here and not taken from the caller, so the first event meets a full
  // acceptance whatever case ran before.
  acceptedAnew();
  const before = gateway.trackEvent(eventName, category, { ...first }).status;
  consent.withdrawConsent();
  const after = gateway.trackEvent(eventName, category, { ...second }).status;
  // Both answers are needed: a gateway that blocks everything fails on the first, and one that
  // lets everything through fails on the second.
  return outcome(before === "DISPATCHED" && after === "BLOCKED_NO_CONSENT", before, after);
}

/**
 * The titles are constants because the gating and lifecycle groups each appear twice among the
 * groups below, and both places must carry exactly the same text.
 */
const categories = "Cookie Categories & Consent Integration";
const lifecycle = "Consent Persistence & Lifecycle";
const scrubbing = "Privacy Gateway & PII Scrubbing";
const gating = "Consent-to-Analytics & Marketing Gating";
const consentMode = "Google Analytics & Consent Mode v2";
const campaigns = "Marketing Attribution & Funnels";
const boundary = "Security Boundary & Edge Cases";

/**
 * Each title stands here once, so there are seven, although the table below has nine entries.
 */
export const phase28Groups: readonly string[] = [
  categories,
  lifecycle,
  scrubbing,
  gating,
  consentMode,
  campaigns,
  boundary,
];

/**
 * The cases work on the same shared engines, so one that depends on a certain consent brings it
 * about itself, through acceptedAnew or a reset. A new case should do the same and not rely on its
 * neighbours.
 */
const groups: readonly GroupOfCases[] = [
  [
    categories,
    [
      [
        "A choice of analytics alone is kept as such",
        () => {
          consent.resetToInitialState();
          const choices = { PREFERENCES: false, ANALYTICS: true, MARKETING: false };
          // NECESSARY is not among the choices handed in, yet the check wants it kept: the engine
          // has to add it by itself.
          const { status, categories: kept } = consent.savePreferences(choices);
          return outcome(status === "CUSTOM" && kept.NECESSARY && kept.ANALYTICS && !kept.MARKETING, status, kept);
        },
      ],
      [
        "Four categories are declared, and only the necessary one is required",
        () => {
          const found = consent.getCategoryDefinitions();
          // With one required category the joined text is just NECESSARY. A second one, say
          // ANALYTICS, would give "NECESSARY,ANALYTICS" and fail, so the comparison checks the
          // number and the name at once.
          const required = found.filter(({ isRequired }) => isRequired).map(({ category }) => category);
          const areDeclared = found.every(({ cookiesUsed }) => cookiesUsed.length > 0);
          return outcome(found.length === 4 && required.join() === "NECESSARY" && areDeclared, found.length, required);
        },
      ],
      [
        "A decision is filed with the legal records",
        () => {
          const { consentId } = acceptedAnew();
          // The link between the two engines is the consentId: the legal record must carry the
          // very id that the cookie decision returned.
          const filed = ConsentEngine.getAllConsents().find((record) => record.consentId === consentId);
          return outcome(filed?.consentType === "COOKIE" && filed.status === "ACCEPTED", consentId, filed?.policyType);
        },
      ],
    ],
  ],
  [
    lifecycle,
    [
      [
        "An acceptance stands in the browser's own store",
        () => {
          acceptedAnew();
          // The text is read from localStorage directly, so a decision that the engine merely
          // remembers does not pass. Only its length is reported, not its content.
          const text = stored(COOKIE_CONSENT_KEY);
          return outcome(text?.includes("ACCEPTED_ALL"), `${text?.length ?? 0} characters stored`);
        },
      ],
      [
        "A later choice keeps the time of the first decision",
        () => {
          const first = acceptedAnew().consentedAt;
          const later = consent.savePreferences({ ANALYTICS: true });
          // The times are parsed before they are compared, so the order is one of moments and not
          // of texts. The first decision's time, by contrast, must be the identical text.
          const isRenewed = Date.parse(later.expiresAt) > Date.parse(later.updatedAt);
          return outcome(later.consentedAt === first && isRenewed, first, later.consentedAt);
        },
      ],
    ],
  ],
  [
    scrubbing,
    [
      [
        "People and tokens are found in every corner of an order",
        () => {
          const token = sampleSecret("webToken");
          // The token sits in the second item of a list and the email in an object beside it, so
          // the scrubber has to walk through arrays as well as nested objects. The first item
          // holds nothing secret.
          const items = [{ name: "Samosa", price: 20 }, { internal_token: token }];
          const { scrubbed } = gateway.scrubPayload({ order: { items, customer: { email } } });
          const cleanToken = scrubbed.order.items[1]?.internal_token;
          const cleanEmail = scrubbed.order.customer.email;
          return outcome(cleanToken === redacted && cleanEmail === redacted, cleanToken, cleanEmail);
        },
      ],
      [
        "No person leaves in the address of a page",
        () => {
          acceptedAnew();
          // The name "back" gives no hint of a phone number, so that parameter has to be
          // recognised by its value. The expected address keeps utm_source alone: the other two
          // are removed whole, not replaced by a marker.
          const url = `${site}/?utm_source=mail&email=${encodeURIComponent(email)}&back=${encodeURIComponent(mobile)}`;
          let sent = "";
          const leave = gateway.subscribe((event) => {
            sent = event.url;
          });
          // The listener must hear the event before leave is called on the next line, so this
          // relies on delivery within trackEvent itself.
          gateway.trackEvent("page_view", "ANALYTICS", {}, { url, referrer: url });
          leave();
          return outcome(sent === `${site}/?utm_source=mail`, sent);
        },
      ],
    ],
  ],
  [
    gating,
    [
      [
        "What waited for a decision is dropped by a refusal",
        () => {
          consent.resetToInitialState();
          // Consent and gateway are both reset: the first so that no decision stands and the event
          // has to wait, the second so that events from earlier cases do not enter the count of
          // those waiting.
          gateway.resetToInitialState();
          const { status } = gateway.trackEvent("queued_view", "ANALYTICS", { path: "/restaurants" });
          const heard = heardDuring(() => consent.rejectNonEssential());
          const left = gateway.getBufferedEvents().length;
          // Nothing heard means that the refusal sent nothing, and nothing waiting means that a
          // later acceptance has nothing to send either. The first status is only reported.
          return outcome(heard.length === 0 && left === 0, status, `${heard.length} heard, ${left} waiting`);
        },
      ],
      [
        "What waited for a decision is sent by an acceptance",
        () => {
          consent.resetToInitialState();
          gateway.resetToInitialState();
          gateway.trackEvent("queued_view", "ANALYTICS", { path: "/offers" });
          const heard = heardDuring(() => consent.acceptAll());
          // The comparison wants exactly one event. A leftover from an earlier case would give two
          // names joined by a comma and fail, which is why the gateway is reset above.
          return outcome(heard.join() === "queued_view", heard);
        },
      ],
      [
        "After a refusal no event reaches the tag and no campaign stays in the browser",
        () => {
          acceptedAnew();
          attribution.parseAndCaptureAttribution(`${site}/?utm_source=refused_campaign`);
          // This is read before the refusal to prove that there was a campaign to remove. Without
          // it, a store that never held one would pass the check for null at the end.
          const wasStored = stored(ATTRIBUTION_KEY)?.includes("refused_campaign");
          consent.rejectNonEssential();
          // The tag is emptied after the refusal, so its list holds only calls made from here on.
          // Moved further down, it would wipe out the very calls the case looks for.
          tag.resetToInitialState();
          attribution.parseAndCaptureAttribution(`${site}/?utm_source=second_campaign`);
          funnel.trackPageView("restaurants", "Restaurants");
          funnel.trackPurchaseSuccess("ord_refused", 100, 5);
          // Even an event filed as NECESSARY is tried, since the case demands that no event at all
          // reaches the tag after a refusal.
          gateway.trackEvent("session_init", "NECESSARY", {});
          // Only calls with the command "event" count; other commands recorded by the tag do not
          // fail the case.
          const sent = tag.getDispatchedGtagCalls().filter(({ command }) => command === "event");
          const left = stored(ATTRIBUTION_KEY);
          return outcome(wasStored && sent.length === 0 && left === null, `${sent.length} sent`, `stored: ${left}`);
        },
      ],
      [
        "What was taken out of an event is counted",
        () => {
          acceptedAnew();
          const parameters = { user_email: email, user_phone: mobile };
          const { redactedPiiCount } = gateway.trackEvent("test_pii_count", "ANALYTICS", parameters);
          // Two parameters hold personal values, so the count must be 2 both in the answer to the
          // caller and in the audit log. Checking both catches a count that is worked out but not
          // recorded.
          const logged = newestEntryOf("test_pii_count")?.redactedPiiCount;
          return outcome(redactedPiiCount === 2 && logged === 2, `${redactedPiiCount} found, ${logged} logged`);
        },
      ],
    ],
  ],
  [
    consentMode,
    [
      [
        "An allowed event reaches the tag with its figures",
        () => {
          acceptedAnew();
          tag.resetToInitialState();
          gateway.trackEvent("test_ga_event", "ANALYTICS", { metric: 42 });
          const call = tag.getDispatchedGtagCalls().find(({ action }) => action === "test_ga_event");
          return outcome(call?.params.metric === 42, call?.command, call?.params);
        },
      ],
      [
        "The tag's consent signals follow each decision",
        () => {
          consent.resetToInitialState();
          consent.savePreferences({ ANALYTICS: true });
          // Both signals are copied out before the next decision, because each later step changes
          // the state. Analytics alone gives granted and denied, accepting all turns ad_storage to
          // granted, and withdrawal turns analytics_storage to denied.
          const { analytics_storage, ad_storage } = tag.getConsentModeState();
          consent.acceptAll();
          const accepted = tag.getConsentModeState().ad_storage;
          consent.withdrawConsent();
          const withdrawn = tag.getConsentModeState().analytics_storage;
          const found = [analytics_storage, ad_storage, accepted, withdrawn].join(", ");
          return outcome(found === "granted, denied, granted, denied", found);
        },
      ],
    ],
  ],
  [
    campaigns,
    [
      [
        "All five campaign values are read from an address",
        () => {
          const wanted = {
            utm_source: "google",
            utm_medium: "cpc",
            utm_campaign: "summer_promo",
            utm_term: "biryani",
            utm_content: "banner1",
          };
          // URLSearchParams turns the object into utm_source=google&utm_medium=cpc and so on, so
          // the address and the expected values come from one source and cannot drift apart.
          const { utm } = attribution.parseUrlParameters(`${site}/?${new URLSearchParams(wanted)}`);
          return outcome(
            Object.entries(wanted).every(([name, value]) => utm[name as keyof typeof wanted] === value),
            utm,
          );
        },
      ],
      [
        "A second campaign keeps the time of the first touch",
        () => {
          attribution.resetToInitialState();
          // Consent has to stand before the captures, as a refusal keeps campaigns out of the
          // browser. It comes after the attribution reset, so the first address really is the
          // first touch.
          consent.acceptAll();
          const first = attribution.parseAndCaptureAttribution(`${site}/?utm_source=first_campaign`);
          const second = attribution.parseAndCaptureAttribution(`${site}/?utm_source=second_campaign`);
          // Two missing results would also be equal here, undefined with undefined. The check of
          // the second campaign's name below rules that out.
          const isSame = second?.firstTouchTimestamp === first?.firstTouchTimestamp;
          return outcome(isSame && second?.utm.utm_source === "second_campaign", second?.utm, second?.attributionId);
        },
      ],
      [
        "A click on an app is counted and sent with its platform",
        () => {
          acceptedAnew();
          funnel.trackAppDownloadClick({
            appId: "app_festiqo_consumer",
            appName: "Festiqo Customer App",
            platform: "ANDROID",
            sourcePlacement: "homepage_hero",
            targetUrl: "https://store.example/apps/festiqo",
          });
          const count = funnel.getFunnelCounts().app_download_click ?? 0;
          // The platform is read from the audit log and not from what was passed in, which shows
          // that it survived the scrubbing.
          const platform = newestEntryOf("app_download_click")?.scrubbedParams.platform;
          return outcome(count >= 1 && platform === "ANDROID", `${count} clicks`, platform);
        },
      ],
    ],
  ],
  [
    gating,
    [
      [
        "A page is measured until the consent is withdrawn",
        () => acrossWithdrawal("page_view", "ANALYTICS", { path: "/home" }, { path: "/menu" }),
      ],
      [
        "A campaign is measured until the consent is withdrawn",
        () => acrossWithdrawal("campaign_touch", "MARKETING", { campaign: "launch" }, { campaign: "launch" }),
      ],
    ],
  ],
  [
    lifecycle,
    [
      [
        "New rules ask every visitor anew",
        () => {
          const { status } = acceptedAnew();
          const wasValid = consent.isConsentVersionValid("1.0.0");
          const isRenewed = consent.enforceConsentVersion("2.0.0");
          // The record is fetched again, since the status above was taken before the new version
          // was enforced. The case needs both: accepted at first, undecided afterwards.
          const now = consent.getConsentRecord().status;
          return outcome(status === "ACCEPTED_ALL" && wasValid && isRenewed && now === "UNDECIDED", status, now);
        },
      ],
    ],
  ],
  [
    boundary,
    [
      [
        "Scripts and tampered objects are taken out",
        () => {
          // The object has to come from JSON.parse, which makes "__proto__" an ordinary own key.
          // Written as an object literal, the same text would set the prototype and leave no such
          // key to find.
          const text = `{"legitimate":"data","__proto__":{"isAdmin":true},"script_injection":"<script>alert(1)</script>"}`;
          const { scrubbed, redactedCount } = gateway.scrubPayload(JSON.parse(text));
          // Object.hasOwn is needed because the in operator also finds the __proto__ that ordinary
          // objects inherit, and would therefore report it even after the key was removed.
          const isClean =
            !Object.hasOwn(scrubbed, "__proto__") && scrubbed.script_injection === "[SANITIZED_MALICIOUS_INPUT]";
          return outcome(isClean && redactedCount >= 2, scrubbed, redactedCount);
        },
      ],
      [
        "An address brings no tenant, role or customer along",
        () => {
          const query =
            "ref=legit_partner_1&tenantId=tenant_injected_evil&role=SUPER_ADMIN&customerId=cust_stolen&promo=SUMMER10";
          const { utm, referral } = attribution.parseUrlParameters(`${site}/?${query}`);
          // The address calls it promo, while the parsed result carries it as couponCode. These
          // two values must survive although they stand among the ones that have to be dropped.
          const isRight = referral.ref === "legit_partner_1" && referral.couponCode === "SUMMER10";
          const isClean = !("tenantId" in referral) && !("tenantId" in utm) && !("role" in referral);
          return outcome(isRight && isClean, referral, utm);
        },
      ],
      [
        "A purchase goes through while the analytics service is down",
        () => {
          acceptedAnew();
          // This subscriber throws at each event it hears. Should the error get through the
          // gateway and the funnel, the count below is never reached and the case fails by the
          // exception.
          const leave = gateway.subscribe(() => {
            throw new Error("FATAL_EXTERNAL_TELEMETRY_OUTAGE");
          });
          try {
            funnel.trackPurchaseSuccess("ord_resilient_999", 1850, 92.5);
          } finally {
            leave();
          }
          const count = funnel.getFunnelCounts().purchase ?? 0;
          return outcome(count >= 1, `${count} purchases counted`);
        },
      ],
      [
        "Secrets are found five levels deep",
        () => {
          const card_number = "4111 2222 3333 4444";
          const innermost = { card_number, secret_token: sampleSecret("cardGatewayKey"), safe_metric: 100 };
          // The harmless safe_metric lies beside the secrets on the fifth level and must still be
          // 100, so a scrubber that replaces the whole innermost object does not pass.
          const given = { tier1: { tier2: { tier3: { tier4: { tier5: innermost } } } } };
          const { scrubbed, redactedCount } = gateway.scrubPayload(given);
          const found = scrubbed.tier1.tier2.tier3.tier4.tier5;
          const isClean = found.card_number === redacted && found.secret_token === redacted;
          return outcome(isClean && found.safe_metric === 100 && redactedCount >= 2, found, redactedCount);
        },
      ],
      [
        "Every kind of secret name is known",
        () => {
          // Each of these gets the plain value "sample", so it can be recognised by its name
          // alone.
          const names = ["tenant_secret_key", "client_secret", "customer_street", "customer_pincode", "admin_password"];
          const given = Object.fromEntries(names.map((name) => [name, "sample"]));
          const { scrubbed, redactedCount } = gateway.scrubPayload(given);
          const areClean = Object.values(scrubbed).every((value) => value === redacted);
          // The exact count of 5 matters: every is also true for an empty object, so dropping all
          // the keys would otherwise pass.
          return outcome(areClean && redactedCount === 5, `${redactedCount} of ${names.length} redacted`);
        },
      ],
    ],
  ],
];

/**
 * The suite file runs this object's runAllTests twice in a row, so a run must leave nothing behind
 * that changes the next one.
 */
export const Phase28TestSuite = groupedSuite(
  {
    phase: 28,
    title: "Cookie Consent, Analytics & Marketing Measurement Test Suite",
    // The tag rests meanwhile, and what a real visitor has chosen stands again afterwards.
    engines: [
      { keepState: tag.restTag },
      LegalPolicyEngine,
      ConsentEngine,
      LegalAuditLogger,
      consent,
      gateway,
      tag,
      attribution,
      funnel,
      storedTexts(COOKIE_CONSENT_KEY, ATTRIBUTION_KEY, GA_CONFIG_KEY),
    ],
    // An engine whose state the cases change needs an entry in the list above, to be put back, and
    // a reset here, to start from a known point.
    begin() {
      LegalPolicyEngine.resetToInitialState();
      consent.resetToInitialState();
      gateway.resetToInitialState();
      tag.resetToInitialState();
      attribution.resetToInitialState();
      funnel.resetToInitialState();
    },
    says: websiteWords,
  },
  groups,
);
