/*
 * Lists log entries with filters, opens one beside the list, and exports the matching ones to a
 * file. The parent holds both the logs and the filter wishes: a change here goes up through
 * onWishes and comes back as new props. Local state is no more than the id of the open entry,
 * which is looked up anew on each render. The export asks the engine itself and does not write out
 * the list on screen.
 */
import { Button, Select } from "@mantine/core";
import { Download } from "lucide-react";
import { useState } from "react";
import {
  defaultTelemetryOperator,
  ObservabilityEngine,
  type ObservabilityLogEntry,
} from "../../../engines/operations/index.ts";
import { nowMs } from "../../../shared/clock.ts";
import { time12 } from "../../../shared/days.ts";
import { CopyButton } from "../../../ui/kit/fields/CopyButton.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Json, Records, Trouble } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { downloadFile } from "../../../ui/page/download.ts";
import styles from "./Observability.module.css";
import { components, everything, type LogWishes, levels } from "./wishes.ts";

/**
 * CRITICAL and ERROR share a color, so the level is also written on the badge. A level not listed
 * here gives undefined as its tone.
 */
const toneOfLevel: Record<string, BadgeTone> = { CRITICAL: "red", ERROR: "red", WARN: "yellow", INFO: "green" };
/**
 * Limits the rows drawn, not the logs received or exported.
 */
const mostShown = 100;

interface LogsTabProps {
  logs: readonly ObservabilityLogEntry[];
  wishes: LogWishes;
  /**
   * Expects the complete set of wishes, not just the changed one.
   */
  onWishes(wishes: LogWishes): void;
}

export function LogsTab({ logs, wishes, onWishes }: LogsTabProps) {
  const isNarrow = useNarrow();
  // Keeps the id and not the entry, because a new reading may bring new objects for the same
  // events.
  const [openId, open] = useState<string>();
  // Searches all logs, not just the rows drawn, so an open entry stays open when newer events push
  // it past the first 100. If the filters drop it, the detail closes, and it opens again should
  // the same id return. Being an element of logs, it can be compared by identity to mark its row.
  const entry = logs.find(({ id }) => id === openId);
  // Takes the front of the array, so the parent must pass the newest first for the hint to be
  // true. With 250 logs it reads "The newest 100 of 250 events".
  const shown = logs.slice(0, mostShown);
  // Lays one change over the current wishes, so the other filters stay. With level ERROR set,
  // wish({ search: "sync" }) sends both up.
  const wish = (changes: Partial<LogWishes>) => onWishes({ ...wishes, ...changes });
  return (
    <Records
      label="Structured Logs"
      filters={
        <>
          <SearchBox
            value={wishes.search}
            placeholder="Search event name, error message, correlationId or metadata..."
            onChange={(search) => wish({ search })}
          />
          <div className={styles.choices}>
            <Select
              aria-label="Level"
              data={[{ value: everything, label: "All Levels" }, ...levels]}
              value={wishes.level}
              allowDeselect={false}
              onChange={(level) => wish({ level: level ?? everything })}
            />
            <Select
              aria-label="Component"
              data={[{ value: everything, label: "All Components" }, ...components]}
              value={wishes.component}
              allowDeselect={false}
              onChange={(component) => wish({ component: component ?? everything })}
            />
            <Button
              variant="default"
              leftSection={<Download size={18} aria-hidden />}
              onClick={() => exportLogs(wishes)}
            >
              Export
            </Button>
          </div>
        </>
      }
      list={
        shown.length ? (
          shown.map((each) => (
            <ListRow
              key={each.id}
              name={each.eventName}
              details={`${each.component}${each.durationMs === undefined ? "" : ` · ${each.durationMs}ms`}`}
              time={time12(each.timestamp)}
              badge={<StateBadge tone={toneOfLevel[each.level]}>{each.level}</StateBadge>}
              selected={each === entry}
              onClick={() => open(each === entry ? undefined : each.id)}
            />
          ))
        ) : (
          <EmptyText>No log events matching current filters</EmptyText>
        )
      }
      onBack={entry && isNarrow ? () => open(undefined) : undefined}
      detail={
        entry ? (
          <>
            <PageTitle
              section
              title={entry.eventName}
              badge={<StateBadge tone={toneOfLevel[entry.level]}>{entry.level}</StateBadge>}
              line={`${entry.component} · ${entry.source}`}
            />
            {entry.errorMessage && <Trouble>{entry.errorMessage}</Trouble>}
            <Details
              items={[
                ["Corr", entry.correlationId],
                ...(entry.traceId ? [["Trace", entry.traceId] as const] : []),
                ...(entry.tenantId ? [["Tenant", entry.tenantId] as const] : []),
                ["Result", entry.result],
              ]}
            />
            <PageTitle section title="Structured Payload (Secrets Redacted):">
              <CopyButton label="Copy JSON" copiedLabel="Copied" text={JSON.stringify(entry, null, 2)} />
            </PageTitle>
            <Json value={entry} />
          </>
        ) : (
          <EmptyText hint="Open an event to read what was recorded with it.">
            {logs.length > mostShown ? `The newest ${mostShown} of ${logs.length} events` : "No event is open"}
          </EmptyText>
        )
      }
    />
  );
}

/** The engine searches anew, also in components: the file may hold more than the list. */
function exportLogs({ level, component, search }: LogWishes): void {
  // The engine takes undefined for a filter that is not set, so the marker of the lists must be
  // translated and not passed on as a value to look for.
  const chosen = (value: string) => (value === everything ? undefined : value);
  // A search of blanks alone is trimmed to nothing and becomes undefined. Level ERROR, every
  // component and a search of two spaces thus ask for the level alone.
  const text = ObservabilityEngine.exportLogsAsJson(
    { level: chosen(level), component: chosen(component), search: search.trim() || undefined },
    defaultTelemetryOperator,
  );
  // The engine's text is already JSON, so it is saved as it is. The time in the name keeps one
  // export apart from the next.
  downloadFile(`tolvenu-logs-${nowMs()}.json`, text, "application/json");
}
