/*
 * Lists the audit records it is given, in the order in which they arrive, under a title that
 * counts them. It holds no state and neither sorts nor filters, so the order is the caller's
 * affair; with no records a line of text stands in place of the list.
 */
import { ScrollText } from "lucide-react";
import type { IndustryAuditRecord } from "../../engines/industryModules/types.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import styles from "./industry.module.css";

/**
 * The `time` element keeps the raw timestamp for machines, while the reader sees it in the
 * browser's own language and time zone. `id` is the React key and so has to be unique among the
 * records. Code and metadata are left out when a record has none.
 */
export function AuditTrail({ records }: { records: readonly IndustryAuditRecord[] }) {
  return (
    <>
      <PageTitle
        section
        title="Immutable Industry Audit Logs"
        badge={<StateBadge>{records.length} Events Recorded</StateBadge>}
        line="Complete immutable ledger of all industry module state transitions and configuration updates."
      />
      {records.length === 0 && (
        <EmptyText icon={<ScrollText size={24} />}>No audit logs recorded for this tenant yet.</EmptyText>
      )}
      {records.map((record) => (
        <article key={record.id} className={styles.record}>
          <p className={styles.badges}>
            <b>{record.action}</b>
            {record.industryCode && <StateBadge tone="blue">{record.industryCode}</StateBadge>}
            <time className={styles.when} dateTime={record.timestamp}>
              {new Date(record.timestamp).toLocaleString()}
            </time>
          </p>
          <p className={styles.quiet}>
            Actor: {record.actorEmail} ({record.actorRole}) · {record.id}
          </p>
          {record.metadata && <code className={styles.key}>{JSON.stringify(record.metadata)}</code>}
        </article>
      ))}
    </>
  );
}
