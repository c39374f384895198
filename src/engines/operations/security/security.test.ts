/*
 * Drives the security desk through its public engine object, from reported events to findings,
 * evidence, containment and refusals. The tests share one memory, so each starts by keeping the
 * state and ends by putting it back. The built-in rules are used as they are, which makes the
 * expected counts and statuses depend on them.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import {
  SECURITY_ANALYST_ACTOR as analyst,
  SecurityOperationsEngine as engine,
  SECURITY_OFFICER_ACTOR as officer,
} from "./index.ts";

let putBack: () => void;
beforeEach(() => {
  putBack = engine.keepState();
});
afterEach(() => putBack());

/**
 * Leaving out the address matters: events without one must not be counted as coming from the same
 * place.
 */
const signIn = (eventType: string, actorId: string, clientIp?: string) =>
  engine.ingestEvent({ eventType, category: "AUTHENTICATION", actorId, clientIp });

test("five failed sign-ins of one person or one address are an attack; good ones and other people's are not", () => {
  // Four successes and one failure of different people, then four more failures without an
  // address: five failures in all, but no five share a person or an address.
  for (let at = 0; at < 4; at++) signIn("LOGIN_SUCCEEDED", "asha");
  signIn("LOGIN_FAILED", "bala");
  for (const someone of ["c", "d", "e", "f"]) signIn("LOGIN_FAILED", someone);
  expect(engine.getFindings()).toEqual([]);

  // Five different people, so just the shared address can reach the threshold.
  for (const someone of ["g", "h", "i", "j", "k"]) signIn("LOGIN_FAILED", someone, "203.0.113.9");
  const [finding] = engine.getFindings();
  expect(finding).toMatchObject({ ruleId: "sec_rule_brute_force", status: "CONTAINED" });
  // The earlier failures without an address are not among the five.
  expect(finding?.eventIds).toHaveLength(5);
});

test("changed evidence breaks its seal, also where a short digest would not notice", () => {
  const evidence = engine.captureForensicEvidence({
    evidenceType: "PAYLOAD_DUMP",
    summary: "A payment",
    rawPayload: { amount: "Aa" },
  });
  expect(engine.verifyEvidenceIntegrity(evidence.id).isValid).toBe(true);
  // "Aa" and "BB" have the same 31-based string hash: 65 * 31 + 97 = 66 * 31 + 66 = 2112. A seal
  // built on such a hash would still fit.
  evidence.rawPayload.amount = "BB";
  expect(engine.verifyEvidenceIntegrity(evidence.id).isValid).toBe(false);
});

test("whoever has no role here can neither note, close, contain nor schedule anything", async () => {
  // A single event of this kind opens a finding, and nothing contains it, so its status can show
  // whether a refused call changed anything.
  engine.ingestEvent({ eventType: "AUDIT_HASH_MISMATCH", category: "INTEGRITY_TAMPER" });
  const id = engine.getFindings()[0]?.id ?? "";
  // Keeps the analyst's permission list, so the refusals below can come from the role alone.
  const cashier = { ...analyst, role: "CASHIER" };
  const refusal = "Insufficient role permissions.";
  expect(() => engine.addInvestigationNote(id, "x", cashier)).toThrow(refusal);
  expect(() => engine.resolveFinding(id, "RESOLVED", "x", cashier)).toThrow(refusal);
  const action = { actionType: "BLOCK_IP", targetId: "203.0.113.9", reason: "x" };
  expect(() => engine.executeContainmentAction(action, cashier)).toThrow(refusal);
  await expect(engine.scheduleSecurityScanJob(cashier)).rejects.toThrow(refusal);
  expect(engine.getFindings()[0]?.status).toBe("OPEN");
  expect(engine.resolveFinding(id, "FALSE_POSITIVE", "x", officer).status).toBe("FALSE_POSITIVE");
});

test("an address that was blocked twice stays blocked until both blocks are lifted", () => {
  const block = { actionType: "BLOCK_IP", targetId: "203.0.113.9", reason: "x" } as const;
  const first = engine.executeContainmentAction(block, officer);
  const second = engine.executeContainmentAction(block, officer);
  engine.revertContainmentAction(first.id, officer, "x");
  // Lifting the first block a second time must not count as lifting the second one.
  engine.revertContainmentAction(first.id, officer, "x");
  expect(engine.isIpBlocked("203.0.113.9")).toBe(true);
  engine.revertContainmentAction(second.id, officer, "x");
  expect(engine.isIpBlocked("203.0.113.9")).toBe(false);
});
