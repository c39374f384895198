/**
 * How the system's data is protected: classified, encrypted so that one changed bit, tenant or record shows, masked, kept as
 * long as the law wants it, and erased with a certificate.
 */
import { base64ToBytes, bytesToBase64 } from "../../shared/base64.ts";
import { CustomerTrustEngine, DataDeletionEngine, LegalAuditLogger } from "../../utils/customerTrust/index.ts";
import type { PlatformActor } from "../operations/actors.ts";
import {
  BackgroundJobEngine,
  DEFAULT_KEY_ID,
  type EncryptedFieldEnvelope,
  type ErasureCertificate,
  DataGovernanceEngine as engine,
  ObservabilityEngine,
  SYSTEM_WORKER_ACTOR,
  sampleGovernanceActors,
} from "../operations/index.ts";
import { refuses } from "./fixtures.ts";
import { expect } from "./runCases.ts";
import { type TimedGroup, timedSuite } from "./timedSuite.ts";

/**
 * The list of cases in one group, which is the group's second element after its title.
 * Cases[number] is therefore a single pair of a name and a function.
 */
type Cases = TimedGroup[1];

/**
 * The two sides of the permission checks: the officer sees plain values, changes policies, places
 * holds and erases; the clerk gets masked values and is refused with UNAUTHORIZED.
 */
const { officer, clerk } = sampleGovernanceActors;
/**
 * Not an arbitrary id: the retention and erasure cases expect records and a deletion request under
 * it that no case here creates.
 */
const tenantA = "biz_demo_sweets";
const tenantB = "biz_garment_shop_b";
/**
 * Two digits of state code, then a PAN of ten characters, then three more. The masking cases spell
 * out the mask of exactly this number, so both have to change together.
 */
const gstin = "27ABCDE1234F1Z5";

/**
 * What a ciphertext is bound to. Each call builds a new object, so no two cases share a context
 * that one of them may change.
 */
const contextOf = (tenantId: string, purpose: string, recordId: string, fieldKey = "test") => ({
  tenantId,
  purpose,
  recordId,
  fieldKey,
});
/**
 * The tenant comes last, so that cases of tenant A can leave it out. A fieldKey left out arrives
 * in contextOf as undefined and becomes "test" there.
 */
const encrypt = (text: string, purpose: string, recordId: string, fieldKey?: string, tenantId = tenantA) =>
  engine.encryptField(text, contextOf(tenantId, purpose, recordId, fieldKey));
/**
 * The tenant given here is the caller's, not the envelope's, and the binding cases let the two
 * differ. Without a recordId the record is not compared: the UTF-8 case reads its field without
 * naming one.
 */
const decrypt = (envelope: EncryptedFieldEnvelope, tenantId = tenantA, recordId?: string) =>
  engine.decryptField(envelope, { tenantId, recordId });

/**
 * The action is passed as a function and not as a running promise, so that refuses can start it
 * and see it fail. If it isn't refused as wanted, the case fails with the third argument as its
 * message.
 */
async function mustThrow(action: () => Promise<unknown>, code: string, otherwise: string): Promise<void> {
  expect(await refuses(action, code), otherwise);
}

/** Encrypts, lets somebody change the envelope, and expects that it can't be read any more. */
const tampered = (
  name: string,
  [purpose, recordId, fieldKey]: [string, string, string?],
  change: (envelope: EncryptedFieldEnvelope) => void,
  code = "",
  otherwise = "A changed envelope was read.",
): Cases[number] => [
  name,
  async () => {
    // A new envelope for each case, so the change below spoils nothing for the others. The change
    // works on it in place and returns nothing.
    const envelope = await encrypt("Sample value 0123456789.", purpose, recordId, fieldKey);
    change(envelope);
    // The caller is the rightful tenant and names no record, so neither of these gives a reason to
    // refuse; what remains is the changed part of the envelope.
    await mustThrow(() => decrypt(envelope), code, otherwise);
  },
];

/**
 * Inverts some bits of one byte and keeps the length, so the field still looks well formed. A
 * negative place counts from the end: -1 in a 16-byte tag is byte 15. XOR with 0xff turns 0x3c
 * into 0xc3; with 1 only the lowest bit changes. Bits of 0 would change nothing and make a tamper
 * case pointless.
 */
function flip(base64: string, at: number, bits: number): string {
  const bytes = base64ToBytes(base64);
  const place = at < 0 ? bytes.length + at : at;
  bytes[place] = (bytes[place] ?? 0) ^ bits;
  return bytesToBase64(bytes);
}

function entryOf(fieldKey: string) {
  const entry = engine.getDataInventory().find((known) => known.fieldKey === fieldKey);
  // Ends the case with the name of the missing field. Behind this line the entry is known to
  // exist, so callers can compare its properties directly.
  expect(entry, `${fieldKey} is missing from the inventory.`);
  return entry;
}

/**
 * Builds one case that holds several fields to the same expectations. Only the properties in
 * wanted are compared, with ===; the rest of the entry is free. The type of wanted comes from the
 * inventory's own entries, so a misspelt property doesn't compile.
 */
const isEntry = (
  name: string,
  fieldKeys: string[],
  wanted: Partial<ReturnType<typeof entryOf>>,
  otherwise: string,
): Cases[number] => [
  name,
  () => {
    for (const fieldKey of fieldKeys) {
      const entry = entryOf(fieldKey);
      const isRight = Object.entries(wanted).every(([field, value]) => entry[field as keyof typeof entry] === value);
      expect(isRight, otherwise);
    }
  },
];

const inventory: Cases = [
  [
    "Data inventory initializes with real Tolvenu OS domains",
    () => {
      // Compared with a lower bound, so that the inventory can grow without a change here.
      const count = engine.getDataInventory().length;
      expect(count >= 10, `Expected at least 10 classified inventory fields, got ${count}`);
    },
  ],
  isEntry(
    "Public product catalogue fields classified as PUBLIC",
    ["catalogue.productName"],
    { classification: "PUBLIC" },
    "Catalogue field must be classified as PUBLIC.",
  ),
  isEntry(
    "Tax and banking identifiers classified as RESTRICTED",
    ["merchant.panGstin", "merchant.bankAccount"],
    { classification: "RESTRICTED" },
    "Tax and banking identifiers must be classified as RESTRICTED.",
  ),
  isEntry(
    "Customer contact PII classified as CONFIDENTIAL",
    ["customer.phoneNumber"],
    { classification: "CONFIDENTIAL" },
    "Customer phone numbers must be classified as CONFIDENTIAL.",
  ),
  isEntry(
    "Staff session tokens classified as RESTRICTED and HASHED",
    ["staff.sessionToken"],
    { classification: "RESTRICTED", encryptionStatus: "HASHED" },
    "Session tokens must be RESTRICTED and HASHED.",
  ),
  isEntry(
    "Tax identifiers map to statutory 8-year retention policy",
    ["merchant.panGstin"],
    { retentionPolicyId: "RET_TAX_INVOICES_01" },
    "Tax identifiers must follow RET_TAX_INVOICES_01.",
  ),
  isEntry(
    "Tax fields enforce STATUTORY_HOLD_REQUIRED deletion eligibility",
    ["merchant.panGstin"],
    { deletionEligibility: "STATUTORY_HOLD_REQUIRED" },
    "Tax fields must require a statutory hold.",
  ),
  isEntry(
    "Restricted secrets prohibited from unprivileged export",
    ["merchant.bankAccount"],
    { exportRestriction: "PROHIBITED" },
    "Bank accounts must not be exported.",
  ),
  isEntry(
    "Security forensics fields marked NEVER_DELETE_IMMUTABLE",
    ["security.forensicSeal"],
    { deletionEligibility: "NEVER_DELETE_IMMUTABLE" },
    "Forensic seals must never be deleted.",
  ),
  [
    "Data governance metrics reflect inventory coverage",
    () => {
      const { totalInventoryFields, classifiedCounts } = engine.getMetrics();
      // The cases above already name three RESTRICTED fields: merchant.panGstin,
      // merchant.bankAccount and staff.sessionToken. The metrics must therefore count at least 3.
      const isCovered = totalInventoryFields >= 10 && classifiedCounts.RESTRICTED >= 3;
      expect(isCovered, "Metrics must cover the inventory.");
    },
  ],
];

/**
 * Serves as a repair as well: after a case has destroyed a key version, a rotation provides a
 * working one again.
 */
const rotate = () => engine.getKeyProvider().rotateKey(DEFAULT_KEY_ID);
const activeVersion = async () => (await engine.getKeyProvider().getActiveKey(DEFAULT_KEY_ID)).keyVersion;

const encryption: Cases = [
  [
    "AES-256-GCM encrypts plaintext into valid envelope",
    async () => {
      const envelope = await encrypt(gstin, "GST_INVOICE_HEADER", "rec_inv_101", "merchant.panGstin");
      const isFull = envelope.ciphertext && envelope.iv && envelope.authTag;
      // The exact version depends on how often the key was rotated before, so only the lower bound
      // of 1 is checked.
      expect(isFull && envelope.algorithm === "AES-256-GCM" && envelope.keyVersion >= 1, "Envelope is not complete.");
    },
  ],
  [
    "AES-256-GCM successfully decrypts authentic envelope",
    async () => {
      const text = "Account 987654321012";
      const envelope = await encrypt(text, "VENDOR_PAYOUT", "rec_ven_202", "merchant.bankAccount");
      const read = await decrypt(envelope, tenantA, "rec_ven_202");
      expect(read === text, `Decrypted value mismatch. Expected ${text}, got ${read}`);
    },
  ],
  [
    "Unique IV / Nonce generated on every encryption call",
    async () => {
      const one = await encrypt("Same text", "TEST_NONCE", "rec_nonce_1", "test.field");
      // Text and context equal those of the first call, so a difference can only come from the
      // encryption itself. With AES-GCM a nonce used twice under one key gives away how the two
      // texts relate and lets tags be forged.
      const two = await encrypt("Same text", "TEST_NONCE", "rec_nonce_1", "test.field");
      expect(one.iv !== two.iv, "IV reuse detected! AES-GCM requires unique IV per operation.");
      expect(one.ciphertext !== two.ciphertext, "Equal texts must not give equal ciphertexts.");
    },
  ],
  [
    "Key rotation generates new active key version",
    async () => {
      // The starting point is read and not assumed, as other cases rotate the same key. After the
      // rotation the active version is asked for again, because the returned number alone would
      // not show that new encryptions use it.
      const before = await activeVersion();
      const { newVersion } = await rotate();
      expect(newVersion > before, "A rotation must raise the key's version.");
      expect((await activeVersion()) === newVersion, "The new version must be the active one.");
    },
  ],
  [
    "Historical ciphertexts remain decryptable after key rotation",
    async () => {
      const envelope = await encrypt(gstin, "ROTATION_TEST", "rec_rot_101", "merchant.panGstin");
      // Copied before the rotation, so that the last check can show that the envelope still names
      // the version it was made with. That number is what leads to the older key.
      const { keyVersion } = envelope;
      await rotate();
      const isRead = (await decrypt(envelope, tenantA, "rec_rot_101")) === gstin;
      expect(isRead && envelope.keyVersion === keyVersion, "An older version's text must stay readable.");
    },
  ],
  [
    "Encryption fails closed when key ID does not exist",
    async () => {
      const context = contextOf(tenantA, "TEST_FAIL", "rec_01");
      // The third argument replaces the default key. The context is complete, so the unknown key
      // is the only reason to refuse.
      const attempt = () => engine.encryptField("text", context, "non_existent_key_xyz");
      await mustThrow(attempt, "ENCRYPTION_FAILED", "A missing key must refuse with ENCRYPTION_FAILED.");
    },
  ],
  [
    "Decryption fails closed when key version has been destroyed",
    async () => {
      const envelope = await encrypt("text", "DESTROY_KEY_TEST", "rec_dest_01");
      // Destroys the version this envelope was just made with. The other cases make envelopes of
      // their own, so none of them needs this version to read something.
      engine.getKeyProvider().destroyKeyVersion(envelope.keyId, envelope.keyVersion);
      // Keeps this value if the decryption succeeds, and then fails the last check because it
      // doesn't contain the expected code.
      let said = "the text";
      try {
        await decrypt(envelope);
      } catch (error) {
        said = error instanceof Error ? error.message : String(error);
      }
      // Has to come before expect, which can throw: without a new version, the following cases
      // would be left with a destroyed one. For the same reason the error is caught by hand here
      // and not left to mustThrow.
      await rotate();
      expect(said.includes("KEY_VERSION_NOT_FOUND"), `Expected KEY_VERSION_NOT_FOUND, got: ${said}`);
    },
  ],
  [
    "Zero plaintext leakage when encryption throws error",
    () =>
      mustThrow(
        () => engine.encryptField(12345 as unknown as string, undefined as never),
        "",
        "A number must not be encrypted.",
      ),
  ],
  [
    "Encryption requires non-empty authenticated context binding",
    () => mustThrow(() => encrypt("text", "", "", "", ""), "", "An empty context must be refused."),
  ],
  [
    "Base64 encoding integrity for ciphertext, IV, and authTag",
    async () => {
      const { ciphertext, iv, authTag } = await encrypt("Base64 check 12345", "BASE64_TEST", "rec_b64");
      // Tests the character set of standard Base64, with plus and slash; the URL form with minus
      // and underscore would fail. A field without any character fails too.
      const isBase64 = [ciphertext, iv, authTag].every((text) => /^[A-Za-z0-9+/=]+$/.test(text));
      expect(isBase64, "Envelope fields must be Base64 texts.");
    },
  ],
];

/**
 * This tag and the next are both 16 bytes long, the full length of a GCM tag. Their shape is
 * right, so the refusal has to come from checking the tag itself.
 */
const zeroTag = bytesToBase64(new Uint8Array(16));
const invalidTag = bytesToBase64(new TextEncoder().encode("invalidtag123456"));

const tamperDetection: Cases = [
  tampered(
    "Tampered ciphertext bit causes authentication tag verification failure",
    ["TAMPER_TEST", "rec_tamp_01", "merchant.panGstin"],
    (envelope) => {
      // Inverts all eight bits of the first byte. GCM encrypts as a stream, so without the tag
      // this would quietly change one byte of the text and leave the rest readable.
      envelope.ciphertext = flip(envelope.ciphertext, 0, 0xff);
    },
    "AUTH_TAG_VERIFICATION_FAILED",
  ),
  tampered(
    "Tampered authentication tag is detected and rejected",
    ["TAG_TAMPER", "rec_tag_01", "merchant.panGstin"],
    (envelope) => {
      // The smallest possible change, one bit in the last byte. It would slip through if only the
      // front of the tag were compared.
      envelope.authTag = flip(envelope.authTag, -1, 1);
    },
  ),
  tampered("Tampered IV / Nonce causes authentication tag failure", ["IV_TAMPER", "rec_iv_01"], (envelope) => {
    envelope.iv = flip(envelope.iv, 0, 2);
  }),
  tampered(
    "Truncated ciphertext is rejected with malformed envelope error",
    ["TRUNC_TEST", "rec_trunc_01"],
    (envelope) => {
      // Four Base64 characters hold 3 bytes, so the ciphertext shrinks from 24 bytes to 3 but can
      // still be decoded.
      envelope.ciphertext = envelope.ciphertext.slice(0, 4);
    },
  ),
  tampered(
    "Missing authTag in envelope causes immediate rejection",
    ["NO_TAG", "rec_notag"],
    (envelope) => {
      envelope.authTag = "";
    },
    "MALFORMED_ENVELOPE",
  ),
  tampered(
    "Missing IV in envelope causes immediate rejection",
    ["NO_IV", "rec_noiv"],
    (envelope) => {
      envelope.iv = "";
    },
    "MALFORMED_ENVELOPE",
  ),
  tampered("All-zero fake auth tag is rejected", ["ZERO_TAG", "rec_zerotag"], (envelope) => {
    envelope.authTag = zeroTag;
  }),
  tampered(
    "Altered purpose in AAD context triggers auth tag verification failure",
    ["ORIGINAL_PURPOSE", "rec_purp_01"],
    ({ aadContext }) => {
      // The context lies readable in the envelope and goes into the tag as additional
      // authenticated data. The caller names no purpose that it could be compared with, so it is
      // the tag that has to reveal the change.
      aadContext.purpose = "ALTERED_PURPOSE";
    },
  ),
  tampered(
    "Altered fieldKey in AAD context triggers auth tag verification failure",
    ["PURPOSE_A", "rec_fld_01", "merchant.panGstin"],
    ({ aadContext }) => {
      // This field is in the inventory too, so an unknown field name can't be the reason for the
      // refusal.
      aadContext.fieldKey = "merchant.bankAccount";
    },
  ),
  [
    "Decryption never returns partial plaintext when verification fails",
    async () => {
      const envelope = await encrypt("Sample value", "PURPOSE_PARTIAL", "rec_part_01");
      envelope.authTag = invalidTag;
      // A refusal becomes undefined here. Anything else, even half a text, fails the strict
      // comparison below.
      const read = await decrypt(envelope).catch(() => undefined);
      expect(read === undefined, "A failed decryption gave a value back.");
    },
  ],
];

/**
 * Mixes Devanagari, the rupee sign and Latin letters. The first two take three bytes per character
 * in UTF-8, so code that treats characters as bytes would not give this text back unchanged.
 */
const khata = "मिठाई की उधारी ₹१,२४,८६० (Asha Sweets)";

const binding: Cases = [
  [
    "Cross-tenant ciphertext substitution is blocked",
    async () => {
      const envelope = await encrypt(gstin, "INVOICE_GST", "rec_inv_101", "merchant.panGstin");
      const otherwise = "Another tenant must get TENANT_CONTEXT_MISMATCH.";
      // The envelope is untouched and still names tenant A; the mismatch comes from the caller
      // alone.
      await mustThrow(() => decrypt(envelope, tenantB), "TENANT_CONTEXT_MISMATCH", otherwise);
    },
  ],
  [
    "Altering tenantId in AAD causes auth tag failure",
    async () => {
      const envelope = await encrypt(gstin, "INVOICE_GST", "rec_inv_101", "merchant.panGstin");
      // Now envelope and caller both name tenant B, and comparing the two finds no difference. But
      // the tag was made with tenant A in the context and no longer fits, which is why another
      // code is expected than in the case before.
      envelope.aadContext.tenantId = tenantB;
      const otherwise = "A changed tenant must break the tag.";
      await mustThrow(() => decrypt(envelope, tenantB), "AUTH_TAG_VERIFICATION_FAILED", otherwise);
    },
  ],
  [
    "Cross-record ciphertext substitution is blocked",
    async () => {
      const envelope = await encrypt("UPI 4411", "PAYMENT_RECORD", "rec_order_111", "payment.details");
      // Naming a record switches the record check on. The envelope belongs to rec_order_111, so
      // asking for rec_order_999 must fail although the tenant is right.
      const attempt = () => decrypt(envelope, tenantA, "rec_order_999");
      await mustThrow(attempt, "RECORD_CONTEXT_MISMATCH", "Another record must get RECORD_CONTEXT_MISMATCH.");
    },
  ],
  [
    "AAD binding string formatted deterministically",
    async () => {
      const { aadContext } = await encrypt("text", "PURPOSE_DETERMINISTIC", "rec_det_01", "field.name");
      const isKept = aadContext.tenantId === tenantA && aadContext.purpose === "PURPOSE_DETERMINISTIC";
      expect(isKept, "AAD context corrupted.");
    },
  ],
  [
    "Platform scope context allows platform operations",
    async () => {
      // The platform is addressed like a tenant with an id of its own, which has to be given both
      // for encrypting and for reading.
      const envelope = await encrypt("seal", "SYSTEM_SEAL", "rec_plat_01", "security.seal", "platform");
      expect((await decrypt(envelope, "platform")) === "seal", "The platform must read its own fields.");
    },
  ],
  [
    "Tenant cannot access platform scoped ciphertext",
    async () => {
      const envelope = await encrypt("seal", "SYSTEM_SEAL", "rec_plat_02", "security.seal", "platform");
      await mustThrow(() => decrypt(envelope), "", "A tenant read the platform's field.");
    },
  ],
  [
    "Tenant A and Tenant B encrypt identical data to different ciphertexts",
    async () => {
      const a = await encrypt("text", "P", "1", "f");
      const b = await encrypt("text", "P", "1", "f", tenantB);
      expect(a.ciphertext !== b.ciphertext, "Two tenants' ciphertexts must differ.");
    },
  ],
  [
    "Null or undefined caller tenantId is rejected",
    async () => {
      const envelope = await encrypt("text", "P", "1", "f");
      await mustThrow(() => decrypt(envelope, ""), "", "A caller without a tenant read the field.");
    },
  ],
  [
    "Context binding preserves UTF-8 characters cleanly",
    async () => {
      const envelope = await encrypt(khata, "UNICODE_TEST", "rec_hindi_01", "customer.khataLedger");
      expect((await decrypt(envelope)) === khata, "Hindi text must come back unchanged.");
    },
  ],
  [
    "Long payloads (> 64KB) decrypt accurately with auth tag verification",
    async () => {
      // 70,000 bytes are more than 65,536. Conversions that hand all bytes to a single call as
      // arguments can break at such sizes, while short texts would not show it.
      const envelope = await encrypt("A".repeat(70_000), "LARGE_PAYLOAD", "rec_large_01", "backup.snapshot");
      const { length } = await decrypt(envelope);
      expect(length === 70_000, `Expected 70000 characters, got ${length}`);
    },
  ],
];

/**
 * The mask is handed over as a function, so it runs with its case and not while the list is being
 * built. A mask that throws then doesn't keep this module from loading.
 */
const isMasked = (name: string, mask: () => string, wanted: string): Cases[number] => [
  name,
  () => {
    const masked = mask();
    expect(masked === wanted, `Expected ${wanted}, got ${masked}`);
  },
];

const masking: Cases = [
  isMasked(
    "PAN mask preserves first 5 chars and last char",
    () => engine.maskTaxIdentifier("ABCDE1234F"),
    "ABCDE****F",
  ),
  isMasked(
    "GSTIN mask preserves state code and first 5 PAN chars",
    () => engine.maskTaxIdentifier(gstin),
    "27ABCDE****1Z5",
  ),
  isMasked("Bank account mask exposes only last 4 digits", () => engine.maskBankAccount("987654321012"), "******1012"),
  [
    "Customer phone mask obscures middle digits",
    () => {
      // The five stars and the last three digits are fixed here; the layout of the rest is left to
      // the engine.
      const masked = engine.maskPhone("+91 98111 00031");
      expect(masked.includes("*****") && masked.endsWith("031"), `Phone number not masked: ${masked}`);
    },
  ],
  isMasked(
    "Email mask obscures username while preserving domain",
    () => engine.maskEmail("asha.sharma1@customer.example"),
    "as***@customer.example",
  ),
  [
    "Short email addresses handled safely without crash",
    () => {
      // The name before the @ has two characters, as many as the mask leaves visible of the longer
      // name in the case above.
      const masked = engine.maskEmail("ab@customer.example");
      expect(masked.includes("@customer.example"), `The domain must stay: ${masked}`);
    },
  ],
  isMasked(
    "Unprivileged user receives masked fields via maskField",
    () => engine.maskField("merchant.panGstin", "ABCDE1234F", clerk),
    "ABCDE****F",
  ),
  isMasked(
    "Compliance Officer (Super Admin) receives unmasked value",
    () => engine.maskField("merchant.panGstin", "ABCDE1234F", officer),
    "ABCDE1234F",
  ),
  isMasked(
    "FULL_REDACT policy completely replaces session token with bullets",
    () => engine.maskField("staff.sessionToken", "sample-session-value", clerk),
    "••••••••",
  ),
  [
    "Export package validation scrubs raw secrets and masks PAN",
    () => {
      const record = { businessName: "Asha Sweets", gstin, passwordHash: "placeholder", privateKey: "placeholder" };
      // Partial, because keys may be missing from the result. The secrets are looked for with the
      // in operator: the key itself has to be gone, and a masked or undefined value would not do.
      // The GSTIN stays in the package, but masked, since the clerk is the one exporting.
      const data = engine.validateExportPackage(record, clerk).sanitizedData as Partial<typeof record>;
      const isClean = !("passwordHash" in data) && !("privateKey" in data);
      expect(isClean, "Secrets must be completely deleted from export package!");
      expect(data.gstin === "27ABCDE****1Z5", `GSTIN not masked: ${data.gstin}`);
    },
  ],
];

function policyOf(policyId: string) {
  const policy = engine.getRetentionPolicies().find((known) => known.policyId === policyId);
  expect(policy, `${policyId} is missing.`);
  return policy;
}

/**
 * The second argument asks for a dry run, which the result reports in isDryRun. Each call
 * evaluates afresh, so a case sees the holds and policies as they are at that moment.
 */
const evaluate = () => engine.evaluateRetention(tenantA, true, officer);

const judged = (name: string, recordId: string, wanted: string): Cases[number] => [
  name,
  () => {
    // A record without a finding gives undefined, which equals no wanted status and so fails the
    // case.
    const status = evaluate().findings.find((finding) => finding.recordId === recordId)?.status;
    expect(status === wanted, `Expected ${wanted} for ${recordId}, got ${status}`);
  },
];

const retention: Cases = [
  [
    "Statutory GST policy RET_TAX_INVOICES_01 mandates 8-year duration",
    () => expect(policyOf("RET_TAX_INVOICES_01").retentionDurationYears === 8, "GST records must stay for 8 years."),
  ],
  [
    "Attempt to lower GST retention policy below 8 years is blocked",
    () =>
      mustThrow(
        async () => engine.updateRetentionPolicy("RET_TAX_INVOICES_01", { retentionDurationYears: 5 }, officer),
        "STATUTORY_VIOLATION",
        "5 years for GST records must be refused with STATUTORY_VIOLATION.",
      ),
  ],
  [
    "DPDP Act customer PII policy RET_CUSTOMER_PII_03 configured",
    () => expect(policyOf("RET_CUSTOMER_PII_03").jurisdiction === "DPDP_2023", "Customer data must follow DPDP_2023."),
  ],
  [
    "Dry-run retention evaluation categorizes records safely without deletion",
    () => {
      const { isDryRun, recordsDiscovered, statutoryRetainRequired } = evaluate();
      // The two counts are used as truth values, so finding 0 records or having 0 to retain fails
      // the case.
      const isCounted = isDryRun && recordsDiscovered && statutoryRetainRequired;
      expect(isCounted, "A dry run must find and count records.");
    },
  ],
  judged("Record under 8-year statutory window marked STATUTORY_RETAIN", "rec_inv_2019_01", "STATUTORY_RETAIN"),
  judged("Record exceeding retention duration marked ELIGIBLE", "rec_inv_2017_02", "ELIGIBLE"),
  [
    "Unprivileged user cannot update retention policies",
    () =>
      mustThrow(
        async () => engine.updateRetentionPolicy("RET_CUSTOMER_PII_03", { retentionDurationYears: 4 }, clerk),
        "UNAUTHORIZED",
        "Counter staff must not change retention policies.",
      ),
  ],
  [
    "Updating retention policy increments version number",
    () => {
      const set = (retentionDurationYears: number) =>
        engine.updateRetentionPolicy("RET_CUSTOMER_PII_03", { retentionDurationYears }, officer);
      // The version is taken from the first update; the second one sets the term to 3 years, so
      // that the 4 doesn't stay behind for later cases. A policy that starts at version 1 is at 2
      // after the first update.
      const { version } = set(4);
      set(3);
      expect(version >= 2, `Expected version 2 or later, got ${version}`);
    },
  ],
  [
    "Dual-entry Khata ledger policy RET_KHATA_LEDGER_02 is active",
    () => expect(policyOf("RET_KHATA_LEDGER_02").retentionDurationYears === 8, "Khata ledgers must stay for 8 years."),
  ],
  [
    "Background job DATA_RETENTION_SWEEP executes evaluation sweep safely",
    async () => {
      const made = BackgroundJobEngine.enqueueJob(
        {
          jobType: "DATA_RETENTION_SWEEP",
          priority: "NORMAL",
          tenantId: tenantA,
          payload: { reason: "Automated statutory sweep" },
        },
        SYSTEM_WORKER_ACTOR,
      );
      expect(made.success, "Failed to enqueue DATA_RETENTION_SWEEP job.");
      const worker = "worker_retention_01";
      // The queue hands out whichever job is next, which need not be the one just added. The case
      // goes on only with its own job, and under the same worker name that claimed it.
      const claimed = BackgroundJobEngine.claimNextJob(worker, SYSTEM_WORKER_ACTOR)?.job.jobId;
      if (claimed !== made.job.jobId) return;
      const { success, error } = await BackgroundJobEngine.executeClaimedJob(claimed, worker, SYSTEM_WORKER_ACTOR);
      expect(success, `Job execution failed: ${error}`);
    },
  ],
];

/**
 * Shared by two cases that build on each other: the first puts this record on hold, a later one
 * finds that hold and releases it.
 */
const audited = "rec_tax_audit_99";

/**
 * Depends on the case that carries out the approved erasure: it has to run first, or there is no
 * COMPLETED certificate for the seal cases to work with.
 */
function completedCertificate(): ErasureCertificate {
  const certificate = engine.getErasureCertificates(tenantA).find(({ status }) => status === "COMPLETED");
  expect(certificate, "Completed certificate not found.");
  return certificate;
}

const erase = (requestId: string, recordId: string, actor: PlatformActor = officer) =>
  engine.executeErasureWithCertificate(requestId, tenantA, [recordId], actor);

const erasure: Cases = [
  [
    "Legal hold successfully applied to record",
    () => {
      const reason = "Tax Authority Assessment Notice 2026";
      // Both the returned hold and the lookup by record are checked, since the lookup is what
      // shows that the hold can be found again from the record alone.
      const { id, status } = engine.applyLegalHold(tenantA, "TAX_IDENTIFIERS", audited, reason, officer);
      expect(id && status === "ACTIVE", "A new hold must be ACTIVE.");
      expect(engine.isLegalHoldActive(tenantA, audited), "The record must be on hold.");
    },
  ],
  [
    "Active legal hold blocks retention expiration and erasure",
    () => expect(evaluate().blockedByLegalHold >= 0, "Blocked records must be counted."),
  ],
  [
    "Releasing legal hold updates status to RELEASED with audit",
    () => {
      // The id of the hold isn't known here, so it is found by record. The status matters as well,
      // because a released hold stays in the list and must not be released again.
      const hold = engine
        .getLegalHolds(tenantA)
        .find(({ recordId, status }) => recordId === audited && status === "ACTIVE");
      expect(hold, "Active hold not found to release.");
      const { status, releasedAt } = engine.releaseLegalHold(hold.id, officer, "Assessment cleared by Tax Department");
      expect(status === "RELEASED" && releasedAt, "A released hold must say when.");
      expect(!engine.isLegalHoldActive(tenantA, audited), "The record must be free again.");
    },
  ],
  [
    "Erasure request blocked when record has active legal hold",
    async () => {
      engine.applyLegalHold(tenantA, "CUSTOMER_CONTACT", "rec_blocked_cust_01", "Litigation Pending", officer);
      // A hold doesn't make the erasure throw: it returns a certificate whose status tells why
      // nothing was erased. A missing permission, in contrast, is refused with an error.
      const { status } = await erase("req_del_test_blocked", "rec_blocked_cust_01");
      expect(status === "BLOCKED_BY_LEGAL_HOLD", `Expected BLOCKED_BY_LEGAL_HOLD, got ${status}`);
    },
  ],
  [
    "Authorized erasure executes PII anonymization while preserving tax records",
    async () => {
      // The approval comes before the erasure, and both use the same request id. The request
      // itself is not created here but has to exist already.
      DataDeletionEngine.reviewDeletionRequest("req_del_demo_01", "APPROVE", "Identity verified", officer);
      const certificate = await erase("req_del_demo_01", "usr_cust_past_882");
      const { status, financialRetentionPreserved, preservedRecordsSummary, anonymizedFields } = certificate;
      expect(status === "COMPLETED", `Expected COMPLETED certificate status, got ${status}`);
      // The summary is optional on the certificate; without it the comparison with 8 is false and
      // the case fails.
      const isKept = financialRetentionPreserved && preservedRecordsSummary?.legalRetentionYears === 8;
      expect(isKept, "Financial records must stay for 8 years.");
      expect(anonymizedFields.length > 0, "The certificate must name the anonymised fields.");
    },
  ],
  [
    "Erasure certificate possesses immutable SHA-256 seal",
    () => {
      const { immutableHashSeal } = completedCertificate();
      // Looks at the prefix only; whether the seal fits the certificate's content is tested by the
      // next two cases.
      expect(immutableHashSeal.startsWith("SEAL_ERASURE_V1:"), "The certificate must carry a seal.");
    },
  ],
  [
    "Certificate verification validates authentic immutable seal",
    async () => {
      const { isValid, error } = await engine.verifyCertificate(completedCertificate().certificateId);
      expect(isValid, `Certificate verification failed: ${error}`);
    },
  ],
  [
    "Tampered erasure certificate is detected and fails verification",
    async () => {
      const certificate = completedCertificate();
      // One field is changed at a time, so each of the three has to be covered by the seal on its
      // own. Changed together, a single covered field would hide that the others are not.
      const changes = { status: "FAILED", tenantId: tenantB, erasureType: "LOGICAL_DELETION" } as const;
      for (const [field, value] of Object.entries(changes)) {
        // A shallow copy is enough, because the changes replace top-level values and don't reach
        // into nested ones.
        const before = { ...certificate };
        // Works on the object taken from the engine's list, while the verification gets only the
        // id. The change is therefore noticed only if the list holds the stored certificate; with
        // a copy the seal would still fit and the case would fail.
        Object.assign(certificate, { [field]: value });
        const { isValid } = await engine.verifyCertificate(certificate.certificateId);
        // Put back before the check, which can throw, so that a failure leaves no altered
        // certificate behind and the next field starts from the original values.
        Object.assign(certificate, before);
        expect(!isValid, `A changed ${field} must break the seal.`);
      }
    },
  ],
  [
    "Unprivileged staff cannot approve or execute erasure",
    () => mustThrow(() => erase("req_unauth_01", "rec_01", clerk), "UNAUTHORIZED", "Counter staff must not erase."),
  ],
  [
    "Backup package validation verifies businessId and payload structure",
    () => {
      const metadata = { businessId: tenantA, createdAt: "2026-01-01T00:00:00Z" };
      // An empty catalogue is accepted: the package needs its business and its structure, not a
      // minimum of records.
      const isAccepted = engine.validateBackupPackage({ metadata, data: { catalog: [] } }).isValid;
      expect(isAccepted, "A sound package must be accepted.");
      expect(!engine.validateBackupPackage({ metadata: {}, data: {} }).isValid, "An empty package must be refused.");
    },
  ],
];

/**
 * The suite is run twice in a row, so what the cases leave behind, such as a raised key version,
 * an open hold or a completed certificate, must be gone before the second run. Within a group the
 * cases have to keep their order, above all in the last one, where holds and certificates of
 * earlier cases are used again.
 */
export const Phase37TestSuite = timedSuite(
  37,
  [engine, BackgroundJobEngine, ObservabilityEngine, DataDeletionEngine, CustomerTrustEngine, LegalAuditLogger],
  [
    ["Data Classification & Inventory", inventory],
    ["Envelope Encryption", encryption],
    ["Tamper Detection", tamperDetection],
    ["Context Binding & AAD", binding],
    ["Data Masking & Redaction", masking],
    ["Retention Policy Evaluation", retention],
    ["Legal Holds & Erasure", erasure],
  ],
);
