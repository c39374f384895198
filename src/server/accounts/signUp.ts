/** A shop and its owner: made in one step at sign-up, or completed after a first sign-in by Google or code. */
import { normalizeShopCategory } from "../../config/industryRegistry/shopCategories.ts";
import { isDatabaseConfigured } from "../../db/client.ts";
import { isTaken } from "../../db/failures.ts";
import { clientAddress, countedAddress, isThisMachine } from "../http/clientAddress.ts";
import { type Call, created, refuse } from "../http/route.ts";
import { formatAuthResponse, signIn } from "./authResponse.ts";
import { isAllowedAgain } from "./guessing.ts";
import { firstText, isUsableRegisteredEmail, normalizeEmailIdentifier, normalizeIndianPhone } from "./identifiers.ts";
import { isNewContact, proveOneself } from "./proof.ts";
import { makeTenantSlug, mapIndustryToTenantType, normalizeSignupSource, provisionShopFor } from "./provisioning.ts";
import { hashStaffPassword } from "./secrets.ts";
import { currentMembership } from "./sessions.ts";
import { accounts, type User } from "./store.ts";

export async function signUp({ body, request }: Call) {
  const shopName = firstText(body, "shopName", "businessName");
  const ownerName = firstText(body, "ownerName", "fullName");
  const phone = normalizeIndianPhone(firstText(body, "phoneNumber", "phone"));
  const email = normalizeEmailIdentifier(firstText(body, "email"));
  const city = firstText(body, "city", "cityArea", "address");
  const businessCategory = firstText(body, "businessCategory");
  const password = firstText(body, "password");
  const signupSource = normalizeSignupSource(body.signupSource);
  const check = (isGood: unknown, message: string) => isGood || refuse(400, "VALIDATION_ERROR", message);
  check(shopName.length >= 2, "Shop Name is required.");
  check(ownerName.length >= 2, "Owner Name is required.");
  check(phone, "Enter a valid 10-digit Mobile Number.");
  check(isUsableRegisteredEmail(email), "Enter a valid Gmail / Email address.");
  check(city.length >= 2, "City / Area is required.");
  check(businessCategory, "Please select a Business Category.");
  check(password.length >= 6, "Password must be at least 6 characters long.");

  await requireQuietNetwork(request);
  if (await accounts().isTaken({ email, phone })) refuseKnownAccount();
  const owner = {
    email,
    phoneNumber: phone,
    // Nothing can check a password without a database.
    passwordHash: isDatabaseConfigured ? await hashStaffPassword(password) : null,
    authProvider: "PASSWORD",
    fullName: ownerName,
    onboardingCompleted: true,
    signupSource,
  };
  const shop = {
    slug: makeTenantSlug(shopName),
    legalName: shopName,
    tradeName: shopName,
    industryType: mapIndustryToTenantType(businessCategory),
    businessCategory,
    phone,
    email,
    address: city,
    signupSource,
    onboardingCompleted: true,
  };
  const account = await accounts()
    .addOwner(owner, shop)
    .catch((error) => {
      // The same form sent twice at once: the database let only one of them through.
      if (isTaken(error)) refuseKnownAccount();
      throw error;
    });
  return created(await signIn(request, account.user, account.memberships[0]!, { isNewUser: true }));
}

const shopsAtOnce = 30;

/** More than a class of shopkeepers opens together. A proxy of this machine that names nobody stands for everybody. */
async function requireQuietNetwork(request: Call["request"]): Promise<void> {
  if (isThisMachine(clientAddress(request))) return;
  if (await isAllowedAgain(`sign-ups from ${countedAddress(request)}`, shopsAtOnce)) return;
  const message = `${shopsAtOnce} shops were opened from your network just now. Please try again in ten minutes.`;
  refuse(429, "TOO_MANY_SIGNUPS", message);
}

function refuseKnownAccount(): never {
  refuse(409, "ACCOUNT_EXISTS", "An account with this Mobile Number or Gmail already exists.");
}

export async function completeOnboarding(call: Call) {
  const { body, signedIn } = call;
  const fullName = firstText(body, "fullName");
  const phone = normalizeIndianPhone(firstText(body, "phoneNumber", "phone"));
  const email = firstText(body, "email").toLowerCase();
  const shopName = firstText(body, "shopName", "businessName");
  const chosen = body.businessCategory === undefined ? "Kirana / Retail" : firstText(body, "businessCategory");
  if (!fullName || !phone || !email.includes("@") || !shopName || !chosen) {
    const message = "Full Name, valid Mobile Number, Gmail Address, Shop Name, and Business Category are all required.";
    refuse(400, "VALIDATION_ERROR", message);
  }

  const current = currentMembership(signedIn);
  if (current && current.role.code !== "OWNER") {
    refuse(403, "OWNER_ONLY", "Only the Shop Owner can complete the shop set-up.");
  }
  const { user: person } = signedIn.account;
  const isNewHere = [person, current?.tenant].some((known) => known && isNewContact(email, known.email));
  if (person.onboardingCompleted && (isNewHere || isNewContact(phone, person.phoneNumber))) {
    await proveOneself(call, signedIn);
  }
  const signupSource =
    body.signupSource === undefined ? {} : { signupSource: normalizeSignupSource(body.signupSource) };
  const user = await accounts().changeUser(person.id, {
    ...(await untakenContacts(person, email, phone)),
    fullName,
    onboardingCompleted: true,
    ...signupSource,
  });

  const settled = current?.tenant.onboardingCompleted ? current.tenant.businessCategory : null;
  if (settled && normalizeShopCategory(settled) !== normalizeShopCategory(chosen)) {
    const message = "Business Category is permanently locked after signup and cannot be modified.";
    refuse(403, "CATEGORY_LOCKED", message);
  }
  const category = settled || chosen;
  const wishes = { businessName: shopName, businessCategory: category, ...signupSource };
  const membership = current ?? (await provisionShopFor(signedIn, wishes)).membership;
  const tenant = await accounts().changeTenant(membership.tenantId, {
    legalName: shopName,
    tradeName: shopName,
    phone,
    email,
    businessCategory: category,
    industryType: mapIndustryToTenantType(category),
    onboardingCompleted: true,
    ...signupSource,
  });
  return formatAuthResponse({
    token: signedIn.token,
    expiresAt: signedIn.session.expiresAt.toISOString(),
    user,
    membership: { ...membership, tenant },
  });
}

/** An e-mail or phone that another person signs in with stays theirs; the rest of the form is still saved. */
async function untakenContacts(user: User, email: string, phone: string) {
  const [isEmailTaken, isPhoneTaken] = await Promise.all([
    accounts().isTaken({ email }, user.id),
    accounts().isTaken({ phone }, user.id),
  ]);
  return newContacts(user, isEmailTaken ? "" : email, isPhoneTaken ? "" : phone);
}

/** What to store for new contacts; a new address has still to be proven. "" leaves the old one, and so does a staff login. */
export function newContacts(user: User, typedEmail: string, phone: string): Partial<User> {
  const email = isUsableRegisteredEmail(typedEmail) ? typedEmail : "";
  return {
    ...(email && { email }),
    ...(email && email !== user.email?.toLowerCase() && { emailVerifiedAt: null }),
    ...(phone && { phoneNumber: phone }),
  };
}
