/** What page and server say to each other about a shop's Google reviews. */

export interface GbpReview {
  id: string;
  customerName: string;
  /** 1 to 5 stars. */
  rating: number;
  reviewText: string;
  reviewDate: string;
  replyStatus: "PENDING_REPLY" | "REPLIED";
  replyText?: string;
  repliedAt?: string;
  /** `GBP_SYNC` marks the samples that a new shop begins with. */
  source: "GBP_SYNC" | "GOOGLE_PLACES_API" | "MANUAL";
}

export interface ReviewSummary {
  total: number;
  averageRating: number;
  pendingCount: number;
  repliedCount: number;
}

export interface ReviewFeed {
  /** Newest first. */
  reviews: GbpReview[];
  summary: ReviewSummary;
}
