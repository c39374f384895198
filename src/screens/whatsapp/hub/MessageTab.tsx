/*
 * Sends to one customer at a time, as free text or as a template, with the template list
 * alongside. The customer's name is held by the tab and read by both senders, so a name typed in
 * the upper form also goes out with a template, while each sender has a phone field of its own.
 * The chosen template is kept as an id and looked up in the hub's list on each draw, so a change
 * made in the list shows in the sender at once. Each sender calls useWhatsApp for itself.
 */
import { Button, Textarea, TextInput } from "@mantine/core";
import { ListOrdered, MessageSquareText, Send } from "lucide-react";
import { type FormEvent, useState } from "react";
import type { PendingUdhaar } from "../../../engines/messageRounds/index.ts";
import { findByMobile } from "../../../shared/khata.ts";
import { chatHost, hasTenDigits, phoneDigits } from "../../../shared/phones.ts";
import type { WhatsAppQrTemplate } from "../../../shared/whatsapp.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import styles from "./Hub.module.css";
import { Templates } from "./TemplateList.tsx";
import type { Hub } from "./useHub.ts";

interface MessageTabProps {
  hub: Hub;
  debtors: readonly PendingUdhaar[];
}

/** One customer at a time: a text typed here, a template, or the menu. Beside it the templates themselves. */
export function MessageTab({ hub, debtors }: MessageTabProps) {
  const [name, setName] = useState("");
  // The empty id stands for no choice made yet; the lookup below then takes the first template.
  const [selectedId, select] = useState("");
  // Until the settings have arrived this is an empty list, so the template sender is left out and
  // a waiting line stands where the list will be.
  const templates = hub.settings?.templates ?? [];
  // An id that is no longer in the list, as after a delete, also leads to the first template. The
  // result is undefined just when the list is empty.
  const selected = templates.find(({ id }) => id === selectedId) ?? templates[0];
  return (
    <div className={styles.columns}>
      <div className={styles.stack}>
        <DirectMessage name={name} onName={setName} />
        {selected && <TemplateSend name={name} template={selected} debtors={debtors} />}
      </div>
      {hub.settings ? (
        <Templates hub={hub} templates={templates} selected={selected} onSelect={select} />
      ) : (
        <p className={styles.quiet}>Templates server se aa rahe hain…</p>
      )}
    </div>
  );
}

function DirectMessage({ name, onName }: { name: string; onName(name: string): void }) {
  const [phone, setPhone] = useState("");
  const [text, setText] = useState("");
  const { send, busy } = useWhatsApp();
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    // Trimmed once here, so the check, the server and the fallback text all work with the same
    // words.
    const message = text.trim();
    if (!hasTenDigits(phone) || !message) {
      return showToast("Enter a valid 10-digit mobile number and message text.", "warning");
    }
    // Used in the toasts alone; the name is not part of the body. A name of nothing but spaces
    // gives way to the digits.
    const whom = name.trim() || phoneDigits(phone);
    // Awaited, unlike the template send below, because what happens to the typed text depends on
    // how the message went out.
    const result = await send({
      route: "/api/tenants/whatsapp/send-message",
      body: { phone: phoneDigits(phone), message },
      phone,
      fallbackText: message,
      texts: {
        sent: `Message delivered via Connected WhatsApp to ${whom}!`,
        link: `WhatsApp not linked via QR — opened ${chatHost} for ${whom}.`,
      },
    });
    // The text is cleared when the server has sent it. After any other outcome, such as an opened
    // chat link or no result, it stays for another try. Phone and name stay in either case, ready
    // for the next message to the same customer.
    if (result?.how === "sent") setText("");
  };
  return (
    <form className={formStyles.form} onSubmit={(event) => void submit(event)} noValidate>
      <PageTitle section compact title="Ek grahak ko message" />
      <div className={formStyles.pair}>
        <TextInput
          label="Mobile"
          type="tel"
          inputMode="tel"
          value={phone}
          onChange={(event) => setPhone(event.currentTarget.value)}
        />
        <TextInput label="Customer name" value={name} onChange={(event) => onName(event.currentTarget.value)} />
      </div>
      <Textarea
        label="Message"
        autosize
        minRows={3}
        maxRows={8}
        value={text}
        onChange={(event) => setText(event.currentTarget.value)}
      />
      <div>
        <Button type="submit" variant="default" loading={busy} leftSection={<Send size={18} aria-hidden />}>
          Send message
        </Button>
      </div>
    </form>
  );
}

interface TemplateSendProps {
  name: string;
  template: WhatsAppQrTemplate;
  debtors: readonly PendingUdhaar[];
}

/**
 * Sends the chosen template, or the menu list in its place, to one number. The text shown is the
 * template's raw body; the name and the amount travel as separate fields for the server.
 */
function TemplateSend({ name, template, debtors }: TemplateSendProps) {
  const [phone, setPhone] = useState("");
  const { send, busy } = useWhatsApp();
  // Decides whether the menu list key is drawn; without it deliver is called with false alone.
  const { isRestaurant } = useIndustry();
  // Both keys end here. True asks for the menu list, and the template's id goes along even then.
  const deliver = (sendMenuList: boolean) => {
    if (!hasTenDigits(phone)) return showToast("Enter a valid 10-digit customer mobile number to send.", "warning");
    // Looked up for each kind of send and not just for reminders, because a debtor's name also
    // fills in for an empty name field.
    const debtor = findByMobile(debtors, { name, phone });
    // Asking for the menu list is no reminder, even while an udhaar template is chosen, so it
    // needs no debt and carries no amount.
    const isReminder = !sendMenuList && template.category === "UDHAAR_REMINDER";
    // A reminder needs an amount, and without a debtor there is none, so it stops before anything
    // is sent.
    if (isReminder && !debtor) return showToast("Is number par koi udhaar baaki nahi hai.", "warning");
    // The pendingAmount key exists in a reminder alone, since spreading false adds nothing to an
    // object. The check above has made sure of the debtor by then. For the name, a typed one wins,
    // then the debtor's, then the general form of address.
    void send({
      route: "/api/tenants/whatsapp/send-template",
      body: {
        customerPhone: phoneDigits(phone),
        customerName: name.trim() || debtor?.name || "Valued Customer",
        templateId: template.id,
        sendMenuList,
        ...(isReminder && { pendingAmount: debtor?.amount }),
      },
      phone,
      texts: {
        sent: sendMenuList
          ? `Interactive Menu List sent via Connected WhatsApp to ${phoneDigits(phone)}!`
          : `Template "${template.name}" sent via Connected WhatsApp!`,
        link: `Opened WhatsApp (${chatHost}) with formatted template & buttons!`,
      },
    });
  };
  return (
    <section className={formStyles.form} aria-label="Template">
      <PageTitle
        section
        compact
        title={template.name}
        line={
          template.category === "BILL_RECEIPT"
            ? "Yahan se namoone ka bill (₹0) jaata hai: apne number par dekhein"
            : "Template jaisa grahak ko jaayega"
        }
      />
      <pre className={styles.body}>{template.body}</pre>
      <TextInput
        label="Customer mobile"
        type="tel"
        inputMode="tel"
        value={phone}
        onChange={(event) => setPhone(event.currentTarget.value)}
      />
      <div className={styles.keys}>
        <Button
          variant="default"
          loading={busy}
          leftSection={<MessageSquareText size={18} aria-hidden />}
          onClick={() => deliver(false)}
        >
          Send template
        </Button>
        {isRestaurant && (
          <Button
            variant="default"
            loading={busy}
            leftSection={<ListOrdered size={18} aria-hidden />}
            onClick={() => deliver(true)}
          >
            Send menu list
          </Button>
        )}
      </div>
    </section>
  );
}
