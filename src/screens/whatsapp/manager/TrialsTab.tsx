/*
 * Lets the user play a provider's webhook events against the engine and run the engine's test
 * suite, next to each other. The simulator builds an event from its form, has the engine sign it
 * and hands both to the engine's webhook processing, so the event goes in with a signature as the
 * call expects. The verification loads its suite on demand and lists the results. The two halves
 * share nothing but the page.
 */
import { Button, Textarea, TextInput } from "@mantine/core";
import { Play, Webhook } from "lucide-react";
import type { FormEvent } from "react";
import { sampleRecipient, WhatsAppEngine, type WhatsAppWebhookEvent } from "../../../engines/whatsappBusiness/index.ts";
import { nowIso, nowMs } from "../../../shared/clock.ts";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useSuite } from "../../../ui/kit/hooks/useSuite.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { SuiteBanner } from "../../../ui/kit/layers/SuiteFrame.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import styles from "./Manager.module.css";
import type { Manager } from "./types.ts";

/** What a provider would report, played here; and the engine's own verification. */
export const TrialsTab = ({ manager }: { manager: Manager }) => (
  <div className={styles.columns}>
    <WebhookSimulator manager={manager} />
    <Verification />
  </div>
);

/**
 * The chosen value goes into the event as its name, and also decides which fields the form shows
 * and which the event carries.
 */
type EventType = "message_delivered" | "message_read" | "inbound_message";

function WebhookSimulator({ manager: { businessId, messages, say } }: { manager: Manager }) {
  // Filled in beforehand, so the form can be sent as it stands: a delivery report needs no ID, and
  // an inbound message already has a sender and a text.
  const form = useForm({
    type: "message_delivered" as EventType,
    providerMessageId: "",
    from: sampleRecipient,
    text: "Please send my latest monthly statement.",
  });
  const { type, providerMessageId, from, text } = form.values;
  const submit = (submission: FormEvent) => {
    submission.preventDefault();
    // Read once, so that an inbound message and the event around it carry the same time.
    const timestamp = nowIso();
    // An inbound message travels as an object of its own with a new ID made from the clock; the
    // other two report a status on a message that exists. For those, the typed ID comes first,
    // then that of the first message in the list, then a fixed one. With the field empty and
    // messages[0] holding "wamid.A", the event is about "wamid.A"; the fixed ID is reached when
    // the first message has none or the list is empty.
    const event: WhatsAppWebhookEvent = {
      event: type,
      timestamp,
      ...(type === "inbound_message"
        ? { inboundMessage: { from, text, messageId: `wamid.inb_sim_${nowMs()}`, timestamp } }
        : {
            providerMessageId: providerMessageId || messages[0]?.providerMessageId || "wamid.HBgL12345",
            status: type === "message_delivered" ? "DELIVERED" : "READ",
          }),
    };
    // Signed once the event is complete. A field changed between this line and the next would
    // leave a signature made for different content.
    const signature = WhatsAppEngine.signWebhookEvent(event);
    const answer = WhatsAppEngine.processWhatsAppWebhookEvent(businessId, event, signature);
    if (answer.success) say.success(`Webhook event "${type}" simulated and processed successfully!`);
    else say.error(answer.error || "Webhook simulation failed.");
  };
  return (
    <form className={formStyles.form} onSubmit={submit} noValidate>
      <PageTitle section compact title="Webhook simulator" line="Jaise provider khabar deta hai" />
      <Chips<EventType>
        label="Event"
        items={[
          { value: "message_delivered", label: "Delivered" },
          { value: "message_read", label: "Read" },
          { value: "inbound_message", label: "Inbound message" },
        ]}
        value={type}
        onChange={(next) => form.set({ type: next })}
      />
      {type === "inbound_message" ? (
        <>
          <TextInput label="From" type="tel" {...form.field("from")} />
          <Textarea label="Text" autosize minRows={2} {...form.field("text")} />
        </>
      ) : (
        <TextInput
          label="Provider message ID"
          description="Khaali: sabse naya message"
          {...form.field("providerMessageId")}
        />
      )}
      <div>
        <Button type="submit" variant="default" leftSection={<Webhook size={18} aria-hidden />}>
          Simulate event
        </Button>
      </div>
    </form>
  );
}

function Verification() {
  // The import stands inside the callback, so the suite's code is fetched when the callback runs
  // and does not weigh on opening the screen.
  const suite = useSuite(async () => (await import("../../../engines/suites/whatsapp.ts")).runPhase18Tests());
  // Until there is a report, the section shows its title and the button alone. The banner counts
  // as good only when no test failed: 9 of 10 passed is not good.
  const { report, isRunning } = suite;
  return (
    <section className={styles.stack} aria-label="Verification">
      <PageTitle section compact title="Verification" line="Namoona dukaan par chalta hai, aapke record par nahi">
        <Button
          variant="default"
          loading={isRunning}
          leftSection={<Play size={18} aria-hidden />}
          onClick={suite.start}
        >
          Run suite
        </Button>
      </PageTitle>
      {report && (
        <>
          <SuiteBanner
            good={report.failed === 0}
            title={`${report.passed} / ${report.total} passed (${report.passPercentage}%)`}
            line={`${report.durationMs} ms`}
          />
          <div>
            {report.results.map(({ id, title, message, passed }) => (
              <ListRow
                key={id}
                name={title}
                details={message}
                badge={<StateBadge tone={passed ? "green" : "red"}>{passed ? "PASSED" : "FAILED"}</StateBadge>}
              />
            ))}
          </div>
        </>
      )}
    </section>
  );
}
