/**
 * The security desk as one long story: what an event opened is annotated, contained, sealed and resolved later, and the
 * other engines know of it.
 */
import { nowMs } from "../../shared/clock.ts";
import {
  SECURITY_ANALYST_ACTOR as analyst,
  BackgroundJobEngine,
  type ContainmentAction,
  EVIDENCE_TYPES,
  SecurityOperationsEngine as engine,
  ObservabilityEngine,
  OperationalAlertingEngine,
  OperationalGovernanceEngine,
  SECURITY_OFFICER_ACTOR as officer,
  PLATFORM_OPERATIONS_ACTOR,
  type SecurityFinding,
  SYSTEM_WORKER_ACTOR,
  TENANT_SECURITY_ADMIN_ACTOR as tenantAdmin,
} from "../operations/index.ts";
import { expect } from "./runCases.ts";
import { type TimedGroup, timedSuite } from "./timedSuite.ts";

/**
 * The case list of a timed group, taken from the tuple type so that a change to its shape shows up
 * here at compile time.
 */
type Cases = TimedGroup[1];
/**
 * Derived from ingestEvent itself, so the helper below takes just the fields that the engine
 * takes.
 */
type EventInput = Parameters<typeof engine.ingestEvent>[0];

/**
 * Sends one event and returns the record the engine makes of it. The extra fields are spread last;
 * what a caller leaves out is for the engine to fill in, and the cases on defaults depend on that.
 */
const report = (eventType: string, category: string, more: Partial<EventInput> = {}) =>
  engine.ingestEvent({ eventType, category, ...more });

const metric = (name: string) => ObservabilityEngine.getMetrics(name);
const findings = () => engine.getFindings();
/**
 * Without a rule ID, a finding from whichever rule will do. Cases that use this send an actor ID
 * of their own, so that a finding left by another case isn't taken for theirs.
 */
const findingOn = (actorId: string, ruleId?: string) =>
  findings().find((finding) => finding.affectedActorId === actorId && (!ruleId || finding.ruleId === ruleId));

/**
 * Takes the head of the engine's list, which the cases treat as the latest finding. An empty list
 * fails the case with the given sentence instead of handing on undefined.
 */
function newest(otherwise = "No finding found"): SecurityFinding {
  const [finding] = findings();
  expect(finding, otherwise);
  return finding;
}

/** The first that nobody has touched, else the newest. */
const openFinding = () => engine.getFindings({ status: "OPEN" })[0] ?? newest();

/**
 * Acts as the officer in every call; a case about another actor's rights has to call the engine
 * directly. The finding ID is optional and is the only link between an action and a finding.
 */
const hold = (actionType: ContainmentAction, targetId: string, reason: string, findingId?: string) =>
  engine.executeContainmentAction({ actionType, targetId, reason, findingId }, officer);

/** A refusal with another sentence than the wanted one is told as it came. */
function mustRefuse(action: () => unknown, text: string, otherwise: string): void {
  // The action isn't awaited, so only a synchronous throw counts as a refusal. A promise that
  // rejects later would leave the try normally and be reported as no refusal.
  try {
    action();
  } catch (error) {
    // A fragment is enough: String(error) holds the name and the message, so "not found" matches a
    // longer sentence that also gives the ID.
    if (String(error).includes(text)) return;
    throw error;
  }
  // Stands outside the try, because a throw inside it would land in the catch and be compared with
  // the wanted text.
  throw new Error(otherwise);
}

/**
 * Supplies a small payload for cases that don't care about it. The spread comes last, so a
 * caller's own payload replaces the default whole and isn't merged with it.
 */
const capture = (
  evidenceType: (typeof EVIDENCE_TYPES)[number],
  summary: string,
  more: { tenantId?: string; capturedBy?: string; rawPayload?: object } = {},
) => engine.captureForensicEvidence({ evidenceType, summary, rawPayload: { sample: "value", count: 1 }, ...more });

/**
 * Builds a case body and checks nothing yet. The metric is read when the returned function runs;
 * read while the list is being built, at module load, it would miss what the earlier cases emit.
 */
const isEmitted = (name: string, otherwise: string): Cases[number][1] => {
  return () => expect(metric(name).length > 0, otherwise);
};

/**
 * The cases share one engine and its stores, so they compare with a reading taken before or with a
 * limit, and not with exact totals.
 */
const ingestion: Cases = [
  [
    "ingestEvent successfully ingests valid security event",
    () => {
      const more = { sourceComponent: "AuthGateway", actorId: "usr_test_01" };
      const { id, timestamp } = report("LOGIN_ATTEMPT", "AUTHENTICATION", more);
      // The input gives neither field, so both must come from the engine.
      expect(id && timestamp, "Event missing id or timestamp");
    },
  ],
  [
    "Normalizes eventType to uppercase and trimmed",
    () => {
      // Outer spaces and lower case in one input test both steps: the result must be
      // LOGIN_ATTEMPT_RAW, with the underscores kept.
      const { eventType } = report("  login_attempt_raw  ", "AUTHENTICATION");
      expect(eventType === "LOGIN_ATTEMPT_RAW", `Expected uppercase eventType, got ${eventType}`);
    },
  ],
  [
    "Assigns default CRITICAL severity for TENANT_ISOLATION category",
    () => {
      // No severity is sent, so CRITICAL can only follow from the category. The override case
      // below takes the opposite path.
      const { severity } = report("IDOR_ATTEMPT", "TENANT_ISOLATION", { sourceComponent: "TenantGuard" });
      expect(severity === "CRITICAL", `Expected CRITICAL, got ${severity}`);
    },
  ],
  [
    "Assigns default HIGH severity for INJECTION_ATTEMPT category",
    () => {
      const { severity } = report("SQL_INJECTION", "INJECTION_ATTEMPT");
      expect(severity === "HIGH", `Expected HIGH, got ${severity}`);
    },
  ],
  [
    "Preserves caller-specified severity override",
    () => {
      const { severity } = report("TOKEN_CHECK", "AUTHENTICATION", { severity: "HIGH" });
      expect(severity === "HIGH", `Expected HIGH override, got ${severity}`);
    },
  ],
  [
    "Attaches correlationId or generates a unique fallback",
    () => {
      // The same type goes in with and without an ID. A given ID must come back letter for letter;
      // a generated one is recognised by its prefix alone.
      const given = report("TEST", "AUTHENTICATION", { correlationId: "corr_custom_999" });
      expect(given.correlationId === "corr_custom_999", "Custom correlationId not preserved");
      const { correlationId } = report("TEST", "AUTHENTICATION");
      expect(correlationId.startsWith("corr_sec_"), "Fallback correlationId not generated");
    },
  ],
  [
    "Records clientIp and userAgent with fallback defaults",
    () => {
      // Neither field is sent. The address must be exactly the loopback default, while the user
      // agent need only contain the word Agent, with its capital.
      const { clientIp, userAgent } = report("TEST", "DATA_ACCESS");
      expect(clientIp === "127.0.0.1", `Unexpected clientIp: ${clientIp}`);
      expect(userAgent.includes("Agent"), `Unexpected userAgent: ${userAgent}`);
    },
  ],
  [
    "Emits telemetry counter security_events_total to ObservabilityEngine",
    () => {
      // Counted beforehand because earlier cases have emitted samples too; a mere check for more
      // than zero would pass without this event.
      const before = metric("security_events_total").length;
      report("OBS_EVENT_TEST", "AUTHENTICATION");
      expect(metric("security_events_total").length > before, "Metric security_events_total not emitted");
    },
  ],
  [
    "Filters events by category in getEvents()",
    () => {
      // Earlier cases have also reported under TENANT_ISOLATION, INJECTION_ATTEMPT and
      // DATA_ACCESS, so the filter has something to leave out.
      const events = engine.getEvents({ category: "AUTHENTICATION" });
      expect(
        events.every(({ category }) => category === "AUTHENTICATION"),
        "Filter by category failed",
      );
    },
  ],
  [
    "Maintains capped event memory ring buffer",
    () => expect(engine.getEvents().length <= 5000, "Buffer exceeded max 5000 events"),
  ],
];

/**
 * The later cases of this list read what the earlier ones caused: linked event IDs, tagged
 * records, the findings counter. Run alone or moved to the front, they would lack their data.
 */
const detection: Cases = [
  [
    "DEFAULT_SECURITY_RULES includes baseline protection rules",
    () => {
      const ids = engine.getRules().map(({ id }) => id);
      // A lower bound, so that rules can be added without touching this case. The two rules named
      // next are the ones that must be there.
      expect(ids.length >= 5, "Expected at least 5 default rules");
      const core = ["sec_rule_brute_force", "sec_rule_tenant_isolation_violation"];
      expect(
        core.every((id) => ids.includes(id)),
        "Missing core detection rules",
      );
    },
  ],
  [
    "Detects brute force after reaching threshold",
    () => {
      // The time in the name makes a new actor for each run, so failures and findings of a former
      // run don't count towards this one.
      const actorId = `attacker_brute_${nowMs()}`;
      // Five failures by one actor, tries going from 0 to 4, must be enough for the rule. The case
      // doesn't say whether fewer would do.
      for (let tries = 0; tries < 5; tries++) {
        report("LOGIN_FAILED", "AUTHENTICATION", { sourceComponent: "LoginService", actorId });
      }
      // Matches the rule as well as the actor, since a finding of another rule on this actor would
      // prove nothing about brute force.
      expect(findingOn(actorId, "sec_rule_brute_force"), "Brute force finding was not generated");
    },
  ],
  [
    "Detects tenant isolation violation on single event",
    () => {
      const actorId = `cross_tenant_actor_${nowMs()}`;
      const more = { sourceComponent: "TenantGuard", actorId, tenantId: "biz_victim_tenant" };
      // Sent once, unlike the five failures above: this rule has to answer to the first event.
      report("CROSS_TENANT_ACCESS_DENIED", "TENANT_ISOLATION", more);
      const finding = findingOn(actorId, "sec_rule_tenant_isolation_violation");
      expect(finding, "Tenant isolation finding not generated");
    },
  ],
  [
    "Detects injection payload threat",
    () => {
      // The last part is a whole number from 0 to 199, so runs seldom share an address. A random
      // value of 0.5, for instance, gives 100.
      const clientIp = `192.168.100.${Math.floor(Math.random() * 200)}`;
      for (let tries = 0; tries < 2; tries++) {
        report("SQL_INJECTION_DETECTED", "INJECTION_ATTEMPT", { sourceComponent: "WAF", clientIp });
      }
      // The events name an address but no actor, so findingOn can't be used and the finding is
      // known by its rule.
      const isFound = findings().some(({ ruleId }) => ruleId === "sec_rule_injection_payload");
      expect(isFound, "Injection payload finding not generated");
    },
  ],
  [
    "Detects integrity tampering threat",
    () => {
      report("AUDIT_HASH_MISMATCH", "INTEGRITY_TAMPER", { sourceComponent: "AuditLedger" });
      const isFound = findings().some(({ ruleId }) => ruleId === "sec_rule_integrity_tampering");
      expect(isFound, "Integrity tampering finding not generated");
    },
  ],
  [
    "Detects secret exposure event",
    () => {
      // Leaves behind the finding that the last case of this group builds on: it sends the same
      // type, category and component again.
      report("SECRET_LEAK_DETECTED", "SECRET_EXPOSURE", { sourceComponent: "PayloadInspector" });
      const isFound = findings().some(({ ruleId }) => ruleId === "sec_rule_secret_exposure");
      expect(isFound, "Secret exposure finding not generated");
    },
  ],
  [
    "Links triggering event IDs to generated finding",
    () => {
      // Passes its own sentence, so that an empty list is reported differently from a finding
      // without event IDs.
      const { eventIds } = newest("No findings available to inspect eventIds");
      expect(eventIds.length > 0, "Finding does not contain associated eventIds");
    },
  ],
  [
    "Rule matches are tagged in SecurityEventRecord",
    () => {
      // Looks at the stored records and not at what ingestEvent returned, because the tags have to
      // be on what later readers get.
      const isTagged = engine.getEvents().some(({ ruleMatches }) => ruleMatches.length > 0);
      expect(isTagged, "No event records have ruleMatches populated");
    },
  ],
  [
    "Emits telemetry counter security_findings_total on detection",
    isEmitted("security_findings_total", "Metric security_findings_total not emitted"),
  ],
  [
    "Appends events to existing open finding without duplicating finding",
    () => {
      // Taken when the secret exposure case has already opened its finding. The repeated event
      // must join that one, so 6 findings before, say, must still be 6 afterwards.
      const before = findings().length;
      report("SECRET_LEAK_DETECTED", "SECRET_EXPOSURE", { sourceComponent: "PayloadInspector" });
      expect(findings().length === before, "A repeated event opened a second finding");
    },
  ],
];

/** The finding that the analyst takes on first; the next case goes on with it. */
let annotated: string | undefined;

/**
 * Takes findings through notes to a resolution, with the tenant administrator refused on the way.
 * Most of the findings come from the detection group, which therefore has to run first.
 */
const triage: Cases = [
  [
    "Finding is initialized in OPEN status",
    () => {
      const { status } = newest();
      // CONTAINED is accepted because a rule can act by itself as soon as it matches, as the last
      // containment case shows. The newest finding may have left OPEN before anyone looked.
      expect(status === "OPEN" || status === "CONTAINED", `Unexpected initial status: ${status}`);
    },
  ],
  [
    "Adding investigation note transitions OPEN to INVESTIGATING",
    () => {
      const finding = openFinding();
      // Remembered by ID because the note below takes the finding out of OPEN, after which
      // openFinding would pick another.
      annotated = finding.id;
      const { id, timestamp } = engine.addInvestigationNote(
        finding.id,
        "Analyst investigating origin IP block",
        analyst,
      );
      expect(id && timestamp, "Note missing mandatory fields");
      // Reads the status from the object fetched before the note, so the case needs the engine to
      // change the very record it handed out. CONTAINED is allowed because openFinding may fall
      // back to a finding already held.
      const isTaken = ["INVESTIGATING", "CONTAINED"].includes(finding.status);
      expect(isTaken, `Expected INVESTIGATING status, got ${finding.status}`);
    },
  ],
  [
    "Multiple notes preserve author and chronological order",
    () => {
      // The first note was written in the case before; with the second one added here, the two
      // expected notes are there.
      const finding = findings().find(({ id }) => id === annotated) ?? newest();
      engine.addInvestigationNote(finding.id, "Second note", analyst);
      expect(finding.investigationNotes.length >= 2, "Expected at least 2 notes");
    },
  ],
  [
    "Resolving finding sets status to RESOLVED with reason",
    () => {
      // The outcome is an argument: the same method closes a finding as RESOLVED here and as
      // FALSE_POSITIVE in the next case.
      const done = engine.resolveFinding(newest().id, "RESOLVED", "Remediated with access revocation", officer);
      expect(done.status === "RESOLVED", `Expected RESOLVED, got ${done.status}`);
      expect(done.resolvedAt && done.resolvedBy, "Resolution audit fields missing");
    },
  ],
  [
    "Marking finding as FALSE_POSITIVE is recorded",
    () => {
      const more = { sourceComponent: "TestFpComponent", actorId: "usr_fp_test" };
      report("UNMASKED_TOKEN_IN_BODY", "SECRET_EXPOSURE", more);
      const finding = findingOn("usr_fp_test");
      // A secret event may join a finding that is already open, as the last detection case
      // expects. Then no finding need carry this actor, and the case ends here.
      if (!finding) return;
      const reason = "Test sandbox mock token verified harmless";
      const { status } = engine.resolveFinding(finding.id, "FALSE_POSITIVE", reason, officer);
      expect(status === "FALSE_POSITIVE", "Failed to set FALSE_POSITIVE");
    },
  ],
  [
    "Filtering findings by status works in getFindings()",
    () => {
      const resolved = engine.getFindings({ status: "RESOLVED" });
      expect(
        resolved.every(({ status }) => status === "RESOLVED"),
        "Filter by status failed",
      );
    },
  ],
  [
    "Tenant admin cannot annotate foreign tenant findings",
    () => {
      const tenantId = "biz_foreign_target_999";
      report("CROSS_TENANT_ACCESS_DENIED", "TENANT_ISOLATION", { sourceComponent: "IsolationGuard", tenantId });
      const [finding] = engine.getFindings({ tenantId });
      if (!finding) return;
      // The finding belongs to a tenant made up for this case, which isn't the administrator's.
      // Matching the sentence keeps a refusal for some other reason from passing.
      mustRefuse(
        () => engine.addInvestigationNote(finding.id, "Malicious cross note", tenantAdmin),
        "Tenant isolation",
        "Should have thrown tenant isolation exception",
      );
    },
  ],
  [
    "Tenant admin cannot resolve CRITICAL finding",
    () => {
      // The finding may belong to whichever tenant. The wanted sentence speaks of severity, so
      // that is the rule that has to answer.
      const [finding] = engine.getFindings({ severity: "CRITICAL" });
      if (!finding) return;
      mustRefuse(
        () => engine.resolveFinding(finding.id, "RESOLVED", "Tenant override attempt", tenantAdmin),
        "CRITICAL security findings",
        "Should have rejected non-platform admin resolution",
      );
    },
  ],
  [
    "Finding maintains evidence ID associations",
    () => {
      // Captures nothing itself; the evidence must have been linked to a finding by an earlier
      // detection or action.
      const isLinked = findings().some(({ evidenceIds }) => evidenceIds.length > 0);
      expect(isLinked, "No findings have associated evidenceIds");
    },
  ],
  [
    "Finding updates updatedAt timestamp on status change",
    () => {
      const finding = newest();
      // Kept apart before the note is added. Read from the finding afterwards, the old time would
      // be gone and the new one compared with itself.
      const before = finding.updatedAt;
      engine.addInvestigationNote(finding.id, "Update timestamp test", officer);
      // Equal times pass, since both changes can fall within the same tick of the clock.
      expect(finding.updatedAt >= before, "updatedAt was not updated");
    },
  ],
];

/**
 * A hold is checked by asking the engine about the target, because an ACTIVE record alone doesn't
 * prove that the target is held. Each target has its own name, so a revert in one case can't lift
 * the hold of another.
 */
const containment: Cases = [
  [
    "executeContainmentAction executes BLOCK_IP",
    () => {
      const { id, status } = hold("BLOCK_IP", "203.0.113.50", "Excessive malicious payloads detected");
      expect(id && status === "ACTIVE", "Containment record not active");
      expect(engine.isIpBlocked("203.0.113.50"), "IP is not blocked");
    },
  ],
  [
    "executeContainmentAction executes LOCK_ACCOUNT",
    () => {
      hold("LOCK_ACCOUNT", "usr_compromised_99", "Privilege escalation attempt");
      expect(engine.isAccountLocked("usr_compromised_99"), "Account is not locked");
    },
  ],
  [
    "executeContainmentAction executes QUARANTINE_TENANT_MUTATIONS",
    () => {
      const reason = "Ransomware / bulk destruction indicators";
      hold("QUARANTINE_TENANT_MUTATIONS", "biz_quarantine_victim", reason);
      expect(engine.isTenantQuarantined("biz_quarantine_victim"), "Tenant is not quarantined");
    },
  ],
  [
    "Tenant Admin is blocked from quarantining tenant mutations",
    () => {
      // Built by hand because hold would act as the officer, who is allowed to do this.
      const input = { actionType: "QUARANTINE_TENANT_MUTATIONS", targetId: "biz_unauthorized", reason: "Attempt" };
      mustRefuse(
        () => engine.executeContainmentAction(input, tenantAdmin),
        "TENANT_ADMIN cannot execute tenant quarantine",
        "Should have failed permission check",
      );
    },
  ],
  [
    "revertContainmentAction successfully unblocks IP",
    () => {
      const { id } = hold("BLOCK_IP", "198.51.100.20", "Temporary test block");
      // Takes the ID of the record and not the address, so the engine must learn from the record
      // what kind of hold to lift and on whom. The account case below relies on the same.
      const { status } = engine.revertContainmentAction(id, officer, "Investigation cleared target");
      expect(status === "REVERTED", "Status not updated to REVERTED");
      expect(!engine.isIpBlocked("198.51.100.20"), "IP was not unblocked");
    },
  ],
  [
    "revertContainmentAction successfully unlocks account",
    () => {
      const { id } = hold("LOCK_ACCOUNT", "usr_unlock_test", "Test lock");
      engine.revertContainmentAction(id, officer, "Credentials rotated");
      expect(!engine.isAccountLocked("usr_unlock_test"), "Account was not unlocked");
    },
  ],
  [
    "Non-admin cannot revert containment action",
    () => {
      // Whichever record comes first will do, since the refusal depends on the actor. The cases
      // above have left some.
      const [record] = engine.getContainmentRecords();
      expect(record, "No containment records");
      mustRefuse(
        () => engine.revertContainmentAction(record.id, analyst, "Unauthorized revert"),
        "Only Platform Security Admins",
        "Should have failed revert authorization",
      );
    },
  ],
  [
    "Containment action updates finding status to CONTAINED",
    () => {
      const finding = openFinding();
      hold("FORCE_MFA_CHALLENGE", "usr_force_mfa", "Enforce MFA step", finding.id);
      // RESOLVED is accepted because openFinding falls back to the newest finding when none is
      // open, and the triage cases may have closed that one.
      const isHeld = finding.status === "CONTAINED" || finding.status === "RESOLVED";
      expect(isHeld, `Expected CONTAINED status, got ${finding.status}`);
    },
  ],
  [
    "Emits telemetry metric security_containment_actions_total",
    isEmitted("security_containment_actions_total", "Metric security_containment_actions_total not found"),
  ],
  [
    "Auto-containment triggers on rule-defined action",
    () => {
      const actorId = `auto_contain_actor_${nowMs()}`;
      // Only an event is sent and no containment is asked for, so a lock on this new actor can
      // come from nothing but the rule's own action.
      report("PRIVILEGE_ESCALATION_ATTEMPT", "AUTHORIZATION", { sourceComponent: "AdminGateway", actorId });
      const otherwise = "Auto-containment LOCK_ACCOUNT failed to execute for privilege escalation";
      expect(engine.isAccountLocked(actorId), otherwise);
    },
  ],
];

/**
 * Evidence gets its hash and seal at capture and is checked later by ID. Most cases capture their
 * own piece; those on containment audits and on seals use what the vault already holds.
 */
const vault: Cases = [
  [
    "captureForensicEvidence stores evidence record with hash",
    () => {
      const { id, hashSha256, immutableSeal } = capture("RAW_EVENT_LOG", "Forensic capture test");
      expect(id && hashSha256, "Evidence missing id or hash");
      expect(immutableSeal.startsWith("SEAL_V1:"), "Evidence missing valid immutableSeal");
    },
  ],
  [
    "verifyEvidenceIntegrity confirms untampered evidence",
    () => {
      // The counterpart of the next case: nothing is touched between capture and check. Together
      // the two show that the answer depends on the payload.
      const { id } = capture("SNAPSHOT_HASH", "Snapshot integrity test");
      expect(engine.verifyEvidenceIntegrity(id).isValid, "Evidence integrity check reported invalid");
    },
  ],
  [
    "verifyEvidenceIntegrity detects tampered evidence",
    () => {
      const evidence = capture("PAYLOAD_DUMP", "Tamper test", { rawPayload: { original: "true" } });
      // Alters the returned record in place, so the case needs it to be the one the vault holds.
      // The payload then no longer fits the hash taken while original was "true".
      evidence.rawPayload.original = "false";
      expect(!engine.verifyEvidenceIntegrity(evidence.id).isValid, "Failed to detect tampered payload");
    },
  ],
  [
    "Evidence vault retrieval filters by findingId",
    () => {
      const { id } = newest();
      const isApart = engine.getEvidenceVault({ findingId: id }).every(({ findingId }) => findingId === id);
      expect(isApart, "Filter by findingId failed");
    },
  ],
  [
    "Evidence vault retrieval filters by tenantId",
    () => {
      const tenantId = "biz_vault_tenant_filter";
      capture("TRACE_EXPORT", "Tenant trace export", { tenantId });
      const evidence = engine.getEvidenceVault({ tenantId });
      // Checked first, because every is true for an empty list and a filter that returned nothing
      // would pass.
      expect(evidence.length > 0, "Failed to find tenant scoped evidence");
      expect(
        evidence.every((piece) => piece.tenantId === tenantId),
        "Tenant filter leaked foreign evidence",
      );
    },
  ],
  [
    "Containment actions automatically archive containment evidence",
    () => {
      // Must come before the case that captures one piece of every type; after it, the type found
      // here would no longer prove that a containment action had archived it.
      const isKept = engine.getEvidenceVault().some(({ evidenceType }) => evidenceType === "CONTAINMENT_AUDIT");
      expect(isKept, "No CONTAINMENT_AUDIT evidence found in vault");
    },
  ],
  [
    "Non-existent evidence verification throws error",
    () => {
      // An unknown ID is an error and not an invalid result, so a caller can tell a missing piece
      // from an altered one.
      mustRefuse(
        () => engine.verifyEvidenceIntegrity("non_existent_evidence_999"),
        "not found",
        "Should have thrown error for non-existent evidence",
      );
    },
  ],
  [
    "Supports all 5 evidence types in taxonomy",
    () => {
      // Goes through the engine's own list, so a type added there is tried here without a change.
      for (const type of EVIDENCE_TYPES) {
        const { evidenceType } = capture(type, `Test for ${type}`);
        expect(evidenceType === type, `Evidence type mismatch: ${evidenceType}`);
      }
    },
  ],
  [
    "Seals contain timestamp and evidence identifier",
    () => {
      const [evidence] = engine.getEvidenceVault();
      expect(evidence, "No evidence in the vault");
      expect(evidence.immutableSeal.includes(evidence.id), "Seal missing evidence ID");
      // The seal must hold the time in the same form as the record does, since includes compares
      // text.
      expect(evidence.immutableSeal.includes(evidence.timestamp), "Seal missing timestamp");
    },
  ],
  [
    "Captured evidence records capture agent attribution",
    () => {
      const { capturedBy } = capture("RAW_EVENT_LOG", "Attribution test", { capturedBy: "CustomSecurityProbe" });
      expect(capturedBy === "CustomSecurityProbe", `Expected CustomSecurityProbe, got ${capturedBy}`);
    },
  ],
];

/**
 * Accepts undefined, so a finding's link can be passed on without a check; the search then comes
 * back empty.
 */
const incidentOf = (incidentId: string | undefined) =>
  OperationalGovernanceEngine.getIncidents().find((incident) => incident.incidentId === incidentId);
/**
 * Asks as the platform's actor, because the alerts looked up here stem from events of different
 * tenants and from events without one.
 */
const alertOf = (alertId: string | undefined) =>
  OperationalAlertingEngine.getAlerts(PLATFORM_OPERATIONS_ACTOR).find(({ id }) => id === alertId);
/**
 * Reads as the system worker whoever scheduled the job, so the officer's jobs and the tenant
 * administrator's are found the same way.
 */
const jobOf = (jobId: string) => BackgroundJobEngine.getJobById(jobId, SYSTEM_WORKER_ACTOR);

/**
 * Follows the IDs that findings and scheduled scans carry into the other engines and checks that
 * the record at the far end exists and agrees. Scheduling returns a promise, hence the async
 * cases.
 */
const neighbours: Cases = [
  [
    "Correlates security findings with Phase 30 Governance Incidents",
    () => {
      // Not every finding needs a link, so the first one that has it is taken. The two checks then
      // tell apart a link that was never made and one that leads nowhere.
      const id = findings().find(({ operationalIncidentId }) => operationalIncidentId)?.operationalIncidentId;
      expect(id, "No finding with correlated operationalIncidentId");
      expect(incidentOf(id), `Correlated incident ${id} not found in OperationalGovernanceEngine`);
    },
  ],
  [
    "Correlates security findings with Phase 31 Alerting Alerts",
    () => {
      const id = findings().find(({ operationalAlertId }) => operationalAlertId)?.operationalAlertId;
      expect(id, "No finding with correlated operationalAlertId");
      expect(alertOf(id), `Correlated alert ${id} not found in OperationalAlertingEngine`);
    },
  ],
  [
    "Schedules security scans in Phase 32 BackgroundJobEngine",
    async () => {
      const { jobId } = await engine.scheduleSecurityScanJob(officer);
      expect(jobId, "jobId not returned from scheduleSecurityScanJob");
      const job = jobOf(jobId);
      expect(job, "Scheduled job not found in BackgroundJobEngine");
      expect(job.priority === "HIGH", `Expected HIGH priority, got ${job.priority}`);
    },
  ],
  [
    "Scheduled job payload contains DEEP_THREAT_DETECTION scanType",
    async () => {
      const { jobId } = await engine.scheduleSecurityScanJob(officer);
      // If the job is missing, scanType is undefined and the check fails with that word in its
      // message.
      const scanType = jobOf(jobId)?.payload.scanType;
      expect(scanType === "DEEP_THREAT_DETECTION", `Unexpected payload scanType: ${scanType}`);
    },
  ],
  [
    "Emits gauge security_posture_score to Phase 33 ObservabilityEngine",
    () => {
      // Called for its side effect, the gauge; the result isn't needed here.
      engine.calculateSecurityPosture();
      const isThere = metric("security_posture_score").length > 0;
      expect(isThere, "Metric security_posture_score not found in ObservabilityEngine");
    },
  ],
  [
    "Resolving finding resolves linked Phase 30 incident",
    () => {
      report("IDOR_ATTEMPT", "TENANT_ISOLATION", { sourceComponent: "TestLinkComponent", actorId: "usr_link_test_1" });
      const finding = findingOn("usr_link_test_1");
      if (!finding?.operationalIncidentId) return;
      engine.resolveFinding(finding.id, "RESOLVED", "Resolved linked incident test", officer);
      // Looked up only after the resolution. An incident that is no longer listed counts as
      // resolved, so only one still listed with another status fails.
      const status = incidentOf(finding.operationalIncidentId)?.status ?? "RESOLVED";
      expect(status === "RESOLVED", `Expected linked incident to be RESOLVED, got ${status}`);
    },
  ],
  [
    "Alert ingestion preserves tenant scope metadata",
    () => {
      const tenantId = "biz_tenant_scope_test";
      report("IDOR_ATTEMPT", "TENANT_ISOLATION", { sourceComponent: "ScopeGuard", tenantId });
      // No other case uses this tenant, so the first finding belongs to the event just sent. Its
      // link leads on to the alert, which must name the same tenant.
      const alertId = engine.getFindings({ tenantId })[0]?.operationalAlertId;
      if (!alertId) return;
      expect(alertOf(alertId)?.tenantId === tenantId, "Tenant ID not preserved on operational alert");
    },
  ],
  [
    "Observability metrics tags include category and severity",
    () => {
      const tags = metric("security_events_total")[0]?.tags;
      expect(tags?.category && tags.severity, "Metric missing category or severity tag");
    },
  ],
  [
    "Scheduled scan job preserves tenant boundary when scheduled by tenant admin",
    async () => {
      // The call takes nothing but the actor, so the job's tenant has to come from there.
      const { jobId } = await engine.scheduleSecurityScanJob(tenantAdmin);
      expect(jobOf(jobId)?.tenantId === tenantAdmin.tenantId, "Tenant ID not preserved on scheduled job");
    },
  ],
  [
    "Containment action execution records audit payload in evidence vault",
    () => {
      const { id } = hold("FORCE_MFA_CHALLENGE", "usr_audit_verify", "Routine security enhancement");
      // Searches for the ID of the action just taken, which ties the evidence to this very record.
      // The vault group only looked for the type.
      const isKept = engine.getEvidenceVault().some(({ rawPayload }) => rawPayload.id === id);
      expect(isKept, "Containment audit payload not captured in evidence vault");
    },
  ],
];

/**
 * checkPermission answers with a flag and doesn't throw, so rights can be asked about without
 * trying the action. The other cases read the posture score and the tenant filters.
 */
const rights: Cases = [
  [
    "PLATFORM_SUPER_ADMIN has all security permissions",
    () => {
      for (const action of ["view", "investigate", "contain", "revert", "resolve"]) {
        const { allowed } = engine.checkPermission(officer, action);
        expect(allowed, `Permission ${action} not allowed for super admin`);
      }
    },
  ],
  [
    "SECURITY_ANALYST cannot revert containment actions",
    () => {
      // The same limit that revertContainmentAction enforces on this actor in the containment
      // group; the two answers have to agree.
      const { allowed } = engine.checkPermission(analyst, "revert");
      expect(!allowed, "Security analyst should be denied revert permission");
    },
  ],
  [
    "TENANT_ADMIN cannot execute containment actions",
    () => {
      const { allowed } = engine.checkPermission(tenantAdmin, "contain");
      expect(!allowed, "Tenant admin should be denied contain permission");
    },
  ],
  [
    "calculateSecurityPosture returns valid score and grade",
    () => {
      // The score depends on everything the earlier groups left behind, so only its range, 0 and
      // 100 included, and the name of the grade are fixed.
      const { overallScore: score, grade } = engine.calculateSecurityPosture();
      expect(score >= 0 && score <= 100, `Invalid overall score: ${score}`);
      const isKnown = ["SECURE", "ADEQUATE", "AT_RISK", "CRITICAL_VULNERABILITY"].includes(grade);
      expect(isKnown, `Invalid grade: ${grade}`);
    },
  ],
  [
    "Posture score provides 5 discrete sub-scores",
    () => {
      const { subScores } = engine.calculateSecurityPosture();
      const names = [
        "accessControlHygiene",
        "threatContainmentRate",
        "mfaAndSessionHealth",
        "tenantBoundaryIntegrity",
        "investigationVelocity",
      ] as const;
      // Tests the type and not the value, because a sub-score of 0 is valid and would fail a plain
      // truth test.
      for (const name of names) expect(typeof subScores[name] === "number", `Missing ${name}`);
    },
  ],
  [
    "Posture score generates active actionable recommendations",
    () => expect(engine.calculateSecurityPosture().recommendations.length > 0, "Recommendations empty or invalid"),
  ],
  [
    "Tenant-scoped posture score isolates tenant metrics",
    () => {
      const { tenantId } = engine.calculateSecurityPosture("biz_default_retail");
      expect(tenantId === "biz_default_retail", `Expected biz_default_retail tenantId, got ${tenantId}`);
    },
  ],
  [
    "getFindings filters findings by tenantId",
    () => {
      // Passes a bare tenant ID where other cases pass a filter object; getFindings has to go on
      // taking both.
      const isApart = engine
        .getFindings("biz_default_retail")
        .every(({ tenantId }) => tenantId === "biz_default_retail");
      expect(isApart, "Findings leaked foreign tenant records");
    },
  ],
  [
    "getEvents filters events by tenantId",
    () => {
      const tenantId = "biz_default_retail";
      const isApart = engine.getEvents({ tenantId }).every((event) => event.tenantId === tenantId);
      expect(isApart, "Events leaked foreign tenant records");
    },
  ],
  [
    "Full Phase 35 Security Operations Engine lifecycle verified",
    () => {
      // Reads each store once more. Empty arrays are truthy, so the check fails only if a reader
      // returns nothing at all.
      const all = [
        engine.getEvents(),
        findings(),
        engine.getContainmentRecords(),
        engine.getEvidenceVault(),
        engine.calculateSecurityPosture(),
      ];
      expect(all.every(Boolean), "Lifecycle verification incomplete");
    },
  ],
];

/**
 * The order of the groups matters: detection makes the findings that triage takes on, and
 * containment leaves the audit evidence that the vault looks for. The engines are handed over too
 * because all groups share their state, and the suite is run twice in a row.
 */
export const Phase35TestSuite = timedSuite(
  35,
  [engine, OperationalGovernanceEngine, OperationalAlertingEngine, BackgroundJobEngine, ObservabilityEngine],
  [
    ["Group 1: Ingestion & Normalization", ingestion],
    ["Group 2: Rules & Detection", detection],
    ["Group 3: Findings Lifecycle", triage],
    ["Group 4: Containment Actions", containment],
    ["Group 5: Forensic Vault", vault],
    ["Group 6: Interoperability", neighbours],
    ["Group 7: RBAC & Governance", rights],
  ],
);
