/** How signed-in people prove once more who they are, before something changes that signs them in. */
import { type Call, refuse } from "../http/route.ts";
import { isEmailDeliveryConfigured } from "../mail/emailMailer.ts";
import { requireAccepted, requireOtpSecret, tryCode } from "./codes.ts";
import { requireSession } from "./guards.ts";
import { countingGuesses } from "./guessing.ts";
import { firstText, isUsableRegisteredEmail, maskEmailAddress, normalizeEmailIdentifier } from "./identifiers.ts";
import type { Door, SignedIn } from "./records.ts";
import { verifyStaffPassword } from "./secrets.ts";
import { currentMembership } from "./sessions.ts";

/**
 * Whoever found an unlocked phone has a session, and must not make a way in for himself with it: what signs a person in
 * is changed with the present password, or with a code that went to the present address.
 */
export async function proveOneself({ body, request }: Call, signedIn: SignedIn): Promise<void> {
  const { user } = signedIn.account;
  const door = doorOf(signedIn);
  const { passwordHash } = door;
  const address = isUsableRegisteredEmail(user.email) ? normalizeEmailIdentifier(user.email) : "";
  const password = firstText(body, "currentPassword");
  const code = firstText(body, "otp");
  if (code && address) {
    requireOtpSecret();
    const result = await tryCode(request, address, code, { userId: user.id, tenantId: null });
    requireAccepted(result, confirmationTexts);
    return;
  }
  if (passwordHash && password) {
    await provePassword(request, door, password, () =>
      refuse(401, "INVALID_CURRENT_PASSWORD", "Current password is incorrect."),
    );
    return;
  }
  const canHaveCode = address !== "" && isEmailDeliveryConfigured();
  // Nothing but the session ever proved who this is.
  if (!passwordHash && !canHaveCode) return;
  const ways = [passwordHash && "your present password", canHaveCode && `a code sent to ${maskEmailAddress(address)}`];
  refuse(403, "PROOF_NEEDED", `Please confirm with ${ways.filter(Boolean).join(" or ")}.`, {
    hasPassword: Boolean(passwordHash),
    codeGoesTo: canHaveCode ? address : null,
  });
}

/** Codes go to a shop's address, too, so a new one is proven like the owner's own. */
export async function proveShopEmail(call: Call, email: string | null | undefined): Promise<void> {
  const signedIn = await requireSession(call.request);
  const place = signedIn.account.memberships.find(({ tenantId }) => tenantId === call.tenant.tenantId);
  if (email && isNewContact(email.toLowerCase(), place?.tenant.email ?? null)) await proveOneself(call, signedIn);
}

/** Whether a contact was given that is not the one on record. */
export const isNewContact = (given: string, present: string | null): boolean =>
  given !== "" && given !== (present ?? "").toLowerCase();

/** What the session was opened with: the person's own password, or that of a shop. */
export function doorOf(signedIn: SignedIn): Door & { passwordHash: string | null } {
  const { id: userId, passwordHash } = signedIn.account.user;
  return (signedIn.session.isShopOnly && currentMembership(signedIn)) || { userId, tenantId: null, passwordHash };
}

/** Checks a signed-in person's password, with the same limit on wrong tries as at sign-in. */
export async function provePassword(
  request: Call["request"],
  door: ReturnType<typeof doorOf>,
  password: string,
  refuseWrong: () => never,
): Promise<void> {
  await countingGuesses(request, async (guess) => {
    if (!(await guess(door, () => verifyStaffPassword(password, door.passwordHash)))) refuseWrong();
  });
}

export const confirmationTexts = {
  expired: "OTP expired or not found. Request a new Gmail OTP.",
  exhausted: "Too many wrong OTP attempts. Request a new OTP.",
  wrong: "Incorrect OTP. Please try again.",
};
