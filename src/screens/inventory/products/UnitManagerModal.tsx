import { TextInput } from "@mantine/core";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import type { UnitInput, UnitOfMeasure, UnitOutcome } from "../../../utils/productCatalogEngine/index.ts";
import { ManagerForm } from "./ManagerForm.tsx";
import styles from "./Products.module.css";
import { useManager } from "./useManager.ts";

interface UnitManagerModalProps {
  units: readonly UnitOfMeasure[];
  onCreateCustomUnit(input: UnitInput): UnitOutcome;
  onClose(): void;
}

export function UnitManagerModal({ units, onCreateCustomUnit, onClose }: UnitManagerModalProps) {
  const { form, told, submit } = useManager({ name: "", code: "", allowDecimal: false }, (typed) => {
    const name = typed.name.trim();
    const code = typed.code.trim().toUpperCase();
    if (!name || !code) return "Unit name and short code are required.";
    const outcome = onCreateCustomUnit({ name, code, allowDecimal: typed.allowDecimal });
    return outcome.success ? undefined : outcome.error || "Failed to create unit.";
  });
  const own = units.filter(({ isSystemDefault }) => !isSystemDefault);
  const shared = units.filter(({ isSystemDefault }) => isSystemDefault);
  return (
    <Dialog
      title="Units of Measurement (UOM)"
      subtitle="System default standard units and custom business measurements"
      width={560}
      error={told.isRefusal ? told.text : undefined}
      onClose={onClose}
    >
      <ManagerForm
        title="Add Custom Business Unit"
        saveLabel="Save Custom Unit"
        done={told.isRefusal ? "" : told.text}
        onSubmit={() => submit("Custom unit created successfully.")}
      >
        <TextInput label="Unit Name *" data-autofocus placeholder="e.g. Half Plate or Roll" {...form.field("name")} />
        <TextInput label="Short Code *" placeholder="PLATE" className={styles.capitals} {...form.field("code")} />
        <SwitchField label="Allow Decimal Qty" {...form.tick("allowDecimal")} />
      </ManagerForm>
      <UnitList title={`System Default Standard Units (${shared.length})`} units={shared} />
      {own.length > 0 && <UnitList title={`Custom Tenant Units (${own.length})`} units={own} />}
    </Dialog>
  );
}

const UnitList = ({ title, units }: { title: string; units: readonly UnitOfMeasure[] }) => (
  <>
    <PageTitle section title={title} />
    <ul className={styles.units}>
      {units.map(({ id, name, code, allowDecimal }) => (
        <li key={id}>
          <b>{name}</b> {code} <StateBadge>{allowDecimal ? "Decimal" : "Integer"}</StateBadge>
        </li>
      ))}
    </ul>
  </>
);
