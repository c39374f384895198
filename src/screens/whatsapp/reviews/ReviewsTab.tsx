/** The shop's Google reviews with its answers, and the link that bills carry. */
import { Button, Rating, Textarea, TextInput } from "@mantine/core";
import { Plus, RefreshCw } from "lucide-react";
import { type FormEvent, useState } from "react";
import { COMPANY_CONTACT } from "../../../config/companyContact.ts";
import type { GbpReview, ReviewFeed } from "../../../shared/reviews.ts";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { useServer } from "../../../ui/page/useServer.ts";
import { callServer, type ServerAnswer } from "../../../utils/callServer.ts";
import hubStyles from "../hub/Hub.module.css";
import type { Hub } from "../hub/useHub.ts";
import { politeReply } from "./politeReply.ts";
import { ReviewCard } from "./ReviewCard.tsx";

const path = "/api/tenants/gbp/reviews";

export function ReviewsTab({ hub, businessName }: { hub: Hub; businessName: string }) {
  const { businessId, settings } = hub;
  const loaded = useServer<ReviewFeed>(path, businessId);
  /** What the last action answered; it is newer than what was loaded. */
  const [changed, setChanged] = useState<ReviewFeed>();
  const feed = changed ?? loaded.answer;
  const [apiKey, setApiKey] = useState("");
  const [isSyncing, setSyncing] = useState(false);
  const [isAdding, setAdding] = useState(false);
  const shopName = settings?.gbpBusinessName.trim() || businessName;

  const ask = async <More extends object>(way: string, body: object): Promise<ServerAnswer<ReviewFeed & More>> => {
    const answer = await callServer<ReviewFeed & More>(`${path}${way}`, { businessId, body: { ...body, shopName } });
    if (answer.success && Array.isArray(answer.reviews)) setChanged(answer);
    return answer;
  };
  const sync = async () => {
    setSyncing(true);
    const placeId = settings?.gbpPlaceId.trim();
    const answer = await ask<{ syncMessage?: string }>("/sync", {
      placeId,
      ...(apiKey.trim() && { apiKey: apiKey.trim() }),
    });
    setSyncing(false);
    if (answer.success) showToast(answer.syncMessage || "Google Reviews synced!", "success", 6000);
    else showToast(answer.message, "error");
  };
  const reply = async (review: GbpReview, replyText: string) => {
    const answer = await ask(`/${encodeURIComponent(review.id)}/reply`, { replyText });
    if (answer.success) showToast(`Reply posted & synced for ${review.customerName}!`, "success");
    else showToast(answer.message || "Unable to post reply.", "error");
    return answer.success;
  };
  const callPhone = settings?.callPhone || COMPANY_CONTACT.primaryPhoneDisplay;

  return (
    <div className={hubStyles.columns}>
      <section className={hubStyles.stack} aria-label="Reviews">
        <PageTitle section compact title="Google reviews">
          <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => setAdding(true)}>
            Add review
          </Button>
        </PageTitle>
        <p className={hubStyles.note}>
          Yahan ke jawab sirf aapke record mein rehte hain, Google par nahi jaate. "Sample" wale review namoone hain.
        </p>
        {feed && (
          <StatStrip label="Reviews" brief>
            <StatCard label="Average" value={`${feed.summary.averageRating} ★`} />
            <StatCard label="Reviews" value={String(feed.summary.total)} />
            <StatCard
              label="Pending reply"
              value={String(feed.summary.pendingCount)}
              tone={feed.summary.pendingCount > 0 ? "warn" : "plain"}
            />
            <StatCard label="Replied" value={String(feed.summary.repliedCount)} />
          </StatStrip>
        )}
        {feed?.reviews.map((review) => (
          <ReviewCard
            key={review.id}
            review={review}
            suggest={() => politeReply(review, shopName, callPhone)}
            onReply={(text) => reply(review, text)}
          />
        ))}
        {feed?.reviews.length === 0 && <EmptyText>Abhi koi review nahi hai</EmptyText>}
        {!feed && <p className={hubStyles.quiet}>{loaded.refusal?.message ?? "Reviews aa rahe hain…"}</p>}
      </section>
      <div className={hubStyles.stack}>
        <ReviewSettings hub={hub} shopName={shopName} />
        <section className={formStyles.form} aria-label="Google sync">
          <PageTitle section compact title="Google se laayein" line="Google se sirf padha jaata hai" />
          <TextInput
            label="Places API key (optional)"
            description="Sirf is sync ke liye; kahin save nahi hoti."
            type="password"
            autoComplete="off"
            value={apiKey}
            onChange={(event) => setApiKey(event.currentTarget.value)}
          />
          <div>
            <Button
              variant="default"
              loading={isSyncing}
              leftSection={<RefreshCw size={18} aria-hidden />}
              onClick={() => void sync()}
            >
              Sync reviews
            </Button>
          </div>
        </section>
      </div>
      {isAdding && (
        <AddReview
          onClose={() => setAdding(false)}
          onSave={async (review) => {
            const answer = await ask("", review);
            if (!answer.success) return answer.httpStatus === 0 ? "Failed to add review." : answer;
            showToast("Google review added to feed!", "success");
            return undefined;
          }}
        />
      )}
    </div>
  );
}

function ReviewSettings({ hub, shopName }: { hub: Hub; shopName: string }) {
  const { settings, change } = hub;
  if (!settings) return <p className={hubStyles.quiet}>Settings server se aa rahi hain…</p>;
  const field = (name: "gbpReviewLink" | "gbpPlaceId" | "gbpBusinessName") => ({
    value: settings[name],
    onChange: (event: { currentTarget: { value: string } }) => change({ [name]: event.currentTarget.value }),
  });
  const save = (event: FormEvent) => {
    event.preventDefault();
    const gbpReviewLink = settings.gbpReviewLink.trim();
    void hub.save(
      {
        gbpReviewLink,
        gbpPlaceId: settings.gbpPlaceId.trim(),
        gbpBusinessName: shopName,
        autoIncludeGbpReviewInBill: gbpReviewLink !== "" && settings.autoIncludeGbpReviewInBill,
      },
      gbpReviewLink
        ? "Google Business Profile Review Link saved! Auto-attached to WhatsApp POS bills."
        : "Google Business Profile settings updated.",
    );
  };
  return (
    <form className={formStyles.form} onSubmit={save} noValidate>
      <PageTitle section compact title="Review link" line="Bill ke saath grahak ko jaata hai" />
      <TextInput label="Google review link" type="url" placeholder="https://g.page/r/…" {...field("gbpReviewLink")} />
      <TextInput label="Place ID" {...field("gbpPlaceId")} />
      <TextInput label="Business name on Google" {...field("gbpBusinessName")} />
      <SwitchField
        framed
        label="Har bill mein link lagayein"
        checked={settings.autoIncludeGbpReviewInBill}
        onChange={(autoIncludeGbpReviewInBill) => change({ autoIncludeGbpReviewInBill })}
      />
      <div>
        <Button type="submit" variant="default" loading={hub.isBusy}>
          Save review link
        </Button>
      </div>
    </form>
  );
}

interface TypedReview {
  customerName: string;
  rating: number;
  reviewText: string;
}

function AddReview({ onSave, onClose }: { onSave(review: TypedReview): Promise<unknown>; onClose(): void }) {
  const form = useForm<TypedReview>({ customerName: "", rating: 5, reviewText: "" }, (typed) => ({
    customerName: !typed.customerName.trim() && "Grahak ka naam likhein.",
    reviewText: !typed.reviewText.trim() && "Review likhein.",
  }));
  return (
    <FormDialog
      title="Add review"
      form={form}
      saveLabel="Add review"
      onClose={onClose}
      onSave={({ customerName, rating, reviewText }) =>
        onSave({ customerName: customerName.trim(), rating, reviewText: reviewText.trim() })
      }
    >
      <TextInput label="Customer name" data-autofocus {...form.field("customerName")} />
      <div>
        <b className={formStyles.caption}>Stars</b>
        <Rating size="lg" value={form.values.rating} onChange={(rating) => form.set({ rating })} />
      </div>
      <Textarea label="Review" autosize minRows={3} {...form.field("reviewText")} />
    </FormDialog>
  );
}
