/** All that the alerting engine knows. It ends with the page and begins with the seeds. */
import { nowIso } from "../../../shared/clock.ts";
import { memoryOf } from "../../../utils/memory.ts";
import { PLATFORM, type PlatformActor } from "../actors.ts";
import { readTrail, writeTrail } from "../trail.ts";
import { seedChannels, seedPolicies, seedRules } from "./seeds.ts";
import type { AlertAuditEvent, AlertRule, ChannelConfig, EscalationPolicy, OperationalAlert } from "./types.ts";

/**
 * Holds the alerting state in one object, which the engine's functions reach through memory.now.
 * It starts with seeded rules, policies and channels, no alerts, no rate windows, and a trail with
 * one entry about the seeding. Rules and policies are found by id, while channels and windows have
 * joined keys that readers and writers must build in the same way. Changes are noted through
 * noteStep or recordAuditEvent, and getAuditTrail reads them back for an actor.
 */
interface AlertingState {
  rules: Map<string, AlertRule>;
  policies: Map<string, EscalationPolicy>;
  alerts: Map<string, OperationalAlert>;
  /** By "<tenant>:<channel>". */
  channels: Map<string, ChannelConfig>;
  /** By "<tenant>:<component>:<channel>". */
  deliveryWindows: Map<string, { startedAt: number; count: number }>;
  trail: AlertAuditEvent[];
}

/**
 * Of two rows with the same key the later one wins without a word, so seeded ids must differ. The
 * Map keeps the order of the rows.
 */
const mapped = <Row>(rows: readonly Row[], keyOf: (row: Row) => string) =>
  new Map(rows.map((row) => [keyOf(row), row]));

/**
 * Maps and rows are made inside the function, so each call gives new ones; rows made outside would
 * carry changes such as a toggled rule into the next state.
 */
export const memory = memoryOf((): AlertingState => {
  const now = nowIso();
  const rules = seedRules(now);
  const policies = seedPolicies(now);
  const trail: AlertAuditEvent[] = [];
  // Written with writeTrail directly, because recordAuditEvent goes through memory.now, and that
  // state is still being built here.
  writeTrail(trail, "audit_alt", {
    action: "RULE_CREATED",
    actorId: "system",
    actorName: "Platform Bootstrapper",
    tenantId: PLATFORM,
    details: `Initialized ${rules.length} default operational alerting rules and ${policies.length} escalation policies.`,
  });
  return {
    rules: mapped(rules, ({ id }) => id),
    policies: mapped(policies, ({ id }) => id),
    alerts: new Map(),
    channels: mapped(seedChannels(now), ({ tenantId, channel }) => `${tenantId}:${channel}`),
    deliveryWindows: new Map(),
    trail,
  };
});

export const recordAuditEvent = (event: Omit<AlertAuditEvent, "id" | "timestamp">): AlertAuditEvent =>
  writeTrail(memory.now.trail, "audit_alt", event);

/** Writes down what a person did to an alert, a rule or a channel. */
export const noteStep = (
  actor: PlatformActor,
  action: string,
  about: { tenantId: string; alertId?: string; ruleId?: string },
  details: string,
) => recordAuditEvent({ ...about, action, actorId: actor.id, actorName: actor.name, details });

export const getAuditTrail = (actor: PlatformActor, tenantFilter?: string, limit?: number): AlertAuditEvent[] =>
  readTrail(actor, memory.now.trail, "ALERT_VIEW", tenantFilter, limit);
