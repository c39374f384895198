import { Button } from "@mantine/core";
import { Trash2 } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Dialog } from "./Dialog.tsx";

interface ConfirmProps {
  /** Names the record: `Move "Chai / Nashta" to Recycle Bin?` */
  title: string;
  message?: ReactNode;
  confirmLabel: string;
  cancelLabel?: string;
  /** Something is taken away; the button is then outlined, since filled red means "go on". */
  danger?: boolean;
  /** May take its time; the dialog stays until it is done and shows why it failed. */
  onConfirm(): unknown;
  onCancel(): void;
}

export function Confirm(props: ConfirmProps) {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<string>();
  const confirm = async () => {
    setBusy(true);
    setError(undefined);
    try {
      await props.onConfirm();
    } catch (failure) {
      setError(failure instanceof Error ? failure.message : "That did not work. Please try again.");
    } finally {
      setBusy(false);
    }
  };
  return (
    <Dialog
      title={props.title}
      onClose={props.onCancel}
      width={440}
      busy={isBusy}
      error={error}
      footer={
        <>
          <Button variant="default" onClick={props.onCancel} data-autofocus>
            {props.cancelLabel ?? "Cancel"}
          </Button>
          <Button
            loading={isBusy}
            onClick={() => void confirm()}
            {...(props.danger && { variant: "outline", color: "red", leftSection: <Trash2 size={18} aria-hidden /> })}
          >
            {props.confirmLabel}
          </Button>
        </>
      }
    >
      {props.message ?? "Please confirm."}
    </Dialog>
  );
}
