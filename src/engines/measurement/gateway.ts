/**
 * The one way out for everything that is measured. It lets known events pass, cleans them of people, and asks the visitor's
 * decision: sent at once, kept until he has decided, or dropped. Of each event it writes down what became of it.
 */
import { nowIso } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { newId } from "../../shared/ids.ts";
import { listeners } from "../../shared/listeners.ts";
import { withNewest } from "../../shared/recentList.ts";
import { memoryOf } from "../../utils/memory.ts";
import { ALLOWED_ANALYTICS_EVENTS } from "./catalogue.ts";
import { type CookieConsentRecord, CookieConsentEngine as consent } from "./cookieConsent.ts";
import { MEASUREMENT_UPDATED_EVENT } from "./events.ts";
import { PII_KEY_PATTERNS, PII_VALUE_PATTERNS, scrubAddress, scrubPayload, withoutCampaign } from "./scrub.ts";

/**
 * Both dispatched values mean that the event went to the subscribers at once. The scrubbed one
 * adds that something was redacted in the parameters; what is cut from addresses or the title does
 * not count towards it.
 */
export type AnalyticsGateStatus =
  | "DISPATCHED"
  | "SCRUBBED_AND_DISPATCHED"
  | "BUFFERED_PENDING_CONSENT"
  | "BLOCKED_NO_CONSENT"
  | "REJECTED_UNKNOWN_EVENT";

export type EventParameters = Record<string, unknown>;

/** What subscribers receive. */
export interface AnalyticsEvent {
  eventName: string;
  category: string;
  timestamp: string;
  url: string;
  path: string;
  title: string;
  referrer: string;
  parameters: EventParameters;
  /** Says only that there is somebody. */
  userId?: string;
  anonymizedIp: true;
}

/** Where the event happened, if not where the window is. */
export type AnalyticsEventContext = Partial<
  Record<"url" | "path" | "title" | "referrer" | "userId", string | undefined>
>;

export interface AnalyticsAuditEntry {
  id: string;
  timestamp: string;
  eventName: string;
  category: string;
  gateStatus: AnalyticsGateStatus;
  /**
   * Names without values, taken before scrubbing. For an event that had waited, the second entry
   * lists the names left after scrubbing.
   */
  originalParamKeys: string[];
  scrubbedParams: EventParameters;
  redactedPiiCount: number;
  reason?: string | undefined;
}

export interface GatewayTrackResult {
  status: AnalyticsGateStatus;
  eventId: string;
  redactedPiiCount: number;
}

const maxAuditEntries = 100;
/**
 * The buffer keeps the earliest events: once 50 are waiting, later ones are not added.
 */
const maxBufferSize = 50;

const memory = memoryOf(() => ({
  auditLog: [] as readonly AnalyticsAuditEntry[],
  /** Oldest first. */
  buffer: [] as readonly AnalyticsEvent[],
  customEvents: [] as readonly string[],
}));
const subscribers = listeners<AnalyticsEvent>("Error dispatching analytics event to subscriber:");

export const AnalyticsEventGateway = {
  registerAllowedEvent(name: string): void {
    // Names are compared exactly, capitals included, and a name registered twice does no harm.
    memory.now.customEvents = [...memory.now.customEvents, name];
  },
  isEventAllowed,
  isGatewayActive: () => true,
  getPiiScrubberStatus: () => ({ active: true, rulesCount: PII_KEY_PATTERNS.length + PII_VALUE_PATTERNS.length }),
  scrubPayload,
  trackEvent,
  handleConsentStateChange,
  dispatchToSubscribers,
  addAuditEntry,
  getAuditLog: (): AnalyticsAuditEntry[] => [...memory.now.auditLog],
  getBufferedEvents: (): AnalyticsEvent[] => [...memory.now.buffer],
  subscribe: subscribers.add,
  clearAuditLog(): void {
    memory.now.auditLog = [];
    raiseEvent(MEASUREMENT_UPDATED_EVENT);
  },
  resetToInitialState(): void {
    // Registered event names are left in place; only the log and the waiting events go.
    Object.assign(memory.now, { auditLog: [], buffer: [] });
    raiseEvent(MEASUREMENT_UPDATED_EVENT);
  },
  keepState: memory.keepState,
};

// The consent engine stores a new record before it tells its listeners, so the handler already
// sees the new decision when it asks isCategoryAllowed.
consent.subscribe(handleConsentStateChange);

function isEventAllowed(name: unknown): boolean {
  const known: readonly string[] = ALLOWED_ANALYTICS_EVENTS;
  // Anything but a string becomes an empty text, which none of the three tests accepts. Names such
  // as "sim_order" pass by their prefix alone.
  const meant = typeof name === "string" ? name.trim() : "";
  return known.includes(meant) || /^(test|sim)_/.test(meant) || (!!meant && memory.now.customEvents.includes(meant));
}

function trackEvent(
  eventName: string,
  category: string,
  parameters: EventParameters = {},
  context: AnalyticsEventContext = {},
): GatewayTrackResult {
  const timestamp = nowIso();
  const id = newId("evt", 4);
  const originalParamKeys = Object.keys(parameters);
  const about = { id, timestamp, eventName, category, originalParamKeys };
  // An unknown event ends here, before scrubbing and consent. The log gets its parameter names but
  // none of the values.
  if (!isEventAllowed(eventName)) {
    const gateStatus = "REJECTED_UNKNOWN_EVENT";
    const reason = `Unknown analytics event '${eventName}' rejected by Privacy Gateway schema.`;
    addAuditEntry({ ...about, gateStatus, scrubbedParams: {}, redactedPiiCount: 0, reason });
    return { status: gateStatus, eventId: id, redactedPiiCount: 0 };
  }
  // Scrubbing comes before the question of consent, because the buffer and the log keep the
  // parameters even when nothing is sent.
  const { scrubbed, redactedCount } = scrubPayload(parameters);
  const event: AnalyticsEvent = {
    eventName,
    category,
    timestamp,
    ...placeOf(context),
    parameters: scrubbed,
    anonymizedIp: true,
  };
  // The id itself goes no further: subscribers get the same fixed text for each known user.
  if (context.userId) event.userId = "[ANONYMIZED_USER]";

  const refusal = refusalOf(category);
  // A refusal outranks the scrubbing. With two values redacted, an allowed event is
  // SCRUBBED_AND_DISPATCHED, but an undecided visitor's is BUFFERED_PENDING_CONSENT, still with a
  // count of 2.
  const status = refusal?.status ?? (redactedCount > 0 ? "SCRUBBED_AND_DISPATCHED" : "DISPATCHED");
  if (!refusal) dispatchToSubscribers(event);
  else if (status === "BUFFERED_PENDING_CONSENT" && memory.now.buffer.length < maxBufferSize) {
    memory.now.buffer = [...memory.now.buffer, event];
  }
  addAuditEntry({
    ...about,
    gateStatus: status,
    scrubbedParams: scrubbed,
    redactedPiiCount: redactedCount,
    reason: refusal?.reason,
  });
  // The id is that of the log entry just written. When a buffered event is later sent or dropped,
  // that gets an entry with a new id.
  return { status, eventId: id, redactedPiiCount: redactedCount };
}

/** Addresses carry people, too: in links of mails, and in those back from a payment. */
function placeOf({ url, path, title, referrer }: AnalyticsEventContext) {
  // Outside a browser both may be absent, and the place then falls back to empty texts. An empty
  // text given in the context is kept, as only null and undefined fall through to the window.
  const { location, document } = globalThis as Partial<Pick<Window, "location" | "document">>;
  return {
    url: scrubAddress(url ?? location?.href ?? ""),
    path: scrubAddress(path ?? location?.pathname ?? ""),
    title: scrubPayload(title ?? document?.title ?? "").scrubbed,
    referrer: scrubAddress(referrer ?? document?.referrer ?? ""),
  };
}

/** Why an event of this kind may not be sent now. */
function refusalOf(category: string): { status: AnalyticsGateStatus; reason: string } | undefined {
  const { status } = consent.getConsentRecord();
  // Stands before the checks of the status, so necessary events pass even while the visitor is
  // undecided or has withdrawn.
  if (category === "NECESSARY") return undefined;
  if (status === "WITHDRAWN") {
    const reason = "Consent was explicitly withdrawn by user. All telemetry blocked.";
    return { status: "BLOCKED_NO_CONSENT", reason };
  }
  if (status === "UNDECIDED") {
    const reason = "User has not yet interacted with the Cookie Consent banner.";
    return { status: "BUFFERED_PENDING_CONSENT", reason };
  }
  // A category that the consent record does not know, such as a misspelt one, is not allowed and
  // therefore blocked.
  if (consent.isCategoryAllowed(category)) return undefined;
  return { status: "BLOCKED_NO_CONSENT", reason: `Consent for category ${category} was denied by user.` };
}

/** What waited for the decision goes out or is dropped, the oldest first. */
function handleConsentStateChange({ status }: Pick<CookieConsentRecord, "status">): void {
  if (status === "UNDECIDED") return;
  const waiting = memory.now.buffer;
  // Emptied before anything is sent, so a subscriber that causes another change of consent cannot
  // make the same events go out twice.
  memory.now.buffer = [];
  for (const event of waiting) {
    // Asked for each event on its own: after a choice of ANALYTICS alone, a waiting page_view goes
    // out and a waiting purchase is dropped.
    const isAllowed = consent.isCategoryAllowed(event.category);
    if (isAllowed) dispatchToSubscribers(event);
    addAuditEntry({
      id: newId(isAllowed ? "evt_flush" : "evt_drop", 4),
      timestamp: nowIso(),
      eventName: event.eventName,
      category: event.category,
      gateStatus: isAllowed ? "DISPATCHED" : "BLOCKED_NO_CONSENT",
      originalParamKeys: Object.keys(event.parameters),
      scrubbedParams: event.parameters,
      redactedPiiCount: 0,
      reason: isAllowed
        ? "Buffered event flushed after user granted consent."
        : "Buffered event discarded because user rejected consent.",
    });
  }
}

/** Which advert brought somebody is told only of those who agreed to that. */
function dispatchToSubscribers(event: AnalyticsEvent): void {
  // Decided at the time of sending, so a buffered event follows the choice that released it. It
  // also covers necessary events sent before any decision, when MARKETING is not yet allowed.
  subscribers.tell(consent.isCategoryAllowed("MARKETING") ? event : withoutCampaign(event));
}

function addAuditEntry(entry: AnalyticsAuditEntry): void {
  memory.now.auditLog = withNewest(entry, memory.now.auditLog, maxAuditEntries);
  raiseEvent(MEASUREMENT_UPDATED_EVENT);
}
