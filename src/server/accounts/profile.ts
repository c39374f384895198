/** What signed-in people change about themselves, and how an admin proves once more who they are. */
import { isDatabaseConfigured } from "../../db/client.ts";
import { isTaken, reportOf } from "../../db/failures.ts";
import { isAdminRoleCode } from "../../shared/staffModules.ts";
import { type Call, refuse } from "../http/route.ts";
import { isCode, requireAccepted, requireOtpSecret, tryCode } from "./codes.ts";
import { noteNewSecret } from "./guessing.ts";
import { firstText, normalizeEmailIdentifier, normalizeIndianPhone } from "./identifiers.ts";
import { confirmationTexts, doorOf, isNewContact, proveOneself, provePassword } from "./proof.ts";
import type { SignedIn } from "./records.ts";
import { hashSessionToken, hashStaffPassword } from "./secrets.ts";
import { currentMembership, knownAs } from "./sessions.ts";
import { newContacts } from "./signUp.ts";
import { accounts } from "./store.ts";

export async function updateProfile(call: Call) {
  const { body, signedIn } = call;
  const fullName = firstText(body, "name", "fullName");
  if (fullName.length < 2) refuse(400, "VALIDATION_ERROR", "Full Name is required.");

  const { user, memberships } = signedIn.account;
  const place = currentMembership(signedIn);
  // Staff see the contacts on the shop's list, and send them along with what they change of their own.
  const shown = knownAs(user, place);
  const ownOf = (typed: string, listed: string | null, own: string | null) =>
    listed !== own && typed === listed?.toLowerCase() ? "" : typed;
  const email = ownOf(normalizeEmailIdentifier(firstText(body, "email")), shown.email, user.email);
  const typedPhone = normalizeIndianPhone(firstText(body, "mobile", "phoneNumber"));
  const phone = ownOf(typedPhone, shown.phoneNumber, user.phoneNumber);
  const hasNewContacts = isNewContact(email, user.email) || isNewContact(phone, user.phoneNumber);
  if (signedIn.session.isShopOnly && hasNewContacts) await requireOnlyPlace(signedIn);
  const refuseEmail = () => refuse(409, "EMAIL_IN_USE", "This email is already linked to another account.");
  const refusePhone = () => refuse(409, "PHONE_IN_USE", "This mobile number is already linked to another account.");
  if (email !== user.email?.toLowerCase() && (await accounts().isTaken({ email }, user.id))) refuseEmail();
  if (phone !== user.phoneNumber && (await accounts().isTaken({ phone }, user.id))) refusePhone();
  if (hasNewContacts) await proveOneself(call, signedIn);
  const changed = await accounts()
    .changeUser(user.id, { ...newContacts(user, email, phone), fullName })
    .catch((error) => {
      if (isTaken(error, "user_live_email")) refuseEmail();
      if (isTaken(error, "user_live_phone")) refusePhone();
      throw error;
    });

  const owned = memberships.find(
    ({ tenantId, role }) => tenantId === signedIn.session.tenantId && role.code === "OWNER",
  );
  if (owned && (email || phone)) {
    // The person's own details are saved already; the shop's copy can be set again in its settings.
    await accounts()
      .changeTenant(owned.tenantId, { ...(email && { email }), ...(phone && { phone }) })
      .catch((error) => console.warn("[Auth] The shop kept its old contacts:", reportOf(error).message));
  }
  return {
    user: { id: changed.id, ...knownAs(changed, place) },
    message: isDatabaseConfigured ? "Profile details saved in PostgreSQL." : "Profile details updated.",
  };
}

export async function changePassword(call: Call) {
  const { body, signedIn } = call;
  const newPassword = firstText(body, "newPassword");
  if (newPassword.length < 4) {
    const message = "New password (or 4-digit Staff PIN) must be at least 4 characters long.";
    refuse(400, "VALIDATION_ERROR", message);
  }
  const { user } = signedIn.account;
  requirePasswordStore();
  const shopPlace = signedIn.session.isShopOnly ? currentMembership(signedIn) : undefined;
  await proveOneself(call, signedIn);
  const newHash = await hashStaffPassword(newPassword);
  await noteNewSecret(doorOf(signedIn));
  if (shopPlace) await accounts().changeShopPassword(shopPlace.id, newHash);
  else await accounts().changeUser(user.id, { passwordHash: newHash });
  // A lost phone is signed in, too.
  const but = { tokenHash: hashSessionToken(signedIn.token), tenantId: shopPlace?.tenantId };
  await accounts().removeSessionsOf(user.id, but);
  return { message: "Security password updated cleanly! Use your new password on your next login." };
}

/** Whoever gave a PIN knows it: with the e-mail changed, codes to it would open the person's other shops. */
async function requireOnlyPlace({ account, session }: SignedIn): Promise<void> {
  const all = (await accounts().findById(account.user.id))?.memberships ?? [];
  if (all.every(({ tenantId }) => tenantId === session.tenantId)) return;
  const message = "You also work in another shop. Sign in with a code to change your email or mobile number.";
  refuse(403, "OWN_SIGN_IN_NEEDED", message);
}

/** Asked before a sensitive action; `verified` says whether to go on. */
export async function verifyAdminCredentials({ body, request, signedIn }: Call) {
  const no = (status: number, message: string) => refuse(status, "", message, withoutCode);
  const { account, session } = signedIn;
  const places = account.memberships;
  const place = places.find(({ tenantId }) => tenantId === session.tenantId) ?? places[0];
  if (place?.status !== "ACTIVE" || !isAdminRoleCode(place.role.code)) {
    return no(403, "Please sign in as Admin first.");
  }

  if (firstText(body, "mode").toUpperCase() === "OTP") {
    const target = registeredTarget(account, firstText(body, "identifier", "email"));
    const code = firstText(body, "otp");
    if (!target || !isCode(code)) no(400, "Registered Gmail and 6-digit OTP are required.");
    requireOtpSecret();
    // A code to the shop's own address stands in its owner's name; who may read it confirms for the shop.
    const isShopAddress = target === normalizeEmailIdentifier(place.tenant.email);
    const receiver = isShopAddress ? undefined : { userId: account.user.id, tenantId: place.tenantId };
    const result = await tryCode(request, target, code, receiver);
    if (!isDatabaseConfigured && (result === "missing" || result === "wrong")) {
      no(401, "Invalid or expired Gmail OTP.");
    }
    requireAccepted(result, confirmationTexts, withoutCode);
    const message = isDatabaseConfigured ? "Registered Gmail OTP verified cleanly." : "Gmail OTP verified.";
    return { verified: true, message };
  }
  const door = doorOf(signedIn);
  if (!door.passwordHash) {
    const message = "No account password is set (Google/OTP login). Please use Registered Gmail OTP to reset your PIN.";
    no(400, message);
  }
  await provePassword(request, door, firstText(body, "password"), () => no(401, "Incorrect Admin account password."));
  return { verified: true, message: "Admin account password verified cleanly." };
}

/** This answer says `verified: false` and a sentence; its callers never knew a code. */
const withoutCode = { error: undefined };

/** The registered address a confirmation code must have gone to: the one named, when it is theirs, else their own. */
function registeredTarget({ user, memberships }: SignedIn["account"], typed: string): string {
  const registered = [user.email, ...memberships.map(({ tenant }) => tenant.email)]
    .map(normalizeEmailIdentifier)
    .filter(Boolean);
  const named = normalizeEmailIdentifier(typed);
  if (named) return registered.includes(named) ? named : "";
  return registered[0] ?? "";
}

export function requirePasswordStore(): void {
  if (!isDatabaseConfigured) refuse(503, "DB_UNAVAILABLE", "PostgreSQL database is required to store passwords.");
}
