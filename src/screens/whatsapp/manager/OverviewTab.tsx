/*
 * Shows the day's figures, a form for sending, and the latest audit entries side by side. The
 * figures and entries are read from the manager as they are; the form keeps its own values and
 * passes them to the engine. Three of its modes send a document found by its reference and share
 * one path through a table, while the free mode builds a message from customer, template and text.
 * A refusal is shown inside the form, a success through say.
 */
import { Button, Select, Textarea, TextInput } from "@mantine/core";
import { Send } from "lucide-react";
import type { FormEvent } from "react";
import { type MessageCategory, WhatsAppEngine } from "../../../engines/whatsappBusiness/index.ts";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import styles from "./Manager.module.css";
import { categoryChoices } from "./managerForms.tsx";
import type { Manager } from "./types.ts";

/**
 * The first 12 entries are taken in the order the manager gives them; nothing is sorted here.
 */
const shownLogs = 12;

export function OverviewTab({ manager }: { manager: Manager }) {
  const { stats, auditLogs } = manager;
  return (
    <>
      <StatStrip label="WhatsApp Business">
        <StatCard label="Messages" value={String(stats.totalMessagesToday)} />
        <StatCard label="Recorded as sent" value={String(stats.totalSent)} />
        <StatCard
          label="Delivered"
          value={String(stats.totalDelivered)}
          lines={stats.totalSent > 0 ? [`${stats.deliveryRatePercent}% delivered`] : []}
        />
        <StatCard
          label="Read"
          value={String(stats.totalRead)}
          lines={stats.totalDelivered > 0 ? [`${stats.readRatePercent}% read`] : []}
        />
        <StatCard label="Failed" value={String(stats.totalFailed)} tone={stats.totalFailed > 0 ? "due" : "plain"} />
        <StatCard
          label="Opted in"
          value={String(stats.totalOptedIn)}
          lines={[`${stats.totalOptedOut} opted out`, `${stats.activeAccountsCount} accounts connected`]}
        />
      </StatStrip>
      <div className={styles.columns}>
        <SendForm manager={manager} />
        <section aria-label="Audit">
          <PageTitle section compact title="What was done" />
          {auditLogs.slice(0, shownLogs).map((log) => (
            <ListRow key={log.logId} name={log.actorName} details={log.details} time={rowTime(log.timestamp)} />
          ))}
          {auditLogs.length === 0 && <EmptyText>Abhi kuch nahi hua</EmptyText>}
        </section>
      </div>
    </>
  );
}

type Mode = "INVOICE" | "PAYMENT" | "REMINDER" | "FREE";

/**
 * One entry for each mode that sends a document, so submit needs no branch per kind. The functions
 * are taken off the engine and later called on their own, without WhatsAppEngine as this, so they
 * must not depend on it.
 */
const documents = {
  INVOICE: {
    send: WhatsAppEngine.sendInvoiceViaWhatsApp,
    // The phone may be left blank in this mode; the message then says "customer" in place of the
    // number.
    done: (phone: string) => `Tax invoice sent via WhatsApp to ${phone || "customer"}!`,
    failed: "Failed to send invoice.",
  },
  PAYMENT: {
    send: WhatsAppEngine.sendPaymentReceiptViaWhatsApp,
    // Takes no argument although submit passes the phone to whichever done it picked; the extra
    // one is ignored.
    done: () => "Payment receipt sent via WhatsApp!",
    failed: "Failed to send payment receipt.",
  },
  REMINDER: {
    send: WhatsAppEngine.sendPaymentReminderViaWhatsApp,
    done: () => "Payment due reminder sent via WhatsApp!",
    failed: "Failed to send due reminder.",
  },
} as const;

function SendForm({ manager }: { manager: Manager }) {
  const { businessId, branchId, actor, customers, templates, say } = manager;
  // One set of values serves all modes. Switching mode changes mode alone, so a phone or text
  // already typed is still there on coming back.
  const form = useForm({
    mode: "INVOICE" as Mode,
    reference: "",
    phone: "",
    customerId: "",
    templateId: "",
    text: "",
    category: "TRANSACTIONAL" as MessageCategory,
  });
  const { mode, reference, phone, customerId, templateId, text, category } = form.values;
  const { isBusy, error, save } = useSaving();

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // The callback answers a text when the sending was refused and undefined when it went through.
    // Every path has to keep to this, since the error that save leaves behind is what the form
    // shows.
    void save(async () => {
      // The test also narrows the type: inside it, mode can only be a key of documents, which
      // makes the lookup valid.
      if (mode !== "FREE") {
        const { send, done, failed } = documents[mode];
        const answer = await send(businessId, reference.trim(), phone, actor, true);
        if (!answer.success) return answer.error || failed;
        say.success(done(phone));
        return undefined;
      }
      // Customer, template and text are "" when not chosen or typed, and are then left out
      // altogether, so the engine does not receive an empty ID as if it were one.
      const answer = await WhatsAppEngine.sendWhatsAppMessage({
        businessId,
        branchId,
        recipientPhone: phone,
        category,
        actor,
        ...(customerId && { customerId }),
        ...(templateId && { templateId }),
        ...(text && { directText: text }),
      });
      if (!answer.success) return answer.error || "Failed to send WhatsApp message.";
      say.success(`WhatsApp message dispatched successfully to ${phone}!`);
      // Only the text is cleared, and only after a success. Phone, customer and template stay for
      // a next message, and after a refusal nothing has to be typed again.
      form.set({ text: "" });
      return undefined;
    });
  };

  return (
    <form className={formStyles.form} onSubmit={submit} noValidate>
      <PageTitle section compact title="Record a message" />
      <Chips<Mode>
        label="Message"
        items={[
          { value: "INVOICE", label: "Invoice" },
          { value: "PAYMENT", label: "Receipt" },
          { value: "REMINDER", label: "Reminder" },
          { value: "FREE", label: "Free message" },
        ]}
        value={mode}
        onChange={(next) => form.set({ mode: next })}
      />
      {mode !== "FREE" && (
        <TextInput
          label={{ INVOICE: "Invoice", PAYMENT: "Payment", REMINDER: "Invoice that is due" }[mode]}
          description="Number ya ID"
          {...form.field("reference")}
        />
      )}
      <div className={formStyles.pair}>
        <Select
          label="Customer"
          searchable
          clearable
          limit={50}
          data={customers.map(({ id, name, mobile }) => ({ value: id, label: `${name} (${mobile})` }))}
          value={customerId || null}
          onChange={(id) => {
            // Choosing a customer also fills in the phone, with the WhatsApp number before the
            // mobile; it can still be edited afterwards. Clearing the choice gives null, which
            // finds no customer: customerId becomes "" and the phone stays as it was.
            const customer = customers.find((known) => known.id === id);
            form.set({ customerId: id ?? "", ...(customer && { phone: customer.whatsappNumber || customer.mobile }) });
          }}
        />
        <TextInput label="Phone" type="tel" inputMode="tel" {...form.field("phone")} />
      </div>
      {mode === "FREE" && (
        <>
          <div className={formStyles.pair}>
            <Select
              label="Template"
              clearable
              data={templates.map((template) => ({ value: template.templateId, label: template.name }))}
              value={templateId || null}
              onChange={(id) => form.set({ templateId: id ?? "" })}
            />
            <Select label="Category" allowDeselect={false} data={[...categoryChoices]} {...form.field("category")} />
          </div>
          <Textarea label="Message" autosize minRows={3} {...form.field("text")} />
        </>
      )}
      <Refusal>{error}</Refusal>
      <div>
        <Button type="submit" variant="default" loading={isBusy} leftSection={<Send size={18} aria-hidden />}>
          Record message
        </Button>
      </div>
    </form>
  );
}
