/** The samples in a new shop's feed; the first real reviews from Google take their place. */
import { dayMs, nowMs } from "../../shared/clock.ts";
import type { GbpReview } from "../../shared/reviews.ts";

export function starterReviews(shopName: string): GbpReview[] {
  const daysAgo = (days: number) => new Date(nowMs() - days * dayMs).toISOString();
  return [
    {
      id: "gbp_rev_1",
      customerName: "Asha Verma",
      rating: 5,
      reviewText: `${shopName} ki service bahut fast hai! Bill jaldi ban jaata hai, staff polite hai aur bill turant WhatsApp par mil gaya.`,
      reviewDate: daysAgo(2),
      replyStatus: "PENDING_REPLY",
      source: "GBP_SYNC",
    },
    {
      id: "gbp_rev_2",
      customerName: "Ravi Joshi",
      rating: 5,
      reviewText: "Quality aur rate dono badhiya. Bill ekdum transparent, aur counter par wait nahi karna pada.",
      reviewDate: daysAgo(5),
      replyStatus: "REPLIED",
      replyText: `Dhanyawad Ravi ji! ${shopName} mein aapka hamesha swagat hai. Phir zaroor padhaarein!`,
      repliedAt: daysAgo(4),
      source: "GBP_SYNC",
    },
    {
      id: "gbp_rev_3",
      customerName: "Meena Patil",
      rating: 4,
      reviewText:
        "Accha experience raha, parking aur checkout smooth tha. Shaam ki bheed mein thoda aur fast ho sakta hai.",
      reviewDate: daysAgo(9),
      replyStatus: "PENDING_REPLY",
      source: "GBP_SYNC",
    },
  ];
}
