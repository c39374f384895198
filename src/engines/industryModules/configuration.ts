/** Which industry modules a business runs: switching on and off, suspending, settings and versions. */
import { type IndustryType, resolveIndustryType } from "../../config/industryRegistry/counter.ts";
import { nowIso } from "../../shared/clock.ts";
import { Refused } from "../../shared/refused.ts";
import { getEffectiveAuthSession } from "../../utils/authSession.ts";
import { findIndustryModule, listIndustryModuleDefinitions } from "./catalogue.ts";
import { assertIndustryPermission, INDUSTRY_SYSTEM_ACTOR } from "./rights.ts";
import { enqueueIndustryOutboxEvent, logIndustryAuditEvent, readIndustryStore, writeIndustryStore } from "./store.ts";
import type {
  BusinessIndustryConfig,
  IndustryActor,
  IndustryModuleDefinition,
  IndustryOperationResult,
  IndustrySettings,
  InstalledIndustryModule,
} from "./types.ts";

/**
 * All businesses share one store entry, keyed by business id, so changing one business means
 * reading and rewriting the whole map.
 */
type Configs = Record<string, BusinessIndustryConfig>;

/** The business's configuration; one without any starts as what it signed up as, else as a restaurant. */
export function getIndustryConfig(businessId: string): BusinessIndustryConfig {
  // Reading can also write: a business with no configuration, or with one that has to be put
  // right, gets a fresh one saved before it is returned. The own-key check keeps an id such as
  // "constructor" from matching something inherited from the object prototype.
  const configs = readIndustryStore<Configs>("INDUSTRY_CONFIGS", {});
  const known = Object.hasOwn(configs, businessId) ? configs[businessId] : undefined;
  // Undefined unless the business is the signed-in tenant, so a configuration read for any other
  // business is never replaced here.
  const first = moduleOfShop(businessId);
  // Shops were once begun as another trade's; one that nobody has changed since is put right.
  const isWrong = first && known?.primaryIndustry !== first && known?.createdAt === known?.updatedAt;
  // Equal timestamps stand for "untouched", because firstConfig sets both from one clock reading
  // and later changes move only updatedAt. Example: stored RESTAURANT, signed up as PHARMACY,
  // timestamps equal: the configuration is rebuilt for PHARMACY. The next read finds the two in
  // agreement and returns it as it is.
  return known && !isWrong ? known : save(firstConfig(businessId, first ?? "RESTAURANT"));
}

/**
 * The keys are of two kinds: category texts as stored on the tenant, and resolved industry types.
 * Both lead to module codes, and moduleOfShop looks up the raw text before the resolved type.
 */
const moduleOf: Readonly<Record<string, string>> = {
  "Hardware / Sanitary": "RETAIL",
  "Wholesale / Distributor": "WHOLESALE",
  "Services / Other": "SERVICE_BUSINESS",
  RESTAURANT_CAFE_KESTRAVA: "RESTAURANT",
  KIRANA_GENERAL_RETAIL: "GROCERY",
  MOBILE_ELECTRONICS: "MOBILE_SHOP",
  USED_CAR_DEALER_AUTO: "USED_CAR_DEALER",
  CLOTHING_GARMENTS: "CLOTHING",
  JEWELLERY_SHOP: "JEWELLERY",
  MEDICAL_PHARMACY: "PHARMACY",
  SALON_BEAUTY_PARLOUR: "SALON",
  SWEETS_BAKERY_FOOD: "BAKERY",
};

function categoryOf(businessId: string): string | undefined {
  // The session describes one tenant only, so the id must match before its category is used. An
  // empty businessCategory falls through to industryType.
  const tenant = getEffectiveAuthSession()?.tenant;
  return tenant?.id === businessId ? tenant.businessCategory || tenant.industryType : undefined;
}

/** What the signed-in shop has signed up as; nothing is known of others. */
export function tradeSignedUpAs(businessId: string): IndustryType | undefined {
  const category = categoryOf(businessId);
  return category ? resolveIndustryType(category) : undefined;
}

function moduleOfShop(businessId: string): string | undefined {
  const category = categoryOf(businessId);
  // Example: "Hardware / Sanitary" is found directly and gives RETAIL. A text that is not a key is
  // resolved to an industry type and looked up again, and a type without an entry also ends as
  // RETAIL.
  return category && (moduleOf[category] ?? moduleOf[resolveIndustryType(category)] ?? "RETAIL");
}

/**
 * Builds the configuration without saving it. Every module in the catalogue gets a record, but
 * only the one matching the code is switched on.
 */
function firstConfig(businessId: string, code: string): BusinessIndustryConfig {
  const now = nowIso();
  const domain = findIndustryModule(code)?.domain ?? "RESTAURANT";
  // The other modules stay AVAILABLE with an empty feature list, which featuresOf later reads as
  // "not chosen yet" and fills from the definition when the module is enabled.
  const modules = listIndustryModuleDefinitions().map((definition) =>
    definition.industryCode === code
      ? { ...freshModule(businessId, definition), status: "ENABLED" as const, enabledAt: now }
      : { ...freshModule(businessId, definition), enabledFeatures: [] },
  );
  return {
    businessId,
    primaryIndustry: code,
    primaryDomain: domain,
    businessType: code,
    optionalSecondaryIndustries: [],
    industryModuleVersion: "1.0.0",
    industryStatus: "ACTIVE",
    installedModules: Object.fromEntries(modules.map((module) => [module.industryCode, module])),
    createdAt: now,
    updatedAt: now,
  };
}

/**
 * The feature list and settings are copied so that a business's record does not share those
 * objects with the catalogue definition. The copy of the settings is one level deep.
 */
const freshModule = (businessId: string, definition: IndustryModuleDefinition): InstalledIndustryModule => ({
  moduleId: `mod_${businessId}_${definition.industryCode.toLowerCase()}`,
  industryCode: definition.industryCode,
  domain: definition.domain,
  businessType: definition.businessType,
  version: definition.version,
  status: "AVAILABLE",
  enabledFeatures: [...definition.supportedFeatures],
  settings: { ...definition.defaultSettings },
});

function save(config: BusinessIndustryConfig): BusinessIndustryConfig {
  // The map is read again just before writing so that the other businesses' entries are carried
  // over. This business's own entry is replaced whole, so callers must pass a complete
  // configuration.
  writeIndustryStore("INDUSTRY_CONFIGS", {
    ...readIndustryStore<Configs>("INDUSTRY_CONFIGS", {}),
    [config.businessId]: config,
  });
  return config;
}

/**
 * Replaces one module's record and leaves the others alone. Moving updatedAt matters beyond
 * bookkeeping: it marks the configuration as changed, which stops getIndustryConfig from
 * rebuilding it from the sign-up category.
 */
const saveModule = (config: BusinessIndustryConfig, module: InstalledIndustryModule, now: string) =>
  save({
    ...config,
    installedModules: { ...config.installedModules, [module.industryCode]: module },
    updatedAt: now,
  });

/**
 * Finding a record does not mean the module is on: it may be AVAILABLE, DISABLED or SUSPENDED, so
 * callers that care must look at the status.
 */
const installed = (config: BusinessIndustryConfig, code: string): InstalledIndustryModule | undefined =>
  Object.hasOwn(config.installedModules, code) ? config.installedModules[code] : undefined;

/**
 * Falls back to the code itself, so a message can still be built for a stored module that the
 * catalogue does not know.
 */
const nameOf = (code: string) => findIndustryModule(code)?.displayName ?? code;

/**
 * An empty list means all supported features; a list with even one entry is kept as it is, so a
 * narrowed choice survives being switched off and on.
 */
const featuresOf = (module: InstalledIndustryModule, definition: IndustryModuleDefinition) =>
  module.enabledFeatures.length > 0 ? module.enabledFeatures : [...definition.supportedFeatures];

const configuredBy = (actor: IndustryActor, now: string) => ({
  lastConfiguredAt: now,
  lastConfiguredBy: actor.actorEmail,
});

/** Makes a module the primary industry and switches it and the secondary ones on. */
export function initializeIndustryConfig(
  businessId: string,
  primaryCode: string,
  secondaryCodes: string[] = [],
  actor: IndustryActor = INDUSTRY_SYSTEM_ACTOR,
): BusinessIndustryConfig {
  // The rank only words the refusal, telling the caller whether the primary or a secondary code
  // was wrong.
  const definitionOf = (code: string, rank: string) => {
    const definition = findIndustryModule(code);
    if (!definition) throw new Refused("INVALID", `VALIDATION_ERROR: Invalid ${rank} industry code '${code}'.`);
    return definition;
  };
  const primary = definitionOf(primaryCode, "primary");
  // Every code is checked before anything is stored, so one bad secondary code refuses the whole
  // call and leaves no module half switched on.
  const wanted = [primary, ...secondaryCodes.map((code) => definitionOf(code, "secondary"))];
  assertIndustryPermission(actor.actorRole, "industry.manage");

  // Comes after the permission check because this read may itself save a configuration.
  const config = getIndustryConfig(businessId);
  const now = nowIso();
  const installedModules = { ...config.installedModules };
  for (const definition of wanted) {
    // Looks in the original configuration, not in the copy being filled, so a code listed as both
    // primary and secondary is worked out twice with the same result. Modules not listed keep the
    // status they had.
    const module = installed(config, definition.industryCode) ?? freshModule(businessId, definition);
    installedModules[definition.industryCode] = {
      ...module,
      status: "ENABLED",
      enabledFeatures: featuresOf(module, definition),
      enabledAt: module.enabledAt ?? now,
    };
  }
  // The list of secondary industries is replaced, not merged: calling without secondary codes
  // empties it, though modules enabled earlier stay enabled.
  const changed = save({
    ...config,
    primaryIndustry: primaryCode,
    primaryDomain: primary.domain,
    businessType: primary.businessType,
    optionalSecondaryIndustries: secondaryCodes,
    industryStatus: "ACTIVE",
    installedModules,
    updatedAt: now,
  });
  // Logged directly instead of through record, since the event concerns the whole configuration
  // and has no single module id. Nothing is put in the outbox.
  logIndustryAuditEvent({
    businessId,
    ...actor,
    action: "INDUSTRY_CONFIG_INITIALIZED",
    industryCode: primaryCode,
    metadata: { primaryIndustry: primaryCode, secondaryIndustries: secondaryCodes },
  });
  return changed;
}

function supportedModule(code: string): IndustryModuleDefinition {
  const definition = findIndustryModule(code);
  if (!definition) throw new Refused("INVALID", `VALIDATION_ERROR: Unsupported industry code '${code}'.`);
  return definition;
}

/**
 * Switches a module on from any other status, creating its record if the business has none. A
 * module already on is reported as a success without a new save, audit entry or outbox event, so
 * repeating the call is harmless.
 */
export function enableIndustryModule(businessId: string, code: string, actor: IndustryActor): IndustryOperationResult {
  const definition = supportedModule(code);
  assertIndustryPermission(actor.actorRole, "industry.module.enable");
  const config = getIndustryConfig(businessId);
  const before = installed(config, code) ?? freshModule(businessId, definition);
  if (before.status === "ENABLED")
    return done(config, `Industry module '${definition.displayName}' is already enabled for this business.`);

  const now = nowIso();
  // Drops the marks of an earlier switch-off or suspension, so an enabled module does not still
  // carry a suspension reason. Settings, version and features are kept, while enabledAt starts
  // anew.
  const { disabledAt, suspendedAt, suspendedReason, ...kept } = before;
  const module: InstalledIndustryModule = {
    ...kept,
    status: "ENABLED",
    enabledFeatures: featuresOf(before, definition),
    enabledAt: now,
    ...configuredBy(actor, now),
  };
  const changed = saveModule(config, module, now);
  record("INDUSTRY_MODULE_ENABLED", businessId, module, actor, {
    metadata: { version: module.version },
    payload: { version: module.version, enabledBy: actor.actorEmail, timestamp: now },
  });
  return done(changed, `Successfully enabled industry module '${definition.displayName}' (v${module.version}).`);
}

export function disableIndustryModule(
  businessId: string,
  code: string,
  actor: IndustryActor,
  reason = "",
): IndustryOperationResult {
  const definition = supportedModule(code);
  assertIndustryPermission(actor.actorRole, "industry.module.disable");
  const config = getIndustryConfig(businessId);
  const before = installed(config, code);
  // A module with no record counts as already disabled, so the call succeeds without creating one.
  if (!before || before.status === "DISABLED")
    return done(config, `Industry module '${definition.displayName}' is already disabled.`);

  const now = nowIso();
  // Only the status and timestamps change. The record keeps its settings, features and version,
  // which is what enableIndustryModule builds on when the module is switched on again.
  const module: InstalledIndustryModule = {
    ...before,
    status: "DISABLED",
    disabledAt: now,
    ...configuredBy(actor, now),
  };
  const changed = saveModule(config, module, now);
  record("INDUSTRY_MODULE_DISABLED", businessId, module, actor, {
    metadata: { reason, historicalDataPreserved: true },
    payload: { disabledBy: actor.actorEmail, reason, timestamp: now },
  });
  return done(
    changed,
    `Industry module '${definition.displayName}' disabled. All historical records preserved safely.`,
  );
}

export function suspendIndustryModule(
  businessId: string,
  code: string,
  actor: IndustryActor,
  reason: string,
): IndustryOperationResult {
  // A reason of only blanks, such as "  ", is refused as well. The text is stored as given,
  // without trimming.
  if (!reason?.trim()) throw new Refused("INVALID", "VALIDATION_ERROR: Mandatory suspension reason must be provided.");
  assertIndustryPermission(actor.actorRole, "industry.module.suspend");
  const { config, before } = installedOrRefuse(businessId, code);

  const now = nowIso();
  // The earlier status is not consulted, so suspending a suspended module replaces its time and
  // reason.
  const module: InstalledIndustryModule = {
    ...before,
    status: "SUSPENDED",
    suspendedAt: now,
    suspendedReason: reason,
    ...configuredBy(actor, now),
  };
  const changed = saveModule(config, module, now);
  record("INDUSTRY_MODULE_SUSPENDED", businessId, module, actor, {
    metadata: { reason },
    payload: { suspendedBy: actor.actorEmail, reason, timestamp: now },
  });
  return done(changed, `Industry module '${nameOf(code)}' suspended. Reason: ${reason}`);
}

/**
 * Shared by the operations that need an existing record. It returns the configuration along with
 * the record so that the caller saves on top of the same state it checked.
 */
function installedOrRefuse(businessId: string, code: string) {
  const config = getIndustryConfig(businessId);
  const before = installed(config, code);
  if (!before) throw new Refused("INVALID", `Industry module '${code}' is not installed for business '${businessId}'.`);
  return { config, before };
}

export function reactivateIndustryModule(
  businessId: string,
  code: string,
  actor: IndustryActor,
): IndustryOperationResult {
  assertIndustryPermission(actor.actorRole, "industry.module.enable");
  const config = getIndustryConfig(businessId);
  const before = installed(config, code);
  // A missing record fails this test too. A DISABLED module cannot come back this way; it has to
  // go through enableIndustryModule.
  if (before?.status !== "SUSPENDED")
    throw new Refused("INVALID", `Cannot reactivate industry module '${code}' because it is not currently SUSPENDED.`);

  const now = nowIso();
  // Unlike enabling, this keeps the original enabledAt, so a suspension does not restart the
  // module's running time.
  const { suspendedAt, suspendedReason, ...kept } = before;
  const module: InstalledIndustryModule = { ...kept, status: "ENABLED", ...configuredBy(actor, now) };
  const changed = saveModule(config, module, now);
  record("INDUSTRY_MODULE_REACTIVATED", businessId, module, actor, {
    payload: { reactivatedBy: actor.actorEmail, timestamp: now },
  });
  return done(changed, `Industry module '${nameOf(code)}' reactivated successfully.`);
}

export function updateIndustryModuleSettings(
  businessId: string,
  code: string,
  settings: IndustrySettings,
  actor: IndustryActor,
): IndustryOperationResult {
  assertIndustryPermission(actor.actorRole, "industry.settings.manage");
  const { config, before } = installedOrRefuse(businessId, code);
  const now = nowIso();
  // Merges at the top level: {a: 1, b: 2} updated with {b: 3} gives {a: 1, b: 3}. Keys left out
  // keep their values, and a nested object is replaced whole.
  const module = { ...before, settings: { ...before.settings, ...settings }, ...configuredBy(actor, now) };
  const changed = saveModule(config, module, now);
  // The audit entry holds only the settings passed in, while the outbox event carries the full
  // merged result.
  record("INDUSTRY_SETTINGS_UPDATED", businessId, module, actor, {
    metadata: { changedSettings: settings },
    payload: { updatedBy: actor.actorEmail, settings: module.settings },
  });
  return done(changed, `Updated industry settings for '${nameOf(code)}'.`);
}

export function upgradeIndustryModuleVersion(
  businessId: string,
  code: string,
  version: string,
  actor: IndustryActor,
): IndustryOperationResult {
  assertIndustryPermission(actor.actorRole, "industry.manage");
  const config = getIndustryConfig(businessId);
  const before = installed(config, code);
  if (!before) throw new Refused("INVALID", `Industry module '${code}' is not installed.`);
  const now = nowIso();
  // Records the given version string and leaves status, features and settings untouched.
  const module = { ...before, version, ...configuredBy(actor, now) };
  const changed = saveModule(config, module, now);
  // Without a payload, record writes the audit entry only and no outbox event goes out.
  record("INDUSTRY_VERSION_UPGRADED", businessId, module, actor, {
    metadata: { fromVersion: before.version, toVersion: version },
  });
  return done(
    changed,
    `Upgraded '${nameOf(code)}' from v${before.version} to v${version}. Historical transactions remain 100% immutable.`,
  );
}

/**
 * Always reports success, including when nothing needed changing; refusals are thrown as Refused
 * and never come back as a result.
 */
const done = (config: BusinessIndustryConfig, message: string): IndustryOperationResult => ({
  success: true,
  config,
  message,
});

/** Notes a change for the audit trail and, where others may want to act on it, in the outbox. */
function record(
  action: string,
  businessId: string,
  module: InstalledIndustryModule,
  actor: IndustryActor,
  told: { metadata?: Record<string, unknown>; payload?: Record<string, unknown> },
): void {
  const { moduleId, industryCode } = module;
  const { metadata, payload } = told;
  // The metadata key is left out altogether when none was given, as on reactivation, instead of
  // being passed as undefined.
  logIndustryAuditEvent({ businessId, ...actor, action, industryCode, moduleId, ...(metadata && { metadata }) });
  // The presence of a payload decides whether an event is queued. The module id is added here, so
  // callers need not repeat it.
  if (payload)
    enqueueIndustryOutboxEvent({ eventType: action, businessId, industryCode, payload: { moduleId, ...payload } });
}
