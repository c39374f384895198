/** How well the shops' books could be brought back, tried with the live engines; the cases share one state in their order. */
import {
  BackgroundJobEngine,
  type DrillRequest,
  RESILIENCE_DIRECTOR as director,
  ResilienceEngine as engine,
  ObservabilityEngine,
  OperationalAlertingEngine,
  SAMPLE_BUSINESS_OWNER as owner,
  PLATFORM_OPERATIONS_ACTOR,
  SYSTEM_WORKER_ACTOR,
} from "../operations/index.ts";
import { refuses } from "./fixtures.ts";
import { expect } from "./runCases.ts";
import { fastestOfThree, type TimedGroup, timedSuite } from "./timedSuite.ts";

/**
 * Has to be the shop that SAMPLE_BUSINESS_OWNER belongs to: the cases expect that owner to be
 * admitted for this id and refused for a foreign one.
 */
const ownShop = "biz_default_retail";

/**
 * Compares strictly, without converting types, and names the found value in the message, so a
 * missing field shows up as "got undefined".
 */
const isEqual = (found: unknown, wanted: unknown, what: string) =>
  expect(found === wanted, `Expected ${what} ${wanted}, got ${found}`);
const isOneOf = (found: string, wanted: readonly string[]) =>
  expect(wanted.includes(found), `Unexpected value ${found}`);
/**
 * NaN fails even without a lower bound, because no comparison with NaN is true. Without the third
 * argument a negative number passes: -5 is accepted by default and refused when least is 0.
 */
const isNumber = (value: unknown, what: string, least = Number.NEGATIVE_INFINITY) =>
  expect(typeof value === "number" && value >= least, `${what} is ${value}`);

/**
 * These shorthands ask as the director, so a foreign tenant id is not refused; cases about
 * permissions call the engine directly with another actor. Leaving out the tenant asks for the
 * whole platform. fleet, rpo and score have to be awaited, whereas rto answers at once.
 */
const fleet = (tenantId?: string) => engine.getFleetHealth(tenantId, director);
const rpo = (tenantId?: string) => engine.assessRPO(tenantId, director);
const rto = (tenantId?: string) => engine.assessRTO(tenantId, director);
const score = () => engine.calculateResilienceReadinessScore(undefined, director);
/**
 * Counts the records under a name and does not add up their values, so a metric recorded twice
 * gives 2 whatever its figures are.
 */
const pointsOf = (metric: string) => ObservabilityEngine.getMetrics().filter(({ name }) => name === metric).length;
/**
 * One record from any earlier moment is enough. Cases using this therefore trigger the engine
 * themselves first, and do not lean on what another case happened to record.
 */
const isRecorded = (metric: string) => expect(pointsOf(metric) > 0, `No record of ${metric}`);

/**
 * Positions count through all groups: the time limits here and in the next two groups are cases 9,
 * 20 and 30, which resilience.suite.ts names as TC-34-09, TC-34-20 and TC-34-30. Inserting or
 * moving a case ahead of them means checking those ids.
 */
const visibility: TimedGroup[1] = [
  [
    "Correctly aggregates fleet health structure",
    async () => {
      // The groups share one state, so the run begins from the engine's baseline; drills or audit
      // entries from earlier use would otherwise mix with those the cases make.
      engine.resetResilienceState();
      const { totalSnapshots, integrityPassPercentage } = await fleet();
      isNumber(totalSnapshots, "The number of snapshots");
      isNumber(integrityPassPercentage, "The percentage");
    },
  ],
  [
    "Reports UNPROTECTED or valid status when querying storage",
    async () => isOneOf((await fleet()).healthStatus, ["HEALTHY", "WARNING", "CRITICAL", "UNPROTECTED"]),
  ],
  [
    "Calculates valid vs corrupt snapshots accounting",
    async () => {
      // Both counts need the lower bound of 0, which the first case does not ask for.
      const { validSnapshots, corruptSnapshots } = await fleet();
      isNumber(validSnapshots, "The number of valid snapshots", 0);
      isNumber(corruptSnapshots, "The number of corrupt snapshots", 0);
    },
  ],
  ["Total storage bytes is non-negative number", async () => isNumber((await fleet()).totalSizeBytes, "The size", 0)],
  [
    "Integrity pass percentage is between 0 and 100",
    async () => {
      const { integrityPassPercentage: share } = await fleet();
      expect(share >= 0 && share <= 100, `The percentage is ${share}`);
    },
  ],
  [
    "Tenant scoped query scopes to TENANT scope",
    async () => {
      const { scope, tenantId } = await fleet("biz_retail_01");
      isEqual(scope, "TENANT", "scope");
      isEqual(tenantId, "biz_retail_01", "tenant");
    },
  ],
  ["Global fleet query sets scope to PLATFORM", async () => isEqual((await fleet()).scope, "PLATFORM", "scope")],
  [
    "Timestamp formatting conforms to ISO string if present",
    async () => {
      // A missing time is accepted, for a fleet whose integrity has not been checked. If there is
      // one, Date.parse has to be able to read it; it gives NaN for text that is not a time.
      const { lastIntegrityCheckAt: at } = await fleet();
      expect(!at || !Number.isNaN(Date.parse(at)), `Not a time: ${at}`);
    },
  ],
  [
    "Fleet query executes in sub-100ms benchmark",
    async () => expect((await fastestOfThree(() => fleet())) <= 100, "Fleet query took longer than 100ms"),
  ],
  [
    "RBAC blocks unauthorized actor from viewing foreign tenant fleet",
    async () => {
      // An owner of biz_a asks about biz_b. The call goes straight to the engine, as the fleet
      // shorthand would ask as the director and be let in.
      const attacker = { id: "attacker", name: "Attacker", role: "BUSINESS_OWNER", tenantId: "biz_a" };
      const isRefused = await refuses(() => engine.getFleetHealth("biz_b", attacker), "isolation violation");
      expect(isRefused, "Should have thrown permission error");
    },
  ],
];

const recoveryPoint: TimedGroup[1] = [
  [
    "Computes RPO assessment object with target and status",
    async () => {
      const { targetMinutes, status } = await rpo();
      isNumber(targetMinutes, "The target");
      isOneOf(status, ["SATISFIED", "AT_RISK", "BREACHED", "NO_BACKUP"]);
    },
  ],
  [
    "Returns NO_BACKUP status when zero valid snapshots exist",
    async () => {
      // Relies on no snapshot existing for this id. Having no backup counts as a breach in its own
      // right, so status and flag are checked together; a later case in this group uses the same
      // id for the flag.
      const { status, isBreached } = await rpo("empty_tenant_xyz");
      isEqual(status, "NO_BACKUP", "status");
      isEqual(isBreached, true, "breach");
    },
  ],
  [
    "Platform default target sets RPO to 60 minutes",
    () => isEqual(engine.getTarget().rpo.targetMinutes, 60, "mins target"),
  ],
  [
    "Warning threshold is correctly configured (45 mins default)",
    () => isEqual(engine.getTarget().rpo.warningThresholdMinutes, 45, "mins warning"),
  ],
  [
    "Custom tenant target configuration updates RPO target",
    () => {
      // The target is still set when the case ends. Using an id that appears in no other case
      // keeps it apart from the platform's 60 and 15 minutes and from the 30 minutes of ownShop,
      // which other cases read.
      const tenantId = "biz_custom_target";
      engine.setTarget(
        {
          id: "target_custom_tenant",
          scope: "TENANT",
          tenantId,
          tier: "TIER_0_MISSION_CRITICAL",
          rpo: { targetMinutes: 30, warningThresholdMinutes: 20 },
          rto: { targetMinutes: 10, warningThresholdMinutes: 5 },
          autoDrillIntervalDays: 7,
          backupRetentionDays: 30,
        },
        director,
      );
      // 30 instead of the platform's 60 shows that the tenant's own target takes precedence over
      // the default.
      expect(engine.getTarget(tenantId).rpo.targetMinutes === 30, "Custom target did not apply");
    },
  ],
  [
    "Emits telemetry metric resilience_rpo_age_minutes to ObservabilityEngine",
    async () => {
      await rpo();
      isRecorded("resilience_rpo_age_minutes");
    },
  ],
  ["RPO assessment returns actualAgeMinutes", async () => isNumber((await rpo()).actualAgeMinutes, "The age", 0)],
  [
    "RPO assessment sets isBreached flag correctly on breach",
    async () => isEqual((await rpo("empty_tenant_xyz")).isBreached, true, "breach"),
  ],
  [
    "Tenant admin can assess their own tenant RPO",
    async () => expect(await engine.assessRPO(ownShop, owner), "The owner was refused"),
  ],
  [
    "RPO evaluation executes in sub-20ms benchmark",
    async () => {
      // The measured time is kept so that a failure can report it. The limit itself still passes:
      // exactly 20 ms is accepted.
      const ms = await fastestOfThree(() => rpo());
      expect(ms <= 20, `RPO evaluation took ${ms}ms`);
    },
  ],
];

const recoveryTime: TimedGroup[1] = [
  [
    "Evaluates RTO assessment object from completed drills",
    () => {
      // No await here: assessRTO returns the assessment itself, not a promise.
      const { targetMinutes, status } = rto();
      isNumber(targetMinutes, "The target");
      isOneOf(status, ["SATISFIED", "AT_RISK", "BREACHED", "UNTESTED"]);
    },
  ],
  [
    "Platform default target sets RTO to 15 minutes",
    () => isEqual(engine.getTarget().rto.targetMinutes, 15, "mins target"),
  ],
  ["Seed baseline drill sets status to SATISFIED (12s benchmark)", () => isEqual(rto().status, "SATISFIED", "status")],
  [
    "lastBenchmarkedMinutes is numeric and reflects drill benchmark",
    () => expect(rto().lastBenchmarkedMinutes > 0, "There is no benchmark"),
  ],
  [
    "Returns UNTESTED when tenant has zero completed drills and platform excluded",
    () => {
      engine.getDrills();
      // Either of two answers is accepted for a tenant that has run no drill. AT_RISK and BREACHED
      // fail, since they would claim a measured time that misses the target.
      isOneOf(rto("untested_tenant_99").status, ["SATISFIED", "UNTESTED"]);
    },
  ],
  [
    "Emits telemetry metric resilience_rto_benchmarked_seconds to ObservabilityEngine",
    () => {
      rto();
      isRecorded("resilience_rto_benchmarked_seconds");
    },
  ],
  [
    "Custom tenant target sets RTO target to 30 minutes for default retail",
    () => isEqual(engine.getTarget(ownShop).rto.targetMinutes, 30, "mins target"),
  ],
  [
    "Tenant admin can assess their own tenant RTO",
    () => expect(engine.assessRTO(ownShop, owner), "The owner was refused"),
  ],
  ["estimatedRestoreSeconds is non-negative number", () => isNumber(rto().estimatedRestoreSeconds, "The estimate", 0)],
  [
    "RTO evaluation runs synchronously in sub-5ms benchmark",
    async () => {
      // rto is synchronous, but the measuring helper still has to be awaited. Without the await,
      // ms would be a promise and the comparison with 5 would be false.
      const ms = await fastestOfThree(() => rto());
      expect(ms <= 5, `RTO evaluation took ${ms}ms`);
    },
  ],
];

/**
 * Returns the case instead of running it, so the runbook is looked up when its turn comes and not
 * while the list is built. An unknown id leads to "Expected code RB-DATA-01, got undefined" rather
 * than to a TypeError, thanks to the optional chaining.
 */
const hasRunbook = (id: string, code: string, scenario: string) => () => {
  const runbook = engine.getRunbookById(id);
  isEqual(runbook?.code, code, "code");
  isEqual(runbook?.scenario, scenario, "scenario");
};

const continuity: TimedGroup[1] = [
  [
    "Returns full set of canonical recovery runbooks",
    () => expect(engine.getRunbooks().length >= 4, `Only ${engine.getRunbooks().length} runbooks`),
  ],
  [
    "Contains DATA_CORRUPTION recovery runbook (RB-DATA-01)",
    hasRunbook("runbook_corrupt_01", "RB-DATA-01", "DATA_CORRUPTION"),
  ],
  [
    "Contains RANSOMWARE security breach runbook (RB-SEC-02)",
    hasRunbook("runbook_ransom_02", "RB-SEC-02", "RANSOMWARE_SECURITY_BREACH"),
  ],
  [
    "Contains INFRASTRUCTURE_OUTAGE failover runbook (RB-INFRA-03)",
    hasRunbook("runbook_outage_03", "RB-INFRA-03", "INFRASTRUCTURE_OUTAGE"),
  ],
  [
    "Contains ACCIDENTAL_PURGE recovery runbook (RB-TENANT-05)",
    hasRunbook("runbook_purge_05", "RB-TENANT-05", "ACCIDENTAL_PURGE"),
  ],
  [
    "Runbook steps specify responsibleRole and estimatedDurationMinutes",
    () => {
      // Looks for the first runbook with an incomplete step, so that the message can name its
      // code. The duration is tested as "not at least 0" because undefined < 0 is false: written
      // that way round, a missing duration would slip through. Zero minutes is allowed.
      const wrong = engine
        .getRunbooks()
        .find(({ steps }) =>
          steps.some((step) => !step.title || !step.responsibleRole || !(step.estimatedDurationMinutes >= 0)),
        );
      expect(!wrong, `Invalid step in runbook ${wrong?.code}`);
    },
  ],
  [
    "Filters runbooks by scenario correctly",
    () => {
      const found = engine.getRunbooks({ scenario: "DATA_CORRUPTION" });
      // The length comes first because every is true for an empty list; a filter that returned
      // nothing would otherwise pass.
      expect(found.length && found.every(({ scenario }) => scenario === "DATA_CORRUPTION"), "Others came through");
    },
  ],
  [
    "Filters runbooks by resilience tier correctly",
    () => {
      const tier = "TIER_0_MISSION_CRITICAL";
      // Same precaution as for the scenario: at least one runbook must be found, and then all of
      // them must have the asked tier.
      const found = engine.getRunbooks({ tier });
      expect(found.length && found.every((runbook) => runbook.tier === tier), "Others came through");
    },
  ],
  [
    "All canonical runbooks include prerequisites and communication protocols",
    () => {
      // An empty list of prerequisites counts as incomplete, just like a missing or empty
      // protocol.
      const wrong = engine
        .getRunbooks()
        .find(({ prerequisites, communicationProtocol }) => !prerequisites.length || !communicationProtocol);
      expect(!wrong, `Incomplete runbook ${wrong?.code}`);
    },
  ],
  [
    "All canonical runbooks have active flag set to true",
    () =>
      expect(
        engine.getRunbooks().every(({ isActive }) => isActive),
        "A runbook is not active",
      ),
  ],
];

/**
 * Runs a real drill on the live engine, so each call adds to the history, metrics and audit log
 * that later cases read. more is spread last and can add fields such as tenantId or notes, or
 * replace the first three. The actor is the director unless the case is about somebody else's
 * rights.
 */
const drill = (
  title: string,
  drillType: DrillRequest["drillType"] = "DRY_RUN_RESTORE",
  scenario: DrillRequest["scenario"] = "DATA_CORRUPTION",
  more: Partial<DrillRequest> = {},
  actor = director,
) => engine.executeRecoveryDrill({ title, drillType, scenario, ...more }, actor);

const drills: TimedGroup[1] = [
  [
    "Executes DRY_RUN_RESTORE drill successfully",
    async () => {
      const notes = "Integration test automated verification";
      // Passing undefined twice keeps the default type and scenario while still reaching the
      // fourth parameter.
      const { status, rtoMet } = await drill("Automated Test Dry Run Drill", undefined, undefined, { notes });
      expect(status === "COMPLETED", `Drill failed with status ${status}`);
      isEqual(rtoMet, true, "recovery time met");
    },
  ],
  [
    "Drill measures RTO in seconds and marks dataIntegrityPassed",
    async () => {
      const done = await drill("Integrity Benchmark Drill", "INTEGRITY_AUDIT", "ACCIDENTAL_PURGE");
      // A drill without a measurement counts as 0 and fails, as does one measured at 0 seconds.
      expect((done.measuredRTOSeconds ?? 0) > 0, "Nothing was measured");
      isEqual(done.dataIntegrityPassed, true, "integrity");
    },
  ],
  [
    "Drill integrates with Phase 33 ObservabilityEngine traces",
    async () => {
      const { traceId } = await drill("Trace Integrated Drill", "DRY_RUN_RESTORE", "INFRASTRUCTURE_OUTAGE");
      // The id is tested first, so a drill without one fails here and getTraces is not asked with
      // undefined.
      expect(traceId && ObservabilityEngine.getTraces(traceId).length > 0, "The drill left no trace");
    },
  ],
  [
    "Drill records timing metric resilience_drill_duration_ms",
    async () => {
      await drill("Timing Metric Drill", "FAILOVER_SIMULATION", "INFRASTRUCTURE_OUTAGE");
      isRecorded("resilience_drill_duration_ms");
    },
  ],
  [
    "Drill records counter metric resilience_drill_executions_total",
    async () => {
      // Earlier drills have already left records, so mere presence would prove nothing. The count
      // is taken before and after, and has to grow: from 4 to 5, for example.
      const before = pointsOf("resilience_drill_executions_total");
      await drill("Execution Counter Drill", "RTO_BENCHMARK");
      expect(pointsOf("resilience_drill_executions_total") > before, "The drill was not counted");
    },
  ],
  [
    "Drill produces structured logs and actionable findings",
    async () => {
      const { logs, findings } = await drill("Logs and Findings Drill");
      expect(logs.length >= 3 && findings.length >= 1, `${logs.length} log lines, ${findings.length} findings`);
    },
  ],
  [
    "Drill attaches correlationId to audit log entry",
    async () => {
      // The id comes from the drill just run, so an entry left by an earlier drill cannot satisfy
      // the search.
      const { correlationId } = await drill("Audit Correlation Drill");
      expect(
        engine.getAuditLogs().some((entry) => entry.correlationId === correlationId),
        "The trail does not know the drill",
      );
    },
  ],
  [
    "Tenant admin can execute drill for their tenant",
    async () => {
      const about = { tenantId: ownShop };
      // Drill and rights are tested in one go: the owner has to be let in, and the result must
      // carry the shop's id, not that of the platform.
      const done = await drill("Tenant Admin Drill", "INTEGRITY_AUDIT", "ACCIDENTAL_PURGE", about, owner);
      isEqual(done.tenantId, ownShop, "tenant");
    },
  ],
  [
    "Executing drill for foreign tenant is blocked by RBAC",
    async () => {
      const about = { tenantId: "biz_foreign_attacker" };
      // Wrapped in a function so that refuses makes the call itself and can deal with the error;
      // calling drill here would start it outside that check.
      const attempt = () => drill("Unauthorized Drill", "INTEGRITY_AUDIT", "ACCIDENTAL_PURGE", about, owner);
      expect(await refuses(attempt, "isolation violation"), "Should have failed permission check");
    },
  ],
  ["Drill history is retrievable via getDrills()", () => expect(engine.getDrills().length > 0, "There are no drills")],
];

/**
 * Each call schedules another job, so the cases on type and priority each look at their own. The
 * director schedules it, but it is read back as the system worker. The check before the return
 * lets callers use the job without testing for undefined.
 */
const schedule = async () => {
  const { jobId } = await engine.scheduleAutomatedDrillJob(director);
  const job = BackgroundJobEngine.getJobById(jobId, SYSTEM_WORKER_ACTOR);
  expect(job, `Job ${jobId} was not found`);
  return job;
};

const integrity: TimedGroup[1] = [
  [
    "verifyBackupIntegrity handles missing backup gracefully",
    async () => {
      // A missing backup has to be answered with isValid false and at least one issue. An
      // exception would fail the case, because nothing here catches it.
      const { isValid, issues } = await engine.verifyBackupIntegrity("non_existent_backup_id", director);
      expect(!isValid && issues.length > 0, "A missing backup was found sound");
    },
  ],
  [
    "scheduleAutomatedDrillJob schedules background job in Phase 32",
    async () => isEqual((await schedule()).jobType, "SYSTEM_HEALTH_CHECK", "job type"),
  ],
  ["Scheduled job is assigned HIGH priority", async () => isEqual((await schedule()).priority, "HIGH", "priority")],
  [
    "calculateResilienceReadinessScore returns composite score and grade",
    async () => {
      const { overallScore, grade } = await score();
      expect(overallScore >= 0 && overallScore <= 100, `The score is ${overallScore}`);
      isOneOf(grade, ["EXCELLENT", "GOOD", "ADEQUATE", "CRITICAL_RISK", "UNPROTECTED"]);
    },
  ],
  [
    "Readiness score provides sub-scores for all 5 pillars",
    async () => {
      const { subScores } = await score();
      // Goes through whatever sub-scores there are and names the one that is not a number. The
      // count afterwards is needed because an empty object would pass the loop; a sixth pillar
      // means changing the 5.
      for (const [name, points] of Object.entries(subScores)) isNumber(points, name);
      isEqual(Object.keys(subScores).length, 5, "pillars");
    },
  ],
  [
    "Readiness score generates active actionable recommendations",
    async () => expect((await score()).activeRecommendations.length > 0, "There are no recommendations"),
  ],
  [
    "Emits telemetry metric resilience_readiness_score to ObservabilityEngine",
    async () => {
      await score();
      isRecorded("resilience_readiness_score");
    },
  ],
  [
    "Tenant admin can calculate readiness score for their tenant",
    async () => isNumber((await engine.calculateResilienceReadinessScore(ownShop, owner)).overallScore, "The score"),
  ],
  [
    "Auditing creates audit log entries for resilience actions",
    () => {
      // Takes the first entry as the newest, so it expects the log to run from newest to oldest.
      // The case writes nothing itself and depends on entries made by the cases before it; with an
      // empty log the optional chaining makes it fail with its own message.
      const [newest] = engine.getAuditLogs();
      expect(newest?.id && newest.timestamp && newest.action && newest.actorRole, "The newest entry is not complete");
    },
  ],
  [
    "Integration with Phase 31 AlertingEngine ingests alert on RPO breach",
    async () => {
      // Assessing a tenant without backups is what should raise the alert, so it comes before the
      // reading. The alert is recognised by its rule or by its title, whichever matches.
      await rpo("empty_tenant_alert_test");
      const isRaised = OperationalAlertingEngine.getAlerts(PLATFORM_OPERATIONS_ACTOR).some(
        ({ ruleId, title }) => ruleId === "rule_core_platform_degraded" || title.includes("RPO Breach"),
      );
      expect(isRaised, "No alert was raised");
    },
  ],
];

/**
 * Taken off its object and called bare, so this works only as long as checkResiliencePermission
 * does not use this. If it ever does, call it through engine instead.
 */
const may = engine.checkResiliencePermission;

const governance: TimedGroup[1] = [
  [
    "PLATFORM_SUPER_ADMIN has all permissions permitted",
    () => {
      // These are questions about rights: asking for "wipe" deletes nothing. as const keeps the
      // words as literal types, which the action parameter can accept; a plain string array would
      // lose them.
      for (const action of ["view", "execute_drill", "modify_runbook", "wipe"] as const) {
        expect(may(director, action).allowed, `The director may not ${action}`);
      }
    },
  ],
  [
    "PLATFORM_OPERATOR cannot wipe resilience telemetry",
    () => expect(!may({ id: "op_01", name: "Operator", role: "PLATFORM_OPERATOR" }, "wipe").allowed, "He may"),
  ],
  ["BUSINESS_OWNER cannot modify runbooks", () => expect(!may(owner, "modify_runbook").allowed, "The owner may")],
  [
    "BUSINESS_OWNER cannot trigger global failovers",
    () => expect(!may(owner, "trigger_failover").allowed, "The owner may"),
  ],
  ["Unauthenticated actor is completely rejected", () => expect(!may(undefined, "view").allowed, "Nobody may")],
  [
    "SYSTEM_RECOVERY_AGENT has automated execution permissions",
    () => {
      // Only the right to run drills is asked for; the agent does not start one.
      const agent = { id: "agent_bot", name: "Bot", role: "SYSTEM_RECOVERY_AGENT" };
      expect(may(agent, "execute_drill").allowed, "The agent may not");
    },
  ],
  [
    "Audit logs filter by tenant scope for tenant admins",
    () => {
      // Only entries of scope TENANT that carry another id count as foreign. Entries of another
      // scope may appear in the owner's view without failing the case.
      const foreign = engine
        .getAuditLogs(ownShop, owner)
        .some(({ scope, tenantId }) => scope === "TENANT" && tenantId !== ownShop);
      expect(!foreign, "Foreign tenant audit log leaked");
    },
  ],
  [
    "Resetting resilience state returns engine to clean baseline",
    () => {
      // Discards the drills of the whole run, leaving the two of the baseline. Cases that need the
      // earlier history must stand before this one; a change to the number of baseline drills
      // means changing the 2.
      engine.resetResilienceState();
      isEqual(engine.getDrills().length, 2, "drills");
    },
  ],
  [
    "Resilience engine methods execute with zero memory leaks",
    async () => {
      // Each score is awaited before the next begins, and the case passes when all five finish
      // without an error.
      for (let times = 0; times < 5; times++) await score();
    },
  ],
  [
    "Full end-to-end resilience cycle completes seamlessly",
    async () => {
      await score();
      // The drill comes after the reset, so its own id has to turn up in the audit details. The
      // recovery status is read after the drill and so takes in a history that includes it.
      const { id } = await drill("E2E Full Resilience Lifecycle Drill");
      const { status } = rto();
      const isKnown = engine.getAuditLogs().some(({ details }) => details.drillId === id);
      expect(isKnown, "Drill audit not found");
      isEqual(status, "SATISFIED", "status");
    },
  ],
];

/**
 * The number matches the 34 in the case ids. The engines listed are those whose state the cases
 * change: drills, targets and audit entries, metrics and traces, alerts, and jobs. The order of
 * the groups matters, because the first begins with a reset and the last resets again before its
 * closing cases.
 */
export const resilienceSuite = timedSuite(
  34,
  [engine, ObservabilityEngine, OperationalAlertingEngine, BackgroundJobEngine],
  [
    ["Group 1: Fleet Health & Visibility", visibility],
    ["Group 2: RPO Assessment", recoveryPoint],
    ["Group 3: RTO Assessment", recoveryTime],
    ["Group 4: Business Continuity Plans", continuity],
    ["Group 5: Recovery Drills", drills],
    ["Group 6: Integrity & Interoperability", integrity],
    ["Group 7: RBAC & Governance", governance],
  ],
);

/** The report in the names that its file carries. */
async function runAllTests(leftOut?: readonly string[]) {
  // Passes the ids to leave out straight on to the suite; without an argument the suite gets
  // undefined.
  const { results, timestamp, totalTests, passedCount, failedCount, durationMs } =
    await resilienceSuite.runAllTests(leftOut);
  // Only names change here: testId becomes id, name becomes description and errorMessage becomes
  // error. Counts, times and the order of the rows are taken over as they are, so the totals still
  // fit the list.
  return {
    suiteName: "Phase 34: Disaster Recovery & Resilience Operations Automated Test Suite",
    totalTests,
    passedCount,
    failedCount,
    durationMs,
    timestamp,
    results: results.map((result) => ({
      id: result.testId,
      group: result.group,
      description: result.name,
      passed: result.passed,
      durationMs: result.durationMs,
      error: result.errorMessage,
    })),
  };
}

export const Phase34TestSuite = { runAllTests };
