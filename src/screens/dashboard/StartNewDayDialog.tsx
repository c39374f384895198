/*
 * Asks for confirmation before the day's counters are reset. The button runs onConfirm through
 * useSaving, whose busy state and error are shown by the dialog, while the reset itself and any
 * PIN step are left to the caller.
 */
import { Button } from "@mantine/core";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import styles from "./Dashboard.module.css";

interface StartNewDayDialogProps {
  /**
   * The return type is unknown, so a plain or an async function fits; save receives it as it is.
   */
  onConfirm(): unknown;
  onClose(): void;
}

export function StartNewDayDialog({ onConfirm, onClose }: StartNewDayDialogProps) {
  const { isBusy, error, save } = useSaving();
  return (
    <Dialog
      title="Clear Today / Start New Day?"
      width={460}
      busy={isBusy}
      error={error}
      onClose={onClose}
      leaveLabel="Cancel"
      footer={
        <Button flex="1 0 auto" loading={isBusy} onClick={() => void save(onConfirm)}>
          Confirm & Start New Day
        </Button>
      }
    >
      <p>
        This will cleanly reset today's live Dashboard counters to <b>₹0 / 0</b>.
      </p>
      <div className={styles.reassurance}>
        <p>
          ✓ <b>Galla Cash (Cash in Drawer)</b> carries forward untouched.
        </p>
        <p>
          ✓ Past records remain safe under <b>Yesterday</b> and <b>Accounts & Reports</b>.
        </p>
      </div>
    </Dialog>
  );
}
