import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";

interface RecordsProps<T> {
  title: string;
  rows: readonly T[];
  columns: readonly Column<T>[];
  empty: string;
}

/** One kind of record between the shop and a party: its bills, its payments. */
export const Records = <T extends { id: string }>({ title, rows, columns, empty }: RecordsProps<T>) => (
  <section>
    <PageTitle section compact title={`${title} (${rows.length})`} />
    <DataTable
      label={title}
      rows={rows}
      columns={columns}
      keyOf={({ id }) => id}
      pageSize={10}
      empty={<EmptyText>{empty}</EmptyText>}
    />
  </section>
);
