/** Shows word for word what is going to happen, and does it only after a yes. */
import { Button } from "@mantine/core";
import { CircleCheck } from "lucide-react";
import { useEffect, useState } from "react";
import {
  type AiActionProposal,
  type AiActionResult,
  type AiRequestContext,
  executeAiAction,
} from "../../engines/assistant/index.ts";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import styles from "./Assistant.module.css";
import { openReminder } from "./goTo.ts";

interface ReviewProps {
  proposal: AiActionProposal;
  asker: Pick<AiRequestContext, "userRole" | "permissions">;
  onClose(): void;
  onDone(result: AiActionResult): void;
}

const readingMs = 1500;

export function Review({ proposal, asker, onClose, onDone }: ReviewProps) {
  const [result, setResult] = useState<AiActionResult>();
  const [failure, setFailure] = useState<string>();
  useEffect(() => {
    if (!result) return;
    const timer = setTimeout(() => onDone(result), readingMs);
    return () => clearTimeout(timer);
  }, [result, onDone]);

  const { actionType, title, description, parameters } = proposal;
  const isReminder = actionType === "DRAFT_WHATSAPP_REMINDER";
  const confirm = () => {
    const { executionResult: done } = executeAiAction(proposal, asker, true);
    if (!done?.success) return setFailure(`Action failed: ${done?.message}`);
    if (isReminder && !openReminder(done)) return setFailure("WhatsApp nahi khula. Dobara dabayein.");
    setFailure(undefined);
    setResult(done);
  };

  return (
    <Dialog
      title="Human Confirmation Required"
      onClose={onClose}
      error={failure}
      footer={
        <>
          <Button size="lg" variant="default" disabled={!!result} onClick={onClose}>
            Cancel
          </Button>
          <MainButton autoFocus disabled={!!result} onClick={confirm}>
            Confirm & Proceed
          </MainButton>
        </>
      }
    >
      <div className={styles.review}>
        <p>
          <small>Action Proposal</small>
          <b>{title}</b>
          {description}
        </p>
        {isReminder && (
          <figure>
            <figcaption>WhatsApp Message Preview:</figcaption>
            <blockquote>"{String(parameters.messageDraft)}"</blockquote>
            <figcaption>
              Recipient: {String(parameters.customerName)} ({String(parameters.phone || "No phone")})
            </figcaption>
          </figure>
        )}
        {result && (
          <p className={styles.done} role="status">
            <CircleCheck size={18} aria-hidden /> {result.message || "Action executed successfully."}
          </p>
        )}
      </div>
    </Dialog>
  );
}
