/** Evidence is sealed when it is captured: its own copy of what was seen, and a digest that any later change breaks. */
import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { Refused } from "../../../shared/refused.ts";
import { sha256Hex } from "../../../utils/adminSecurityPinEngine.ts";
import { matching, memory } from "./memory.ts";
import type { ForensicEvidence } from "./types.ts";

/**
 * The prefix names the digest, so a stored value shows how it was made.
 */
export const computeSha256 = (text: string): string => `sha256_${sha256Hex(text)}`;

/**
 * Ties the digest to one record: the same payload captured twice gets two seals, as the ids
 * differ. Capture and verification must both build it here, or they would not agree.
 */
const sealOf = (hash: string, { timestamp, id }: Pick<ForensicEvidence, "timestamp" | "id">) =>
  `SEAL_V1:${hash}:${timestamp}:${id}`;

interface EvidenceInput extends Pick<ForensicEvidence, "evidenceType" | "summary" | "findingId"> {
  rawPayload: object;
  tenantId?: string | null;
  capturedBy?: string;
}

/**
 * Turns the payload into text once, and takes both the digest and the stored copy from that text.
 * Later changes to the caller's object therefore do not reach the evidence.
 */
export function captureForensicEvidence(input: EvidenceInput): ForensicEvidence {
  const { evidenceType, summary, findingId, tenantId = null, capturedBy = "SystemSecurityEngine" } = input;
  if (!input.rawPayload) throw new Refused("NO_PAYLOAD", "Evidence needs what was seen: its payload is missing.");
  const text = JSON.stringify(input.rawPayload);
  const hashSha256 = computeSha256(text);
  // Taken once and used for both the record and its seal; a second reading of the clock could make
  // them differ.
  const taken = { id: newId("evi", 4), timestamp: nowIso() };
  const evidence: ForensicEvidence = {
    ...taken,
    findingId,
    capturedBy,
    tenantId,
    evidenceType,
    summary,
    hashSha256,
    // Read back from the text that was sealed, so that the copy is exactly what the seal covers.
    rawPayload: JSON.parse(text),
    immutableSeal: sealOf(hashSha256, taken),
  };
  memory.now.evidence.unshift(evidence);
  return evidence;
}

/**
 * Computes digest and seal anew from the stored record and compares them with the stored ones. An
 * unknown id throws, while a broken seal is reported through `isValid`.
 */
export function verifyEvidenceIntegrity(evidenceId: string): {
  isValid: boolean;
  expectedSeal: string;
  actualSeal: string;
} {
  const evidence = memory.now.evidence.find(({ id }) => id === evidenceId);
  if (!evidence) throw new Refused("NOT_FOUND", `Evidence record ${evidenceId} not found.`);
  // Parsing keeps the order of the keys, so an unchanged payload gives the same text as at
  // capture.
  const hash = computeSha256(JSON.stringify(evidence.rawPayload));
  const expectedSeal = sealOf(hash, evidence);
  const actualSeal = evidence.immutableSeal;
  // Both tests are needed. A changed payload, id or time breaks the seal, but a change to
  // `hashSha256` alone leaves the seal matching and shows only in the second test.
  return { isValid: actualSeal === expectedSeal && evidence.hashSha256 === hash, expectedSeal, actualSeal };
}

export const getEvidenceVault = (
  filter?: Partial<Pick<ForensicEvidence, "findingId" | "tenantId">>,
): ForensicEvidence[] => matching(memory.now.evidence, filter);

export const getForensicEvidence = (tenantId: string): ForensicEvidence[] => getEvidenceVault({ tenantId });
