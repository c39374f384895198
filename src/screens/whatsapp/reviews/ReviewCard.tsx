import { Button, Textarea } from "@mantine/core";
import { Star } from "lucide-react";
import { useState } from "react";
import type { GbpReview } from "../../../shared/reviews.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import styles from "./Reviews.module.css";

interface ReviewCardProps {
  review: GbpReview;
  suggest(): string;
  /** Answers whether the reply was kept. */
  onReply(text: string): Promise<boolean>;
}

export function ReviewCard({ review, suggest, onReply }: ReviewCardProps) {
  const { customerName, rating, replyText = "" } = review;
  const isReplied = review.replyStatus === "REPLIED";
  const [typed, setTyped] = useState<string>();
  const [isPosting, setPosting] = useState(false);
  const post = async () => {
    if (!typed?.trim()) return showToast("Type or auto-generate a reply first.", "warning");
    setPosting(true);
    if (await onReply(typed.trim())) setTyped(undefined);
    setPosting(false);
  };
  const day = new Date(review.reviewDate).toLocaleDateString("en-IN", {
    day: "2-digit",
    month: "short",
    year: "numeric",
  });
  return (
    <article className={styles.card}>
      <header>
        <b>{customerName}</b>
        <span className={styles.stars} role="img" aria-label={`${rating} of 5 stars`}>
          {[1, 2, 3, 4, 5].map((star) => (
            <Star key={star} size={16} data-filled={star <= rating || undefined} aria-hidden />
          ))}
        </span>
        <time dateTime={review.reviewDate}>{day}</time>
        {review.source === "GBP_SYNC" && <StateBadge>Sample</StateBadge>}
        <StateBadge tone={isReplied ? "green" : "yellow"}>{isReplied ? "✓ Replied" : "Pending Reply"}</StateBadge>
      </header>
      <p>{review.reviewText}</p>
      {isReplied && replyText && (
        <p className={styles.reply}>
          <b>Shop Reply:</b> {replyText}
        </p>
      )}
      <div className={styles.caption}>
        <span>{isReplied ? "Update Reply:" : "Reply to Review:"}</span>
        <button type="button" onClick={() => setTyped(suggest())}>
          1-Click Polite Reply
        </button>
      </div>
      <Textarea
        aria-label={`Reply to ${customerName}`}
        autosize
        minRows={2}
        placeholder="Type a warm thank-you or resolution reply..."
        value={typed ?? replyText}
        onChange={(event) => setTyped(event.currentTarget.value)}
      />
      <div>
        <Button variant="default" disabled={isPosting} onClick={() => void post()}>
          {isPosting ? "Syncing..." : isReplied ? "Update Reply" : "Post Reply"}
        </Button>
      </div>
    </article>
  );
}
