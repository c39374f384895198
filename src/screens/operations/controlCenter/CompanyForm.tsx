/*
 * Edits the company details that legal documents use. The fields table drives it all: its keys
 * give the form's values, the inputs and their order, and the comparison on saving. Only values
 * that differ from the given company are passed to onSave.
 */
import { TextInput } from "@mantine/core";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import type { SaveResult } from "../../../ui/kit/hooks/useSaving.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import type { LegalEntityConfig } from "../../../utils/legal/index.ts";

/**
 * Adding a line here is enough for a new input, provided that the key exists in LegalEntityConfig.
 */
const fields = {
  legalEntityName: "Company",
  brandName: "Brand",
  registeredAddress: "Registered address",
  gstNumber: "GSTIN",
  supportEmail: "Support e-mail",
  supportPhone: "Support telephone",
  grievanceContactName: "Grievance officer",
  grievanceEmail: "Grievance e-mail",
  grievancePhone: "Grievance telephone",
  jurisdiction: "Jurisdiction",
} as const;

type Shown = Record<keyof typeof fields, string>;
/**
 * Object.keys is typed as plain strings, hence the cast back to the known keys.
 */
const names = Object.keys(fields) as (keyof typeof fields)[];

interface CompanyFormProps {
  company: LegalEntityConfig;
  onSave(changes: Partial<LegalEntityConfig>): SaveResult;
  onClose(): void;
}

export function CompanyForm({ company, onSave, onClose }: CompanyFormProps) {
  // Object.fromEntries loses the key names, so the cast restores them. Changing just the telephone
  // later yields an object with supportPhone alone; changing nothing yields an empty one.
  const form = useForm(Object.fromEntries(names.map((name) => [name, company[name]])) as Shown);
  return (
    <FormDialog
      title="Company details"
      subtitle="They stand in every legal document."
      form={form}
      saveLabel="Save"
      columns={2}
      // What was not touched keeps following the deployment's own settings.
      onSave={(values) =>
        onSave(
          Object.fromEntries(
            names.filter((name) => values[name] !== company[name]).map((name) => [name, values[name]]),
          ),
        )
      }
      onClose={onClose}
    >
      {names.map((name) => (
        <TextInput key={name} label={fields[name]} {...form.field(name)} />
      ))}
    </FormDialog>
  );
}
