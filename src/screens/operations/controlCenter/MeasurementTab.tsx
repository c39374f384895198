/*
 * Shows which cookies are kept and which analytics events exist, as two tables to read only. Both
 * lists come in as props: the cookies belong to the console's repeated reading, while the events
 * are taken once when the console opens.
 */
import type { AdminControlCenterEngine } from "../../../engines/operations/index.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";

interface MeasurementTabProps {
  /**
   * Both types follow the engine's return values, so the columns are checked against the real
   * fields without a second definition.
   */
  cookies: ReturnType<typeof AdminControlCenterEngine.getCookieStorageInventory>;
  events: ReturnType<typeof AdminControlCenterEngine.getAnalyticsCatalog>;
}

/**
 * A cookie's key joins category and name, so one name may occur in two categories. Events are
 * keyed by name alone, which must therefore be unique.
 */
export const MeasurementTab = ({ cookies, events }: MeasurementTabProps) => (
  <Sheet>
    <PageTitle section title="Cookies" />
    <DataTable
      label="Cookies"
      rows={cookies}
      keyOf={({ category, name }) => `${category} ${name}`}
      columns={[
        { key: "name", label: "Cookie", phone: "name", cell: ({ name }) => <b>{name}</b> },
        {
          key: "category",
          label: "Category",
          phone: "badge",
          // No tone is set, since a category is neither good nor bad news.
          cell: ({ category }) => <StateBadge>{category}</StateBadge>,
        },
        { key: "provider", label: "Whose", cell: ({ provider }) => provider },
        { key: "retention", label: "Kept for", tight: true, cell: ({ retention }) => retention },
        { key: "purpose", label: "Purpose", cell: ({ purpose }) => purpose },
      ]}
    />
    <PageTitle section title="Events" />
    <DataTable
      label="Events"
      rows={events}
      keyOf={({ eventName }) => eventName}
      columns={[
        { key: "name", label: "Event", phone: "name", cell: ({ eventName }) => <b>{eventName}</b> },
        {
          key: "consent",
          label: "Consent",
          phone: "badge",
          // Shows the required consent as the engine words it, again without a tone.
          cell: ({ consentRequired }) => <StateBadge>{consentRequired}</StateBadge>,
        },
        { key: "description", label: "When", cell: ({ description }) => description },
      ]}
    />
  </Sheet>
);
