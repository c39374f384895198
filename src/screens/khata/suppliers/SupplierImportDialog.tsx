import { Button, FileButton, Textarea } from "@mantine/core";
import { FileUp } from "lucide-react";
import { useState } from "react";
import { type SupplierImportResult, supplierEngine, supplierImportColumns } from "../../../engines/suppliers/index.ts";
import { readListFile } from "../../../engines/workbook/listFile.ts";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { bookAndSave } from "../../../utils/books/bookAndSave.ts";
import type { PartyActor } from "../../../utils/parties/types.ts";

interface SupplierImportDialogProps {
  businessId: string;
  user: PartyActor;
  onClose(): void;
}

const header = supplierImportColumns.join(", ");
const example =
  "Green Meadow Dairy, Green Meadow Farms, BUSINESS, 9812000201, orders@example.com, 06AAAAA0000A1Z5, 200000, 30, 50000, PAYABLE";

/** A list from a spreadsheet: what can be taken over is, and every other line says why not. */
export function SupplierImportDialog({ businessId, user, onClose }: SupplierImportDialogProps) {
  const [text, setText] = useState("");
  const [result, setResult] = useState<SupplierImportResult>();
  const [unread, setUnread] = useState<string>();
  const groupId = supplierEngine.getActiveSupplierGroups(businessId)[0]?.id;
  const { isBusy, error, save } = useSaving();
  const process = () =>
    save(async () => {
      if (!text.trim()) return;
      const rows = supplierEngine.readSupplierImportCsv(text, groupId);
      const post = () => supplierEngine.importSuppliers(businessId, user, rows);
      const answer = await bookAndSave(businessId, undefined, post);
      if (!("importedCount" in answer)) return answer;
      setResult(answer);
    });
  const choose = async (file: File | null) => {
    if (!file) return;
    const list = await readListFile(file);
    setResult(undefined);
    setUnread(list.success ? undefined : list.error);
    if (list.success) setText(list.text);
  };
  return (
    <Dialog
      title="Import Suppliers from CSV"
      width={640}
      busy={isBusy}
      error={unread ?? error}
      onClose={onClose}
      leaveLabel="Close"
      footer={
        <Button onClick={() => void process()} loading={isBusy}>
          Process Import
        </Button>
      }
    >
      <div className={formStyles.form}>
        <Textarea
          label="CSV"
          description={`Paste raw CSV data (Header format: ${header}).`}
          data-autofocus
          minRows={6}
          autosize
          maxRows={12}
          placeholder={`${header}\n${example}`}
          value={text}
          onChange={(event) => setText(event.currentTarget.value)}
        />
        <FileButton accept=".csv,.tsv,.txt,.xlsx,.xls" onChange={choose}>
          {(button) => (
            <Button {...button} variant="default" leftSection={<FileUp size={18} aria-hidden />}>
              Choose a file
            </Button>
          )}
        </FileButton>
        {result && (
          <>
            <b role="status">Imported {result.importedCount} supplier records.</b>
            <Refusal>{result.errors.join("\n")}</Refusal>
          </>
        )}
      </div>
    </Dialog>
  );
}
