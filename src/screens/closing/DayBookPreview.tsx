import { Button } from "@mantine/core";
import { Download } from "lucide-react";
import type { DayKey } from "../../shared/days.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import styles from "./Closing.module.css";

interface DayBookPreviewProps {
  day: DayKey;
  /** None while the server draws it. */
  address: string | undefined;
  onSave(): void;
  onClose(): void;
}

/** Most phones open a PDF only by itself. */
const canShowPdf = navigator.pdfViewerEnabled !== false;

export const DayBookPreview = ({ day, address, onSave, onClose }: DayBookPreviewProps) => (
  <Dialog
    title={`4-Page Branded DayBook PDF Preview — ${day}`}
    width={940}
    flush
    onClose={onClose}
    footer={
      <Button leftSection={<Download size={18} aria-hidden />} onClick={onSave}>
        Save PDF
      </Button>
    }
  >
    {address && canShowPdf ? (
      <iframe className={styles.preview} src={address} title={`DayBook PDF ${day}`} />
    ) : address ? (
      <p className={styles.drawing}>
        <a href={address} target="_blank" rel="noopener">
          DayBook PDF {day}
        </a>
      </p>
    ) : (
      <p className={styles.drawing} role="status">
        Rendering 4-Page PDF Statement for {day}...
      </p>
    )}
  </Dialog>
);
