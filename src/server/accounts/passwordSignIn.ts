/** Sign-in with a login id and a password, or the four-digit PIN of a staff member, which is a short password. */
import { and, asc, eq, inArray, isNull, or, type SQL, sql } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { tenant, tenantMember, user } from "../../db/schema.ts";
import { type Call, refuse } from "../http/route.ts";
import { signIn } from "./authResponse.ts";
import { endsInPhone, findOwn, memberships, sameText, toAccount } from "./databaseStore.ts";
import { countingGuesses, type Guess } from "./guessing.ts";
import { firstText, readIdentifier, typedPhone } from "./identifiers.ts";
import type { Door, Identifier } from "./records.ts";
import { verifyStaffPassword } from "./secrets.ts";
import { isTeamMember } from "./sessions.ts";
import type { Account, Membership } from "./store.ts";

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

  const shopIds = await findShops(shopCode);
  const proven = await countingGuesses(request, (guess) =>
    proveAccount(identifier, secret, shopIds, staffLoginOnly, guess),
  );
  const { user: person } = proven.account;
  if (person.status !== "ACTIVE") {
    refuse(403, "ACCOUNT_SUSPENDED", "Your account is not active. Contact your Shop Admin.");
  }

  const places = proven.places.filter(matchesShop(shopIds));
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
  return signIn(request, person, place, { isShopOnly: proven.isShopOnly });
}

/** An account, and the places in shops that its person's secret opened: one place when a shop had given it. */
interface Proven {
  account: Account;
  places: Membership[];
  isShopOnly: boolean;
}

type Try = (door: Door, passwordHash: string | null, shop?: string | null) => Promise<boolean>;
/** Whether a place is what the caller wants to get into. */
type IsMeant = (place: Membership) => boolean;

/** Whom one shop has paused still works in the other. */
const activeFirst = (places: Membership[]): Membership[] => {
  const isPaused = ({ status }: Membership) => Number(status !== "ACTIVE");
  return places.toSorted((a, b) => isPaused(a) - isPaused(b));
};

async function openedBy(isRight: Try, account: Account, isMeant: IsMeant): Promise<Proven | undefined> {
  const { user, memberships } = account;
  const owned = memberships.find((place) => !isTeamMember(place))?.tenantId ?? null;
  const isOwn = await isRight({ userId: user.id, tenantId: null }, user.passwordHash, owned);
  const places = activeFirst(memberships.filter((place) => !place.needsShopPassword));
  if (isOwn && places.some(isMeant)) return { account, places, isShopOnly: false };
  for (const place of activeFirst(memberships.filter(isMeant))) {
    if (await isRight(place, place.passwordHash)) return { account, places: [place], isShopOnly: true };
  }
  return isOwn ? { account, places, isShopOnly: false } : undefined;
}

/**
 * Many people are called Raju, and many PINs are 1234. Whose own login id, phone or e-mail it is comes first; a name
 * or a shop opens an account only when the secret fits a single one, so that nobody lands in a stranger's shop.
 */
async function proveAccount(
  identifier: Identifier,
  secret: string,
  shopIds: string[] | undefined,
  staffLoginOnly: boolean,
  guess: Guess,
): Promise<Proven> {
  const say = staffLoginOnly ? texts.staff : texts.owner;
  let refusal: unknown;
  let doors = 0;
  // Where one door has no tries left, the secret may still open another one behind the same name.
  const isRight: Try = async (door, hash, shop) => {
    if (!hash) return false;
    try {
      if (++doors > mostDoors) refuseSeveral();
      return await guess(door, () => verifyStaffPassword(secret, hash), shop);
    } catch (error) {
      refusal ??= error;
      return false;
    }
  };
  // A worker's own shop may have the same password as his job, and whoever has his number now may have chosen it.
  const isMeant: IsMeant = (place) => matchesShop(shopIds)(place) && (!staffLoginOnly || isTeamMember(place));
  const tryAt = (account: Account) => openedBy(isRight, account, isMeant);
  const own = await findOwn(identifier);
  const named = await findByAnyName(identifier, shopIds);
  const isHere = own && (!shopIds || own.memberships.some(matchesShop(shopIds)));
  // Outside the wanted shop, the right password is answered with the shop's mismatch.
  const isAsked = own && !own.user.deletedAt && (isHere || named.length === 0);
  let elsewhere = isAsked ? await tryAt(own) : undefined;
  if (elsewhere?.places.some(isMeant)) return elsewhere;

  const others = named.filter(({ user }) => !user.deletedAt && user.id !== own?.user.id);
  // "cashier" and a PIN would be a try at the cashiers of 25 shops.
  const areStrangers = identifier.kind === "name" && secret.length < shortestPassword && !workTogether(others);
  const proven: Proven[] = [];
  for (const account of areStrangers ? [] : others) {
    const found = await tryAt(account);
    if (found?.places.some(isMeant)) proven.push(found);
    else elsewhere ??= found;
  }
  if (proven.length > 1 || (areStrangers && !isAsked)) refuseSeveral();
  const opened = proven[0] ?? elsewhere;
  if (opened) return opened;
  if (refusal) throw refusal;
  const first = isAsked ? own : others[0];
  if (first) {
    const hasPassword = first.user.passwordHash || first.memberships.some((place) => place.passwordHash);
    if (!hasPassword) refuse(401, "PASSWORD_NOT_SET", say.noPassword);
    refuse(401, "INVALID_CREDENTIALS", say.wrong);
  }
  if (own || named.length > 0) {
    const message = "This account has been moved to Recycle Bin by Super Admin. Contact support to restore.";
    refuse(403, "ACCOUNT_DELETED", message);
  }
  return refuse(401, "INVALID_CREDENTIALS", say.unknown);
}

function refuseSeveral(): never {
  const message = "Several people have this name. Sign in with your mobile number, or enter your Shop Code too.";
  refuse(409, "SHOP_CODE_NEEDED", message);
}

/** A whole team, each with an account of his own. Any number of shops may write down the same number. */
const mostDoors = 50;

/** What is shorter is a staff member's PIN. */
const shortestPassword = 6;

/** Whether one shop has all of them in its team. */
function workTogether([first, ...others]: Account[]): boolean {
  if (!first) return true;
  const isIn = (tenantId: string) => (account: Account) => account.memberships.some(matchesShop([tenantId]));
  return others.length === 0 || first.memberships.some(({ tenantId }) => others.every(isIn(tenantId)));
}

/** Everybody the name may stand for, the oldest accounts first; of the named shops only, when there are any. */
async function findByAnyName({ kind, key, text }: Identifier, shopIds?: string[]): Promise<Account[]> {
  const isMeant = {
    email: () =>
      or(sameText(user.email, key), worksInShop(or(sameText(tenantMember.email, key), sameText(tenant.email, key)))),
    phone: () => or(endsInPhone(user.phoneNumber, key), worksInShop(endsInPhone(tenantMember.phoneNumber, key))),
    name: () =>
      or(
        sameText(user.username, text),
        sameText(user.fullName, text),
        sql`starts_with(lower(${user.email}), ${`${key}@`})`,
        worksInShop(
          or(sameText(tenantMember.staffTitle, text), sameText(tenant.slug, text), sameText(tenant.tradeName, text)),
        ),
      ),
  }[kind]();
  const found = await db.query.user.findMany({
    where: and(isMeant, shopIds && worksInShop(inArray(tenant.id, shopIds))),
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

/** People name their shop by its id, slug, phone, e-mail or name; unnamed, any shop is meant. */
async function findShops(shopCode: string): Promise<string[] | undefined> {
  if (!shopCode) return undefined;
  const phone = typedPhone(shopCode);
  const found = await db
    .select({ id: tenant.id })
    .from(tenant)
    .where(
      and(
        isNull(tenant.deletedAt),
        or(
          ...[tenant.id, tenant.slug, tenant.tradeName].map((name) => sameText(name, shopCode)),
          shopCode.includes("@") ? sameText(tenant.email, shopCode) : undefined,
          phone ? endsInPhone(tenant.phone, phone) : undefined,
        ),
      ),
    );
  return found.map(({ id }) => id);
}

const matchesShop =
  (shopIds: string[] | undefined) =>
  ({ tenantId }: Membership): boolean =>
    !shopIds || shopIds.includes(tenantId);
