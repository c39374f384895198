/** Who may write to a customer about what, and by which way; and whether he has agreed to offers. */
import { nowIso } from "../../shared/clock.ts";
import { logChange } from "../legal/auditLog.ts";
import { ConsentEngine, type ConsentRecord } from "../legal/consents.ts";
import { assertGiven, assertOwnRecord, refuse, type TrustActor } from "../legal/rights.ts";
import { memory } from "./records.ts";
import { DEFAULT_NOTIFICATION_CATEGORIES } from "./seeds.ts";
import type { NotificationPreference } from "./types.ts";

/**
 * Answers and stores two separate choices of a customer: the channels for each kind of message,
 * and the consent to offers. Channel choices live in `memory.now.preferences` and pass through
 * `chosen`, which fits every submission to the default categories before it is stored. Consent to
 * offers is not kept here: it is derived from the records of `ConsentEngine`. Both updates check
 * the actor's right first, then write, then log.
 */
export interface PreferencesAnswer {
  customerId: string;
  preferences: readonly NotificationPreference[];
  /** The time of the answer; screens that follow the choices look at `preferences` alone. */
  lastUpdatedAt: string;
}

/** Who has chosen nothing yet gets the usual ones, and nothing is stored for him. */
const preferencesOf = (customerId: string): readonly NotificationPreference[] =>
  memory.now.preferences.get(customerId) ?? DEFAULT_NOTIFICATION_CATEGORIES;

export function getNotificationPreferences(customerId: string): PreferencesAnswer {
  assertGiven(customerId, "Customer ID is required");
  return { customerId, preferences: preferencesOf(customerId), lastUpdatedAt: nowIso() };
}

export function updateNotificationPreferences(
  customerId: string,
  submitted: readonly NotificationPreference[],
  actor: TrustActor,
): PreferencesAnswer {
  assertGiven(customerId, "Customer ID is required");
  assertOwnRecord(actor, customerId, "Cannot update preferences for another customer");
  // `chosen` works out its result before `set` runs, so when it refuses, the earlier choices stay
  // untouched.
  memory.now.preferences.set(customerId, chosen(submitted, preferencesOf(customerId)));
  logChange(actor, {
    action: "PRIVACY_PREFERENCE_CHANGED",
    targetType: "PREFERENCE",
    targetId: customerId,
    details: `Notification preferences updated for customer ${customerId}`,
    metadata: { updatedCategoriesCount: submitted.length },
  });
  return getNotificationPreferences(customerId);
}

/**
 * Which categories there are, and which of them are required, is nothing that a request may decide: one that calls
 * security notices optional, or leaves them out, would mute them.
 */
function chosen(
  submitted: readonly NotificationPreference[],
  stored: readonly NotificationPreference[],
): NotificationPreference[] {
  // Walks the defaults and not the submission: the order is theirs, unknown categories fall away,
  // and of duplicates the first counts. An empty array drops a category, an array of one keeps it.
  return DEFAULT_NOTIFICATION_CATEGORIES.flatMap((usual) => {
    const isMeant = ({ category }: NotificationPreference) => category === usual.category;
    // A required category that was left out keeps its stored channels, or the default ones; an
    // optional one is dropped. Submitting "PROMOTIONAL" alone thus stores four entries: the three
    // required ones and that.
    const given = submitted.find(isMeant) ?? (usual.isRequired ? (stored.find(isMeant) ?? usual) : undefined);
    if (!given) return [];
    // Only a real `true` switches a channel on; a missing `channels` object or a string such as
    // "true" counts as off.
    const isOn = (channel: keyof NotificationPreference["channels"]) => given.channels?.[channel] === true;
    const channels = { email: isOn("email"), whatsapp: isOn("whatsapp"), sms: isOn("sms"), push: isOn("push") };
    if (usual.isRequired && !Object.values(channels).includes(true)) {
      const sentence = `Category ${usual.label} is required for security and service operation and cannot be muted completely.`;
      refuse("TRANSACTIONAL_NOTIFICATION_INVARIANT", sentence);
    }
    // Label, description and the required flag come from the defaults; the channels are all that
    // is taken from the submission.
    return [{ ...usual, channels }];
  });
}

// Offers

export interface MarketingConsent {
  optedIn: boolean;
  /** The one that decides it. */
  consentRecord?: ConsentRecord;
}

const marketingConsentsOf = (customerId: string): ConsentRecord[] =>
  ConsentEngine.getConsentsByUser(customerId).filter(({ consentType }) => consentType === "MARKETING");

export function getMarketingConsent(customerId: string): MarketingConsent {
  const [first, ...later] = marketingConsentsOf(customerId);
  if (!first) return { optedIn: false };
  // The newest record decides, even against an older one that is still accepted: accepted at
  // 10:00, accepted again at 11:00 and that one withdrawn means not opted in. On equal times the
  // later in the list wins.
  const newest = later.reduce((known, next) => (next.acceptedAt >= known.acceptedAt ? next : known), first);
  return { optedIn: newest.status === "ACCEPTED", consentRecord: newest };
}

export function updateMarketingConsent(
  customerId: string,
  email: string,
  optIn: boolean,
  source: string,
  actor: TrustActor,
): ConsentRecord | null {
  assertOwnRecord(actor, customerId, "Cannot modify marketing consent for another user");
  let consent: ConsentRecord | null = null;
  if (optIn) {
    const purpose = "Promotional updates, seasonal discounts, and curated merchant recommendations";
    consent = ConsentEngine.recordExplicitConsent({
      userId: customerId,
      userEmail: email,
      consentType: "MARKETING",
      source,
      context: { purpose, userName: actor.name },
    });
  } else {
    // Every accepted record is withdrawn, not just the newest, so none is left standing as a
    // consent. With nothing to withdraw the opt-out is still logged, and the result is null.
    for (const { consentId, status } of marketingConsentsOf(customerId)) {
      if (status === "ACCEPTED") ConsentEngine.withdrawConsent(consentId, actor);
    }
  }
  logChange(actor, {
    action: optIn ? "MARKETING_OPT_IN" : "MARKETING_OPT_OUT",
    targetType: "CONSENT",
    targetId: customerId,
    details: optIn
      ? `Marketing consent granted by customer ${customerId} from ${source}`
      : `Marketing consent withdrawn by customer ${customerId}`,
  });
  return consent;
}
