/** Complaints, suggestions and wishes that shops send to the platform, and what its operator answers. */
import { and, desc, eq, inArray, or, sql } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { contains, containsPhone } from "../../db/contains.ts";
import { shopFeedbackRequest } from "../../db/schema.ts";
import { nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { sessionOf } from "../accounts/sessions.ts";
import { type Call, created, refuse } from "../http/route.ts";
import { cutText, limitForms, notesLength } from "./forms.ts";

type Feedback = typeof shopFeedbackRequest.$inferSelect;

const requestTypes = ["COMPLAINT", "SUGGESTION", "FEATURE_UPDATE"];
const priorities = ["LOW", "NORMAL", "HIGH", "URGENT"];
const statuses = ["NEW", "IN_PROGRESS", "PENDING", "IN_REVIEW", "PLANNED_FOR_UPDATE", "RESOLVED"];

/** Without a database, the newest first. */
let memoryFeedbackStore: Feedback[] = [];
/**
 * Beyond this number the oldest entries are dropped.
 */
const keptInMemory = 200;

/**
 * Gives the listed spelling, so "complaint" becomes "COMPLAINT". Anything unknown gives undefined,
 * which lets the caller choose a default or leave the field alone.
 */
const oneOf = (allowed: string[], value: unknown): string | undefined =>
  allowed.find((each) => each === cutText(value).toUpperCase());

/** Who writes for which shop; a stranger's form says it himself. */
async function resolveSessionContext(request: Call["request"]) {
  // Without a database everybody counts as a stranger, so `listOwnFeedback` is then empty for all.
  const signedIn = isDatabaseConfigured ? await sessionOf(request) : undefined;
  if (!signedIn) return undefined;
  const { session, account } = signedIn;
  const { user, memberships } = account;
  // The shop of the session comes first, then the person's first membership; with no membership
  // `place` stays undefined and the person's own phone and e-mail are used.
  const place = memberships.find(({ tenantId }) => tenantId === session.tenantId) ?? memberships[0];
  return {
    userId: user.id,
    tenantId: place?.tenantId ?? session.tenantId,
    shopName: place?.tenant.tradeName || place?.tenant.legalName,
    ownerName: user.fullName,
    mobile: place?.tenant.phone || user.phoneNumber,
    email: place?.tenant.email || user.email,
    city: place?.tenant.address,
    memberTenantIds: memberships.map(({ tenantId }) => tenantId),
  };
}

export async function sendFeedback({ body, request }: Call) {
  const context = await resolveSessionContext(request);
  const message = cutText(body.message, 10_000);
  // Measured after `cutText`, so surrounding spaces do not help. It also stands before
  // `limitForms`, so a message that is too short does not use up the sender's allowance.
  if (message.length < 5) {
    const hint = "Please describe your issue, suggestion, or feature request (at least 5 characters).";
    refuse(400, "VALIDATION_ERROR", hint);
  }
  await limitForms("feedback", request);
  const screenshot = typeof body.screenshotDataUrl === "string" ? body.screenshotDataUrl : "";
  // A shop named in the form counts only if the sender is a member of it. Otherwise the session's
  // shop is used, and a stranger's feedback gets null.
  const isOwnShop = context?.memberTenantIds.some((id) => id === body.tenantId);
  const now = new Date(nowMs());
  // Typed values go before those of the session, and `||` lets an empty field fall through to the
  // next source and finally to a fixed text.
  const given = {
    tenantId: (isOwnShop ? cutText(body.tenantId) : context?.tenantId) ?? null,
    userId: context?.userId ?? null,
    shopName: cutText(body.shopName || context?.shopName, 120) || "Quenvo Shop",
    ownerName: cutText(body.ownerName || context?.ownerName, 120) || "Shop Owner",
    mobile: cutText(body.mobile || context?.mobile, 30) || "Not Provided",
    email: cutText(body.email) || context?.email || null,
    city: cutText(body.city) || context?.city || null,
    requestType: oneOf(requestTypes, body.requestType) ?? "FEATURE_UPDATE",
    category: cutText(body.category ?? "BILLING_POS", 60) || "OTHER",
    priority: oneOf(priorities, body.priority) ?? "NORMAL",
    subject: cutText(body.subject, 160) || null,
    message,
    screenshotDataUrl: screenshot.startsWith("data:image/") ? screenshot.slice(0, 600_000) : null,
    status: "PENDING",
    createdAt: now,
    updatedAt: now,
  };
  if (!isDatabaseConfigured) {
    const kept = { ...given, id: newId("fb", 8), adminReply: null, reviewedBy: null, reviewedAt: null };
    // New entries go to the front, which keeps the list newest first and makes the cut fall on the
    // oldest.
    memoryFeedbackStore = [kept, ...memoryFeedbackStore].slice(0, keptInMemory);
    return created({ request: kept });
  }
  const [kept] = await db.insert(shopFeedbackRequest).values(given).returning();
  const thanks = "Aapki Shikayat / Sujhav / Update Request Vornaxa Super Admin team ko bhej di gayi hai.";
  return created({ request: kept, message: thanks });
}

export async function listOwnFeedback({ request, query }: Call) {
  const context = await resolveSessionContext(request);
  if (!context) return { requests: [] };
  // Someone with several shops may choose one of his own through the query; another's id is
  // ignored.
  const tenantId = context.memberTenantIds.find((id) => id === query.tenantId) ?? context.tenantId;
  // Also finds what the person sent himself for another shop. Without a shop the first condition
  // is undefined, which `or` leaves out.
  const isOwn = or(
    tenantId ? eq(shopFeedbackRequest.tenantId, tenantId) : undefined,
    eq(shopFeedbackRequest.userId, context.userId),
  );
  const requests = await db.query.shopFeedbackRequest.findMany({
    columns: { screenshotDataUrl: false },
    where: isOwn,
    orderBy: desc(shopFeedbackRequest.createdAt),
    limit: 50,
  });
  return { requests };
}

export async function listFeedback({ query }: Call) {
  // "all" in any letter case and a missing value both become an empty text, which means no filter.
  const wanted = (value = "") => (value.toUpperCase() === "ALL" ? "" : value.toUpperCase());
  const status = wanted(query.status);
  const type = wanted(query.type);
  const typed = (query.q ?? "").trim();
  if (!isDatabaseConfigured) {
    const holds = ({ shopName, ownerName, mobile, message }: Feedback) =>
      [shopName, ownerName, mobile, message].some((text) => text.toLowerCase().includes(typed.toLowerCase()));
    const isWanted = (each: Feedback) =>
      (!status || each.status === status) && (!type || each.requestType === type) && holds(each);
    return { requests: memoryFeedbackStore.filter(isWanted) };
  }
  const { shopName, ownerName, mobile, city, message, requestType, createdAt } = shopFeedbackRequest;
  // Reads only the length of each picture, not the picture, so that `withScreenshots` can choose
  // before anything large is loaded.
  const requests = await db.query.shopFeedbackRequest.findMany({
    columns: { screenshotDataUrl: false },
    extras: {
      screenshotLength: sql<number>`coalesce(length(${shopFeedbackRequest.screenshotDataUrl}), 0)`.as("shot_length"),
    },
    where: and(
      query.id ? eq(shopFeedbackRequest.id, query.id) : undefined,
      status ? eq(shopFeedbackRequest.status, status) : undefined,
      type ? eq(requestType, type) : undefined,
      typed
        ? or(
            ...[shopName, ownerName, mobile, city, message].map((column) => contains(column, typed)),
            containsPhone(mobile, typed),
          )
        : undefined,
    ),
    orderBy: desc(createdAt),
    limit: 200,
  });
  return { requests: await withScreenshots(requests) };
}

/** Two hundred of them would be an answer of 120 MB: the newest come along, an older one when it is asked for by `id`. */
const mostPictures = 4_000_000;

/**
 * Expects the newest first and hands out the room in that order. `screenshotLength` serves only
 * for this choice and is taken out of the answer.
 */
async function withScreenshots<T extends { id: string; screenshotLength: number }>(requests: T[]) {
  let room = mostPictures;
  const ids = requests.flatMap(({ id, screenshotLength: length }) => {
    // A picture that does not fit is passed over without ending the search. After six of 599,022
    // there are 405,868 left: a seventh is skipped, but a later one of 100,000 still comes along.
    if (length === 0 || length > room) return [];
    room -= length;
    return [id];
  });
  const { id, screenshotDataUrl } = shopFeedbackRequest;
  const found = ids.length
    ? await db.select({ id, screenshotDataUrl }).from(shopFeedbackRequest).where(inArray(id, ids))
    : [];
  const pictures = new Map(found.map((each) => [each.id, each.screenshotDataUrl]));
  // `hasScreenshot` with a null picture tells the reader to ask again by `id`. A single one fits,
  // since `sendFeedback` cuts pictures at 600,000.
  return requests.map(({ screenshotLength, ...request }) => ({
    ...request,
    screenshotDataUrl: pictures.get(request.id) ?? null,
    hasScreenshot: screenshotLength > 0,
  }));
}

export async function answerFeedback({ params, body }: Call) {
  const now = new Date(nowMs());
  // Spreading undefined or false adds no key, so an unknown status or an absent reply leaves the
  // stored value. A reply that is sent but empty clears it to null. The reviewer and the times are
  // set in any case.
  const changes = {
    ...(oneOf(statuses, body.status) && { status: oneOf(statuses, body.status) }),
    ...(body.adminReply !== undefined && { adminReply: cutText(body.adminReply, notesLength) || null }),
    reviewedBy: cutText(body.reviewedBy) || "Super Admin",
    reviewedAt: now,
    updatedAt: now,
  };
  const missing = () => refuse(404, "NOT_FOUND", "Feedback request not found.");
  if (!isDatabaseConfigured) {
    const kept = memoryFeedbackStore.find(({ id }) => id === params.id) ?? missing();
    // Changes the entry inside the store itself, so nothing has to be written back.
    return { request: Object.assign(kept, changes) };
  }
  const [kept] = await db
    .update(shopFeedbackRequest)
    .set(changes)
    .where(eq(shopFeedbackRequest.id, params.id!))
    .returning();
  // An id that matches no row updates nothing and returns none, which is how a missing request is
  // noticed without a query beforehand.
  return kept ? { request: kept, message: `Updated request status to ${kept.status}.` } : missing();
}
