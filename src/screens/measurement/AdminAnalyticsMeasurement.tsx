/** What is measured, of whom, and what becomes of each event: the operator's view of this browser's measurement. */
import { useState } from "react";
import {
  MarketingAttributionEngine as attribution,
  CookieConsentEngine as consent,
  AnalyticsEventGateway as gateway,
  MEASUREMENT_UPDATED_EVENT,
  GoogleAnalyticsIntegration as tag,
} from "../../engines/measurement/index.ts";
import { countOf } from "../../shared/words.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { Console } from "../../ui/kit/layers/Console.tsx";
import { AttributionTab } from "./AttributionTab.tsx";
import { EventsTab } from "./EventsTab.tsx";
import styles from "./Measurement.module.css";
import { SimulatorTab } from "./SimulatorTab.tsx";
import { TagTab } from "./TagTab.tsx";

/**
 * Takes one snapshot across the four engines, so that the figures and the tabs of a render are
 * drawn from the same reading. It stands outside the component and so stays the same function from
 * render to render, though the object it returns is new on each call.
 */
const readMeasurement = () => ({
  entries: gateway.getAuditLog(),
  record: consent.getConsentRecord(),
  signals: tag.getConsentModeState(),
  config: tag.getConfig(),
  windowDays: attribution.getConfig().attributionWindowDays,
  touch: attribution.getCurrentAttribution(),
});

/** Long words among the figures, which may break. */
const Code = ({ children }: { children: string }) => <span className={styles.code}>{children}</span>;

const allowed = (isOn: boolean): string => (isOn ? "Allowed" : "Blocked");

/**
 * Each value needs both an entry in the tabs list and a branch in the body below; without its
 * branch a tab would open on nothing.
 */
type Tab = "events" | "simulator" | "tag" | "attribution";

/**
 * Reads the snapshot and hands pieces of it down to the tabs. The tabs call back with nothing:
 * they write to the engines themselves, and the changes return here through useStore, which is
 * given the name of the update event. SimulatorTab therefore needs no props.
 */
export default function AdminAnalyticsMeasurement() {
  const { entries, record, signals, config, windowDays, touch } = useStore(readMeasurement, MEASUREMENT_UPDATED_EVENT);
  // Just the open tab is mounted, so a search or a half-typed value inside a tab is gone once
  // another one is opened.
  const [tab, openTab] = useState<Tab>("events");
  // Counts events, not fields: one event with five redacted fields adds 1.
  const scrubbed = entries.filter(({ redactedPiiCount }) => redactedPiiCount > 0).length;
  const { ANALYTICS, MARKETING } = record.categories;
  return (
    <Console<Tab>
      label="Measurement"
      title="Cookie Consent, Analytics & Marketing Measurement"
      badges={["Zero PII Leakage Enforced"]}
      state={stateOf(record.status, ANALYTICS || MARKETING)}
      proof="Google Consent Mode v2, the privacy gateway and campaign attribution, as this browser has them."
      figures={[
        ["Gateway Audit Events", entries.length, `${scrubbed} events scrubbed of PII`],
        ["Marketing Attribution", `${windowDays} Days`, `Source: ${touch?.utm.utm_source ?? "Direct / None"}`],
        [
          "Visitor Consent State",
          <Code key="consent">{record.status}</Code>,
          `Analytics: ${allowed(ANALYTICS)} • Marketing: ${allowed(MARKETING)}`,
        ],
        [
          "GA4 Measurement ID",
          <Code key="id">{config.measurementId}</Code>,
          `Consent Mode v2: ${signals.analytics_storage}`,
        ],
      ]}
      note='The page loads no Google tag. "Dispatched" events are written down here and handed to nobody, unless this deployment brings a tag of its own.'
      tabs={[
        { value: "events", label: `Event Stream (${entries.length})` },
        { value: "simulator", label: "Event Simulator" },
        { value: "tag", label: "Tag & Consent" },
        { value: "attribution", label: "Attribution" },
      ]}
      tab={tab}
      onTab={openTab}
    >
      {tab === "events" && <EventsTab entries={entries} />}
      {tab === "simulator" && <SimulatorTab />}
      {tab === "tag" && <TagTab measurementId={config.measurementId} signals={signals} />}
      {tab === "attribution" && <AttributionTab windowDays={windowDays} touch={touch} />}
    </Console>
  );
}

/**
 * UNDECIDED is tested first, so it wins whatever the categories say. The number of waiting events
 * is read from the gateway during the render, as the snapshot does not carry it.
 */
function stateOf(status: string, isMeasured: boolean): string {
  if (status === "UNDECIDED")
    return `The visitor has not decided: ${countOf(gateway.getBufferedEvents().length, "event")} waiting`;
  // For a visitor who has decided, one category is enough: ANALYTICS off with MARKETING on still
  // reads as agreed.
  return isMeasured ? "This visitor agreed to be measured" : "This visitor is not measured";
}
