/*
 * Shows the retention policies and, once a sweep has run, what it found for each record. The
 * buttons only call `onEvaluate`; the parent runs the sweep and the result comes back through
 * `evaluation`. Both buttons are off while `isBusy` is true, so a second sweep can't be started
 * from here in the meantime.
 */
import { Button } from "@mantine/core";
import type { RetentionEvaluation, RetentionPolicy } from "../../../engines/operations/index.ts";
import { countOf } from "../../../shared/words.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { toneOf, wordOf } from "../tones.ts";

interface RetentionTabProps {
  policies: readonly RetentionPolicy[];
  /**
   * Undefined until a sweep has succeeded; the whole lower part is left out until then.
   */
  evaluation: RetentionEvaluation | undefined;
  isBusy: boolean;
  /**
   * True asks for a dry run, false for a live sweep. The two buttons differ in nothing else but
   * their look.
   */
  onEvaluate(isDryRun: boolean): void;
}

/**
 * The heading follows the flag inside the evaluation, not the button pressed last. If a live sweep
 * fails after a dry run, the parent keeps the old result and the heading rightly still says "Last
 * dry run". The counts in its line are the engine's own totals and aren't added up from the rows:
 * 1, 2 and 1 read "1 may go, 2 must stay by law, 1 on legal hold".
 */
export const RetentionTab = ({ policies, evaluation, isBusy, onEvaluate }: RetentionTabProps) => (
  <Sheet>
    <PageTitle section title="Retention policies" line="How long the law wants each kind of record">
      <Button variant="default" disabled={isBusy} onClick={() => onEvaluate(false)}>
        Live sweep
      </Button>
      <Button disabled={isBusy} onClick={() => onEvaluate(true)}>
        Dry run
      </Button>
    </PageTitle>
    <DataTable
      label="Retention policies"
      rows={policies}
      keyOf={({ policyId }) => policyId}
      columns={[
        { key: "what", label: "Records", phone: "name", cell: ({ dataCategory }) => <b>{wordOf(dataCategory)}</b> },
        { key: "id", label: "Policy", cell: ({ policyId, version }) => `${policyId}, version ${version}` },
        { key: "law", label: "Law", cell: ({ jurisdiction }) => wordOf(jurisdiction) },
        { key: "from", label: "Counted from", cell: ({ retentionTrigger }) => wordOf(retentionTrigger) },
        {
          key: "years",
          label: "Keep for",
          tight: true,
          phone: "time",
          // The cell joins number and unit, so the column holds text and not a bare number.
          cell: ({ retentionDurationYears }) => countOf(retentionDurationYears, "year"),
        },
      ]}
    />
    {evaluation && (
      <>
        <PageTitle
          section
          title={evaluation.isDryRun ? "Last dry run" : "Last live sweep"}
          line={`${evaluation.eligibleForDeletion} may go, ${evaluation.statutoryRetainRequired} must stay by law, ${evaluation.blockedByLegalHold} on legal hold`}
        />
        <DataTable
          label="Evaluated records"
          rows={evaluation.findings}
          keyOf={({ recordId }) => recordId}
          columns={[
            { key: "record", label: "Record", phone: "name", cell: ({ recordId }) => <b>{recordId}</b> },
            { key: "domain", label: "Kind", cell: ({ domain }) => wordOf(domain) },
            { key: "reason", label: "Reason", cell: ({ reason }) => reason },
            {
              key: "status",
              label: "Result",
              phone: "badge",
              // The finding's own status sets both colour and word; the reason beside it is the
              // engine's text, shown unchanged.
              cell: ({ status }) => <StateBadge tone={toneOf(status)}>{wordOf(status)}</StateBadge>,
            },
          ]}
        />
      </>
    )}
  </Sheet>
);
