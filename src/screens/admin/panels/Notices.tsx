/** Writes to one shop, to the shops of a trade or to all, and shows what went out. */
import { Button, Select, Textarea, TextInput } from "@mantine/core";
import { useDebouncedValue } from "@mantine/hooks";
import { Send } from "lucide-react";
import { useState } from "react";
import { CONSOLE_CATEGORIES } from "../../../config/industryRegistry/shopCategories.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { countOf } from "../../../shared/words.ts";
import { openChat } from "../../../ui/bills/useWhatsApp.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable, NameCell, nameColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { adminRequest, useAdmin } from "../adminRequest.ts";
import type { ShopItem, ShopList } from "../shops/shopList.ts";
import styles from "./Notices.module.css";

type Mode = "SINGLE" | "CATEGORY" | "ALL";
type Channel = "EMAIL" | "WHATSAPP" | "BOTH";

interface Message {
  id: string;
  recipientName: string;
  recipientEmail: string | null;
  channel: string;
  subject: string;
  message: string;
  deliveryStatus: string;
  createdAt: string;
}

/**
 * What the server says about one dispatch. `emailsSent` and `emailsWaiting` are kept apart, and
 * either one above zero means that somebody is being reached by mail.
 */
interface Dispatched {
  message: string;
  emailsSent: number;
  emailsWaiting: number;
  /** What did not happen, or not yet. */
  note?: string;
  /** Opens the operator's own WhatsApp with the text. */
  waUrl?: string | null;
}

/**
 * Puts the composer beside the table of what went out. Both share one `refresh`: the composer
 * calls it after each dispatch the server accepted, and the button calls it by hand. A refusal
 * takes the place of the empty text, so it is seen only while there are no rows.
 */
export function Notices() {
  const { answer, refusal, isLoading, refresh } = useAdmin<{ messages: Message[] }>("/crm/messages");
  return (
    <div className={styles.columns}>
      <Composer onSent={refresh} />
      <section>
        <PageTitle section title="Sent notices" line="The newest hundred">
          <Button variant="default" loading={isLoading} onClick={() => void refresh()}>
            Refresh
          </Button>
        </PageTitle>
        <DataTable
          label="Sent notices"
          columns={columns}
          rows={answer?.messages ?? []}
          keyOf={({ id }) => id}
          empty={
            <EmptyText>{refusal?.message ?? (isLoading ? "One moment ..." : "No notice has been sent yet.")}</EmptyText>
          }
        />
      </section>
    </div>
  );
}

/**
 * Two statuses share "On its way", as the operator need not tell them apart. A status not listed
 * here is shown by its own code in gray.
 */
const states: Record<string, [text: string, tone: BadgeTone]> = {
  SENT: ["E-mail sent", "green"],
  FAILED: ["Not delivered", "red"],
  QUEUED: ["On its way", "blue"],
  SENDING: ["On its way", "blue"],
  LOGGED: ["No e-mail", "gray"],
};

const columns: Column<Message>[] = [
  nameColumn("to", "To", ({ recipientName, recipientEmail }) => [recipientName, recipientEmail]),
  {
    key: "subject",
    label: "Notice",
    // Shows the first 80 characters of the message under its subject, to keep the row short.
    cell: ({ subject, message }) => <NameCell name={subject}>{message.slice(0, 80)}</NameCell>,
  },
  { key: "time", label: "Time", tight: true, phone: "time", cell: ({ createdAt }) => dateTimeText(createdAt) },
  {
    key: "state",
    label: "Delivery",
    phone: "badge",
    cell: ({ deliveryStatus }) => {
      const [text, tone] = states[deliveryStatus] ?? [deliveryStatus, "gray"];
      return <StateBadge tone={tone}>{text}</StateBadge>;
    },
  },
];

/**
 * Sends one notice by one of two paths. The form's submit runs `check` through `save`; for one
 * shop that goes straight on to `send`, while for many it only opens the question, and the
 * question's confirm button runs `send`. Shop, category and channel are states of their own, so
 * switching the mode back and forth keeps them.
 */
function Composer({ onSent }: { onSent(): void }) {
  const [mode, setMode] = useState<Mode>("SINGLE");
  const [shop, setShop] = useState<ShopItem>();
  const [category, setCategory] = useState<string>("Restaurant, Cafe & Dhaba");
  const [channel, setChannel] = useState<Channel>("BOTH");
  const form = useForm({ subject: "Important update from Quenvo", message: "" });
  const { isBusy, error, save, clearError } = useSaving();
  const [isAsked, ask] = useState(false);
  const isForMany = mode !== "SINGLE";
  // The category is encoded because its name may hold "&" and commas: "Restaurant, Cafe & Dhaba"
  // would otherwise end at the "&" and leave a stray parameter.
  const meant = mode === "CATEGORY" ? `&category=${encodeURIComponent(category)}` : "";
  // Only the count is wanted, so one shop per answer is enough. With a single shop there is no
  // path. While the count is unknown, the question says "Every one of them" instead of a number.
  const many = useAdmin<ShopList>(isForMany ? `/trial-leads?limit=1${meant}` : undefined).answer?.count;

  // Builds the part of the body that says who gets it, in a different shape for each mode. The `!`
  // on `shop` holds only because `check` turns away a single notice without a shop before `send`
  // runs. Phone and e-mail are left out when the shop has none.
  const recipients = () => {
    if (mode === "CATEGORY") return { targetCategory: category };
    if (mode === "ALL") return { recipientEmail: "BROADCAST" };
    const { tenantId, shopName, ownerName, phoneNumber, email } = shop!;
    return {
      tenantId,
      recipientName: `${shopName} (${ownerName})`,
      ...(phoneNumber && { recipientPhone: phoneNumber }),
      ...(email && { recipientEmail: email }),
    };
  };
  // Returns a text to refuse, the promise of `send` for one shop, or `undefined` once the question
  // is open. The old error is cleared first, so it does not stay on beside a new attempt.
  const check = () => {
    clearError();
    if (!form.values.message.trim()) return "Please write a message first.";
    if (!isForMany && !shop) return "Choose the shop first.";
    // Only one chat can be opened per press, so many shops can be reached by e-mail or by "Both",
    // never by WhatsApp alone.
    if (isForMany && channel === "WHATSAPP") {
      return "WhatsApp goes to one shop at a time. Choose e-mail for many shops.";
    }
    if (!isForMany) return send();
    ask(true);
    return undefined;
  };
  // Called by `check` or by the question's confirm button, and returns what went wrong or
  // `undefined`. A blank subject is replaced by a standard one, the same that the question shows.
  const send = async () => {
    const { subject, message } = form.values;
    const answer = await adminRequest<Dispatched>("/crm/messages", {
      body: { ...recipients(), channel, subject: subject.trim() || "Quenvo Notice", message: message.trim() },
      refused: "Unable to send message",
      lost: "Failed to dispatch message",
    });
    if (!answer.success) return answer;
    const { note = "", emailsSent, emailsWaiting } = answer;
    // A chat is opened only for one shop, only if the channel includes WhatsApp, and only if the
    // server gave an address for it.
    const chat = !isForMany && channel !== "EMAIL" && answer.waUrl;
    // Stands before the checks below because the server has accepted the notice by now, even if
    // nobody could be reached.
    onSent();
    // No mail sent, none waiting and no chat to open: this counts as a failure although the answer
    // was a success. With 0 sent and 2 waiting it goes on as usual.
    if (!emailsSent && !emailsWaiting && !chat) return `Nobody got it. ${note || "No e-mail address is known."}`;
    // Comes after both failure returns, so a failed dispatch to many shops leaves the question
    // open for another try.
    ask(false);
    // `openChat` tells whether the window opened. After "Both" the mail is already out, so only
    // WhatsApp is left for the next press. The message has not been cleared yet, so that press
    // sends the same words.
    if (chat && !openChat(chat)) {
      // The second press must not mail it again.
      setChannel("WHATSAPP");
      // Asks the operator, in Hindi, to press once more because WhatsApp did not open.
      return "WhatsApp nahi khula: ek baar aur dabayein.";
    }
    showToast(`✓ ${answer.message}`, "success");
    showToast(note, "warning", 8000);
    // Empties only the message; subject, shop and channel stay for the next notice.
    form.set({ message: "" });
    return undefined;
  };

  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself and loading the page anew.
        event.preventDefault();
        void save(check);
      }}
    >
      <PageTitle title="New notice" />
      <ChoiceButtons<Mode>
        label="To"
        items={[
          { value: "SINGLE", label: "One shop" },
          { value: "CATEGORY", label: "A category" },
          { value: "ALL", label: "All shops" },
        ]}
        value={mode}
        onChange={setMode}
      />
      {mode === "SINGLE" && <ShopPicker shop={shop} onPick={setShop} />}
      {mode === "CATEGORY" && (
        <Select
          label="Category"
          allowDeselect={false}
          data={CONSOLE_CATEGORIES}
          value={category}
          onChange={(chosen) => chosen && setCategory(chosen)}
        />
      )}
      <ChoiceButtons<Channel>
        label="By"
        items={[
          { value: "BOTH", label: "Both" },
          { value: "EMAIL", label: "E-mail" },
          { value: "WHATSAPP", label: "WhatsApp" },
        ]}
        value={channel}
        onChange={setChannel}
      />
      <TextInput label="Subject" {...form.field("subject")} />
      <Textarea label="Message" autosize minRows={5} maxRows={14} {...form.field("message")} />
      <Refusal band>{error}</Refusal>
      <Button type="submit" size="lg" loading={isBusy} leftSection={<Send size={18} aria-hidden />}>
        Send notice
      </Button>
      {isAsked && (
        <Confirm
          title={`Send this notice to ${mode === "ALL" ? "all shops" : `all shops of "${category}"`}?`}
          message={`${many === undefined ? "Every one of them" : countOf(many, "shop")} will get "${form.values.subject.trim() || "Quenvo Notice"}". An e-mail can't be taken back.`}
          confirmLabel="Send to all of them"
          onConfirm={send}
          onCancel={() => ask(false)}
        />
      )}
    </form>
  );
}

/** Finds one among all shops while somebody types. */
function ShopPicker({ shop, onPick }: { shop: ShopItem | undefined; onPick(shop: ShopItem): void }) {
  const [typed, setTyped] = useState("");
  // Waits until typing has paused for 250 ms, so that not every letter asks the server.
  const [search] = useDebouncedValue(typed, 250);
  const { answer } = useAdmin<ShopList>(`/trial-leads?limit=20&q=${encodeURIComponent(search)}`);
  // A copy, because `unshift` below would otherwise change the array inside the answer.
  const found = [...(answer?.leads ?? [])];
  // The chosen shop may be missing from the twenty found for a new search. It is put in front, so
  // that the field can still show its label.
  if (shop && !found.some(({ tenantId }) => tenantId === shop.tenantId)) found.unshift(shop);
  // Used for the labels and for recognising them. When the field's text equals the chosen shop's
  // label, as in "Sharma Sweets (Asha)", nobody is searching, so the search is set to "" instead
  // of looking for that whole text.
  const textOf = ({ shopName, ownerName }: ShopItem) => `${shopName} (${ownerName})`;
  return (
    <Select
      label="Shop"
      placeholder="Type the shop's or owner's name"
      searchable
      nothingFoundMessage="No shop of this name."
      data={found.map((each) => ({ value: each.tenantId, label: textOf(each) }))}
      // The server has found them already, also by phone and place.
      filter={({ options }) => options}
      value={shop?.tenantId ?? null}
      onSearchChange={(text) => setTyped(shop && text === textOf(shop) ? "" : text)}
      onChange={(id) => {
        // An id that is not in the list, or null when the field is emptied, picks nothing, and the
        // shop chosen before stays.
        const picked = found.find(({ tenantId }) => tenantId === id);
        if (picked) onPick(picked);
      }}
    />
  );
}
