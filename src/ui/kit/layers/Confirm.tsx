import { Button } from "@mantine/core";
import { Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { type SaveResult, useSaving } from "../hooks/useSaving.ts";
import { Dialog } from "./Dialog.tsx";

interface ConfirmProps {
  /** Names the record: `Move "Chai / Nashta" to Recycle Bin?` */
  title: string;
  message?: ReactNode;
  confirmLabel: string;
  cancelLabel?: string;
  /** Something is taken away; the button is then outlined, since filled red means "go on". */
  danger?: boolean;
  /** May take its time; the dialog stays until the caller removes it, and shows a sentence given back as a refusal. */
  onConfirm(): SaveResult;
  onCancel(): void;
}

export function Confirm(props: ConfirmProps) {
  const { isBusy, error, save } = useSaving();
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
            onClick={() => void save(props.onConfirm)}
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
