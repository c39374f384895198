/** A reminder in words that can be sent: read first, then handed to WhatsApp, the mail program or the clipboard. */
import { Button, Select } from "@mantine/core";
import { Check, Copy } from "lucide-react";
import { useState } from "react";
import { type Receivable, receivablesEngine } from "../../../engines/receivables/index.ts";
import { chatLinkTo, phoneDigits } from "../../../shared/phones.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import type { Customer } from "../../../utils/customerEngine/index.ts";
import { withCode } from "../parties/withCode.ts";
import styles from "./Dues.module.css";

interface PaymentReminderModalProps {
  businessId: string;
  businessName: string;
  customer: Customer;
  invoice?: Pick<Receivable, "invoiceId" | "invoiceNumber" | "dueDate"> | undefined;
  outstandingAmount: number;
  onClose(): void;
}

type Channel = "WHATSAPP" | "EMAIL" | "SMS";

export function PaymentReminderModal({ businessId, customer, invoice, ...props }: PaymentReminderModalProps) {
  const templates = receivablesEngine.getReminderTemplates(businessId);
  const [templateId, setTemplateId] = useState(templates[0]?.id ?? "tmpl_due_soon");
  const [channel, setChannel] = useState<Channel>("WHATSAPP");
  const { hasCopied, copy } = useCopying();
  const { canSend, reason } = receivablesEngine.canSendPaymentReminder(businessId, invoice?.invoiceId, customer.id);
  const template = templates.find(({ id }) => id === templateId) ?? templates[0];
  const message = template
    ? receivablesEngine.renderReminderTemplate(template, {
        customerName: customer.name,
        invoiceNumber: invoice?.invoiceNumber,
        outstandingAmount: props.outstandingAmount,
        dueDate: invoice?.dueDate,
        businessName: props.businessName,
      })
    : "";

  const { mobile, email } = customer;
  const contact =
    channel === "EMAIL"
      ? email
        ? `Email: ${email}`
        : "No email registered"
      : mobile
        ? `Mobile: ${mobile}`
        : "No mobile registered";
  const subject = `Payment Reminder: ${invoice?.invoiceNumber ?? "Account Balance"}`;
  const links: Partial<Record<Channel, { label: string; href: string | false }>> = {
    WHATSAPP: { label: "Launch WhatsApp", href: mobile !== "" && chatLinkTo(withCountryCode(mobile), message) },
    EMAIL: {
      label: "Send Email",
      href:
        email !== "" && `mailto:${email}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(message)}`,
    },
  };
  const link = links[channel];

  return (
    <Dialog
      title="Send Payment Reminder"
      subtitle={withCode(customer.name, customer.customerCode)}
      onClose={props.onClose}
      footer={
        <>
          <span className={styles.contact}>{contact}</span>
          <Button variant="default" onClick={props.onClose}>
            Close
          </Button>
          {!link ? (
            <Button disabled={!canSend} onClick={() => copy(message)}>
              Copy SMS Text
            </Button>
          ) : canSend && link.href ? (
            <Button component="a" href={link.href} target="_blank" rel="noopener noreferrer">
              {link.label}
            </Button>
          ) : (
            <Button disabled>{link.label}</Button>
          )}
        </>
      }
    >
      <div className={formStyles.form}>
        {!canSend && (
          <p className={formStyles.advice} role="status">
            <b>Safety Guard Triggered:</b> {reason}
          </p>
        )}
        <Select
          label="Select Reminder Template"
          allowDeselect={false}
          data={templates.map(({ id, title, category }) => ({ value: id, label: `${title} (${category})` }))}
          value={template?.id ?? null}
          onChange={(id) => id && setTemplateId(id)}
        />
        <ChoiceButtons<Channel>
          label="Preferred Channel"
          items={[
            { value: "WHATSAPP", label: "WhatsApp" },
            { value: "EMAIL", label: "Email" },
            { value: "SMS", label: "SMS" },
          ]}
          value={channel}
          onChange={setChannel}
        />
        <section>
          <PageTitle section compact title="Preview Rendered Message">
            <Button
              variant="subtle"
              color="gray"
              leftSection={hasCopied ? <Check size={18} aria-hidden /> : <Copy size={18} aria-hidden />}
              onClick={() => copy(message)}
            >
              {hasCopied ? "Copied" : "Copy Text"}
            </Button>
          </PageTitle>
          <p className={styles.message}>{message}</p>
        </section>
      </div>
    </Dialog>
  );
}

/** Ten digits are an Indian mobile; a longer number brings its country along. */
function withCountryCode(mobile: string): string {
  const digits = phoneDigits(mobile);
  return digits.length === 10 ? `91${digits}` : digits;
}

function useCopying() {
  const [hasCopied, setCopied] = useState(false);
  const copy = (text: string) =>
    void navigator.clipboard?.writeText(text).then(
      () => {
        setCopied(true);
        setTimeout(() => setCopied(false), 2000);
      },
      // The browser keeps its clipboard to itself; the text stands there to be marked by hand.
      () => undefined,
    );
  return { hasCopied, copy };
}
