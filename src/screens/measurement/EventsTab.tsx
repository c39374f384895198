/*
 * Lists the gateway's audit entries, narrows them by status and text, and shows the scrubbed
 * payload of the one that is opened. The entries come from the parent; search, status, open id and
 * the pending question are held here. Clearing goes through a confirmation and then straight to
 * the gateway, so the emptied list has to come back down as a new prop.
 */
import { Button, Select } from "@mantine/core";
import { useState } from "react";
import {
  type AnalyticsAuditEntry,
  type AnalyticsGateStatus,
  AnalyticsEventGateway as gateway,
} from "../../engines/measurement/index.ts";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { Details } from "../../ui/kit/figures/Details.tsx";
import { type BadgeTone, StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { Confirm } from "../../ui/kit/layers/Confirm.tsx";
import { Json, Records } from "../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../ui/kit/lists/ListRow.tsx";

/**
 * ALL is no gate status; the filter below tests for that word by name. The other values must match
 * the gateway's statuses letter for letter.
 */
const statuses = [
  { value: "ALL", label: "All Statuses" },
  { value: "DISPATCHED", label: "Dispatched" },
  { value: "SCRUBBED_AND_DISPATCHED", label: "Scrubbed & Dispatched" },
  { value: "BLOCKED_NO_CONSENT", label: "Blocked (No Consent)" },
  { value: "BUFFERED_PENDING_CONSENT", label: "Buffered" },
];

/**
 * Partial, so a status may go without a colour; its badge is then given an undefined tone.
 */
const toneOfGate: Partial<Record<AnalyticsGateStatus, BadgeTone>> = {
  DISPATCHED: "green",
  SCRUBBED_AND_DISPATCHED: "yellow",
  BLOCKED_NO_CONSENT: "red",
  REJECTED_UNKNOWN_EVENT: "red",
  BUFFERED_PENDING_CONSENT: "blue",
};

const timeOf = ({ timestamp }: AnalyticsAuditEntry): string => new Date(timestamp).toLocaleTimeString();
/**
 * The list calls this only for counts above zero, so the plain "0" turns up just in the opened
 * entry's details.
 */
const redactedText = ({ redactedPiiCount: count }: AnalyticsAuditEntry): string =>
  count > 0 ? `${count} PII fields redacted` : "0";

export function EventsTab({ entries }: { entries: readonly AnalyticsAuditEntry[] }) {
  const isNarrow = useNarrow();
  const [search, setSearch] = useState("");
  const [status, setStatus] = useState("ALL");
  // Holds the id, not the entry, so the entry is looked up again among the current ones at each
  // render. If it is no longer there, the detail falls back to the empty text.
  const [openId, open] = useState<string>();
  // The button in the list only raises this question; the log is touched when Confirm reports
  // back.
  const [isClearing, setClearing] = useState(false);
  // Searches all entries and not the filtered ones, so a changed filter can hide the row without
  // closing its detail.
  const opened = entries.find(({ id }) => id === openId);
  // Both sides are put in lower case: "BLOCK" becomes "block" and is found in BLOCKED_NO_CONSENT.
  const wanted = search.toLowerCase();
  // An entry must pass both tests. The status has to be equal, so DISPATCHED leaves out
  // SCRUBBED_AND_DISPATCHED, while the text may sit anywhere in the event name, the category or
  // the gate status. A search of spaces alone counts as no search.
  const shown = entries.filter(
    ({ eventName, category, gateStatus }) =>
      (status === "ALL" || gateStatus === status) &&
      (!search.trim() || [eventName, category, gateStatus].some((text) => text.toLowerCase().includes(wanted))),
  );
  return (
    <>
      <Records
        label="Live Privacy-Safe Event Audit Stream"
        filters={
          <>
            <SearchBox value={search} placeholder="Search events..." onChange={setSearch} />
            <Select
              aria-label="Status"
              data={statuses}
              value={status}
              allowDeselect={false}
              onChange={(next) => setStatus(next ?? "ALL")}
            />
          </>
        }
        list={
          shown.length ? (
            shown.map((entry) => (
              <ListRow
                key={entry.id}
                name={entry.eventName}
                details={`${entry.category}${entry.redactedPiiCount ? ` · ${redactedText(entry)}` : ""}`}
                time={timeOf(entry)}
                badge={<GateBadge status={entry.gateStatus} />}
                selected={entry === opened}
                onClick={() => open(entry === opened ? undefined : entry.id)}
              />
            ))
          ) : (
            <EmptyText>No events recorded in audit stream yet.</EmptyText>
          )
        }
        onBack={opened && isNarrow ? () => open(undefined) : undefined}
        detail={
          opened ? (
            <>
              <PageTitle
                section
                title={`Payload Preview: ${opened.eventName}`}
                badge={<GateBadge status={opened.gateStatus} />}
              >
                <Button variant="default" onClick={() => open(undefined)}>
                  Close
                </Button>
              </PageTitle>
              {opened.reason && <p>Note: {opened.reason}</p>}
              <Details
                items={[
                  ["Timestamp", timeOf(opened)],
                  ["Category", opened.category],
                  ["PII Redacted", redactedText(opened)],
                ]}
              />
              <Json value={opened.scrubbedParams} />
            </>
          ) : (
            <EmptyText hint="Inspects outbound payloads, verifying category gating, PII redactions, and consent compliance.">
              Open an event to read what left of it
            </EmptyText>
          )
        }
        actions={
          !opened &&
          entries.length > 0 && (
            <Button variant="default" aria-label="Clear log" onClick={() => setClearing(true)}>
              Clear log
            </Button>
          )
        }
      />
      {isClearing && (
        <Confirm
          title="Clear the in-memory privacy audit log?"
          message="Its entries stand nowhere else."
          confirmLabel="Clear log"
          danger
          onCancel={() => setClearing(false)}
          onConfirm={() => {
            gateway.clearAuditLog();
            // The open id goes together with the log, so that it does not outlive the entry it
            // named.
            open(undefined);
            setClearing(false);
          }}
        />
      )}
    </>
  );
}

/**
 * Exported because the simulator marks its result the same way. The tone is looked up by the raw
 * status, and only the visible text loses its underscores: BLOCKED_NO_CONSENT reads "BLOCKED NO
 * CONSENT".
 */
export const GateBadge = ({ status }: { status: AnalyticsGateStatus }) => (
  <StateBadge tone={toneOfGate[status]}>{status.replaceAll("_", " ")}</StateBadge>
);
