/** The shop's Google reviews: listed, fetched from Google, noted by hand, and answered. */
import { dayMs } from "../../shared/clock.ts";
import { isAllowedAgain } from "../accounts/guessing.ts";
import { firstText } from "../accounts/identifiers.ts";
import { type Call, created, type Route, refuse, routesOf } from "../http/route.ts";
import { mayAsk } from "../paidKeys.ts";
import {
  addTenantGbpReview,
  getTenantGbpReviews,
  replyToTenantGbpReview,
  syncTenantGbpReviews,
} from "../reviews/index.ts";
import { settings } from "../settings.ts";
import { getTenantWhatsAppButtonConfig } from "../whatsapp/config.ts";
import { getLiveShopProfileForWhatsApp } from "../whatsapp/index.ts";

const route = routesOf("/api/tenants/gbp", "tenant");

export const reviewRoutes: Route[] = [
  route("GET /reviews", "GBP_REVIEWS_FAILED", list),
  route("POST /reviews/sync", "GBP_SYNC_FAILED", sync),
  route("POST /reviews", "GBP_REVIEW_ADD_FAILED", add),
  route("POST /reviews/:reviewId/reply", "GBP_REPLY_FAILED", reply),
];

async function list({ tenant: { tenantId } }: Call) {
  const config = await getTenantWhatsAppButtonConfig(tenantId);
  const gbpBusinessName = await reviewNameOf(tenantId);
  return {
    ...(await getTenantGbpReviews(tenantId, gbpBusinessName)),
    gbpConfig: {
      gbpReviewLink: config.gbpReviewLink ?? "",
      gbpPlaceId: config.gbpPlaceId ?? "",
      gbpBusinessName,
      autoIncludeGbpReviewInBill: config.autoIncludeGbpReviewInBill,
    },
  };
}

/** Google answers on the operator's account, unless the shop brings a key of its own. */
const fetchesPerDay = 24;

async function sync({ tenant: { tenantId }, body, request }: Call) {
  const { gbpPlaceId = "" } = await getTenantWhatsAppButtonConfig(tenantId);
  const placeId = firstText(body, "placeId") || gbpPlaceId;
  const apiKey = firstText(body, "apiKey");
  const isOnOperator = placeId && !apiKey && settings.googlePlacesApiKey;
  const isAllowed =
    !isOnOperator ||
    ((await isAllowedAgain(`google reviews ${tenantId}`, fetchesPerDay, dayMs)) &&
      (await mayAsk("Google reviews", request)));
  if (!isAllowed) {
    const message = "Google was asked often enough today. Your reviews stay here; new ones can be fetched tomorrow.";
    refuse(429, "GBP_SYNC_LIMIT", message);
  }
  return syncTenantGbpReviews(tenantId, {
    shopName: firstText(body, "shopName") || (await reviewNameOf(tenantId)),
    placeId,
    apiKey,
  });
}

async function add({ tenant: { tenantId }, body }: Call) {
  const customerName = firstText(body, "customerName");
  const reviewText = firstText(body, "reviewText");
  if (!customerName || !reviewText) {
    refuse(400, "VALIDATION_ERROR", "Customer name and review text are required.");
  }
  const { rating } = body;
  const reviewDate = dateOf(firstText(body, "reviewDate"));
  const review = { customerName, reviewText, rating, reviewDate };
  return created(await addTenantGbpReview(tenantId, await reviewNameOf(tenantId), review));
}

function dateOf(text: string): string | undefined {
  if (!text) return undefined;
  const day = new Date(text);
  if (Number.isNaN(day.getTime())) refuse(500, "GBP_REVIEW_ADD_FAILED", "The review's date is not a date.");
  return day.toISOString();
}

async function reply({ tenant: { tenantId }, params, body }: Call) {
  const replyText = firstText(body, "replyText");
  if (!replyText) refuse(400, "VALIDATION_ERROR", "Reply message is required.");
  const shopName = await reviewNameOf(tenantId);
  const answer = await replyToTenantGbpReview(tenantId, shopName, params.reviewId ?? "", replyText);
  if (!answer.review) refuse(400, "GBP_REPLY_FAILED", "Review record not found.");
  return { ...answer, message: "Review reply saved & synced cleanly." };
}

/** The name that stands at the shop's reviews, else the shop's own. */
async function reviewNameOf(tenantId: string): Promise<string> {
  const { gbpBusinessName } = await getTenantWhatsAppButtonConfig(tenantId);
  return gbpBusinessName || (await getLiveShopProfileForWhatsApp(tenantId)).shopName;
}
