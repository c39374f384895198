import { Button } from "@mantine/core";
import { Download } from "lucide-react";
import type { DayKey } from "../../shared/days.ts";
import { Dialog } from "../../ui/kit/Dialog.tsx";
import styles from "./Closing.module.css";

interface DayBookPreviewProps {
  day: DayKey;
  /** None while the server draws it. */
  address: string | undefined;
  onSave(): void;
  onClose(): void;
}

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
    {address ? (
      <iframe className={styles.preview} src={address} title={`DayBook PDF ${day}`} />
    ) : (
      <p className={styles.drawing} role="status">
        Rendering 4-Page PDF Statement for {day}...
      </p>
    )}
  </Dialog>
);
