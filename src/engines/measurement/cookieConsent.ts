/**
 * One visitor's decision about cookies. It stands in the browser's store for 180 days, holds in all of its tabs, and is filed
 * with the legal records. Whoever measures anything asks here first and listens for changes.
 */
import { dayMs, nowIso, nowMs } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { listeners } from "../../shared/listeners.ts";
import { ConsentEngine, type TrustActor } from "../../utils/legal/index.ts";
import { memoryOf } from "../../utils/memory.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { COOKIE_CATEGORY_DEFINITIONS, type CookieCategory, type CookieCategoryDefinition } from "./cookieCategories.ts";
import { MEASUREMENT_UPDATED_EVENT } from "./events.ts";

export type CookieConsentStatus = "UNDECIDED" | "ACCEPTED_ALL" | "REJECTED_NON_ESSENTIAL" | "CUSTOM" | "WITHDRAWN";

export interface CookieConsentRecord {
  /** Of the consent in the legal records; empty when undecided or withdrawn. */
  consentId: string;
  userId?: string | undefined;
  status: CookieConsentStatus;
  categories: Record<CookieCategory, boolean>;
  version: string;
  /** Times are ISO texts, empty where there is none. */
  consentedAt: string;
  updatedAt: string;
  expiresAt: string;
  userAgent?: string | undefined;
  ipAnonymized: boolean;
}

export type CookieChoices = Record<Exclude<CookieCategory, "NECESSARY">, boolean>;

export interface ConsentDecisionOptions {
  userId?: string | undefined;
  userEmail?: string | undefined;
  userAgent?: string | undefined;
}

export const COOKIE_CONSENT_KEY = "festiqo_cookie_consent_v1";
export const CONSENT_RECORD_VERSION = "1.0.0";
export const CONSENT_RETENTION_DAYS = 180;

const nothingOptional = { NECESSARY: true, PREFERENCES: false, ANALYTICS: false, MARKETING: false };
const blank = (): CookieConsentRecord => ({
  consentId: "",
  status: "UNDECIDED",
  categories: { ...nothingOptional },
  version: CONSENT_RECORD_VERSION,
  consentedAt: "",
  updatedAt: "",
  expiresAt: "",
  ipAnonymized: true,
});

const memory = memoryOf(() => ({ record: storedRecord() ?? blank() }));
const changes = listeners<CookieConsentRecord>("Error in cookie consent listener:");

export const CookieConsentEngine = {
  loadFromStorage: getConsentRecord,
  saveToStorage,
  getCategoryDefinitions: (): CookieCategoryDefinition[] => [...COOKIE_CATEGORY_DEFINITIONS],
  getConsentRecord,
  hasUserConsented: (): boolean => memory.now.record.status !== "UNDECIDED",
  isBannerActive: (): boolean => memory.now.record.status === "UNDECIDED",
  getConsentVersion: (): string => memory.now.record.version,
  isConsentVersionValid,
  enforceConsentVersion,
  isCategoryAllowed,
  /** Answers the way to stop listening. Listeners are called in the order in which they came. */
  subscribe: changes.add,

  acceptAll: (options?: ConsentDecisionOptions): CookieConsentRecord =>
    decide("ACCEPTED_ALL", { PREFERENCES: true, ANALYTICS: true, MARKETING: true }, options),
  rejectNonEssential: (options?: ConsentDecisionOptions): CookieConsentRecord =>
    decide("REJECTED_NON_ESSENTIAL", {}, options),
  savePreferences: (choices: Partial<CookieChoices>, options?: ConsentDecisionOptions): CookieConsentRecord =>
    decide("CUSTOM", choices, options),
  withdrawConsent,
  resetToInitialState,

  keepState: memory.keepState,
};

function getConsentRecord(): CookieConsentRecord {
  return memory.now.record;
}

function isCategoryAllowed(category: string): boolean {
  const { status, categories } = memory.now.record;
  if (category === "NECESSARY") return true;
  return status !== "UNDECIDED" && Object.hasOwn(categories, category) && categories[category as CookieCategory];
}

function isConsentVersionValid(version = CONSENT_RECORD_VERSION): boolean {
  const { status, version: own } = memory.now.record;
  return status !== "UNDECIDED" && own === version;
}

/** Whether the visitor has to be asked anew, because other rules hold now. */
function enforceConsentVersion(version: string): boolean {
  if (memory.now.record.version === version) return false;
  resetToInitialState();
  return true;
}

function resetToInitialState(): void {
  safeStorage.removeItem(COOKIE_CONSENT_KEY);
  hold(blank());
}

// Deciding

function decide(
  status: CookieConsentStatus,
  choices: Partial<CookieChoices>,
  { userId = `anon_visitor_${randomBase36(6)}`, userEmail, userAgent }: ConsentDecisionOptions = {},
): CookieConsentRecord {
  const now = nowIso();
  const categories = {
    NECESSARY: true,
    PREFERENCES: !!choices.PREFERENCES,
    ANALYTICS: !!choices.ANALYTICS,
    MARKETING: !!choices.MARKETING,
  };
  const record: CookieConsentRecord = {
    consentId: fileConsent({ userId, userEmail, userAgent }, status, categories),
    userId,
    status,
    categories,
    version: CONSENT_RECORD_VERSION,
    consentedAt: (status === "CUSTOM" && memory.now.record.consentedAt) || now,
    updatedAt: now,
    expiresAt: new Date(Date.parse(now) + CONSENT_RETENTION_DAYS * dayMs).toISOString(),
    userAgent,
    ipAnonymized: true,
  };
  saveToStorage(record);
  return record;
}

/** The decision counts also where the legal records cannot take it. */
function fileConsent(
  person: ConsentDecisionOptions & { userId: string },
  decision: CookieConsentStatus,
  categories: CookieConsentRecord["categories"],
): string {
  try {
    const context = { decision, categories };
    return ConsentEngine.recordExplicitConsent({ ...person, consentType: "COOKIE", source: "COOKIE_BANNER", context })
      .consentId;
  } catch {
    return `cst_cookie_${nowMs()}`;
  }
}

function withdrawConsent(actor?: TrustActor): CookieConsentRecord {
  const { consentId, userId } = memory.now.record;
  if (consentId) {
    try {
      const visitor = { id: userId ?? "anon_visitor", name: "Anonymous Visitor", role: "CUSTOMER" };
      ConsentEngine.withdrawConsent(consentId, actor ?? visitor);
    } catch {
      // Filed in an earlier life of the page, whose legal records are gone.
    }
  }
  const record: CookieConsentRecord = { ...blank(), userId, status: "WITHDRAWN", updatedAt: nowIso() };
  saveToStorage(record);
  return record;
}

// Keeping

function saveToStorage(record: CookieConsentRecord): void {
  safeStorage.setItem(COOKIE_CONSENT_KEY, JSON.stringify(record));
  hold(record);
  changes.tell(record);
}

function hold(record: CookieConsentRecord): void {
  memory.now.record = record;
  raiseEvent(MEASUREMENT_UPDATED_EVENT);
}

/** A withdrawal ends with the page that it was made in: it has no time to which it holds. */
function storedRecord(isWithdrawalHeard = false): CookieConsentRecord | undefined {
  try {
    const found = JSON.parse(safeStorage.getItem(COOKIE_CONSENT_KEY) ?? "null") as CookieConsentRecord | null;
    if (!found?.categories) return undefined;
    const holds = Date.parse(found.expiresAt) > nowMs() || (isWithdrawalHeard && found.status === "WITHDRAWN");
    return holds ? { ...found, categories: { ...nothingOptional, ...found.categories, NECESSARY: true } } : undefined;
  } catch {
    return undefined;
  }
}

// The other tabs

/** A suite that runs in another tab accepts for a moment and takes it back. Nobody may be measured because of that. */
const settledMs = 1000;

const optional = ["PREFERENCES", "ANALYTICS", "MARKETING"] as const;

globalThis.addEventListener?.("storage", (event) => {
  const { key } = event as StorageEvent;
  if (key !== COOKIE_CONSENT_KEY && key !== null) return;
  const next = storedRecord(true);
  const allowsMore = optional.some((category) => next?.categories[category] && !isCategoryAllowed(category));
  // A refusal is heard at once.
  if (allowsMore) setTimeout(takeOver, settledMs);
  else takeOver();
});

function takeOver(): void {
  const record = storedRecord(true) ?? blank();
  if (JSON.stringify(record) === JSON.stringify(memory.now.record)) return;
  hold(record);
  changes.tell(record);
}
