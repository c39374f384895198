/*
 * Offers the shop's lists as CSV downloads and, beside them, a trial reading of a customer or
 * product list. A download is built from shopLists at the moment its row is clicked. For the
 * trial, pasted text and a chosen file end up in the same text state, and pressing Check passes
 * that text to previewCsvImport. The result is held in component state and drawn as a verdict with
 * a table of errors. An empty text is reported through the shared backups.say.
 */
import { Button, FileButton, Textarea } from "@mantine/core";
import { Download, FileUp } from "lucide-react";
import { useState } from "react";
import { type CsvImportPreview, previewCsvImport } from "../../../engines/backup/index.ts";
import { shopLists } from "../../../engines/backup/shopLists.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { downloadText } from "../../../ui/page/download.ts";
import styles from "./Backup.module.css";
import type { Backups } from "./useBackups.ts";

/**
 * The kind must be a key of shopLists, so a misspelt or removed list fails at type checking. The
 * array's order is the order on screen.
 */
const lists: readonly [kind: keyof typeof shopLists, name: string][] = [
  ["CUSTOMERS", "Customers"],
  ["SUPPLIERS", "Suppliers"],
  ["PRODUCTS", "Products"],
  ["SALES", "Sales invoices"],
  ["PURCHASES", "Purchases"],
  ["EXPENSES", "Expenses"],
  ["INVENTORY", "Stock"],
];

export function CsvLists({ businessId, backups }: { businessId: string; backups: Backups }) {
  // The list's text is made inside the click handler, so drawing the page costs nothing for large
  // lists and the file holds the data as it is at that click. The kind goes into the file name in
  // lower case, followed by the business id: SALES gives a name with "sales" in it.
  return (
    <div className={styles.halves}>
      <section>
        <PageTitle section compact ruled title="Lists for a spreadsheet" line="One file for each list" />
        {lists.map(([kind, name]) => (
          <ListRow
            key={kind}
            name={name}
            onClick={() => downloadText(`tolvenu-${kind.toLowerCase()}-${businessId}.csv`, shopLists[kind](businessId))}
            badge={<Download size={18} aria-hidden />}
          />
        ))}
      </section>
      <ImportCheck businessId={businessId} backups={backups} />
    </div>
  );
}

/**
 * Narrower than the kinds that can be downloaded: seven lists go out, but just these two can be
 * checked.
 */
type ImportKind = "CUSTOMERS" | "PRODUCTS";

/** Says what is wrong with a list before anybody takes it in; nothing is taken in here. */
function ImportCheck({ businessId, backups }: { businessId: string; backups: Backups }) {
  // The kind picks the rules that previewCsvImport applies as well as the sample header in the
  // empty text box, so it should be chosen before checking.
  const [kind, setKind] = useState<ImportKind>("CUSTOMERS");
  const [text, setText] = useState("");
  // Undefined until the first successful call of check, which keeps the whole result area off the
  // page until then.
  const [preview, setPreview] = useState<CsvImportPreview>();
  // Runs on the button alone, not while typing. Text of nothing but spaces or line breaks is
  // turned away with a message before the parser sees it; the return there serves just to leave
  // early.
  const check = () => {
    if (!text.trim()) return backups.say("error", "Please paste or upload CSV content to preview import.");
    setPreview(previewCsvImport(kind, businessId, text));
  };
  // Choosing a file only fills the text box, where it can still be read and corrected before Check
  // is pressed. If the file dialog gives no file, the optional chaining leaves the text as it was.
  // Errors are keyed by row and field together, since one row can have errors in several fields.
  return (
    <section className={styles.check}>
      <PageTitle section compact title="Check a list" line="Nothing is imported here" />
      <ChoiceButtons<ImportKind>
        label="What is in it"
        items={[
          { value: "CUSTOMERS", label: "Customers" },
          { value: "PRODUCTS", label: "Products" },
        ]}
        value={kind}
        onChange={setKind}
      />
      <Textarea
        label="CSV text"
        rows={6}
        value={text}
        placeholder={kind === "CUSTOMERS" ? "Name,Mobile,Email" : "SKU,Name,Selling Price"}
        onChange={(event) => setText(event.currentTarget.value)}
      />
      <div className={styles.row}>
        <FileButton accept=".csv,text/csv" onChange={(file) => void file?.text().then(setText)}>
          {(button) => (
            <Button {...button} variant="default" leftSection={<FileUp size={18} aria-hidden />}>
              Choose a file
            </Button>
          )}
        </FileButton>
        <Button onClick={check}>Check</Button>
      </div>
      {preview && (
        <>
          <p className={preview.isImportable ? styles.good : styles.lost} role="status">
            {preview.isImportable
              ? `All ${preview.validRows} rows are fine.`
              : `${preview.validRows} of ${preview.totalRows} rows are fine.`}
          </p>
          {preview.validationErrors.length > 0 && (
            <DataTable
              label="What is wrong"
              columns={[
                { key: "row", label: "Row", number: true, cell: ({ row }) => row },
                { key: "field", label: "Field", phone: "name", cell: ({ field }) => field },
                { key: "message", label: "What is wrong", cell: ({ message }) => message },
                { key: "value", label: "Found", cell: ({ value }) => String(value) },
              ]}
              rows={preview.validationErrors}
              keyOf={({ row, field }) => `${row} ${field}`}
            />
          )}
        </>
      )}
    </section>
  );
}
