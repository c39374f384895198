/*
 * Tests the scoring of domains, the overall readiness status, and the life of incidents, action
 * items and events, all through the public engine. The scoring tests build bare check items and
 * need no stored state, while the incident tests write to the engine's shared memory.
 */
import { beforeEach, describe, expect, test } from "vitest";
import type { CheckStatus, GovernanceCheckItem } from "./checks.ts";
import { OperationalGovernanceEngine as engine, GOVERNANCE_ADMIN } from "./index.ts";

// Without the reset, incident numbers and events would carry over from one test to the next.
beforeEach(() => engine.resetToInitialState());

/**
 * Sets only the fields that scoring reads, hence the cast.
 */
const summaryOf = (statuses: CheckStatus[], blocksProduction = false) =>
  engine.compileDomainSummary(
    "CORE_PLATFORM",
    "Core",
    "",
    statuses.map((status, at) => ({ id: `c${at}`, status, severity: "LOW", blocksProduction }) as GovernanceCheckItem),
  );

// The rows cover the empty domain, rounding (92.5 to 93, 73.3 to 73) and the order of precedence:
// in the last one DEGRADED outweighs missing configuration at 70 / 2 = 35.
test.each<[CheckStatus[], number, CheckStatus]>([
  [[], 100, "HEALTHY"],
  [["HEALTHY", "HEALTHY", "HEALTHY", "WARNING"], 93, "WARNING"],
  [["HEALTHY", "WARNING", "CONFIGURATION_REQUIRED"], 73, "CONFIGURATION_REQUIRED"],
  [["CONFIGURATION_REQUIRED", "DEGRADED"], 35, "ACTION_REQUIRED"],
])("checks that say %j make %d points and %s", (statuses, score, status) => {
  expect(summaryOf(statuses)).toMatchObject({ score, status });
});

// One warning scores 70. A healthy check beside it lifts that to 170 / 2 = 85, exactly the
// boundary, which already counts as healthy.
test.each<[string, CheckStatus[], boolean, CheckStatus]>([
  ["warnings alone warn below 85 points", ["WARNING"], false, "WARNING"],
  ["and not from there on", ["HEALTHY", "WARNING"], false, "HEALTHY"],
  ["one check that blocks production outweighs every score", ["HEALTHY"], true, "ACTION_REQUIRED"],
])("%s", (_name, statuses, blocks, status) => {
  expect(engine.calculateOperationalReadinessScore([summaryOf(statuses, blocks)]).status).toBe(status);
});

describe("incidents and action items", () => {
  const input = {
    title: "Printer service down",
    source: "test",
    severity: "HIGH",
    affectedDomain: "CORE_PLATFORM",
    affectedComponent: "PRINTING",
    summary: "",
  } as const;

  test("an incident keeps its history, and may come back after it was resolved", () => {
    const { incidentId } = engine.createIncident(input, GOVERNANCE_ADMIN);
    // The first incident created after a reset gets number 002.
    expect(incidentId).toMatch(/^INC-\d{4}-002$/);
    const events = () => engine.getRecentEvents().length;
    const before = events();
    engine.mitigateIncident(incidentId, GOVERNANCE_ADMIN);
    // Mitigating goes into the incident's own trail but adds no event.
    expect(events()).toBe(before);
    engine.resolveIncident(incidentId, GOVERNANCE_ADMIN);
    engine.acknowledgeIncident(incidentId, GOVERNANCE_ADMIN, "Back again");
    const incident = engine.getIncidentById(incidentId);
    // The time of resolution stays although the incident is open again.
    expect(incident).toMatchObject({ status: "ACKNOWLEDGED", resolvedAt: expect.any(String) });
    // Cuts off the nine-character prefix of each trail action.
    expect(incident?.auditTrail.map(({ action }) => action.slice(9))).toEqual([
      "CREATED",
      "MITIGATED",
      "RESOLVED",
      "ACKNOWLEDGED",
    ]);
    expect(engine.getRecentEvents(1)[0]?.message).toBe(`Incident [${incidentId}] acknowledged by Super Admin.`);
  });

  test("an unknown one is refused in words", () => {
    expect(engine.resolveIncident("INC-1", GOVERNANCE_ADMIN)).toEqual({
      success: false,
      error: "Incident 'INC-1' not found.",
    });
    expect(engine.dismissAction("ACT-1", GOVERNANCE_ADMIN)).toMatchObject({ error: "Action 'ACT-1' not found." });
  });

  test("the newest 200 events are kept", () => {
    // One more than the cap, so the oldest entries have to go.
    for (let at = 0; at < 201; at++) engine.createIncident(input, GOVERNANCE_ADMIN);
    // Asks for more than can be kept, so the 200 comes from the store and not from the limit.
    const events = engine.getRecentEvents(1000);
    expect(events).toHaveLength(200);
    expect(events.some(({ id }) => id === "evt_gov_001")).toBe(false);
  });
});
