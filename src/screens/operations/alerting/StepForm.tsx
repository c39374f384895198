/*
 * Draws one dialog that serves five different steps on an alert. The step prop picks the wording,
 * the fields shown, the checks and the engine call. On saving, takeStep calls the alerting engine
 * and its answer goes back to the dialog; the parent is told through onChanged only when that
 * answer is a success.
 */
import { Select, Textarea, TextInput } from "@mantine/core";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import {
  OperationalAlertingEngine as engine,
  type OperationalAlert,
  type OperationalIncident,
} from "../../../engines/operations/index.ts";
import { QuantityField } from "../../../ui/kit/fields/QuantityField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";

/**
 * A step added here must also get its wording in words, which the compiler demands, and its own
 * branch in takeStep, which it does not: whatever matches no branch there is treated as
 * "incident".
 */
export type AlertStep = "acknowledge" | "escalate" | "resolve" | "suppress" | "incident";

const words: Record<AlertStep, { title: string; save: string; notes: string }> = {
  acknowledge: { title: "Acknowledge alert", save: "Acknowledge", notes: "Notes" },
  escalate: { title: "Escalate to the next step", save: "Escalate", notes: "Notes" },
  resolve: { title: "Resolve alert", save: "Resolve", notes: "What solved it?" },
  suppress: { title: "Suppress alert", save: "Suppress", notes: "Why may it stay quiet?" },
  incident: { title: "Link incident", save: "Link incident", notes: "Title of the new incident" },
};

/**
 * Marks the "+ New incident" choice in the same list as the real incident ids. No incident may
 * have this id, or choosing it would create a new one instead of linking it.
 */
const newIncident = "NEW";

interface StepFormProps {
  step: AlertStep;
  alert: OperationalAlert;
  incidents: readonly OperationalIncident[];
  actor: PlatformActor;
  onChanged(): void;
  onClose(): void;
}

/** What an operator says when taking an alert one step on. */
export function StepForm({ step, alert, incidents, actor, onChanged, onClose }: StepFormProps) {
  const { title, save, notes } = words[step];
  // Each check yields a message or false. Notes of blanks only count as empty, which stops
  // "resolve" and "suppress"; "acknowledge" and "escalate" go through without notes. An incident
  // must be chosen, but the title of a new one is not checked here.
  const form = useForm({ notes: "", minutes: "60", incident: "" }, (values) => ({
    notes:
      !values.notes.trim() &&
      ((step === "resolve" && "Resolution reason is mandatory.") ||
        (step === "suppress" && "Suppression reason is mandatory.")),
    incident: step === "incident" && !values.incident && "Select an incident to link.",
  }));
  const takeStep = ({ notes: text, minutes, incident }: typeof form.values) => {
    if (step === "acknowledge") return engine.acknowledgeAlert(alert.id, actor, text);
    if (step === "escalate") return engine.escalateAlert(alert.id, actor, text);
    if (step === "resolve") return engine.resolveAlert(alert.id, actor, text);
    // The form keeps the minutes as text, so the starting value "60" is turned into the number 60
    // for the engine.
    if (step === "suppress") return engine.suppressAlert(alert.id, actor, Number(minutes), text);
    // The text is passed on as the title of a new incident only. Linking an existing one takes no
    // text, which is why its field is hidden then.
    return incident === newIncident
      ? engine.createAndLinkIncident(alert.id, actor, text)
      : engine.linkIncident(alert.id, incident, actor);
  };
  const isNew = form.values.incident === newIncident;
  return (
    <FormDialog
      title={title}
      subtitle={`${alert.id} · ${alert.title}`}
      form={form}
      saveLabel={save}
      onSave={(values) => {
        // The parent is told before the answer reaches the dialog. After a refusal onChanged is
        // not called, and the dialog still gets the answer.
        const answer = takeStep(values);
        if (answer.success) onChanged();
        return answer;
      }}
      onClose={onClose}
    >
      {step === "incident" && (
        <Select
          label="Incident"
          placeholder="Select an incident"
          data={[
            { value: newIncident, label: "+ New incident" },
            ...incidents.map(({ incidentId, title: name }) => ({
              value: incidentId,
              label: `${incidentId} · ${name}`,
            })),
          ]}
          data-autofocus
          {...form.field("incident")}
        />
      )}
      {step === "suppress" && <QuantityField label="Minutes, 1440 at most" whole {...form.field("minutes")} />}
      {step === "incident" ? (
        isNew && <TextInput label={notes} placeholder={alert.title} {...form.field("notes")} />
      ) : (
        <Textarea label={notes} autosize minRows={3} data-autofocus {...form.field("notes")} />
      )}
    </FormDialog>
  );
}
