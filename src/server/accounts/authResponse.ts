/** The one answer of every sign-in; the page keeps it as its session. */
import type { Request } from "express";
import { ALL_STAFF_MODULE_KEYS, isAdminRoleCode, sanitizeAllowedModules } from "../../shared/staffModules.ts";
import { createPersistedSession, knownAs, liveMemberships, titleOf } from "./sessions.ts";
import { accounts, type Membership, type SignedIn, type Tenant, type User } from "./store.ts";

interface SignIn {
  token: string;
  expiresAt: string;
  isNewUser?: boolean;
  user: User;
  membership: Membership;
}

export function formatAuthResponse({ token, expiresAt, isNewUser = false, user, membership }: SignIn) {
  const { tenant, role } = membership;
  const isStaff = !isAdminRoleCode(role.code);
  const { fullName, phoneNumber, email } = knownAs(user, membership);
  return {
    success: true,
    token,
    expiresAt,
    isNewUser,
    user: {
      id: user.id,
      email,
      phoneNumber,
      name: fullName,
      fullName,
      avatarUrl: user.avatarUrl,
      authProvider: user.authProvider,
      role: role.code,
      staffTitle: titleOf(membership) || null,
      allowedModules: isStaff
        ? sanitizeAllowedModules(membership.allowedModules, role.code)
        : [...ALL_STAFF_MODULE_KEYS],
      // Setting up a shop is its owner's task; staff go straight to work.
      onboardingCompleted: isStaff || tenant.onboardingCompleted || user.onboardingCompleted,
      signupSource: user.signupSource || "WEB",
    },
    tenant: shopOf(tenant, isStaff),
  };
}

function shopOf(tenant: Tenant, isStaff: boolean) {
  const name = tenant.tradeName || tenant.legalName;
  return {
    id: tenant.id,
    slug: tenant.slug,
    name,
    legalName: tenant.legalName,
    tradeName: name,
    industryType: tenant.industryType,
    businessCategory: tenant.businessCategory || tenant.industryType,
    phone: tenant.phone,
    email: tenant.email,
    address: tenant.address ?? "",
    logoUrl: tenant.logoUrl,
    status: tenant.status,
    currencyCode: tenant.currencyCode,
    signupSource: tenant.signupSource || "WEB",
    createdAt: tenant.createdAt,
    onboardingCompleted: isStaff || tenant.onboardingCompleted,
  };
}

/** Opens a session in this shop and answers it. */
export async function signIn(
  request: Request,
  user: User,
  membership: Membership,
  { isNewUser = false, isShopOnly = false } = {},
) {
  const opened = await createPersistedSession(request, user.id, membership.tenantId, { isShopOnly });
  return formatAuthResponse({ ...opened, isNewUser, user, membership });
}

/** The session that a device already has, in one of its person's shops, with all of them to switch between. */
export async function sessionIn(tenantId: string, { token, session }: SignedIn, expiresAt = session.expiresAt) {
  const account = await accounts().findById(session.userId);
  const places = account ? liveMemberships(account, session) : [];
  const membership = places.find((place) => place.tenantId === tenantId);
  if (!account || !membership) throw new Error("This shop was closed a moment ago. Please try again.");
  return {
    ...formatAuthResponse({ token, expiresAt: expiresAt.toISOString(), user: account.user, membership }),
    memberships: shopsOf(places, tenantId),
  };
}

const shopsOf = (places: Membership[], currentId: string) =>
  places.map(({ tenant, role, status }) => ({
    businessId: tenant.id,
    businessName: tenant.tradeName || tenant.legalName,
    legalName: tenant.legalName,
    businessCategory: tenant.businessCategory || tenant.industryType,
    role: role.code,
    status,
    logoUrl: tenant.logoUrl,
    isCurrent: tenant.id === currentId,
  }));
