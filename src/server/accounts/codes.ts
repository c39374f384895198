/** One-time codes: six digits, mailed to the address on record, that open one account once. */
import { randomInt } from "node:crypto";
import { isDatabaseConfigured } from "../../db/client.ts";
import { dayMs, nowMs } from "../../shared/clock.ts";
import { countedAddress, deviceOf } from "../http/clientAddress.ts";
import { type Call, refuse } from "../http/route.ts";
import { type CodePurpose, sendVerificationOtpEmail } from "../mail/codeEmail.ts";
import { settings } from "../settings.ts";
import { signIn } from "./authResponse.ts";
import { isAllowedAgain } from "./guessing.ts";
import {
  firstText,
  isUsableRegisteredEmail,
  maskEmailAddress,
  normalizeEmailIdentifier,
  readIdentifier,
} from "./identifiers.ts";
import { provisionShopForUser } from "./provisioning.ts";
import { type Identifier, isWithin, type Reach } from "./records.ts";
import { sha256 } from "./secrets.ts";
import { settleTries, type TakenTry, takeTry } from "./secretTries.ts";
import { isTeamMember, liveMemberships } from "./sessions.ts";
import { type Account, accounts, type CodeResult, type Door } from "./store.ts";

const codeLifeSeconds = 300;
const sendsPerWindow = 5;
/** To one person by one name, however many ask for them from wherever. */
const sendsPerDay = 100;
const sendsPerAddress = 30;
const triesPerCode = 5;
const wrongPerAddress = 30;
const wrongPerDay = 50;

export async function sendCode({ body, request }: Call) {
  const isStaffRequest = Boolean(body.staffLoginOnly);
  const isReset = firstText(body, "purpose").toUpperCase() === "PASSWORD_RESET";
  const identifier = readTarget(body, isStaffRequest || isReset);
  if (!identifier) {
    const message = "Please enter your Registered Gmail address or linked 10-digit mobile number.";
    refuse(400, "INVALID_IDENTIFIER", message);
  }
  requireOtpSecret();

  const account = await findReceiver(identifier, isStaffRequest);
  const address = addressFor(account, identifier);
  if (!address) {
    const message =
      "No Registered Gmail address is linked to this account. For security, OTP verification requires a Registered Gmail.";
    refuse(400, "REGISTERED_GMAIL_REQUIRED", message);
  }
  await requireRoom(request, account, [...new Set([identifier.key, address.email])]);

  const code = String(randomInt(100_000, 1_000_000));
  const id = await accounts().addCode({
    phoneNumber: identifier.key,
    codeHash: hashOtpCode(identifier.key, code),
    expiresAt: new Date(nowMs() + codeLifeSeconds * 1000),
    userId: account.user.id,
    tenantId: address.tenantId,
    device: askerOf(request),
  });
  const purpose: CodePurpose = isReset ? "PASSWORD_RESET" : isStaffRequest ? "STAFF_LOGIN" : "LOGIN";
  const { delivered, provider } = await sendVerificationOtpEmail(address.email, code, purpose);
  if (!delivered) {
    // A code that nobody received must not stand in the way of an earlier one that somebody did.
    await accounts()
      .removeCode(id)
      .catch(() => {});
    refuse(502, "EMAIL_DELIVERY_FAILED", "Unable to send OTP email to your Registered Gmail right now.", {
      success: false,
      deliveryProvider: provider,
    });
  }
  const emailRecipient = maskEmailAddress(address.email);
  return {
    success: true,
    phone: identifier.key,
    emailRecipient,
    channel: "EMAIL",
    expiresInSeconds: codeLifeSeconds,
    deliveryProvider: provider,
    message: `6-digit OTP sent to your Registered Gmail (${emailRecipient}). Valid for 5 minutes.`,
  };
}

export async function verifyCode({ body, request }: Call) {
  const isStaffRequest = Boolean(body.staffLoginOnly);
  const identifier = readTarget(body, isStaffRequest);
  const code = firstText(body, "otp");
  if (!identifier || !isCode(code)) {
    refuse(400, "VALIDATION_ERROR", "Valid Registered Gmail/Mobile and 6-digit OTP are required.");
  }
  requireOtpSecret();
  const result = await tryCode(request, identifier.key, code);
  const opened = requireAccepted(result, say());

  const account = await accounts().findById(opened.userId);
  const session = reachOf(opened, account);
  if (!account) refuse(404, isStaffRequest ? "STAFF_INVITE_NOT_FOUND" : "ACCOUNT_NOT_FOUND", say().noAccount);
  const { user } = account;
  refuseDeleted(account);
  if (user.status !== "ACTIVE") {
    refuse(403, "ACCOUNT_SUSPENDED", "Your account is suspended. Contact your Shop Admin or support.");
  }

  // Without a database there is no staff: everyone owns the one shop they have.
  if (isStaffRequest && isDatabaseConfigured) {
    const place = account.memberships.find((each) => isTeamMember(each) && isWithin(each, session));
    if (!place) {
      const message =
        "No Waiter / Chef / Cashier invite found for this Gmail or Mobile Number. Ask your Shop Owner to add you under Staff & Permissions.";
      refuse(404, "STAFF_INVITE_NOT_FOUND", message);
    }
    if (place.status !== "ACTIVE")
      refuse(403, "STAFF_SUSPENDED", "Your staff access has been paused by the Shop Owner.");
    return signIn(request, user, place, session);
  }

  // A code read in the shop's mailbox says nothing about the person's own address.
  if (!user.emailVerifiedAt && !opened.tenantId) {
    await accounts().changeUser(user.id, { emailVerifiedAt: new Date(nowMs()) });
  }
  const places = liveMemberships(account, session);
  const place =
    places.find(({ role }) => role.code === "OWNER") ??
    places[0] ??
    (await provisionShopForUser(user, { signupSource: firstText(body, "signupSource") })).membership;
  return signIn(request, user, place, session);
}

type Asking = Call["request"];

/** Without a key of its own a device is known by its address. */
const askerOf = (request: Asking): string => deviceOf(request) ?? `at ${countedAddress(request)}`;

/**
 * Whoever knows no more than a phone number must not use up the codes of its person, here or on a new phone elsewhere: so
 * a day's codes are counted for the name that was typed, and the e-mail address is left to who knows it.
 */
async function requireRoom(request: Asking, { user, memberships }: Account, names: readonly string[]): Promise<void> {
  const address = countedAddress(request);
  const device = deviceOf(request);
  const [place, ...others] = memberships;
  const isOnlyStaff = place && others.length === 0 && isTeamMember(place);
  const door = { userId: user.id, tenantId: isOnlyStaff ? place.tenantId : null };
  const isKnown = device && (await accounts().isKnownDevice(door, device));
  const isHome = isKnown || (await accounts().isSignedInFrom(door, address));
  const asker = isKnown ? device : address;
  const hasRoom = async () => {
    for (const name of names) if (!(await isAllowedAgain(`code ${name} ${asker}`, sendsPerWindow))) return false;
    if (isHome) return true;
    return (
      (await isAllowedAgain(`codes from ${address}`, sendsPerAddress)) &&
      (await isAllowedAgain(`codes to ${user.id} as ${names[0]}`, sendsPerDay, dayMs))
    );
  };
  if (await hasRoom()) return;
  refuse(429, "OTP_RATE_LIMIT", "Too many OTP requests. Enter your registered email address, or wait a few minutes.");
}

/**
 * Tries a code that this device has asked for. Where somebody has been guessing, at one address or at one account, a new
 * code has a single try: enough for whoever reads it in his mail, and nobody is kept out.
 */
export async function tryCode(request: Asking, key: string, code: string, onlyFor?: Door): Promise<CodeResult> {
  const taken: TakenTry[] = [];
  const hasRoom = async (what: string, most: number, withinMs?: number) => {
    const room = await takeTry({ [what]: most }, withinMs);
    if ("keys" in room) taken.push(room);
    return "keys" in room;
  };
  const triesFor = async (userId: string) => {
    const isQuietHere = await hasRoom(`wrong codes from ${countedAddress(request)}`, wrongPerAddress);
    const isQuietThere = await hasRoom(`wrong codes for ${userId}`, wrongPerDay, dayMs);
    return isQuietHere && isQuietThere ? triesPerCode : 1;
  };
  const result = await accounts().useCode(key, hashOtpCode(key, code), { device: askerOf(request), onlyFor, triesFor });
  await settleTries(taken, result === "wrong");
  return result;
}

/** Whoever reads a shop's mail gets into that shop; only its owner's whole account opens with it. */
export function reachOf({ tenantId }: Door, account: Account | undefined): Reach {
  const place = account?.memberships.find((each) => each.tenantId === tenantId);
  return { tenantId, isShopOnly: place !== undefined && isTeamMember(place) };
}

/** What stands in the e-mail, hashed together with the name it was asked for. */
const hashOtpCode = (target: string, code: string): string => sha256(`${target}:${code}:${settings.otpSecret}`);

export const isCode = (text: string): boolean => /^\d{6}$/.test(text);

/** Without a secret the stored hash of a code could be reversed in a second. */
export function requireOtpSecret(): void {
  if (!settings.otpSecret) {
    refuse(503, "OTP_UNAVAILABLE", "One-time codes are not set up on this server. Set OTP_SECRET.");
  }
}

/** Goes on with the account that the code opens; whatever else came of trying it is refused. */
export function requireAccepted<Opened extends object>(
  result: Opened | Exclude<CodeResult, Door>,
  texts: { expired: string; exhausted: string; wrong: string },
  extra?: Record<string, unknown>,
): Opened {
  if (result === "missing") refuse(400, "OTP_EXPIRED", texts.expired, extra);
  if (result === "exhausted") refuse(429, "OTP_ATTEMPTS_EXCEEDED", texts.exhausted, extra);
  if (result === "wrong") refuse(401, "INVALID_OTP", texts.wrong, extra);
  return result;
}

const texts = {
  database: {
    expired: "OTP expired or not found. Please request a fresh OTP.",
    exhausted: "Maximum OTP attempts reached. Please request a new OTP.",
    wrong: "Incorrect OTP code. Please check and try again.",
    noAccount: "No registered Quenvo account found. Please use Create Account with your Gmail & Password.",
    noReceiver:
      "No registered Quenvo account found for this Gmail ID or Mobile Number. Please create an account first or check your Registered Gmail.",
  },
  memory: {
    expired: "OTP expired or not requested. Please resend OTP.",
    exhausted: "Too many wrong attempts. Request a new OTP.",
    wrong: "Incorrect OTP. Please try again.",
    noAccount: "No registered account found. Please create an account with your Gmail & Password first.",
    noReceiver: "No registered Quenvo account found for this Gmail ID or Mobile Number.",
  },
};
const say = () => (isDatabaseConfigured ? texts.database : texts.memory);

function readTarget(body: Record<string, unknown>, mayBeName: boolean): Identifier | undefined {
  const identifier = readIdentifier(firstText(body, "identifier", "email", "phone"));
  return identifier && (identifier.kind !== "name" || mayBeName) ? identifier : undefined;
}

async function findReceiver(identifier: Identifier, isStaffRequest: boolean): Promise<Account> {
  const account = await accounts().findAccount(identifier);
  const team = account?.memberships.filter(isTeamMember) ?? [];
  // Without a database a shop has no staff, and its owner is told the same as for any other request.
  if (isStaffRequest && isDatabaseConfigured && (!account || (team.length === 0 && !account.user.deletedAt))) {
    const message =
      "No active Co-Admin / Waiter / Chef / Cashier invite found for this Login ID, Gmail, or Mobile Number. Ask your Primary Owner to add you under Staff & Permissions.";
    refuse(404, "STAFF_INVITE_NOT_FOUND", message);
  }
  if (!account) refuse(404, "ACCOUNT_NOT_FOUND", say().noReceiver);
  refuseDeleted(account);
  if (account.user.status !== "ACTIVE") {
    refuse(403, "ACCOUNT_SUSPENDED", "Your account is currently suspended. Contact your Shop Admin or support.");
  }
  if (isStaffRequest && team.length > 0 && !team.some(({ status }) => status === "ACTIVE")) {
    refuse(403, "STAFF_SUSPENDED", "Your staff access has been paused by the Shop Owner.");
  }
  return account;
}

function refuseDeleted({ user }: Account): void {
  if (!user.deletedAt) return;
  const message = "This shop account has been moved to Recycle Bin by Super Admin. Contact support to restore.";
  refuse(403, "ACCOUNT_DELETED", message);
}

/**
 * The registered address a code goes to: the person's own, or that of the one shop they belong to. Whoever reads
 * a shop's mail must not get into the other shops of its people, so those get codes at their own address only.
 */
function addressFor(
  { user, memberships }: Account,
  typed: Identifier,
): { email: string; tenantId: string | null } | undefined {
  const own = { email: normalizeEmailIdentifier(user.email), tenantId: null };
  const [place, ...others] = memberships;
  const shop = place &&
    others.length === 0 && { email: normalizeEmailIdentifier(place.tenant.email), tenantId: place.tenantId };
  const known = [own, shop].filter((address) => !!address && isUsableRegisteredEmail(address.email));
  return known.find((address) => address && address.email === typed.key) || known[0] || undefined;
}
