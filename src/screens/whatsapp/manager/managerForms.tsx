import { PasswordInput, Select, Textarea, TextInput } from "@mantine/core";
import {
  type MessageCategory,
  WhatsAppEngine,
  type WhatsAppProvider,
} from "../../../engines/whatsappBusiness/index.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import type { Manager } from "./types.ts";

interface FormProps {
  manager: Manager;
  onClose(): void;
}

export const categoryChoices: readonly MessageCategory[] = ["TRANSACTIONAL", "UTILITY", "MARKETING"];

export function ConnectForm({ manager, onClose }: FormProps) {
  const form = useForm({
    displayName: "",
    phoneNumber: "",
    phoneNumberId: "",
    businessAccountId: "",
    rawAccessToken: "",
    provider: "META_CLOUD_API" as WhatsAppProvider,
  });
  return (
    <FormDialog
      title="Connect account"
      form={form}
      saveLabel="Connect account"
      columns={2}
      onClose={onClose}
      onSave={(typed) => {
        const { businessId, branchId, actor, say } = manager;
        const answer = WhatsAppEngine.connectWhatsAppAccount(businessId, actor, { ...typed, branchId });
        if (!answer.success) return answer.error || "Failed to connect WhatsApp account.";
        say.success(`Connected WhatsApp account "${answer.account.displayName}" successfully!`);
        return undefined;
      }}
    >
      <TextInput label="Display name" required data-autofocus {...form.field("displayName")} />
      <TextInput label="Phone number" required type="tel" {...form.field("phoneNumber")} />
      <TextInput label="Phone number ID" required {...form.field("phoneNumberId")} />
      <TextInput label="Business account ID" required {...form.field("businessAccountId")} />
      <Select
        label="Provider"
        allowDeselect={false}
        data={[
          { value: "META_CLOUD_API", label: "Cloud API" },
          { value: "MOCK", label: "Mock" },
        ]}
        {...form.field("provider")}
      />
      <PasswordInput
        label="Access token"
        description="Save hone ke baad phir kabhi nahi dikhta."
        autoComplete="off"
        {...form.field("rawAccessToken")}
      />
    </FormDialog>
  );
}

export function TemplateForm({ manager, onClose }: FormProps) {
  const form = useForm({
    name: "",
    body: "",
    headerText: "",
    footerText: "",
    category: "TRANSACTIONAL" as MessageCategory,
  });
  return (
    <FormDialog
      title="New template"
      form={form}
      saveLabel="Create template"
      width={640}
      onClose={onClose}
      onSave={(typed) => {
        const answer = WhatsAppEngine.createWhatsAppTemplate(manager.businessId, manager.actor, typed);
        if (!answer.success) return answer.error || "Failed to create template.";
        manager.say.success(`Template "${answer.template.name}" created & approved successfully!`);
        return undefined;
      }}
    >
      <TextInput label="Name" required data-autofocus {...form.field("name")} />
      <Select label="Category" allowDeselect={false} data={[...categoryChoices]} {...form.field("category")} />
      <Textarea
        label="Body"
        required
        autosize
        minRows={3}
        placeholder="Hello {{customer_name}}, ..."
        {...form.field("body")}
      />
      <TextInput label="Header" {...form.field("headerText")} />
      <TextInput label="Footer" {...form.field("footerText")} />
    </FormDialog>
  );
}
