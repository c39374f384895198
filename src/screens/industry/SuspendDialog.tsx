/*
 * Asks for the reason before a module is suspended and hands it to `modules.suspend`, whose answer
 * decides whether the dialog closes.
 */
import { Button, Textarea } from "@mantine/core";
import { useState } from "react";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import styles from "./industry.module.css";
import type { IndustryModules } from "./useIndustryModules.ts";

interface SuspendDialogProps {
  code: string;
  modules: IndustryModules;
  onClose(): void;
}

export function SuspendDialog({ code, modules, onClose }: SuspendDialogProps) {
  // Starts empty at each opening, as the manager mounts the dialog anew. The text is passed on
  // just as typed; whether it will do is for `suspend` to say.
  const [reason, setReason] = useState("");
  // On a falsy answer `onClose` is not called, so the text stays and can be mended.
  return (
    <Dialog
      title={`Suspend ${code} Module`}
      subtitle="Provide an authoritative suspension reason"
      onClose={onClose}
      leaveLabel="Cancel"
      footer={
        <Button variant="outline" color="red" onClick={() => modules.suspend(code, reason) && onClose()}>
          Confirm Suspension
        </Button>
      }
    >
      <div className={styles.form}>
        <p>
          Suspending this industry module will temporarily disable new operational entries while strictly preserving all
          historical logs, orders, and configuration.
        </p>
        <Textarea
          aria-label="Suspension reason"
          rows={3}
          data-autofocus
          placeholder="e.g. Mandatory regulatory compliance audit in progress..."
          value={reason}
          onChange={(event) => setReason(event.currentTarget.value)}
        />
      </div>
    </Dialog>
  );
}
