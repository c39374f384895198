/*
 * Exercises the register together with the deletion engine, because a hold set in one has to stop
 * a deletion run by the other. Both engines keep their state in modules that all tests here share,
 * so each test starts with a snapshot of both and ends by putting it back. Within a test the order
 * of calls counts: a request is approved first, then held or erased.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { DataDeletionEngine } from "../../../utils/customerTrust/index.ts";
import { DataGovernanceEngine as engine, sampleGovernanceActors } from "./index.ts";

const { officer, clerk } = sampleGovernanceActors;
const request = "req_del_demo_01";
const shop = "biz_delhi_retail_01";
const person = "usr_cust_past_882";

let putBack: (() => void)[];
beforeEach(() => {
  // Taken before the test changes anything; each call hands back the function that undoes what
  // follows it.
  putBack = [engine, DataDeletionEngine].map((one) => one.keepState());
});
afterEach(() => {
  for (const restore of putBack) restore();
});

const approve = () => DataDeletionEngine.reviewDeletionRequest(request, "APPROVE", "Checked", officer);

test("nobody gets a certificate for a deletion that did not happen", async () => {
  const erase = (id: string) => engine.executeErasureWithCertificate(id, shop, [person], officer);
  // The request has not been approved yet, so the erasure is refused although the officer has
  // every right.
  await expect(erase(request)).rejects.toThrow("must be in APPROVED state");
  await expect(erase("req_unknown")).rejects.toThrow("does not exist");
  expect(engine.getErasureCertificates()).toEqual([]);
  // The refused attempts must leave the demo request counted as pending; once it is completed
  // below, the count falls from 1 to 0.
  expect(engine.getMetrics().pendingErasureRequests).toBe(1);

  approve();
  expect(await erase(request)).toMatchObject({ status: "COMPLETED" });
  expect(engine.getMetrics().pendingErasureRequests).toBe(0);
});

test("a legal hold also stops a deletion that is started elsewhere", () => {
  approve();
  // The hold names the person as its record and the shop as its tenant, the pair that the deletion
  // engine asks about.
  const hold = engine.applyLegalHold(shop, "CUSTOMER_CONTACT", person, "Court case", officer);
  expect(() => DataDeletionEngine.processDataDeletion(request, officer)).toThrow("LEGAL_HOLD_ACTIVE");
  engine.releaseLegalHold(hold.id, officer);
  expect(DataDeletionEngine.processDataDeletion(request, officer).success).toBe(true);
});

test("a legal hold in any shop stops a deletion that names none", () => {
  const { requestId } = DataDeletionEngine.submitDeletionRequest({
    userId: "usr_guest_1",
    customerEmail: "guest@customer.example",
    customerPhone: "",
    businessId: undefined,
    tenantId: undefined,
    reason: "Please forget me",
  });
  DataDeletionEngine.reviewDeletionRequest(requestId, "APPROVE", "Checked", officer);
  engine.applyLegalHold(shop, "CUSTOMER_CONTACT", "usr_guest_1", "Court case", officer);
  expect(() => DataDeletionEngine.processDataDeletion(requestId, officer)).toThrow("LEGAL_HOLD_ACTIVE");
});

test("an export keeps names readable and numbers masked, in lists and under any spelling of the key", () => {
  const account = "123456789012";
  const given = { companyName: "Asha Sweets", customerGstin: "27ABCDE1234F1Z5", BANK_ACCOUNTS: [account] };
  // `companyName` splits into "company" and "name", so nothing in it counts as "pan". The tax
  // number has 15 characters and keeps 7 and 3; the account has 12 and keeps 2 and 2, its list
  // passing the key on to each member.
  expect(engine.validateExportPackage(given, clerk)).toEqual({
    isAllowed: true,
    sanitizedData: { companyName: "Asha Sweets", customerGstin: "27ABCDE****1Z5", BANK_ACCOUNTS: ["12****12"] },
    violations: [],
  });
});

test("an empty field can be read again, too", async () => {
  const context = { tenantId: shop, purpose: "NOTE", recordId: "r1", fieldKey: "customer.note" };
  const envelope = await engine.encryptField("", context);
  expect(await engine.decryptField(envelope, { tenantId: shop })).toBe("");
});
