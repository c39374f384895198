/** What shops complain about and wish for, and the operator's answers to it. */
import { Button, Select, Textarea } from "@mantine/core";
import { MessageCircle, RefreshCw } from "lucide-react";
import { useRef, useState } from "react";
import { dateTimeText } from "../../../shared/days.ts";
import { phoneDigits, whatsAppChatLink } from "../../../shared/phones.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { adminRequest, useAdmin } from "../adminRequest.ts";
import { Refused } from "../Refused.tsx";
import styles from "./Feedback.module.css";

/**
 * One request as the server lists it. It is not changed here: edits wait in a Draft beside it
 * until they are saved.
 */
interface Feedback {
  id: string;
  shopName: string;
  ownerName: string;
  mobile: string;
  city: string | null;
  requestType: string;
  category: string;
  priority: string;
  subject: string | null;
  message: string;
  /** Older ones come when they are looked at. */
  screenshotDataUrl: string | null;
  /**
   * Tells that a picture exists while screenshotDataUrl is null. The card then offers a button in
   * place of the thumbnail, and the picture itself is asked for when the button is pressed.
   */
  hasScreenshot?: boolean;
  status: string;
  adminReply: string | null;
  createdAt: string;
}

const types = [
  { value: "ALL", label: "All Types" },
  { value: "COMPLAINT", label: "Shikayat (Complaint)" },
  { value: "SUGGESTION", label: "Sujhav (Suggestion)" },
  { value: "FEATURE_UPDATE", label: "Software Update Request" },
];
const typeTones: Record<string, BadgeTone> = { COMPLAINT: "red", SUGGESTION: "green", FEATURE_UPDATE: "accent" };
const statuses = [
  { value: "NEW", label: "New" },
  { value: "IN_PROGRESS", label: "In Progress" },
  { value: "PENDING", label: "Pending" },
  { value: "IN_REVIEW", label: "In Review" },
  { value: "PLANNED_FOR_UPDATE", label: "Planned for Update" },
  { value: "RESOLVED", label: "Resolved" },
];
const statusFilters = [
  { value: "ALL", label: "All Statuses" },
  ...statuses.map((status) => (status.value === "PENDING" ? { ...status, label: "Pending (Legacy)" } : status)),
];

/** What was typed into a card and is not saved yet. */
interface Draft {
  status?: string;
  /**
   * Undefined means the box was not touched, so the saved reply is shown and none is sent. An
   * emptied box is a change of its own and is sent as an empty reply.
   */
  reply?: string;
}

/**
 * The filters and the search make the address of the request, its answer fills the list, and each
 * card hands its edits up to drafts, keyed by the request's id. A saved card clears its draft and
 * has the list read again under the filters that are set.
 */
export function ShopFeedbackInboxPanel() {
  const [status, setStatus] = useState("ALL");
  const [type, setType] = useState("ALL");
  const [typed, setTyped] = useState("");
  // Typing changes only typed. This one follows when Enter or the Search button is pressed, so the
  // address, and with it the request, does not change at each letter.
  const [search, setSearch] = useState("");
  // Parameters are set only when they narrow something. Status NEW, type ALL and the search " ravi
  // " give /feedback?status=NEW&q=ravi; URLSearchParams also escapes what was typed.
  const query = new URLSearchParams();
  if (status !== "ALL") query.set("status", status);
  if (type !== "ALL") query.set("type", type);
  if (search.trim()) query.set("q", search.trim());
  const { answer, refusal, isLoading, refresh } = useAdmin<{ requests: Feedback[] }>(`/feedback?${query}`);
  // The last list stays until the next one is there.
  const last = useRef<Feedback[]>([]);
  // A ref is enough here, since the render that brings a new answer also reads it in the next
  // line. While answer is undefined, the list from before is drawn, so the cards do not vanish
  // between two filters.
  if (answer) last.current = answer.requests;
  const requests = last.current;
  // Kept here, since a filter or a search takes the card away and brings it back.
  const [drafts, setDrafts] = useState<Readonly<Record<string, Draft>>>({});
  const [shown, showPicture] = useState<Feedback>();
  // Counts within the list held now, so the badges follow the filter and the search. The three
  // calls below split the six statuses into two, three and one; a new status has to join one of
  // them to be counted.
  const numberOf = (...wanted: string[]) => requests.filter((request) => wanted.includes(request.status)).length;
  // Setting the same text again would not make React render, so no request would come of it. An
  // unchanged search is therefore refreshed, and a changed one is stored and changes the address.
  const look = () => (typed === search ? void refresh() : setSearch(typed));

  return (
    <>
      <PageTitle
        title="Shop Feedback & Update Requests (Shikayat / Sujhav)"
        line="Live shopkeeper complaints, suggestions & custom feature update requests submitted from Help & Support"
      >
        <StateBadge tone="blue">New: {numberOf("NEW", "PENDING")}</StateBadge>
        <StateBadge tone="yellow">In Progress: {numberOf("IN_PROGRESS", "IN_REVIEW", "PLANNED_FOR_UPDATE")}</StateBadge>
        <StateBadge tone="green">Resolved: {numberOf("RESOLVED")}</StateBadge>
        <Button
          variant="default"
          loading={isLoading}
          leftSection={<RefreshCw size={18} aria-hidden />}
          onClick={() => void refresh()}
        >
          Refresh
        </Button>
      </PageTitle>
      <div className={styles.head} role="search">
        <SearchBox
          placeholder="Search shop name, owner, mobile, city or message..."
          value={typed}
          onChange={setTyped}
          onEnter={look}
        />
        <Select
          aria-label="Type"
          allowDeselect={false}
          data={types}
          value={type}
          onChange={(to) => setType(to ?? "ALL")}
        />
        <Select
          aria-label="Status"
          allowDeselect={false}
          data={statusFilters}
          value={status}
          onChange={(to) => setStatus(to ?? "ALL")}
        />
        <Button variant="default" onClick={look}>
          Search
        </Button>
      </div>
      <Refused refusal={refusal} onRetry={refresh} />
      {requests.length === 0 && !refusal && (
        <EmptyText>
          {isLoading
            ? "Loading shopkeeper feedback requests..."
            : "No feedback or update requests match the current filter."}
        </EmptyText>
      )}
      {requests.map((request) => (
        <Card
          key={request.id}
          request={request}
          draft={drafts[request.id] ?? {}}
          onDraft={(draft) => setDrafts((before) => ({ ...before, [request.id]: draft }))}
          onSaved={refresh}
          onPicture={() => showPicture(request)}
        />
      ))}
      {shown && <Screenshot request={shown} onClose={() => showPicture(undefined)} />}
    </>
  );
}

function Screenshot({ request, onClose }: { request: Feedback; onClose(): void }) {
  const { id, shopName, subject, screenshotDataUrl } = request;
  // A picture that came with the list needs no second request, and the path stays undefined.
  // Otherwise this one request is asked for by its id.
  const path = screenshotDataUrl ? undefined : `/feedback?id=${encodeURIComponent(id)}`;
  const { answer, refusal } = useAdmin<{ requests: Feedback[] }>(path);
  // The lookup answers with a list as well, so its first entry is taken; an empty list gives
  // undefined instead of failing. Until there is a picture, the dialog shows the refusal or the
  // waiting text.
  const picture = screenshotDataUrl ?? answer?.requests[0]?.screenshotDataUrl;
  return (
    <Dialog title={shopName} subtitle={subject} width={1100} onClose={onClose}>
      {picture ? (
        <img className={styles.whole} src={picture} alt={`Screenshot of ${shopName}`} />
      ) : (
        <EmptyText>{refusal?.message ?? "One moment ..."}</EmptyText>
      )}
    </Dialog>
  );
}

interface CardProps {
  request: Feedback;
  draft: Draft;
  /**
   * Takes the whole draft and replaces the one before it, so a caller has to spread the present
   * draft to keep the other field. An empty object drops both edits.
   */
  onDraft(draft: Draft): void;
  onSaved(): void;
  onPicture(): void;
}

/**
 * Keeps no edits of its own. Each field shows the draft's value when there is one and the saved
 * value otherwise, and each change goes up through onDraft and comes back as a prop.
 */
function Card({ request, draft, onDraft, onSaved, onPicture }: CardProps) {
  const { status, reply } = draft;
  const { isBusy, save } = useSaving();
  const { shopName, ownerName, mobile, city, requestType, priority } = request;

  const saveCard = () =>
    save(async () => {
      // With only the status changed to RESOLVED, the body is { status: "RESOLVED", reviewedBy:
      // "Super Admin" }. The reply is tested against undefined and not for truth, since an emptied
      // reply must be sent too.
      const answer = await adminRequest<{ request: Feedback }>(`/feedback/${encodeURIComponent(request.id)}`, {
        method: "PATCH",
        // Only what was changed here: a colleague may have gone on with it since the list was read.
        body: {
          ...(status && { status }),
          ...(reply !== undefined && { adminReply: reply }),
          reviewedBy: "Super Admin",
        },
        refused: "Unable to update feedback status.",
        lost: "Update failed.",
      });
      if (!answer.success) return showToast(answer.message, "error", 8000);
      // From here the fields show the request again instead of the draft. A draft left behind
      // would cover whatever is saved later, by a colleague too. After a refusal this is not
      // reached, and what was typed stays.
      onDraft({});
      showToast(`✓ Updated "${shopName}" request to ${answer.request.status}`, "success");
      onSaved();
    });

  // Goes into the WhatsApp link as the opening text. It holds the names only: a reply typed in the
  // card is not part of it, and following the link saves nothing.
  const greeting = `Namaste ${ownerName} (${shopName}), aapke Quenvo request par update hai:`;
  return (
    <article className={styles.card}>
      <div>
        <div className={styles.badges}>
          <StateBadge tone={typeTones[requestType]}>{requestType.replaceAll("_", " ")}</StateBadge>
          <StateBadge>{request.category}</StateBadge>
          <StateBadge tone={priority === "HIGH" || priority === "URGENT" ? "red" : "gray"}>
            Priority: {priority}
          </StateBadge>
        </div>
        <b>{shopName}</b>
        <p className={styles.who}>
          {ownerName} · <a href={`tel:${phoneDigits(mobile)}`}>{mobile}</a>
          {city && ` · ${city}`} · {dateTimeText(request.createdAt)}
        </p>
        <p className={styles.message}>
          {request.subject && <b>{`${request.subject}\n`}</b>}
          {request.message}
        </p>
        {request.screenshotDataUrl ? (
          <button type="button" className={styles.picture} aria-label="View Attached Screenshot" onClick={onPicture}>
            <img src={request.screenshotDataUrl} alt="" />
          </button>
        ) : (
          request.hasScreenshot && (
            <Button variant="default" onClick={onPicture}>
              View Attached Screenshot
            </Button>
          )
        )}
      </div>
      <div className={styles.answer}>
        <Select
          aria-label={`Status of ${shopName}'s request`}
          allowDeselect={false}
          data={statuses}
          value={status ?? request.status}
          onChange={(to) => onDraft({ ...draft, ...(to && { status: to }) })}
        />
        <Textarea
          aria-label={`Reply to ${shopName}`}
          placeholder="Write Admin reply note (visible inside Shopkeeper Help & Support)..."
          autosize
          minRows={2}
          maxRows={8}
          value={reply ?? request.adminReply ?? ""}
          onChange={(event) => onDraft({ ...draft, reply: event.currentTarget.value })}
        />
        <div className={styles.tools}>
          <Button variant="default" loading={isBusy} onClick={() => void saveCard()}>
            Save Status & Reply
          </Button>
          <Button
            component="a"
            variant="subtle"
            color="accent"
            href={whatsAppChatLink(mobile, greeting)}
            target="_blank"
            rel="noopener noreferrer"
            leftSection={<MessageCircle size={18} aria-hidden />}
          >
            WhatsApp
          </Button>
        </div>
      </div>
    </article>
  );
}
