/** Sign-in with a Google account; the first one also makes the person's shop. */
import { isTaken } from "../../db/failures.ts";
import { nowMs } from "../../shared/clock.ts";
import { type Call, refuse } from "../http/route.ts";
import { settings } from "../settings.ts";
import { signIn } from "./authResponse.ts";
import { firstText } from "./identifiers.ts";
import { newShopFor, normalizeSignupSource, provisionShopForUser, type ShopWishes } from "./provisioning.ts";
import { type Account, accounts, type User } from "./store.ts";

export const authConfig = () => ({
  googleClientId: settings.googleClientId,
  googleEnabled: settings.googleClientId !== "",
  otpSmsConfigured: settings.isSmsGatewayConfigured,
});

export async function signInWithGoogle({ body, request }: Call) {
  const { idToken } = body;
  if (!idToken || typeof idToken !== "string") refuse(400, "VALIDATION_ERROR", "Google idToken is required.");
  const profile = await readGoogleProfile(idToken);
  const wishes: ShopWishes = {
    businessName: firstText(body, "businessName"),
    businessCategory: firstText(body, "businessCategory"),
    industryType: firstText(body, "industryType"),
    signupSource: normalizeSignupSource(body.signupSource),
  };

  const findKnown = () => accounts().findByGoogle(profile.googleSub, profile.email);
  let known = await findKnown();
  if (!known) {
    const person = {
      ...profile,
      authProvider: "GOOGLE",
      signupSource: wishes.signupSource,
      emailVerifiedAt: new Date(nowMs()),
    };
    const made = await accounts()
      .addOwner(person, newShopFor({ ...profile, phoneNumber: null }, wishes))
      .catch((error) => {
        if (!isTaken(error)) throw error;
      });
    if (made) return signIn(request, made.user, made.memberships[0]!, { isNewUser: true });
    // The same first sign-in from two windows at once: the other one made the account.
    known = await findKnown();
    if (!known) throw new Error("Google authentication failed.");
  }
  if (known.user.status !== "ACTIVE") {
    refuse(403, "ACCOUNT_SUSPENDED", "Your account is suspended. Contact your Shop Admin or support.");
  }
  const user = await linkGoogle(known, profile);
  const { membership } = await provisionShopForUser(user, wishes);
  return signIn(request, user, membership);
}

interface GoogleProfile {
  googleSub: string;
  email: string;
  fullName: string;
  avatarUrl: string | null;
}

/** What Google says about an ID token; nothing when it never gave it out, or not lately. */
export async function askGoogle(idToken: string): Promise<Record<string, unknown> | undefined> {
  const answer = await fetch(`${settings.googleTokenInfoUrl}?id_token=${encodeURIComponent(idToken)}`, {
    signal: AbortSignal.timeout(10_000),
  });
  return answer.ok ? (((await answer.json()) ?? {}) as Record<string, unknown>) : undefined;
}

async function readGoogleProfile(idToken: string): Promise<GoogleProfile> {
  const token = await askGoogle(idToken);
  if (!token) refuse(401, "INVALID_GOOGLE_TOKEN", "Google token verification failed.");
  if (!settings.googleClientId || token.aud !== settings.googleClientId) {
    const message = "Google token audience does not match configured GOOGLE_CLIENT_ID.";
    refuse(401, "GOOGLE_CLIENT_MISMATCH", message);
  }
  const email = String(token.email ?? "").toLowerCase();
  if (!token.sub || !email || String(token.email_verified) !== "true") {
    refuse(401, "UNVERIFIED_GOOGLE_EMAIL", "Google account must have a verified email address.");
  }
  return {
    googleSub: String(token.sub),
    email,
    fullName: String(token.name || email.split("@")[0] || "Dukan Owner"),
    avatarUrl: token.picture ? String(token.picture) : null,
  };
}

/**
 * The first proof of an address ends what was set up without one: whoever signed up with somebody else's e-mail
 * knows that account's password, or linked their own Google account, and must not keep a way in.
 */
async function linkGoogle({ user }: Account, { googleSub, email, avatarUrl }: GoogleProfile): Promise<User> {
  const isFirstProof = !user.emailVerifiedAt && user.email?.toLowerCase() === email;
  if (isFirstProof) {
    await accounts().changeUser(user.id, { passwordHash: null });
    await accounts().removeSessionsOf(user.id);
  }
  return accounts().changeUser(user.id, {
    googleSub: isFirstProof ? googleSub : (user.googleSub ?? googleSub),
    avatarUrl: avatarUrl ?? user.avatarUrl,
    ...(isFirstProof && { emailVerifiedAt: new Date(nowMs()) }),
  });
}
