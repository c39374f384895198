/*
 * Runs the policy, consent, deletion and log engines together through their public methods, since
 * a rule of one often shows only in another: publishing a policy changes whether a consent still
 * counts, and refusals must leave stored records alone. The engines keep their state in module
 * memory that all tests share, so it is saved before each test and put back afterwards. Fixed
 * clock times make ids, version labels and times of withdrawal predictable. Refusals are
 * recognised by the code at the start of the error's message.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { LegalAuditLogger } from "./auditLog.ts";
import { ConsentEngine } from "./consents.ts";
import { DataDeletionEngine, deletionNeeds } from "./deletions.ts";
import { LegalPolicyEngine } from "./policies.ts";

/**
 * CLIENT_ADMIN passes as an administrator in the policy and deletion engines; the customer below
 * is there to be refused, or to act on his own records.
 */
const admin = { id: "admin_1", name: "Admin", role: "CLIENT_ADMIN" };
const customer = { id: "cust_1", name: "Ravi", role: "CUSTOMER" };

let putBack: (() => void)[] = [];
beforeEach(() => {
  // keepState returns the function that restores what it has kept, so it must run before a test
  // writes anything.
  putBack = [LegalPolicyEngine, ConsentEngine, DataDeletionEngine, LegalAuditLogger].map((engine) =>
    engine.keepState(),
  );
});
// As a hook this also runs after a failed test, so neither its records nor its fixed time reach
// the next one.
afterEach(() => {
  for (const restore of putBack) restore();
  setClock();
});

test("what was agreed to is never rewritten, and a new version asks anew whatever it is called", () => {
  const terms = LegalPolicyEngine.getPublishedPolicyByType("PUBLIC_TERMS")!;
  const given = { userId: "cust_1", consentType: "TERMS", source: "CHECKOUT" };
  ConsentEngine.recordExplicitConsent(given);
  expect(ConsentEngine.hasAcceptedCurrentVersion("cust_1", "PUBLIC_TERMS")).toBe(true);

  // A small revision made at such a moment carries the label of the old one.
  setClock(1_800_000_000_000);
  // The label of a minor version ends in the last digit of the clock's milliseconds. Here that
  // digit is 0, so a revision of "1.0" is called "1.0" again.
  const revised = LegalPolicyEngine.createNewVersion(terms.policyId, { isMinor: true }, admin);
  expect(revised.version).toBe(terms.version);
  LegalPolicyEngine.publishPolicy(revised.policyId, admin);
  // The labels are equal, so a comparison by label alone would wrongly find the old consent
  // sufficient.
  expect(ConsentEngine.hasAcceptedCurrentVersion("cust_1", "PUBLIC_TERMS")).toBe(false);
  ConsentEngine.recordExplicitConsent(given);
  expect(ConsentEngine.hasAcceptedCurrentVersion("cust_1", "PUBLIC_TERMS")).toBe(true);

  // The old version is archived now, and still cannot be written over.
  expect(LegalPolicyEngine.getPolicyById(terms.policyId)?.status).toBe("ARCHIVED");
  expect(() => LegalPolicyEngine.updateDraftPolicy(terms.policyId, { content: "Other words" }, admin)).toThrow(
    "CANNOT_MUTATE_PUBLISHED_POLICY: Published policies are immutable. Create a new version instead.",
  );
  // Newest first: publishing archives the former version before it stores the new one, so
  // POLICY_PUBLISHED leads although both entries bear the same fixed time.
  const actions = LegalAuditLogger.getLogs({ targetType: "POLICY", limit: 2 }).map(({ action }) => action);
  expect(actions).toEqual(["POLICY_PUBLISHED", "POLICY_ARCHIVED"]);
});

test("documents made within one millisecond stay apart, and contacts that are not set leave no empty line", () => {
  setClock(1_800_000_000_000);
  const draft = () => LegalPolicyEngine.createNewVersion("pol_public_terms_v1", {}, admin);
  // The clock stands still, so the second id is told apart only by the millisecond that
  // newPolicyId adds.
  expect(draft().policyId).not.toBe(draft().policyId);
  const named = LegalPolicyEngine.createDraftPolicy(
    { policyType: "TERMS_OF_SERVICE", title: "Terms & rules, 3" },
    admin,
  );
  // Three rules at once: the old type name is translated, the number follows the two drafts of
  // version 2 made above, and each run of other characters in the title becomes one hyphen.
  expect(named).toMatchObject({ policyType: "PUBLIC_TERMS", version: "3.0", slug: "terms-rules-3" });

  const { content } = LegalPolicyEngine.getPolicyBySlug("/contact")!;
  // No support phone is set by default, so its whole line disappears, label included.
  expect(LegalPolicyEngine.interpolateContent(content)).not.toContain("Support helpline");
  LegalPolicyEngine.updateEntityConfig({ supportPhone: "+91 98111 00051" }, admin);
  expect(LegalPolicyEngine.interpolateContent(content)).toContain("**Support helpline:** +91 98111 00051");
  expect(() => LegalPolicyEngine.updateEntityConfig({}, customer)).toThrow("UNAUTHORIZED_LEGAL_CONFIG_UPDATE");
});

test("a consent is withdrawn once, by its owner or an administrator", () => {
  const { consentId } = ConsentEngine.recordExplicitConsent({
    userId: "cust_1",
    consentType: "MARKETING",
    source: "X",
  });
  expect(() => ConsentEngine.withdrawConsent(consentId, { ...customer, id: "cust_2" })).toThrow(
    "UNAUTHORIZED_CONSENT_WITHDRAWAL",
  );
  setClock(1_800_000_000_000);
  const first = ConsentEngine.withdrawConsent(consentId, customer);
  setClock(1_800_000_900_000);
  // toBe asks for the very same object: a second withdrawal, fifteen minutes later and by somebody
  // else, must not move the time or add a log entry.
  expect(ConsentEngine.withdrawConsent(consentId, admin)).toBe(first);
  expect(LegalAuditLogger.getLogs({ action: "CONSENT_WITHDRAWN", targetId: consentId })).toHaveLength(1);
});

test("a checkout records all of its consents or none, and a wish without a policy stops no order", () => {
  const submittedConsents = ["TERMS", "PRIVACY", "REFUND", "PAYMENT", "MARKETING"].map((consentType) => ({
    consentType,
    accepted: true,
  }));
  const order = () =>
    ConsentEngine.validateAndRecordCheckoutConsents({ userId: "a@customer.example", submittedConsents });
  LegalPolicyEngine.archivePolicy("pol_community_v1", admin);
  // Five consents are ticked but four recorded: the marketing wish has lost its policy and is left
  // out, while the order stays valid.
  expect(order()).toMatchObject({ isValid: true, recordedConsentIds: { length: 4 } });

  LegalPolicyEngine.archivePolicy("pol_payment_v1", admin);
  // Payment comes fourth in the list, so consents written one by one would already have raised
  // this total by three before the error.
  const before = ConsentEngine.getConsentStats().totalConsents;
  expect(order).toThrow("NO_ACTIVE_POLICY_FOR_CONSENT: No published policy found for type PAYMENT_BILLING.");
  expect(ConsentEngine.getConsentStats().totalConsents).toBe(before);
  // A text that says "true" is no tick.
  const texts = submittedConsents.map((each) => ({ ...each, accepted: "true" as unknown as boolean }));
  // Missing ticks are reported in the result and not thrown, even while the payment policy is
  // still archived.
  const refused = ConsentEngine.validateAndRecordCheckoutConsents({ userId: "a", submittedConsents: texts });
  expect(refused.missingConsents).toEqual(["TERMS", "PRIVACY", "REFUND", "PAYMENT"]);
});

test("only an approved deletion is carried out, only once, and never under a legal hold", () => {
  const wish = { customerEmail: " asha@customer.example ", reason: "Please forget me", userId: "cust_9" };
  expect(() => DataDeletionEngine.submitDeletionRequest({ ...wish, reason: " ok  " })).toThrow("INVALID_REASON");
  const { requestId } = DataDeletionEngine.submitDeletionRequest({ ...wish, businessId: "shop_1" });
  // The cast lets words through that the type forbids, such as "REJECTED", which is a status and
  // not a decision.
  const review = (decision: string) =>
    DataDeletionEngine.reviewDeletionRequest(requestId, decision as "APPROVE", "", admin);
  const process = () => DataDeletionEngine.processDataDeletion(requestId, admin);

  expect(process).toThrow("CANNOT_PROCESS_UNAPPROVED_REQUEST");
  expect(() => review("REJECTED")).toThrow("INVALID_DECISION");
  review("APPROVE");
  // The hook lies outside the memory that keepState covers, so the test puts it back by hand.
  const { isOnLegalHold } = deletionNeeds;
  deletionNeeds.isOnLegalHold = (shop, person) => shop === "shop_1" && person === "cust_9";
  expect(process).toThrow("LEGAL_HOLD_ACTIVE");
  // A refusal for a hold must not use up the approval: the same request is carried out below once
  // the hold is gone.
  expect(DataDeletionEngine.getRequestById(requestId)?.status).toBe("APPROVED");
  deletionNeeds.isOnLegalHold = isOnLegalHold;

  expect(process().anonymizedSummary.originalEmailMasked).toBe("as***@customer.example");
  expect(() => review("REJECT")).toThrow("DELETION_ALREADY_COMPLETED");
  // Only the sample request, which is UNDER_REVIEW, still waits; the completed one has left the
  // list.
  expect(DataDeletionEngine.getRequests({ status: "PENDING" }).map((request) => request.requestId)).toEqual([
    "req_del_demo_01",
  ]);
});

// The rows mark both edges of the redaction: a word that merely follows "password" is removed too,
// and a quoted value goes as a whole, blanks included, but a run of seventeen digits is too long
// for a card and stays.
test.each([
  ["plain words", "Changed the password policy text", 'Changed the password: "[REDACTED_SECRET]" text'],
  ["a name that ends in a key word", 'newPassword = "a b c"', 'newPassword: "[REDACTED_SECRET]"'],
  ["a card in groups", "Card 4111 1111-1111 1111 used", "Card [REDACTED_CARD_NUMBER] used"],
  ["seventeen digits", "Number 41111111111111112", "Number 41111111111111112"],
  ["a live key", `Key ${["sk", "live", "abc123"].join("_")}, new`, "Key [REDACTED_API_KEY], new"],
])("the log keeps no secret: %s", (_, text, expected) => {
  expect(LegalAuditLogger.redactSecrets(text)).toBe(expected);
});

test("the log keeps its newest thousand entries, and extras without the numbers of accounts", () => {
  const log = (targetId: string, metadata?: Record<string, unknown>) =>
    LegalAuditLogger.log({
      actorId: "a",
      actorName: "A",
      actorRole: "SUPER_ADMIN",
      action: "TRIED",
      targetType: "TRY",
      targetId,
      details: "Tried.",
      ...(metadata && { metadata }),
    });
  expect(log("0", { accountNumber: 50100234567890, city: "Delhi" }).metadata).toEqual({
    accountNumber: "[REDACTED_SECRET]",
    city: "Delhi",
  });
  // The field's name is harmless but its value looks like a card number, and then the marker
  // replaces all the extras, not just this field.
  expect(log("0", { total: 4111111111111111 }).metadata).toEqual({ _sanitized: true });
  // With the two entries for "0" before them, these thousand push both out.
  for (let at = 1; at <= 1000; at++) log(String(at));
  expect(LegalAuditLogger.getLogs()).toHaveLength(1000);
  expect(LegalAuditLogger.getLogs({ targetId: "0" })).toEqual([]);
  // An empty action means no filter, so the newest entry of all comes back.
  expect(LegalAuditLogger.getLogs({ action: "", limit: 1 })[0]?.targetId).toBe("1000");
});
