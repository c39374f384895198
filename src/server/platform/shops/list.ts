/** All live shops as the console lists them: whole, or page by page with the figures of everything that was found. */
import { and, asc, count, desc, eq, inArray, isNull, or, type SQL, sql } from "drizzle-orm";
import { CONSOLE_CATEGORIES, normalizeShopCategory } from "../../../config/industryRegistry/shopCategories.ts";
import { db, isDatabaseConfigured } from "../../../db/client.ts";
import { contains, containsPhone } from "../../../db/contains.ts";
import { role, tenant, tenantMember, user } from "../../../db/schema.ts";
import { extractCityFromAddress } from "../../../shared/address.ts";
import { findShopOwner } from "../../accounts/shopOwner.ts";
import type { Call } from "../../http/route.ts";

/** A shop with its people, the oldest first; a logo that is a picture and no address would outweigh all the rest. */
export const withPeople = {
  columns: { logoUrl: false },
  extras: {
    logoAddress: sql<string | null>`case when ${tenant.logoUrl} ilike 'data:%' then null else ${tenant.logoUrl} end`.as(
      "logo_address",
    ),
  },
  with: { members: { with: { user: true, role: true }, orderBy: asc(tenantMember.createdAt) } },
} as const;

export const readShop = async (tenantId: string) =>
  db.query.tenant.findFirst({ ...withPeople, where: eq(tenant.id, tenantId) });
export type ConsoleShop = NonNullable<Awaited<ReturnType<typeof readShop>>>;

export const nameOf = (shop: Pick<ConsoleShop, "tradeName" | "legalName">): string => shop.tradeName || shop.legalName;

export const categoryOf = ({
  businessCategory,
  industryType,
}: Pick<ConsoleShop, "businessCategory" | "industryType">) => normalizeShopCategory(businessCategory || industryType);

export function toListItem(shop: ConsoleShop) {
  const owner = findShopOwner(shop.members);
  const login = owner?.user;
  return {
    tenantId: shop.id,
    slug: shop.slug,
    ownerName: login?.fullName || "Merchant Owner",
    phoneNumber: login?.phoneNumber || shop.phone || "",
    email: login?.email || shop.email || "",
    loginId: owner?.staffTitle || login?.email || login?.phoneNumber || "",
    hasPassword: Boolean(login?.passwordHash),
    address: shop.address ?? "",
    city: extractCityFromAddress(shop.address),
    shopName: nameOf(shop),
    logoUrl: shop.logoAddress,
    businessCategory: categoryOf(shop),
    industryType: shop.industryType,
    platform: shop.signupSource === "DESKTOP_EXE" ? "Desktop .exe" : "Web",
    signupSource: shop.signupSource || login?.signupSource || "WEB",
    onboardingCompleted: shop.onboardingCompleted || Boolean(login?.onboardingCompleted),
    createdAt: shop.createdAt.toISOString(),
  };
}

/** Callers without `limit` get all shops in one answer, as long as that is one answer. */
const mostAtOnce = 5_000;

export async function listShops({ query }: Call) {
  if (!isDatabaseConfigured) return { count: 0, summary: await summarise(undefined), leads: [] };
  const limit = Math.min(Math.max(1, Math.trunc(Number(query.limit)) || mostAtOnce), mostAtOnce);
  const offset = Math.min(Math.max(0, Math.trunc(Number(query.offset)) || 0), Number.MAX_SAFE_INTEGER);
  const isFound = await looked(and(...(await conditionsOf(query))), query.q);
  const [summary, shops] = await Promise.all([
    summarise(isFound, query.limit !== undefined),
    db.query.tenant.findMany({ ...withPeople, where: isFound, orderBy: desc(tenant.createdAt), limit, offset }),
  ]);
  return { count: summary.totalSignups, summary, leads: shops.map(toListItem) };
}

/** A text is looked for in every shop once; what comes after asks only those that were found. */
async function looked(isFound: SQL | undefined, typed: string | undefined): Promise<SQL | undefined> {
  if (!typed?.trim()) return isFound;
  const found = await db.select({ id: tenant.id }).from(tenant).where(isFound).limit(mostAtOnce);
  if (found.length === mostAtOnce) return isFound;
  return inArray(
    tenant.id,
    found.map(({ id }) => id),
  );
}

async function conditionsOf({ q = "", city, category, platform }: Call["query"]): Promise<(SQL | undefined)[]> {
  const typed = q.trim();
  const isAll = (choice: string | undefined) => !choice || choice === "ALL";
  return [
    isNull(tenant.deletedAt),
    typed
      ? or(
          ...[tenant.tradeName, tenant.phone, tenant.email, tenant.address].map((column) => contains(column, typed)),
          containsPhone(tenant.phone, typed),
          inArray(tenant.id, shopsOfOwner(typed)),
        )
      : undefined,
    isAll(city) ? undefined : eq(tenant.city, city === notSpecified ? "" : city!),
    isAll(category) ? undefined : await isOfCategory(category!),
    isAll(platform) ? undefined : sql`(${tenant.signupSource} = 'DESKTOP_EXE') = ${platform === "DESKTOP_EXE"}`,
  ];
}

const shopsOfOwner = (typed: string) =>
  db
    .select({ id: tenantMember.tenantId })
    .from(user)
    .innerJoin(tenantMember, eq(tenantMember.userId, user.id))
    .innerJoin(role, eq(role.id, tenantMember.roleId))
    .where(
      and(
        eq(role.code, "OWNER"),
        or(
          ...[user.fullName, user.phoneNumber, user.email].map((column) => contains(column, typed)),
          containsPhone(user.phoneNumber, typed),
        ),
      ),
    );

/** Shops tell their trade in many ways; those that mean this label are few, and found by their texts. */
export async function isOfCategory(label: string): Promise<SQL> {
  const { businessCategory, industryType } = tenant;
  const ways = await db.selectDistinct({ businessCategory, industryType }).from(tenant).where(isNull(tenant.deletedAt));
  const meant = ways.filter((way) => categoryOf(way) === label);
  const isOne = meant.map((way) =>
    and(sql`${businessCategory} is not distinct from ${way.businessCategory}`, eq(industryType, way.industryType)),
  );
  return or(...isOne) ?? sql`false`;
}

const notSpecified = "Not Specified";

async function summarise(isFound: SQL | undefined, withCities = false) {
  const { businessCategory, industryType, signupSource, city } = tenant;
  const groups = isFound
    ? await db
        .select({ businessCategory, industryType, signupSource, shops: count() })
        .from(tenant)
        .where(isFound)
        .groupBy(businessCategory, industryType, signupSource)
    : [];
  const categoryCounts: Record<string, number> = Object.fromEntries(CONSOLE_CATEGORIES.map((label) => [label, 0]));
  let totalSignups = 0;
  let desktopExeSignups = 0;
  for (const group of groups) {
    const label = categoryOf(group);
    categoryCounts[label] = (categoryCounts[label] ?? 0) + group.shops;
    totalSignups += group.shops;
    if (group.signupSource === "DESKTOP_EXE") desktopExeSignups += group.shops;
  }
  const summary = { totalSignups, desktopExeSignups, webSignups: totalSignups - desktopExeSignups, categoryCounts };
  if (!withCities) return summary;
  const cities = await db
    .select({ city, shops: count() })
    .from(tenant)
    .where(isFound)
    .groupBy(city)
    .orderBy(sql`${city} = ''`, desc(count()), asc(city))
    .limit(mostCities);
  return { ...summary, cityCounts: Object.fromEntries(cities.map(({ city, shops }) => [city || notSpecified, shops])) };
}
const mostCities = 300;
