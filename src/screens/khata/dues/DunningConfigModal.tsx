import { Button, Select } from "@mantine/core";
import { useState } from "react";
import { type DunningStage, receivablesEngine } from "../../../engines/receivables/index.ts";
import { parseAmount } from "../../../shared/money.ts";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { NumberField } from "../../../ui/kit/fields/NumberField.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import styles from "./Dues.module.css";

interface DunningConfigModalProps {
  businessId: string;
  onSuccess?(): void;
  onClose(): void;
}

/** When a shop reminds: so many days before or after the due date, by which way, in which words. */
export function DunningConfigModal({ businessId, onSuccess, onClose }: DunningConfigModalProps) {
  const [stages, setStages] = useState(() => receivablesEngine.getDunningStages(businessId));
  const say = useSavedToast();
  const save = () => {
    receivablesEngine.saveDunningStages(businessId, stages);
    void say("Dunning configuration saved!");
    onSuccess?.();
    onClose();
  };
  const change = (changed: DunningStage) =>
    setStages(stages.map((stage) => (stage.stageNumber === changed.stageNumber ? changed : stage)));
  return (
    <Dialog
      title="Dunning Workflow Configuration"
      subtitle="Automated collection escalation intervals & templates"
      width={640}
      onClose={onClose}
      leaveLabel="Cancel"
      footer={<Button onClick={save}>Save Stages</Button>}
    >
      <p className={formStyles.advice}>
        <b>Safety Guaranteed:</b> The dunning engine automatically suppresses reminder generation if the invoice has
        been settled in full, voided, or if customer net balance is zero.
      </p>
      {stages.map((stage) => (
        <Stage key={stage.stageNumber} stage={stage} onChange={change} />
      ))}
    </Dialog>
  );
}

function Stage({ stage, onChange }: { stage: DunningStage; onChange(stage: DunningStage): void }) {
  const [offset, setOffset] = useState(String(stage.daysOffset));
  const { daysOffset: days, channel, templateId, enabled } = stage;
  return (
    <section className={styles.stage} data-off={!enabled || undefined} aria-label={stage.name}>
      <SwitchField
        label={
          <>
            <StateBadge>{stage.stageNumber}</StateBadge> <b>{stage.name}</b>
          </>
        }
        checked={enabled}
        onChange={(checked) => onChange({ ...stage, enabled: checked })}
      />
      <div className={styles.stageFields}>
        <div>
          <NumberField
            decimals={0}
            signed
            label="Offset (Days)"
            value={offset}
            onChange={(typed) => {
              setOffset(typed);
              onChange({ ...stage, daysOffset: Math.trunc(parseAmount(typed)) });
            }}
          />
          <small>{days === 0 ? "On due date" : days < 0 ? `${-days}d before due` : `${days}d after due`}</small>
        </div>
        <Select
          label="Channel"
          allowDeselect={false}
          data={[
            { value: "WHATSAPP", label: "WhatsApp" },
            { value: "EMAIL", label: "Email" },
            { value: "SMS", label: "SMS" },
          ]}
          value={channel}
          onChange={(value) => onChange({ ...stage, channel: value as DunningStage["channel"] })}
        />
        <Select
          label="Template"
          allowDeselect={false}
          data={receivablesEngine.getDefaultReminderTemplates().map(({ id, title }) => ({ value: id, label: title }))}
          value={templateId}
          onChange={(value) => onChange({ ...stage, templateId: value ?? templateId })}
        />
      </div>
    </section>
  );
}
