/**
 * The platform's legal documents, each in versions that go from draft to published to archived, and the company whose name
 * and contacts fill their texts. What was once published never changes: people have agreed to it.
 */
import { DEFAULT_LEGAL_ENTITY_CONFIG, type LegalEntityConfig } from "../../config/legalEntity.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { type DayKey, istDayKey, todayKey } from "../../shared/days.ts";
import { append, replaced } from "../../shared/lists.ts";
import { fillPlaceholders } from "../../shared/placeholders.ts";
import { memoryOf } from "../memory.ts";
import { logChange, tellOfLegalChange } from "./auditLog.ts";
import { INITIAL_LEGAL_POLICIES } from "./catalogue.ts";
import type {
  LegalPolicy,
  LegalPolicyFilter,
  NewPolicy,
  PolicyChanges,
  PolicyVersionSummary,
  VersionChanges,
} from "./policyTypes.ts";
import { isAdministrator, refuse, type TrustActor } from "./rights.ts";

/**
 * Policies and company details are replaced as whole values, never altered in place. Publishing
 * relies on this when it loops over the list while storing changes.
 */
const memory = memoryOf(() => ({
  /** In the order of their making; no version ever goes. */
  policies: INITIAL_LEGAL_POLICIES,
  /** What administrators have set over the deployment's own values. */
  entityChanges: {} as Partial<LegalEntityConfig>,
}));

export const LegalPolicyEngine = {
  // Writes no log entry, so it has to announce the change itself, and only after the memory is
  // new, or listeners would read the old state.
  resetToInitialState(): void {
    memory.beginAnew();
    tellOfLegalChange();
  },

  getEntityConfig,
  updateEntityConfig,
  interpolateContent,

  // Gives the order of making, whereas getPolicies sorts by version number.
  getAllPolicies: (): readonly LegalPolicy[] => memory.now.policies,
  getPolicies,
  // The arrow is needed: keyed is a const declared further down, and naming it directly here would
  // throw while the module loads.
  getPolicyById: (policyId: string): LegalPolicy | undefined => keyed(policyId),
  getPolicyBySlug,
  getPublishedPolicyByType,
  getVersionHistory,
  getPolicyHistory: (policyType: string) => getVersionHistory(typeMeant(policyType)),

  createDraftPolicy,
  updateDraftPolicy,
  publishPolicy,
  archivePolicy,
  createNewVersion,

  keepState: memory.keepState,
};

// Reading

const newestFirst = (policies: readonly LegalPolicy[]): LegalPolicy[] =>
  policies.toSorted((a, b) => b.versionNumber - a.versionNumber);

/**
 * An absent or empty filter matches everything, and the filters given must all match. A document
 * for PUBLIC is found under whatever audience is asked for. The type is compared as it stands, so
 * callers that accept the older name translate it with typeMeant first.
 */
function getPolicies({ status, audience, policyType }: LegalPolicyFilter = {}): LegalPolicy[] {
  return newestFirst(
    memory.now.policies.filter(
      (policy) =>
        (!status || policy.status === status) &&
        (!audience || policy.audience.includes(audience) || policy.audience.includes("PUBLIC")) &&
        (!policyType || policy.policyType === policyType),
    ),
  );
}

/**
 * Goes by the version number and not by the date of publishing. Drafts and archived versions never
 * count, so the result is undefined when a type has only those.
 */
const newestPublished = (isWanted: (policy: LegalPolicy) => boolean): LegalPolicy | undefined =>
  newestFirst(memory.now.policies.filter((policy) => policy.status === "PUBLISHED" && isWanted(policy)))[0];

function getPolicyBySlug(slugOrPath: string): LegalPolicy | undefined {
  // One leading slash goes, so "/contact" and "contact" find the same document.
  const slug = slugOrPath.replace(/^\//, "");
  return newestPublished((policy) => policy.slug === slug);
}

function getPublishedPolicyByType(policyType: string): LegalPolicy | undefined {
  return newestPublished((policy) => policy.policyType === policyType);
}

function getVersionHistory(policyType: string): PolicyVersionSummary[] {
  return getPolicies({ policyType }).map(
    ({ policyId, version, status, effectiveDate, publishedAt, createdBy, summary }) => ({
      policyId,
      version,
      status,
      effectiveDate,
      publishedAt,
      createdBy,
      changeNotes: summary,
    }),
  );
}

/**
 * An older name for the same type. Drafts are stored under the translated name, so that both names
 * share one numbering.
 */
const typeMeant = (policyType: string): string => (policyType === "TERMS_OF_SERVICE" ? "PUBLIC_TERMS" : policyType);

// The company

function getEntityConfig(): LegalEntityConfig {
  // Builds a new object each time. A key that is present in the changes wins even when its value
  // is empty, which is how a default can be blanked.
  return { ...DEFAULT_LEGAL_ENTITY_CONFIG, ...memory.now.entityChanges };
}

function updateEntityConfig(changes: Partial<LegalEntityConfig>, actor: TrustActor): LegalEntityConfig {
  if (!isAdministrator(actor)) {
    const sentence = "Only authorized administrators can update legal entity configuration.";
    refuse("UNAUTHORIZED_LEGAL_CONFIG_UPDATE", sentence);
  }
  // Spread last, so that the caller's changes cannot set the time or the editor.
  const changed = { lastUpdatedAt: nowIso(), updatedBy: actor.id };
  memory.now.entityChanges = { ...memory.now.entityChanges, ...changes, ...changed };
  const config = getEntityConfig();
  logChange(actor, {
    action: "LEGAL_CONFIG_UPDATED",
    targetType: "CONFIG",
    targetId: "entity_config_master",
    details: `Updated legal entity config for ${config.legalEntityName} by ${actor.name}.`,
  });
  return config;
}

/** In the order in which they are filled: a value is itself looked through by those that follow. */
const placeholders: readonly (readonly [placeholder: string, field: keyof LegalEntityConfig])[] = [
  ["[LEGAL ENTITY NAME]", "legalEntityName"],
  ["[BRAND NAME]", "brandName"],
  ["[REGISTERED ADDRESS]", "registeredAddress"],
  ["[SUPPORT EMAIL]", "supportEmail"],
  ["[SUPPORT PHONE]", "supportPhone"],
  ["[GRIEVANCE CONTACT]", "grievanceContactName"],
  ["[GRIEVANCE EMAIL]", "grievanceEmail"],
  ["[GRIEVANCE PHONE]", "grievancePhone"],
  ["[GST DETAILS]", "gstNumber"],
  ["[JURISDICTION]", "jurisdiction"],
  ["[WEBSITE]", "website"],
  ["[EFFECTIVE DATE]", "effectiveDate"],
];

/**
 * Lines without a value must go before the filling, because afterwards their placeholders could no
 * longer be recognised.
 */
function interpolateContent(text: string): string {
  const config = getEntityConfig();
  const unset = placeholders.filter(([, field]) => !config[field]).map(([placeholder]) => placeholder);
  return fillPlaceholders(
    withoutEmptyLines(text, unset),
    placeholders.map(([placeholder, field]) => [placeholder, config[field]] as const),
  );
}

/** "- **Telephone**: [SUPPORT PHONE]" says nothing while no number is set. */
function withoutEmptyLines(text: string, unset: readonly string[]): string {
  if (!unset.some((placeholder) => text.includes(placeholder))) return text;
  const isLabelOf = (line: string, placeholder: string) => {
    // The line goes only if nothing but a label with a colon stands before the placeholder. "-
    // **Support helpline:** [SUPPORT PHONE]" leaves "- **Support helpline:** ", which matches, so
    // it is dropped; "Call [SUPPORT PHONE]" has no colon there and stays. Asterisks may follow the
    // colon, for bold labels.
    const before = line.trimEnd().slice(0, -placeholder.length);
    return line.trimEnd().endsWith(placeholder) && /:\**\s*$/.test(before);
  };
  const lines = text.split("\n").filter((line) => !unset.some((placeholder) => isLabelOf(line, placeholder)));
  return lines.join("\n");
}

// Writing

const keyed = (policyId: string): LegalPolicy | undefined =>
  memory.now.policies.find((policy) => policy.policyId === policyId);

/**
 * The code can be chosen so that createNewVersion can say that the source is missing.
 */
function known(policyId: string, code = "POLICY_NOT_FOUND"): LegalPolicy {
  return keyed(policyId) ?? refuse(code, `Policy ${policyId} does not exist.`);
}

/** The new text stands when the entry is written, since screens look at once. */
function keep(policy: LegalPolicy, old: LegalPolicy | undefined, actor: TrustActor, action: string, details: string) {
  const { policies } = memory.now;
  // With an old version the new one takes its place; without one it is added at the end, which
  // keeps the list in the order of making.
  memory.now.policies = old ? replaced(policies, old, policy) : append(policies, [policy]);
  logChange(actor, { action, targetType: "POLICY", targetId: policy.policyId, details });
  return policy;
}

/** The page goes by its own day, a server by India's. */
const today = (): DayKey => (typeof window === "undefined" ? istDayKey() : todayKey());

function newPolicyId(policyType: string, versionNumber: number): string {
  const idAt = (ms: number) => `pol_${policyType.toLowerCase()}_v${versionNumber}_${ms}`;
  let ms = nowMs();
  // Counts up until the id is free. Two drafts of version 2 made at 1800000000000 get ids ending
  // in _1800000000000 and _1800000000001. The clock is only the starting point, so the number in
  // an id is no reliable time of making.
  while (keyed(idAt(ms))) ms++;
  return idAt(ms);
}

function createDraftPolicy(input: NewPolicy, actor: TrustActor): LegalPolicy {
  const policyType = typeMeant(input.policyType);
  // Counts drafts and archived versions too, so a new draft stands above all that exist. The 0
  // covers a type without any policy: 1 + 0 makes its first version 1.
  const versionNumber = 1 + Math.max(0, ...getPolicies({ policyType }).map((policy) => policy.versionNumber));
  const policyId = newPolicyId(policyType, versionNumber);
  // Each run of characters other than a-z and 0-9 becomes one hyphen: "Terms & rules, 3" gives
  // "terms-rules-3". A slug that is given is taken as it is, apart from a leading slash.
  const slug = input.slug || input.title.toLowerCase().replace(/[^a-z0-9]+/g, "-");
  const { audience = ["PUBLIC", "CUSTOMER"] } = input;
  const now = nowIso();
  // It has no publishedAt, and that absence is what lets updateDraftPolicy change it.
  const draft: LegalPolicy = {
    policyId,
    id: policyId,
    policyType,
    title: input.title,
    slug: slug.replace(/^\//, ""),
    version: `${versionNumber}.0`,
    versionNumber,
    status: "DRAFT",
    content: input.content ?? "",
    summary: input.summary ?? "",
    audience: typeof audience === "string" ? [audience] : audience,
    effectiveDate: input.effectiveDate || today(),
    createdAt: now,
    lastUpdatedAt: now,
    createdBy: actor.id,
    updatedBy: actor.id,
    jurisdiction: input.jurisdiction || getEntityConfig().jurisdiction,
    isRequired: input.isRequired ?? true,
  };
  return keep(
    draft,
    undefined,
    actor,
    "POLICY_CREATED",
    `Created draft policy for ${draft.title} (v${draft.version}).`,
  );
}

function updateDraftPolicy(policyId: string, changes: PolicyChanges, actor: TrustActor): LegalPolicy {
  const old = known(policyId);
  // Also when it has been archived since: consents name this version.
  if (old.publishedAt) {
    refuse("CANNOT_MUTATE_PUBLISHED_POLICY", "Published policies are immutable. Create a new version instead.");
  }
  // The time and the editor come after the changes, so they always tell of this update.
  const changed: LegalPolicy = { ...old, ...changes, lastUpdatedAt: nowIso(), updatedBy: actor.id };
  return keep(changed, old, actor, "POLICY_UPDATED", `Updated draft policy ${old.title} (v${old.version}).`);
}

function publishPolicy(policyId: string, actor: TrustActor, _note?: string): LegalPolicy {
  const policy = known(policyId);
  const now = nowIso();
  const changed = { lastUpdatedAt: now, updatedBy: actor.id };
  // The loop keeps walking the list it started with, though keep puts a new one in memory at each
  // step. The policy itself is skipped: archiving it would replace the object that is to be
  // published below. Afterwards it is the only published version of its type.
  for (const old of memory.now.policies) {
    if (old.policyType !== policy.policyType || old.status !== "PUBLISHED" || old === policy) continue;
    const details = `Archived superseded version v${old.version} of ${old.title}.`;
    keep({ ...old, ...changed, status: "ARCHIVED" }, old, actor, "POLICY_ARCHIVED", details);
  }
  // publishedAt freezes the text from here on. It outlasts archiving, so the version stays closed
  // to updateDraftPolicy.
  const published: LegalPolicy = { ...policy, ...changed, id: policy.policyId, status: "PUBLISHED", publishedAt: now };
  return keep(
    published,
    policy,
    actor,
    "POLICY_PUBLISHED",
    `Published policy ${policy.title} version ${policy.version}.`,
  );
}

/**
 * Puts nothing in its place: if this was the published version, its type has none until another is
 * published, and a checkout that requires consent to it is refused.
 */
function archivePolicy(policyId: string, actor: TrustActor): LegalPolicy {
  const old = known(policyId);
  const archived: LegalPolicy = { ...old, status: "ARCHIVED", lastUpdatedAt: nowIso(), updatedBy: actor.id };
  return keep(archived, old, actor, "POLICY_ARCHIVED", `Archived policy ${old.title} (v${old.version}).`);
}

function createNewVersion(sourcePolicyId: string, changes: VersionChanges, actor: TrustActor): LegalPolicy {
  // publishedAt is left behind, otherwise the new draft would count as published and could not be
  // edited.
  const { publishedAt: _, ...source } = known(sourcePolicyId, "SOURCE_POLICY_NOT_FOUND");
  // Counts from the source and not from the highest version, so two drafts of one source share a
  // number and differ by their ids.
  const versionNumber = source.versionNumber + 1;
  const policyId = newPolicyId(source.policyType, versionNumber);
  const now = nowIso();
  // A minor revision of version 1 made at a millisecond ending in 7 is labelled "1.7", a major one
  // "2.0". The label may repeat an earlier one, so order goes by versionNumber, which rises by one
  // in both cases. Empty content falls back to the source's text, and fields not named here, such
  // as slug and audience, carry over.
  const draft: LegalPolicy = {
    ...source,
    policyId,
    id: policyId,
    version: changes.isMinor ? `${source.versionNumber}.${nowMs() % 10}` : `${versionNumber}.0`,
    versionNumber,
    status: "DRAFT",
    content: changes.content || source.content,
    summary: changes.summary || `Updated revision based on v${source.version}`,
    effectiveDate: changes.effectiveDate || today(),
    createdAt: now,
    lastUpdatedAt: now,
    createdBy: actor.id,
    updatedBy: actor.id,
  };
  const details = `Created new draft version v${draft.version} from v${source.version} of ${source.title}.`;
  return keep(draft, undefined, actor, "POLICY_VERSION_CREATED", details);
}
