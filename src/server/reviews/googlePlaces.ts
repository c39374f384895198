/** Reads a shop's public reviews from Google; nothing is ever posted there. */
import { nowIso } from "../../shared/clock.ts";
import type { GbpReview } from "../../shared/reviews.ts";
import { settings } from "../settings.ts";

const longestWaitMs = 15_000;

interface PlacesReview {
  author_name?: string;
  rating?: number;
  text?: string;
  /** Seconds since 1970. */
  time?: number;
}

/** None when Google refuses, is silent, or knows of no reviews. The key goes nowhere else, also not into a log. */
export async function fetchPlaceReviews(placeId: string, apiKey: string): Promise<GbpReview[]> {
  const query = new URLSearchParams({
    place_id: placeId,
    fields: "name,rating,user_ratings_total,reviews",
    key: apiKey,
  });
  try {
    const answer = await fetch(`${settings.googlePlacesUrl}/maps/api/place/details/json?${query}`, {
      signal: AbortSignal.timeout(longestWaitMs),
    });
    if (!answer.ok) return [];
    const { result } = (await answer.json()) as { result?: { reviews?: unknown } };
    return Array.isArray(result?.reviews) ? result.reviews.map(toReview) : [];
  } catch {
    return [];
  }
}

function toReview({ author_name: author, rating, text, time }: PlacesReview): GbpReview {
  const authorKey = String(author || "guest")
    .toLowerCase()
    .replace(/[^a-z0-9]/g, "")
    .slice(0, 16);
  const writtenAt = new Date(Number(time) * 1000);
  return {
    id: `gplace_${time ?? ""}_${authorKey}`,
    customerName: author || "Google Customer",
    rating: starsOf(rating),
    reviewText: text || "Rated on Google Business Profile.",
    reviewDate: time && Number.isFinite(writtenAt.getTime()) ? writtenAt.toISOString() : nowIso(),
    replyStatus: "PENDING_REPLY",
    source: "GOOGLE_PLACES_API",
  };
}

/** Whole stars from 1 to 5; no rating, or none that can be read, is the best one. */
export const starsOf = (rating: unknown): number => Math.min(5, Math.max(1, Math.round(Number(rating) || 5)));
