import { Button, TextInput } from "@mantine/core";
import { FolderClock, History, Undo2 } from "lucide-react";
import { useMemo, useState } from "react";
import { type BusinessDataset, changesBy, purchasesIn } from "../../../engines/workbook/index.ts";
import { formatInr, groupIndian } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { CopyButton } from "../../../ui/kit/fields/CopyButton.tsx";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import styles from "./Backup.module.css";
import type { Backups } from "./useBackups.ts";
import { useBooksRevision } from "./useBooksRevision.ts";
import { whenText } from "./words.ts";

interface Change {
  what: string;
  now: number;
  after: number;
  text(value: number): string;
}

const changed = ({ now, after }: Change): boolean => now !== after;
const quiet = (change: Change, text: string) => (changed(change) ? text : <span className={styles.same}>{text}</span>);

const columns: Column<Change>[] = [
  {
    key: "what",
    label: "What",
    phone: "name",
    cell: (row) => (changed(row) ? <b>{row.what}</b> : quiet(row, row.what)),
  },
  { key: "now", label: "Now", number: true, cell: (row) => quiet(row, row.text(row.now)) },
  { key: "after", label: "After restore", number: true, cell: (row) => quiet(row, row.text(row.after)) },
  {
    key: "change",
    label: "Change",
    number: true,
    phone: "amount",
    cell: (row) => {
      if (!changed(row)) return quiet(row, "Same");
      const difference = row.after - row.now;
      const text = `${difference < 0 ? "−" : "+"}${row.text(Math.abs(difference))}`;
      return <b className={difference < 0 ? styles.lost : undefined}>{text}</b>;
    },
  },
];

const count = (value: number) => groupIndian(value);

function rowsOf(now: BusinessDataset, after: BusinessDataset): Change[] {
  const row = (what: string, of: (books: BusinessDataset) => number, text = count): Change => ({
    what,
    now: of(now),
    after: of(after),
    text,
  });
  const isStock = !!after.backupPackage;
  return [
    row(isStock ? "Invoices" : "Bills", ({ kpis }) => kpis.totalBills),
    isStock ? row("Purchases", purchasesIn) : row("Sales", ({ kpis }) => kpis.billedSales, formatInr),
    row("Udhaar baaki", ({ kpis }) => kpis.totalUdhaariPending, formatInr),
    row("Kharcha", ({ kpis }) => kpis.totalExpenses, formatInr),
    row("Customers", ({ customerUdhaari }) => customerUdhaari.length),
    row("Items", ({ inventory }) => inventory.length),
  ];
}

const nameless = ["restored_json", "excel_backup"];

/** What would change if the opened copy took the place of today's books, and the typed word that lets it. */
interface RestorePanelProps {
  backups: Backups;
  businessId: string;
  shopName: string;
}

export function RestorePanel({ backups, businessId, shopName }: RestorePanelProps) {
  const { opened, may, work } = backups;
  const [confirmation, setConfirmation] = useState("");
  const revision = useBooksRevision();
  const { isRestaurant } = useIndustry();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the till goes on selling while somebody looks at a copy
  const changes = useMemo(() => opened && changesBy(opened, businessId), [opened, businessId, revision]);
  if (!opened || !changes) {
    return (
      <section className={styles.restore}>
        <EmptyText icon={<FolderClock size={24} />} hint="You see what would change before anything does.">
          Choose a copy to restore it
        </EmptyText>
      </section>
    );
  }
  const { now, after, lostBills, plansWithoutBill, hasOwnBooks } = changes;
  const isForeign = opened.businessId !== businessId && !nameless.includes(opened.businessId);
  return (
    <section className={styles.restore}>
      <PageTitle
        section
        compact
        title={`Restore ${whenText(opened.exportedAt)}?`}
        line={
          opened.backupPackage
            ? "Stock, purchases, parties, accounts and settings"
            : "The counter: bills, galla, udhaar, kharcha"
        }
      />
      {isForeign && hasOwnBooks ? (
        <Refusal band>
          This copy belongs to another shop, {opened.shopName}. It can only be restored where no books are kept yet.
        </Refusal>
      ) : (
        <>
          <p className={styles.loss}>
            {lostBills.count > 0 ? (
              <>
                <b>Newer work would go:</b> {countOf(lostBills.count, opened.backupPackage ? "invoice" : "bill")} of{" "}
                {formatInr(lostBills.total)}.
                {plansWithoutBill > 0 &&
                  ` Restore that day's stock copy, too: else ${countOf(plansWithoutBill, "instalment plan")} would leave a false advance in the khata.`}
              </>
            ) : (
              <b>
                {opened.backupPackage
                  ? "The counter's bills stay as they are."
                  : isRestaurant
                    ? "The restaurant's bills and khata stay as they are."
                    : "Every bill of today's books is in this copy."}
              </b>
            )}
          </p>
          <DataTable label="What changes" columns={columns} rows={rowsOf(now, after)} keyOf={({ what }) => what} />
          <p className={styles.undo}>
            <Undo2 size={18} aria-hidden />
            Today's books are copied first. You find them under History.
          </p>
          <form
            className={styles.confirm}
            data-keep-clear=""
            onSubmit={(event) => {
              event.preventDefault();
              void backups.restore(confirmation);
            }}
          >
            <TextInput
              label={`Type ${shopName} to restore`}
              value={confirmation}
              autoComplete="off"
              disabled={!may.restore}
              onChange={(event) => setConfirmation(event.currentTarget.value)}
            />
            <CopyButton text={shopName} label="Copy" copiedLabel="Copied" />
            <Button
              type="submit"
              variant="outline"
              color="red"
              disabled={!may.restore || !!work}
              leftSection={<History size={18} aria-hidden />}
            >
              Restore
            </Button>
          </form>
        </>
      )}
    </section>
  );
}
