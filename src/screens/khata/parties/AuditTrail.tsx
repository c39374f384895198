import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import type { PartyAuditLog } from "../../../utils/parties/types.ts";

interface AuditTrailProps {
  logs: readonly PartyAuditLog[];
  timeOf(log: PartyAuditLog): string;
  empty: string;
}

/** Who changed what, the latest first. */
export const AuditTrail = ({ logs, timeOf, empty }: AuditTrailProps) =>
  logs.length === 0 ? (
    <EmptyText>{empty}</EmptyText>
  ) : (
    <div>
      {logs.map((log) => (
        <ListRow
          key={log.id}
          name={log.details}
          details={`${log.action} · By: ${log.actorUserName}`}
          time={timeOf(log)}
        />
      ))}
    </div>
  );
