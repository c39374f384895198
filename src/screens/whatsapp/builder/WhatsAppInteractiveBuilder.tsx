/** Composes a message with header, text, footer and buttons, shows it as on a phone, and sends it to one or to many. */
import { Button, Select, Textarea, TextInput } from "@mantine/core";
import { Plus, Send } from "lucide-react";
import { type FormEvent, useState } from "react";
import {
  countLetters,
  isUnderWay,
  MESSAGE_ROUND_UPDATED_EVENT,
  readRound,
  writeToAll,
} from "../../../engines/messageRounds/index.ts";
import { newId } from "../../../shared/ids.ts";
import { formatInr } from "../../../shared/money.ts";
import { chatHost, hasTenDigits, isPlaceholderPhone, phoneDigits } from "../../../shared/phones.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { ChoiceButtons } from "../../../ui/kit/ChoiceButtons.tsx";
import formStyles from "../../../ui/kit/Form.module.css";
import { ListRow, RowTool } from "../../../ui/kit/ListRow.tsx";
import { PageTitle } from "../../../ui/kit/PageHeader.tsx";
import { StateBadge } from "../../../ui/kit/StateBadge.tsx";
import { useStore } from "../../../ui/kit/useStore.ts";
import { showToast } from "../../../ui/kit/useToast.ts";
import styles from "./Builder.module.css";
import {
  type ButtonKind,
  composeMessage,
  type Filling,
  type InteractiveButton,
  type MessageParts,
  missingValue,
  mostButtons,
  objectionToButton,
  onceEach,
  placeholders,
  type Recipient,
  typedNumbers,
} from "./composeMessage.ts";
import { MessagePreview } from "./MessagePreview.tsx";

interface BuilderProps {
  businessId: string;
  businessName: string;
  defaultPhone?: string;
  gbpReviewLink?: string;
  /** Without a link nobody but a single customer can be written to. */
  isConnected: boolean;
  customersList: readonly { name: string; phone: string; amount: number }[];
  onToast?(text: string): void;
}

const startOf = ({ businessName, defaultPhone = "", gbpReviewLink = "" }: BuilderProps): MessageParts => ({
  headerKind: "TEXT",
  header: `🎉 Special Offer at ${businessName}!`,
  imageUrl: "",
  body: [
    "Namaste *{CustomerName}* ji 🙏",
    "Thank you for visiting *{ShopName}*! Your recent bill of *{BillAmount}* is appreciated.",
    "",
    "Tap any button below:",
  ].join("\n"),
  footer: `Sent via ${businessName} • Quenvo Rezu`,
  buttons: [
    { id: "btn_call_1", type: "CALL", label: "📞 Call Store", value: defaultPhone },
    { id: "btn_url_2", type: "URL", label: "⭐ Google Review", value: gbpReviewLink },
  ],
});

export function WhatsAppInteractiveBuilder(props: BuilderProps) {
  const { businessName, gbpReviewLink = "", defaultPhone = "", onToast = (text) => showToast(text, "warning") } = props;
  const [parts, setParts] = useState(() => startOf(props));
  const [person, setPerson] = useState({ phone: "", name: "", billAmount: "" });
  const change = (changes: Partial<MessageParts>) => setParts((before) => ({ ...before, ...changes }));
  const shopName = businessName;
  const filling = { shopName, reviewLink: gbpReviewLink };
  // The two buttons that a message begins with take the shop's own values as soon as these are known.
  const buttons = parts.buttons.map((button) => {
    if (button.value) return button;
    return { ...button, value: button.id === "btn_call_1" ? defaultPhone : gbpReviewLink };
  });
  const message = { ...parts, buttons };

  return (
    <div className={styles.builder}>
      <div className={styles.parts}>
        <PageTitle
          section
          title="Button-Sender Interactive WhatsApp Builder"
          badge={<StateBadge>Header + Body + Footer + 3 Action Buttons</StateBadge>}
          line="Design clean WhatsApp interactive campaigns with Call, Visit URL / Google Review, and Quick Reply buttons & preview live before sending."
        />
        <Header parts={parts} onChange={change} />
        <section className={formStyles.form}>
          <h3>2. Message Body *</h3>
          <div className={styles.inserts}>
            {placeholders.map((placeholder) => (
              <button
                key={placeholder}
                type="button"
                onClick={() =>
                  change({ body: `${parts.body}${/(^|[ \n])$/.test(parts.body) ? "" : " "}${placeholder}` })
                }
              >
                + {placeholder}
              </button>
            ))}
          </div>
          <Textarea
            aria-label="Message body"
            required
            autosize
            minRows={4}
            placeholder="Write WhatsApp campaign or customer message..."
            value={parts.body}
            onChange={(event) => change({ body: event.currentTarget.value })}
          />
        </section>
        <section className={formStyles.form}>
          <h3>3. Footer Text (Shown subtle below message)</h3>
          <TextInput
            aria-label="Footer"
            placeholder="e.g. Sent via Quenvo • Thank you!"
            value={parts.footer}
            onChange={(event) => change({ footer: event.currentTarget.value })}
          />
        </section>
        <Buttons buttons={buttons} onChange={(next) => change({ buttons: next })} onToast={onToast} />
        <Sending
          {...props}
          message={message}
          filling={filling}
          person={person}
          onPerson={setPerson}
          onToast={onToast}
        />
      </div>
      <MessagePreview
        parts={message}
        filling={{
          ...filling,
          customerName: person.name || "Ravi Joshi",
          billAmount: person.billAmount || "₹450",
          reviewLink: gbpReviewLink || "https://g.page/r/…",
        }}
        isConnected={props.isConnected}
      />
    </div>
  );
}

function Header({ parts, onChange }: { parts: MessageParts; onChange(changes: Partial<MessageParts>): void }) {
  return (
    <section className={formStyles.form}>
      <h3>1. Message Header (Optional)</h3>
      <ChoiceButtons<MessageParts["headerKind"]>
        label="Header"
        items={[
          { value: "NONE", label: "None" },
          { value: "TEXT", label: "Text Title" },
          { value: "IMAGE", label: "Image URL" },
        ]}
        value={parts.headerKind}
        onChange={(headerKind) => onChange({ headerKind })}
      />
      {parts.headerKind === "TEXT" && (
        <TextInput
          aria-label="Header text"
          placeholder="e.g. 🎉 Special Offer at {ShopName}!"
          value={parts.header}
          onChange={(event) => onChange({ header: event.currentTarget.value })}
        />
      )}
      {parts.headerKind === "IMAGE" && (
        <TextInput
          aria-label="Image address"
          type="url"
          placeholder="https://example.com/offer.jpg"
          value={parts.imageUrl}
          onChange={(event) => onChange({ imageUrl: event.currentTarget.value })}
        />
      )}
    </section>
  );
}

const kinds: Record<ButtonKind, { badge: string; choice: string; label: string; value: string; type: string }> = {
  CALL: {
    ...{ badge: "CALL", choice: "Call Phone", label: "Label (e.g. Call Shop)", value: "+91 9876543210", type: "tel" },
  },
  URL: {
    ...{ badge: "URL", choice: "Visit URL / Review", label: "Label (e.g. Rate on Google)" },
    ...{ value: "https://g.page/r/…/review", type: "url" },
  },
  QUICK_REPLY: {
    ...{ badge: "REPLY", choice: "Quick Reply", label: "Label (e.g. Order Now)", value: "Reply keyword (opt)" },
    type: "text",
  },
};

interface ButtonsProps {
  buttons: readonly InteractiveButton[];
  onChange(buttons: InteractiveButton[]): void;
  onToast(text: string): void;
}

function Buttons({ buttons, onChange, onToast }: ButtonsProps) {
  const blank = { type: "QUICK_REPLY" as ButtonKind, label: "", value: "" };
  const [typed, setTyped] = useState(blank);
  const kind = kinds[typed.type];
  const add = () => {
    const objection = objectionToButton(typed, buttons.length);
    if (objection) return onToast(objection);
    const label = typed.label.trim();
    onChange([...buttons, { id: newId("wa_btn", 4), type: typed.type, label, value: typed.value.trim() || label }]);
    setTyped({ ...blank, type: typed.type });
  };
  return (
    <section className={formStyles.form}>
      <h3>
        4. Interactive Action Buttons ({buttons.length}/{mostButtons})
      </h3>
      <p className={styles.hint}>Call · Visit URL / Google Review · Quick Reply</p>
      <div>
        {buttons.map((button) => (
          <ListRow
            key={button.id}
            name={button.label}
            details={button.value || "Asli number ya link abhi nahi hai"}
            badge={<StateBadge tone={button.value ? "gray" : "yellow"}>{kinds[button.type].badge}</StateBadge>}
            tools={
              <RowTool
                label="Remove"
                hint={`Remove ${button.label}`}
                onClick={() => onChange(buttons.filter(({ id }) => id !== button.id))}
              />
            }
          />
        ))}
      </div>
      {buttons.length < mostButtons && (
        <div className={styles.newButton}>
          <Select
            aria-label="Kind of button"
            allowDeselect={false}
            data={Object.entries(kinds).map(([value, { choice }]) => ({ value, label: choice }))}
            value={typed.type}
            onChange={(type) => type && setTyped({ ...typed, type: type as ButtonKind })}
          />
          <TextInput
            aria-label="Button label"
            placeholder={kind.label}
            value={typed.label}
            onChange={(event) => setTyped({ ...typed, label: event.currentTarget.value })}
          />
          <TextInput
            aria-label="Button value"
            type={kind.type}
            placeholder={kind.value}
            value={typed.value}
            onChange={(event) => setTyped({ ...typed, value: event.currentTarget.value })}
          />
          <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={add}>
            Add
          </Button>
        </div>
      )}
    </section>
  );
}

interface SendingProps extends BuilderProps {
  message: MessageParts;
  filling: Pick<Filling, "shopName" | "reviewLink">;
  person: { phone: string; name: string; billAmount: string };
  onPerson(person: SendingProps["person"]): void;
  onToast(text: string): void;
}

function Sending({
  businessId,
  isConnected,
  customersList,
  message,
  filling,
  person,
  onPerson,
  onToast,
}: SendingProps) {
  const [mode, setMode] = useState<"SINGLE" | "BROADCAST">("SINGLE");
  const [extra, setExtra] = useState("");
  const { send, busy } = useWhatsApp();
  const { head, letters } = useStore(() => readRound(businessId), MESSAGE_ROUND_UPDATED_EVENT);
  const isRunning = isUnderWay(head);
  const { total, waiting } = countLetters(letters);
  const saved = customersList.filter(({ phone }) => hasTenDigits(phone) && !isPlaceholderPhone(phone));
  const billAmount = person.billAmount.trim();

  const sendOne = () => {
    if (!hasTenDigits(person.phone)) return onToast("Enter a valid 10-digit WhatsApp mobile number.");
    const customerName = person.name.trim();
    const filled = { ...filling, customerName, billAmount };
    const missing = missingValue(message, filled);
    if (missing) return onToast(missing);
    const phone = phoneDigits(person.phone);
    const text = composeMessage(message, filled);
    void send({
      route: "/api/tenants/whatsapp/send-message",
      body: { phone, message: text, buttons: message.buttons },
      phone,
      fallbackText: text,
      texts: {
        sent: `Interactive WhatsApp message sent to ${customerName || phone}!`,
        link: `WhatsApp QR not linked — opened ${chatHost} with formatted buttons.`,
      },
    });
  };
  const sendAll = () => {
    const recipients = onceEach([
      ...saved.map(
        ({ name, phone, amount }): Recipient => ({
          ...{ name, phone: phoneDigits(phone), billAmount: amount ? formatInr(amount) : billAmount },
        }),
      ),
      ...typedNumbers(extra).map((phone): Recipient => ({ name: "", phone, billAmount })),
    ]);
    if (recipients.length === 0) {
      return onToast("Add customer numbers or ensure Khata/Customer phones are saved for broadcast.");
    }
    if (!isConnected) return onToast("Link WhatsApp QR above first to run 1-click multi-customer Campaign Broadcast.");
    const fillingOf = (to: Recipient) => ({ ...filling, customerName: to.name, billAmount: to.billAmount });
    const missing = recipients.map((to) => missingValue(message, fillingOf(to))).find(Boolean);
    if (missing) return onToast(missing);
    const begun = writeToAll(
      businessId,
      recipients.map((to) => ({
        ...{ name: to.name || "Customer", phone: to.phone, message: composeMessage(message, fillingOf(to)) },
      })),
    );
    if (begun === 0) onToast("Ek round abhi chal raha hai.");
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!message.body.trim()) return onToast("Enter a Message Body before sending.");
    if (mode === "SINGLE") sendOne();
    else sendAll();
  };
  const field = (name: keyof SendingProps["person"]) => ({
    value: person[name],
    onChange: (event: { currentTarget: { value: string } }) =>
      onPerson({ ...person, [name]: event.currentTarget.value }),
  });

  return (
    <form className={formStyles.form} onSubmit={submit} noValidate>
      <h3>5. Send Now or Campaign Broadcast</h3>
      <ChoiceButtons<"SINGLE" | "BROADCAST">
        label="Send to"
        items={[
          { value: "SINGLE", label: "Single Customer" },
          { value: "BROADCAST", label: `Campaign Broadcast (${saved.length})` },
        ]}
        value={mode}
        onChange={setMode}
      />
      {mode === "SINGLE" && (
        <div className={formStyles.pair}>
          <TextInput aria-label="WhatsApp number" type="tel" placeholder="10-digit WhatsApp *" {...field("phone")} />
          <TextInput aria-label="Customer name" placeholder="Customer Name (Preview)" {...field("name")} />
        </div>
      )}
      <TextInput aria-label="Bill amount" placeholder="Bill Amount (₹450)" {...field("billAmount")} />
      {mode === "BROADCAST" && (
        <>
          <p className={styles.hint}>Targeting {saved.length} saved customers + any extra mobile numbers below:</p>
          <Textarea
            aria-label="Extra numbers"
            rows={2}
            placeholder="Optional extra 10-digit mobile numbers separated by comma or space..."
            value={extra}
            onChange={(event) => setExtra(event.currentTarget.value)}
          />
        </>
      )}
      <div>
        <Button
          type="submit"
          variant="default"
          loading={busy}
          disabled={mode === "BROADCAST" && isRunning}
          leftSection={<Send size={18} aria-hidden />}
        >
          {mode === "SINGLE"
            ? "Send Interactive WhatsApp Message"
            : isRunning
              ? `Sending ${total - waiting}/${total}...`
              : "Launch Campaign Broadcast"}
        </Button>
      </div>
    </form>
  );
}
