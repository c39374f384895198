/** What the desk has on file: signals, safeguards, evidence, and the rules that it goes by. */
import type {
  ContainmentRecord,
  ForensicEvidence,
  SecurityEventRecord,
  SecurityRule,
} from "../../../engines/operations/index.ts";
import { time12 } from "../../../shared/days.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { toneOf, wordOf } from "../tones.ts";
import styles from "./Security.module.css";

/**
 * Takes the whole record rather than its word, so an event and a rule can both be handed over as
 * they are: `EventsTab` and `RulesTab` share it. The colour comes from `toneOf` and the text is
 * the stored word itself, so "HIGH" stands on orange and "LOW" on blue. A severity missing from
 * the list in `tones.ts` still shows its word, on gray.
 */
const severityBadge = ({ severity }: { severity: string }) => (
  <StateBadge tone={toneOf(severity)}>{severity}</StateBadge>
);

/**
 * Rows go to the table in the order in which they came, with no sorting or filtering here. The id
 * is the row's key, so two events with one id would clash. `wordOf` turns the underscores of an
 * event type into spaces. A dash stands for a source or tenant that is null or undefined; an empty
 * string is not replaced, since `??` lets it through.
 */
export const EventsTab = ({ events }: { events: readonly SecurityEventRecord[] }) => (
  <Sheet>
    <PageTitle section title="Normalized Security Event Log (Live Stream)" line={`${events.length} events stored`} />
    <DataTable
      label="Security events"
      rows={events}
      keyOf={({ id }) => id}
      empty={<EmptyText>No events ingested yet.</EmptyText>}
      columns={[
        { key: "at", label: "Time", tight: true, phone: "time", cell: ({ timestamp }) => time12(timestamp) },
        { key: "type", label: "Event", phone: "name", cell: ({ eventType }) => <b>{wordOf(eventType)}</b> },
        { key: "source", label: "Source", cell: ({ sourceComponent }) => sourceComponent ?? "–" },
        { key: "actor", label: "Actor", cell: ({ actorId }) => actorId },
        { key: "ip", label: "IP", tight: true, cell: ({ clientIp }) => clientIp },
        { key: "tenant", label: "Tenant", cell: ({ tenantId }) => tenantId ?? "–" },
        { key: "severity", label: "Severity", phone: "badge", cell: (event) => severityBadge(event) },
      ]}
    />
  </Sheet>
);

/**
 * Shows what was done and offers no step of its own: an account lock is started from a finding, in
 * `FindingsTab`, and the new record comes in with the reading that follows. An action type such as
 * "LOCK_ACCOUNT" reads "LOCK ACCOUNT", while target and reason appear word for word.
 */
export const ContainmentTab = ({ records }: { records: readonly ContainmentRecord[] }) => (
  <Sheet>
    <PageTitle
      section
      title="Active Containment Safeguards"
      line="Controlled actions to isolate compromised actors, revoke tokens, quarantine IPs, or toggle tenant maintenance modes."
    />
    <DataTable
      label="Containment actions"
      rows={records}
      keyOf={({ id }) => id}
      empty={<EmptyText>No containment actions taken.</EmptyText>}
      columns={[
        { key: "at", label: "Time", tight: true, phone: "time", cell: ({ executedAt }) => time12(executedAt) },
        { key: "action", label: "Action", phone: "name", cell: ({ actionType }) => <b>{wordOf(actionType)}</b> },
        { key: "target", label: "Target", cell: ({ targetId }) => targetId },
        { key: "reason", label: "Reason", cell: ({ reason }) => reason },
        {
          key: "status",
          label: "Status",
          phone: "badge",
          // The tone is picked by hand because `toneOf` would paint "ACTIVE" green, as good news.
          // Here it means a safeguard in force, so it takes purple, the colour that "CONTAINED"
          // has elsewhere; any other status falls to gray.
          cell: ({ status }) => <StateBadge tone={status === "ACTIVE" ? "purple" : "gray"}>{status}</StateBadge>,
        },
      ]}
    />
  </Sheet>
);

/**
 * Times go through `rowTime` here, not `time12` as in the two tables above, so a change to one
 * formatter does not reach the other.
 */
export const EvidenceTab = ({ evidence }: { evidence: readonly ForensicEvidence[] }) => (
  <Sheet>
    <PageTitle
      section
      title="Forensic Evidence Vault (SHA-256 Verified)"
      line="Immutable forensic artifacts captured during security triage and containment execution."
    />
    <DataTable
      label="Evidence"
      rows={evidence}
      keyOf={({ id }) => id}
      empty={<EmptyText>Evidence vault is empty.</EmptyText>}
      columns={[
        { key: "at", label: "Time", tight: true, phone: "time", cell: ({ timestamp }) => rowTime(timestamp) },
        { key: "summary", label: "Evidence", phone: "name", cell: ({ summary }) => <b>{summary}</b> },
        { key: "type", label: "Type", cell: ({ evidenceType }) => wordOf(evidenceType) },
        { key: "by", label: "Captured By", cell: ({ capturedBy }) => capturedBy },
        {
          key: "hash",
          label: "Id and hash",
          // Id and hash share one cell and are printed whole, so either can be copied and
          // compared.
          cell: ({ id, hashSha256 }) => (
            <span className={styles.hash}>
              {id} · {hashSha256}
            </span>
          ),
        },
      ]}
    />
  </Sheet>
);

/**
 * Cards instead of a table, as a description needs room. There is no text for an empty list:
 * without rules the sheet stays blank. "ENABLED" and "DISABLED" get their tones by hand because
 * neither word is in `tones.ts`, and `toneOf` would make both gray.
 */
export const RulesTab = ({ rules }: { rules: readonly SecurityRule[] }) => (
  <Sheet>
    <div className={styles.cards}>
      {rules.map((rule) => (
        <section key={rule.id} className={styles.card}>
          <div className={styles.badges}>
            {severityBadge(rule)}
            <StateBadge tone={rule.enabled ? "green" : "gray"}>{rule.enabled ? "ENABLED" : "DISABLED"}</StateBadge>
          </div>
          <h3>{rule.name}</h3>
          <p>{rule.description}</p>
          <small>
            Category: {rule.category} · Rule: {rule.id}
          </small>
        </section>
      ))}
    </div>
  </Sheet>
);
