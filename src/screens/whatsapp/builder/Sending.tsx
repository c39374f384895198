/*
 * Sends the composed message to one number, or as a round to the listed customers and any numbers
 * typed in addition. Submitting checks the body first and then follows the chosen mode. Both ways
 * fill the placeholders for each reader, ask missingValue before composing, and stop with a toast
 * at the first objection. A single message goes through useWhatsApp, a campaign to the message
 * round engine. The state of that round is read back from the engine to lock the button and show
 * its progress.
 */
import { Button, Textarea, TextInput } from "@mantine/core";
import { Send } from "lucide-react";
import { type FormEvent, useState } from "react";
import {
  countLetters,
  isUnderWay,
  MESSAGE_ROUND_UPDATED_EVENT,
  readRound,
  writeToAll,
} from "../../../engines/messageRounds/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { chatHost, hasTenDigits, isPlaceholderPhone, phoneDigits } from "../../../shared/phones.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import styles from "./Builder.module.css";
import {
  composeMessage,
  type Filling,
  type MessageParts,
  missingValue,
  onceEach,
  type Recipient,
  typedNumbers,
} from "./composeMessage.ts";

interface SendingProps {
  businessId: string;
  isConnected: boolean;
  /**
   * The amount fills {BillAmount} in a campaign; zero counts as not known and gives way to the
   * amount typed in the form.
   */
  customersList: readonly { name: string; phone: string; amount: number }[];
  message: MessageParts;
  /**
   * The shop's share of the filling. Name and bill amount are added here for each reader, so that
   * no sample from the preview gets into a sent text.
   */
  filling: Pick<Filling, "shopName" | "reviewLink">;
  /**
   * Held by the parent because the preview shows the name and the bill amount as well.
   */
  person: { phone: string; name: string; billAmount: string };
  onPerson(person: SendingProps["person"]): void;
  onToast(text: string): void;
}

/** To one customer, or to everybody who owes and the numbers typed here. */
export function Sending({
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
  // The round is kept by the engine and not by this component, so its progress shows again after
  // the form was closed and reopened.
  const { head, letters } = useStore(() => readRound(businessId), MESSAGE_ROUND_UPDATED_EVENT);
  const isRunning = isUnderWay(head);
  // Progress is what no longer waits: with 50 letters of which 20 are waiting, the button reads
  // "Sending 30/50...".
  const { total, waiting } = countLetters(letters);
  // Customers without a usable number are left out here already, so the counts on the form do not
  // include them.
  const saved = customersList.filter(({ phone }) => hasTenDigits(phone) && !isPlaceholderPhone(phone));
  // Free text that is used as typed, for the single customer and as the fallback in a campaign.
  const billAmount = person.billAmount.trim();

  // Checks the number, then the values the message needs, and composes only after both. An empty
  // name is allowed, as filledText then writes "Customer".
  const sendOne = () => {
    if (!hasTenDigits(person.phone)) return onToast("Enter a valid 10-digit WhatsApp mobile number.");
    const customerName = person.name.trim();
    const filled = { ...filling, customerName, billAmount };
    const missing = missingValue(message, filled);
    if (missing) return onToast(missing);
    const phone = phoneDigits(person.phone);
    const text = composeMessage(message, filled);
    // The composed text already holds the buttons as numbered lines; they are also sent as data
    // beside it. The same text serves as the fallback, so the customer gets the same words either
    // way.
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
  // Gathers the readers, then checks all of them before the first letter is handed over: either
  // the whole campaign is queued or none of it. Saved customers must come before typed numbers,
  // because onceEach keeps the first entry for a number and only the saved one has a name and an
  // amount. A customer owing 450 gets that amount formatted, while one with 0 and each typed
  // number get the amount from the form.
  const sendAll = () => {
    const recipients = onceEach([
      ...saved.map(
        ({ name, phone, amount }): Recipient => ({
          name,
          phone: phoneDigits(phone),
          billAmount: amount ? formatInr(amount) : billAmount,
        }),
      ),
      ...typedNumbers(extra).map((phone): Recipient => ({ name: "", phone, billAmount })),
    ]);
    if (recipients.length === 0) {
      return onToast("Add customer numbers or ensure Khata/Customer phones are saved for broadcast.");
    }
    // Only a campaign insists on the link; sendOne goes on without this check and hands over a
    // fallback text.
    if (!isConnected) return onToast("Link WhatsApp QR above first to run 1-click multi-customer Campaign Broadcast.");
    const fillingOf = (to: Recipient) => ({ ...filling, customerName: to.name, billAmount: to.billAmount });
    // One reader without a needed value stops the campaign. If the message holds {BillAmount} and
    // the form's amount is empty, a single typed number is enough for that, even when each saved
    // customer has an amount.
    const missing = recipients.map((to) => missingValue(message, fillingOf(to))).find(Boolean);
    if (missing) return onToast(missing);
    // Each letter carries its finished text, so later edits to the message do not touch a round
    // that has begun.
    const begun = writeToAll(
      businessId,
      recipients.map((to) => ({
        name: to.name || "Customer",
        phone: to.phone,
        message: composeMessage(message, fillingOf(to)),
      })),
    );
    // Zero means that nothing was begun. The button is disabled during a round, but a submit can
    // still meet one that started in the meantime.
    if (begun === 0) onToast("Ek round abhi chal raha hai.");
  };
  // The form is marked noValidate, so the browser checks nothing and these toasts are the only
  // checks. Without preventDefault the submit would reload the page.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!message.body.trim()) return onToast("Enter a Message Body before sending.");
    if (mode === "SINGLE") sendOne();
    else sendAll();
  };
  // Yields the value and change handler for one field of the person. The handler copies the other
  // fields, since the parent replaces the whole object.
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
