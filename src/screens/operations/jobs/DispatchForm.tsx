/*
 * Dialog for putting a background job in line by hand. The fields hold text, and saving turns them
 * into what the engine takes: the payload is parsed first, then the job is enqueued, then the
 * caller is told. Each way to fail ends in a sentence returned from onSave, while success returns
 * undefined.
 */
import { Select, Textarea } from "@mantine/core";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import { type DurableJob, BackgroundJobEngine as engine, type JobPriority } from "../../../engines/operations/index.ts";
import { newId } from "../../../shared/ids.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { QuantityField } from "../../../ui/kit/fields/QuantityField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { wordOf } from "../tones.ts";

interface DispatchFormProps {
  actor: PlatformActor;
  /**
   * Called with the job the engine answered with, and not when the engine refuses or throws.
   */
  onDispatched(job: DurableJob): void;
  onClose(): void;
}

export function DispatchForm({ actor, onDispatched, onClose }: DispatchFormProps) {
  // The defaults form a complete request that can be sent as it stands. maxAttempts is text here
  // like the other fields and becomes the number 3 on saving.
  const form = useForm({
    jobType: "SYSTEM_HEALTH_CHECK",
    priority: "NORMAL",
    maxAttempts: "3",
    payload: JSON.stringify({ mode: "MANUAL_DISPATCH" }, null, 2),
  });
  return (
    <FormDialog
      title="Dispatch a job"
      form={form}
      saveLabel="Dispatch"
      onSave={({ jobType, priority, maxAttempts, payload: text }) => {
        // Declared outside the try so that the enqueue step can use it. Parsing has its own try,
        // which keeps a typing mistake apart from an engine error and ends before a job is made.
        let payload: object;
        try {
          payload = JSON.parse(text);
        } catch {
          return "Invalid JSON payload structure.";
        }
        try {
          const answer = engine.enqueueJob(
            {
              jobType,
              priority: priority as JobPriority,
              maxAttempts: Number(maxAttempts),
              payload,
              // A second press is meant: it makes a second job.
              idempotencyKey: newId("manual", 4),
            },
            actor,
          );
          // A refusal comes back as an answer, not as an exception, so it needs this check besides
          // the catch below. The check also narrows the type, which makes answer.job available.
          if (!answer.success) return `Failed to enqueue: ${answer.error}`;
          onDispatched(answer.job);
          return undefined;
        } catch (error) {
          return `Dispatch error: ${sentenceOf(error)}`;
        }
      }}
      onClose={onClose}
    >
      <Select
        label="Job type"
        data={engine.getRegisteredJobTypes().map((value) => ({ value, label: wordOf(value) }))}
        allowDeselect={false}
        data-autofocus
        {...form.field("jobType")}
      />
      <Select
        label="Priority"
        data={["CRITICAL", "HIGH", "NORMAL", "LOW"]}
        allowDeselect={false}
        {...form.field("priority")}
      />
      <QuantityField label="Attempts at most" whole {...form.field("maxAttempts")} />
      <Textarea label="Payload (JSON)" autosize minRows={4} spellCheck={false} {...form.field("payload")} />
    </FormDialog>
  );
}
