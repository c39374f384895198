/*
 * Renames the fields of governance events to the ones the shared trail table expects and leaves
 * their order as given.
 */
import type { GovernanceEvent } from "../../../engines/operations/index.ts";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { TrailTable } from "../TrailTable.tsx";
import { wordOf } from "../tones.ts";

/**
 * Severity fills the table's `outcome`, since these events carry no result of their own.
 */
export const EventsTab = ({ events }: { events: readonly GovernanceEvent[] }) => (
  <Sheet>
    <TrailTable
      label="Governance events"
      lines={events.map(({ id, timestamp, type, actor, domain, message, severity }) => ({
        id,
        at: timestamp,
        action: type,
        who: actor,
        on: wordOf(domain),
        outcome: severity,
        details: message,
      }))}
    />
  </Sheet>
);
