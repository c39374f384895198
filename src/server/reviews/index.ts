/** A shop's Google reviews and its answers to them. Answers are kept here; Google never hears of them. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { sumOf } from "../../shared/money.ts";
import type { GbpReview, ReviewFeed } from "../../shared/reviews.ts";
import { settings } from "../settings.ts";
import { shopDocuments } from "../shopDocuments.ts";
import { fetchPlaceReviews, starsOf } from "./googlePlaces.ts";
import { starterReviews } from "./starterReviews.ts";

/** None yet: the shop has never looked. */
const files = shopDocuments<GbpReview[] | null>("gbp_reviews", () => null, { indent: 2 });

export const removeShopReviews = (tenantId: string): Promise<void> => files.remove(tenantId);

const changeReviews = async (tenantId: string, shopName: string, change: (known: GbpReview[]) => GbpReview[]) =>
  feedOf(
    (await files.change(tenantId, (stored) => change(Array.isArray(stored) ? stored : starterReviews(shopName))))!,
  );

function feedOf(stored: readonly GbpReview[]): ReviewFeed {
  const total = stored.length;
  const repliedCount = stored.filter(({ replyStatus }) => replyStatus === "REPLIED").length;
  const average = total > 0 ? sumOf(stored, ({ rating }) => rating || 5) / total : 5;
  return {
    reviews: [...stored].sort((a, b) => Date.parse(b.reviewDate) - Date.parse(a.reviewDate)),
    summary: {
      total,
      averageRating: Math.round(average * 10) / 10,
      pendingCount: total - repliedCount,
      repliedCount,
    },
  };
}

export const getTenantGbpReviews = (tenantId: string, shopName: string): Promise<ReviewFeed> =>
  changeReviews(tenantId, shopName, (known) => known);

export interface ReviewSync {
  shopName: string;
  placeId: string;
  apiKey: string;
}

export async function syncTenantGbpReviews(tenantId: string, { shopName, placeId, apiKey }: ReviewSync) {
  const key = apiKey || settings.googlePlacesApiKey;
  const found = placeId && key ? await fetchPlaceReviews(placeId, key) : [];
  if (found.length === 0) {
    const syncMessage = placeId
      ? "Google Review Link & Place ID linked. Showing stored reviews (add GOOGLE_PLACES_API_KEY or log reviews directly)."
      : "GBP Review feed refreshed cleanly.";
    return { ...(await getTenantGbpReviews(tenantId, shopName)), syncSource: "LOCAL_GBP_CACHE", syncMessage };
  }
  // Google took its time: what was answered or added meanwhile stays.
  const feed = await changeReviews(tenantId, shopName, (known) => merged(known, found));
  const syncMessage = `Synced ${found.length} live reviews from Google Places API.`;
  return { ...feed, syncSource: "GOOGLE_PLACES_API", syncMessage };
}

/** Google's words with the shop's answers; the samples go as soon as there are real reviews. */
function merged(known: readonly GbpReview[], found: readonly GbpReview[]): GbpReview[] {
  const byId = new Map(known.filter(({ source }) => source !== "GBP_SYNC").map((review) => [review.id, review]));
  for (const review of found) {
    const before = byId.get(review.id);
    const { replyStatus, replyText, repliedAt } = before ?? review;
    byId.set(review.id, { ...review, replyStatus, ...(replyText && { replyText }), ...(repliedAt && { repliedAt }) });
  }
  return [...byId.values()];
}

export interface NewReview {
  customerName: string;
  reviewText: string;
  rating?: unknown;
  /** ISO 8601. */
  reviewDate?: string | undefined;
}

export async function addTenantGbpReview(tenantId: string, shopName: string, given: NewReview) {
  const review: GbpReview = {
    id: `gbp_rev_${nowMs()}_${randomBase36(4)}`,
    customerName: given.customerName || "Customer",
    rating: starsOf(given.rating),
    reviewText: given.reviewText,
    reviewDate: given.reviewDate ?? nowIso(),
    replyStatus: "PENDING_REPLY",
    source: "MANUAL",
  };
  return { review, ...(await changeReviews(tenantId, shopName, (known) => [review, ...known])) };
}

/** Answers no review when there is none with that id. */
export async function replyToTenantGbpReview(tenantId: string, shopName: string, reviewId: string, replyText: string) {
  const reply = { replyStatus: "REPLIED", replyText, repliedAt: nowIso() } as const;
  const feed = await changeReviews(tenantId, shopName, (known) =>
    known.some(({ id }) => id === reviewId)
      ? known.map((review) => (review.id === reviewId ? { ...review, ...reply } : review))
      : known,
  );
  return { review: feed.reviews.find(({ id }) => id === reviewId), ...feed };
}
