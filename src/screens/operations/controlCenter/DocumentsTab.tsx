/*
 * Shows two tables: policy drafts that can be published, and partner agreements to read only. It
 * holds no state and does not publish by itself; the button hands the whole draft to onPublish,
 * and the parent calls the engine. The engine is imported as a type alone, to describe the
 * agreements.
 */
import type { AdminControlCenterEngine as engine } from "../../../engines/operations/index.ts";
import { dmy } from "../../../shared/days.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import type { LegalPolicy } from "../../../utils/legal/index.ts";
import { toneOf, wordOf } from "../tones.ts";

interface DocumentsTabProps {
  /**
   * Derived from what the engine returns, so a field that is renamed there shows up as a type
   * error in the columns below.
   */
  agreements: ReturnType<typeof engine.getPartnerAgreementsOverview>;
  drafts: readonly LegalPolicy[];
  /**
   * Returns nothing, so this table learns of no outcome. A published draft leaves the list when
   * the parent passes new drafts.
   */
  onPublish(policy: LegalPolicy): void;
}

/**
 * Drafts are keyed by policyId. Agreements are keyed by type and version together, so two versions
 * of one type may stand side by side, but the same pair must not occur twice.
 */
export const DocumentsTab = ({ agreements, drafts, onPublish }: DocumentsTabProps) => (
  <Sheet>
    <PageTitle section title="Drafts" line="Publishing a draft archives the version that people read today." />
    <DataTable
      label="Drafts"
      rows={drafts}
      keyOf={({ policyId }) => policyId}
      empty={<EmptyText>No document waits to be published.</EmptyText>}
      columns={[
        { key: "title", label: "Document", phone: "name", cell: ({ title }) => <b>{title}</b> },
        { key: "version", label: "Version", phone: "beside", cell: ({ version }) => version },
        { key: "type", label: "Type", cell: ({ policyType }) => wordOf(policyType) },
        {
          key: "tools",
          label: "",
          phone: "tools",
          // Passes the full policy and not just its id, because the parent also needs title and
          // version for its message.
          cell: (policy) => (
            <RowTool label="Publish" hint="Publish this version" of={policy.title} onClick={() => onPublish(policy)} />
          ),
        },
      ]}
    />
    <PageTitle section title="Partner agreements" />
    <DataTable
      label="Partner agreements"
      rows={agreements}
      keyOf={({ agreementType, currentVersion }) => `${agreementType} ${currentVersion}`}
      columns={[
        { key: "title", label: "Agreement", phone: "name", cell: ({ title }) => <b>{title}</b> },
        { key: "for", label: "For", cell: ({ targetRole }) => wordOf(targetRole) },
        { key: "version", label: "Version", phone: "beside", cell: ({ currentVersion }) => currentVersion },
        { key: "from", label: "In force from", tight: true, cell: ({ effectiveDate }) => dmy(effectiveDate) },
        {
          key: "signed",
          label: "Signed (sample)",
          // With 12 signed and 3 pending this reads "12, 3 still to sign".
          cell: ({ activeSignersCount, pendingSignersCount }) =>
            `${activeSignersCount}, ${pendingSignersCount} still to sign`,
        },
        {
          key: "status",
          label: "Status",
          phone: "badge",
          // Only CURRENT is green. Any other status borrows the tone of PENDING but still shows
          // its own word.
          cell: ({ status }) => (
            <StateBadge tone={status === "CURRENT" ? "green" : toneOf("PENDING")}>{wordOf(status)}</StateBadge>
          ),
        },
      ]}
    />
  </Sheet>
);
