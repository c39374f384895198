/*
 * Shows one legal policy in a dialog, either a draft handed in or a new document, and saves it
 * through the policy engine. The form takes its values from the draft or from defaults, and two
 * checks cover title and text. Whether a draft was given decides three things: the dialog's title,
 * which fields are locked, and whether saving updates or creates.
 */
import { MultiSelect, Select, Textarea, TextInput } from "@mantine/core";
import { todayKey } from "../../../shared/days.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import {
  INITIAL_LEGAL_POLICIES,
  type LegalPolicy,
  LegalPolicyEngine,
  POLICY_AUDIENCES,
  type PolicyAudience,
  type TrustActor,
} from "../../../utils/customerTrust/index.ts";
import { choicesOf } from "../states.ts";

interface PolicyEditorProps {
  /** None: a new document begins. */
  draft: LegalPolicy | undefined;
  actor: TrustActor;
  onClose(): void;
}

/**
 * In the order of the built-in policies. A draft may have a type that is not among them, so the
 * Select below adds that one itself.
 */
const types = INITIAL_LEGAL_POLICIES.map(({ policyType }) => policyType);

export function PolicyEditor({ draft, actor, onClose }: PolicyEditorProps) {
  // `??` replaces only null and undefined, so a summary that was saved empty stays empty. A check
  // gives false when the field is fine and the message otherwise: a title of three blanks trims to
  // "" and is asked for.
  const form = useForm(
    {
      title: draft?.title ?? "",
      slug: draft?.slug ?? "",
      policyType: draft?.policyType ?? "PUBLIC_TERMS",
      content: draft?.content ?? "",
      summary: draft?.summary ?? "",
      audience: draft?.audience ?? (["PUBLIC"] as readonly PolicyAudience[]),
      effectiveDate: draft?.effectiveDate ?? todayKey(),
    },
    ({ title, content }) => ({
      title: !title.trim() && "What is the document called?",
      content: !content.trim() && "The document has no text yet.",
    }),
  );
  return (
    <FormDialog
      title={draft ? `Edit draft v${draft.version}` : "New policy"}
      subtitle="[LEGAL ENTITY NAME], [SUPPORT EMAIL] and the like are filled in when the text is read."
      width={940}
      columns={2}
      form={form}
      saveLabel="Save draft"
      onSave={({ slug, policyType, ...changes }) => {
        // Type and slug are taken out of `changes` above, so an update sends only the fields that
        // are open for a draft. Creation needs both and puts them back.
        if (draft) LegalPolicyEngine.updateDraftPolicy(draft.policyId, changes, actor);
        else LegalPolicyEngine.createDraftPolicy({ ...changes, slug, policyType }, actor);
      }}
      onClose={onClose}
    >
      <TextInput label="Title" data-autofocus {...form.field("title")} />
      <DayField label="Effective date" {...form.field("effectiveDate")} />
      <Select
        label="Type"
        data={choicesOf(draft && !types.includes(draft.policyType) ? [draft.policyType, ...types] : types)}
        allowDeselect={false}
        disabled={!!draft}
        {...form.field("policyType")}
      />
      <TextInput
        label="Page"
        description={draft ? undefined : "Made from the title when left empty."}
        disabled={!!draft}
        {...form.field("slug")}
      />
      <div data-wide="">
        <MultiSelect
          label="For"
          data={choicesOf(POLICY_AUDIENCES)}
          value={[...form.values.audience]}
          onChange={(audience) => form.set({ audience: audience as PolicyAudience[] })}
        />
      </div>
      <div data-wide="">
        <TextInput label="What is new, in one sentence" {...form.field("summary")} />
      </div>
      <div data-wide="">
        <Textarea label="Text" autosize minRows={10} maxRows={24} {...form.field("content")} />
      </div>
    </FormDialog>
  );
}
