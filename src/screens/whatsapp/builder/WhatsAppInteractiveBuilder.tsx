/** Composes a message with header, text, footer and buttons, shows it as on a phone, and sends it to one or to many. */
import { Textarea, TextInput } from "@mantine/core";
import { useState } from "react";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import styles from "./Builder.module.css";
import { type MessageParts, placeholders } from "./composeMessage.ts";
import { MessageButtons } from "./MessageButtons.tsx";
import { MessagePreview } from "./MessagePreview.tsx";
import { Sending } from "./Sending.tsx";

/**
 * The shop's number and review link may arrive later than the first render, as they come from
 * settings that are still loading; until then they are empty strings.
 */
interface BuilderProps {
  businessId: string;
  businessName: string;
  defaultPhone?: string;
  gbpReviewLink?: string;
  /** Without a link nobody but a single customer can be written to. */
  isConnected: boolean;
  /**
   * Goes on to the campaign form, where the amount stands for {BillAmount} in each customer's
   * text.
   */
  customersList: readonly { name: string; phone: string; amount: number }[];
  onToast?(text: string): void;
}

/**
 * The draft a new message begins with. It is read once, when the state is created, so a later
 * change of the shop's name does not rewrite header or footer. The ids of its two buttons matter:
 * the component recognises the call button by its id when it fills in a missing value.
 */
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

/**
 * Owns the draft and the person it is addressed to, and lets the parts below edit them through
 * callbacks. The draft passes through one more step, which fills in the values of the buttons,
 * before it reaches both the preview and the sending form. So the two work on the same message and
 * differ only in the filling they are given.
 */
export function WhatsAppInteractiveBuilder(props: BuilderProps) {
  // Toasts are warnings by default, which suits the refusals that the children report through
  // onToast.
  const { businessName, gbpReviewLink = "", defaultPhone = "", onToast = (text) => showToast(text, "warning") } = props;
  const [parts, setParts] = useState(() => startOf(props));
  const [person, setPerson] = useState({ phone: "", name: "", billAmount: "" });
  // Merges into the latest state, so changes made in quick succession to different fields do not
  // undo each other.
  const change = (changes: Partial<MessageParts>) => setParts((before) => ({ ...before, ...changes }));
  const shopName = businessName;
  const filling = { shopName, reviewLink: gbpReviewLink };
  // The two buttons that a message begins with take the shop's own values as soon as these are known.
  const buttons = parts.buttons.map((button) => {
    // A value that is already there wins, so a number or link typed by the user is never replaced
    // by the shop's. This is worked out on each render and not stored: a draft begun with an empty
    // number shows the real one as soon as the settings bring it. Adding or removing a button
    // hands back the list as completed here, and from then on the values found in it are stored in
    // the draft.
    if (button.value) return button;
    return { ...button, value: button.id === "btn_call_1" ? defaultPhone : gbpReviewLink };
  });
  // What is previewed and sent, with completed buttons. The header fields and the body keep
  // editing the plain draft.
  const message = { ...parts, buttons };

  // A placeholder is appended to the end of the body, with a space before it unless the body is
  // empty or already ends in a space or line break: "Hi" becomes "Hi {ShopName}" and "Hi " does
  // too. The preview gets a sample name, amount and link where the real ones are empty. The
  // sending form gets the filling without samples, so that missingValue can still notice what is
  // lacking.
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
        <MessageButtons buttons={buttons} onChange={(next) => change({ buttons: next })} onToast={onToast} />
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

/**
 * Switching the kind changes headerKind alone. The title and the image address both stay in the
 * draft, so going back to "Text Title" brings the earlier text back, and composeMessage uses just
 * the one that the kind selects.
 */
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
