/** Sign-in with a login id and a password, or the four-digit PIN of a staff member, which is a short password. */
import { and, asc, eq, inArray, isNull, or, type SQL, sql } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { tenant, tenantMember, user } from "../../db/schema.ts";
import { last10 } from "../../shared/phones.ts";
import { clientAddress } from "../http/clientAddress.ts";
import { type Call, refuse } from "../http/route.ts";
import { signIn } from "./authResponse.ts";
import { memberships, sameText, toAccount } from "./databaseStore.ts";
import { countingGuesses } from "./guessing.ts";
import { firstText, type Identifier, isSamePhone, normalizeIndianPhone, readIdentifier } from "./identifiers.ts";
import { verifyStaffPassword } from "./secrets.ts";
import { isTeamMember } from "./sessions.ts";
import type { Account, Tenant } from "./store.ts";

const texts = {
  staff: {
    unknown: "Invalid Staff Login ID or Password/PIN. Check your credentials or ask your Shop Admin.",
    noPassword: "Staff password is not set yet. Ask your Shop Admin to set a password.",
    wrong: "Invalid Staff Login ID or Password/PIN. Check your credentials or ask your Shop Admin.",
  },
  owner: {
    unknown: "No shop account found with this Username, Gmail ID, or Mobile Number.",
    noPassword: "Password is not set for this account yet. Sign in with OTP / Google",
    wrong: "Incorrect password. Please check and try again",
  },
};

export async function handlePasswordAndStaffLogin({ body, request }: Call, staffLoginOnly: boolean) {
  const identifier = readIdentifier(firstText(body, "identifier", "staffUsername", "email", "phone"));
  const shopCode = firstText(body, "shopIdentifier", "shopCode", "shopPhone");
  const secret = firstText(body, "password", "pin");
  if (!identifier) refuse(400, "VALIDATION_ERROR", "Enter a valid Staff Mobile Number, Email ID, or Staff Name/ID.");
  if (!secret) refuse(400, "VALIDATION_ERROR", "Password or 4-digit PIN is required.");
  if (!isDatabaseConfigured) refuse(503, "DB_UNAVAILABLE", "PostgreSQL database is required for password login.");

  const isWantedShop = matchesShop(shopCode);
  const account = await countingGuesses(identifier.key, clientAddress(request), async () =>
    proveAccount(await findCandidates(identifier), secret, isWantedShop, staffLoginOnly),
  );
  const { user: person } = account;
  if (person.status !== "ACTIVE") {
    refuse(403, "ACCOUNT_SUSPENDED", "Your account is not active. Contact your Shop Admin.");
  }

  const places = account.memberships.filter((place) => isWantedShop(place.tenant));
  if (shopCode && places.length === 0) {
    const message = "Shop Mobile / Code did not match this account. Check the Shop Code from your Owner.";
    refuse(404, "SHOP_MISMATCH", message);
  }
  const place = staffLoginOnly
    ? places.find(isTeamMember)
    : (places.find(({ role }) => role.code === "OWNER") ?? places[0]);
  if (!place && staffLoginOnly) {
    refuse(404, "STAFF_INVITE_NOT_FOUND", "No staff account found for this Shop & Login ID.");
  }
  if (!place) refuse(404, "MEMBERSHIP_NOT_FOUND", "No active shop membership found for this account.");
  if (place.status !== "ACTIVE") {
    refuse(403, "STAFF_SUSPENDED", "Your staff access has been suspended by the Shop Admin.");
  }
  return signIn(request, person, place);
}

/** Of several people with one name, the secret tells who is signing in. */
async function proveAccount(
  candidates: Account[],
  secret: string,
  isWantedShop: (shop: Tenant) => boolean,
  staffLoginOnly: boolean,
): Promise<Account> {
  const say = staffLoginOnly ? texts.staff : texts.owner;
  const living = candidates.filter(({ user }) => !user.deletedAt);
  const inShop = living.filter((account) => account.memberships.some(({ tenant }) => isWantedShop(tenant)));
  // People outside the wanted shop come last: their right password is answered with the shop's mismatch.
  for (const account of new Set([...inShop, ...living])) {
    if (await verifyStaffPassword(secret, account.user.passwordHash)) return account;
  }
  const [first] = living;
  if (first) {
    if (!first.user.passwordHash) refuse(401, "PASSWORD_NOT_SET", say.noPassword);
    refuse(401, "INVALID_CREDENTIALS", say.wrong);
  }
  if (candidates.length > 0) {
    const message = "This account has been moved to Recycle Bin by Super Admin. Contact support to restore.";
    refuse(403, "ACCOUNT_DELETED", message);
  }
  return refuse(401, "INVALID_CREDENTIALS", say.unknown);
}

async function findCandidates({ kind, key, text }: Identifier): Promise<Account[]> {
  const found = await db.query.user.findMany({
    where: {
      email: () => or(sameText(user.email, key), worksInShop(sameText(tenant.email, key))),
      phone: () => sql`right(${user.phoneNumber}, 10) = ${last10(key)}`,
      name: () =>
        or(
          sameText(user.username, text),
          sameText(user.fullName, text),
          sql`starts_with(lower(${user.email}), ${`${key}@`})`,
          worksInShop(
            or(sameText(tenantMember.staffTitle, text), sameText(tenant.slug, text), sameText(tenant.tradeName, text)),
          ),
        ),
    }[kind](),
    with: memberships,
    orderBy: asc(user.createdAt),
    limit: { email: 15, phone: undefined, name: 25 }[kind],
  });
  return found.map(toAccount);
}

const worksInShop = (isMeant: SQL | undefined): SQL =>
  inArray(
    user.id,
    db
      .select({ userId: tenantMember.userId })
      .from(tenantMember)
      .innerJoin(tenant, eq(tenant.id, tenantMember.tenantId))
      .where(and(isNull(tenant.deletedAt), isMeant)),
  );

/** Whether a shop is the one that the person named by its id, slug, phone, e-mail or name; unnamed, any shop is. */
export function matchesShop(shopCode: string): (shop: Tenant | null | undefined) => boolean {
  if (!shopCode) return () => true;
  const code = shopCode.toLowerCase();
  const names = (shop: Tenant) => [shop.id, shop.slug, shop.tradeName, ...(code.includes("@") ? [shop.email] : [])];
  const phone = normalizeIndianPhone(shopCode);
  return (shop) =>
    !!shop && (names(shop).some((name) => name?.toLowerCase() === code) || (!!phone && isSamePhone(shop.phone, phone)));
}
