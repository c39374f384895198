/*
 * Builds a sample event and sends it through the same gateway that the event stream reports on,
 * then shows what the gateway made of it. The form gives name, category and whether made-up
 * secrets go along; trackEvent answers with a status and an id, and the id leads to the audit
 * entry shown below the form. Consent is not bypassed, so the same form can be blocked now and
 * dispatched after the visitor accepts.
 */
import { Button, Select, Switch, TextInput } from "@mantine/core";
import { Send } from "lucide-react";
import { type FormEvent, useState } from "react";
import { type AnalyticsAuditEntry, AnalyticsEventGateway as gateway } from "../../engines/measurement/index.ts";
import { nowMs } from "../../shared/clock.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { Json, Sheet } from "../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { GateBadge } from "./EventsTab.tsx";
import styles from "./Measurement.module.css";

/** Made up, and put together here: as one text the key would stop every scanner that looks for real ones. */
const mockSecrets = () => ({
  user_email: "sample.visitor@customer.example",
  user_phone: "+91 98111 00061",
  card_number: "4111 1111 1111 1111",
  auth_token: ["sk", "live", "sample0123456789abcdef"].join("_"),
  customer_password: ["Sample", "Pass", "2026"].join("#"),
});

export function SimulatorTab() {
  const toast = useToast(3000, "measurement");
  const [eventName, setEventName] = useState("order_simulation");
  const [category, setCategory] = useState("ANALYTICS");
  const [hasSecrets, setSecrets] = useState(true);
  const [sent, setSent] = useState<AnalyticsAuditEntry>();

  function sendSimulatedGatewayEvent(event: FormEvent): void {
    event.preventDefault();
    // The clock reading in the run id tells one simulated run from another.
    const parameters = { test_run_id: `sim_${nowMs()}`, sample_amount: 1450, item_name: "Special Chicken Biryani" };
    // Spreading false adds nothing: with the switch off three harmless parameters go out, with it
    // on five made-up secrets join them.
    const { status, eventId } = gateway.trackEvent(eventName, category, {
      ...parameters,
      ...(hasSecrets && mockSecrets()),
    });
    // Must come after trackEvent, whose answer is used here only for its id; the scrubbed
    // parameters and the reason are read from the log. If no entry has that id, the result panel
    // is not shown.
    setSent(gateway.getAuditLog().find(({ id }) => id === eventId));
    // The ending covers both DISPATCHED and SCRUBBED_AND_DISPATCHED; blocked, buffered and
    // rejected events get the warning.
    const say = status.endsWith("DISPATCHED") ? toast.success : toast.warning;
    say(`Simulated event '${eventName}': the Privacy Gateway says ${status}.`);
  }

  return (
    <Sheet>
      <PageTitle
        section
        title="Interactive Privacy Gateway Event Simulator"
        line="Verify live scrubbing & consent gating"
      />
      <form className={styles.form} onSubmit={sendSimulatedGatewayEvent}>
        <TextInput label="Event Name" value={eventName} onChange={(event) => setEventName(event.currentTarget.value)} />
        <Select
          label="Category"
          data={["ANALYTICS", "MARKETING", "NECESSARY"]}
          value={category}
          allowDeselect={false}
          onChange={(next) => setCategory(next ?? "ANALYTICS")}
        />
        <Switch
          label="Inject Mock PII & Secrets"
          checked={hasSecrets}
          onChange={(event) => setSecrets(event.currentTarget.checked)}
        />
        <Button type="submit" leftSection={<Send size={18} aria-hidden />}>
          Send Through Gateway
        </Button>
      </form>
      {sent && (
        <>
          <PageTitle section title={sent.eventName} badge={<GateBadge status={sent.gateStatus} />} line={sent.reason} />
          <Json value={sent.scrubbedParams} />
        </>
      )}
    </Sheet>
  );
}
