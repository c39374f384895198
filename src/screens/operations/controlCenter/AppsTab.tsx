/*
 * Lists the platform's apps with their addresses and lets an operator edit one in a dialog.
 * AppsTab remembers which entry is being edited and shows AppForm for as long as there is one.
 * Saved values go up through onSave together with the app's id, and the answer comes back down to
 * the dialog.
 */
import { Button, Select, Textarea, TextInput } from "@mantine/core";
import { useState } from "react";
import type { AdminAppEntry, AppChanges } from "../../../engines/operations/index.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import type { SaveResult } from "../../../ui/kit/hooks/useSaving.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { toneOf } from "../tones.ts";
import { WorkList } from "../WorkList.tsx";

interface AppsTabProps {
  /**
   * Replaced with every new reading of the console, while the list stays on screen.
   */
  apps: readonly AdminAppEntry[];
  /**
   * The result must be returned and not dropped, since the dialog receives it as the outcome of
   * the save.
   */
  onSave(appId: string, changes: AppChanges): SaveResult;
}

export function AppsTab({ apps, onSave }: AppsTabProps) {
  // Holds the entry as it stood when "Edit links" was pressed, not just its id, so a later reading
  // of the apps does not swap the entry under an open form. Undefined means that no dialog is
  // shown.
  const [edited, edit] = useState<AdminAppEntry>();
  return (
    <>
      <WorkList
        label="Apps"
        groups={[["", apps]]}
        keyOf={({ appId }) => appId}
        row={({ appName, appId, status }) => ({
          name: appName,
          details: appId,
          badge: <StateBadge tone={toneOf(status)}>{status}</StateBadge>,
        })}
        detail={(app) => (
          <>
            <PageTitle
              section
              title={app.appName}
              badge={<StateBadge tone={toneOf(app.status)}>{app.status}</StateBadge>}
              line={`Version ${app.version}`}
            />
            <p>{app.description}</p>
            <Details
              items={[
                ["Web", app.webUrl || "–"],
                ["Android", app.androidUrl || "–"],
                ["iOS", app.iosUrl || "–"],
              ]}
            />
          </>
        )}
        actions={(app) => <Button onClick={() => edit(app)}>Edit links</Button>}
        empty="No app is shown to the public."
      />
      {edited && (
        <AppForm app={edited} onSave={(changes) => onSave(edited.appId, changes)} onClose={() => edit(undefined)} />
      )}
    </>
  );
}

interface AppFormProps {
  app: AdminAppEntry;
  /**
   * Carries no app id: AppsTab adds the id of the entry being edited.
   */
  onSave(changes: AppChanges): SaveResult;
  onClose(): void;
}

/**
 * Edits a single app and leaves saving to its caller. Every field belongs to the form, so
 * untouched values are handed over along with the changed ones.
 */
function AppForm({ app, onSave, onClose }: AppFormProps) {
  // Addresses that are missing become empty text, because the inputs work with strings. An address
  // left blank is therefore saved as "" and no longer as missing; the detail above tests with ||
  // so that both show as a dash.
  const form = useForm({
    appName: app.appName,
    description: app.description,
    webUrl: app.webUrl ?? "",
    androidUrl: app.androidUrl ?? "",
    iosUrl: app.iosUrl ?? "",
    status: app.status,
  });
  return (
    <FormDialog
      title={app.appName}
      subtitle="What visitors see on the download page"
      form={form}
      saveLabel="Save"
      onSave={onSave}
      onClose={onClose}
    >
      <TextInput label="Name" {...form.field("appName")} />
      <Textarea label="Description" autosize minRows={2} {...form.field("description")} />
      <TextInput label="Web address" {...form.field("webUrl")} />
      <TextInput label="Android address" {...form.field("androidUrl")} />
      <TextInput label="iOS address" {...form.field("iosUrl")} />
      <Select
        label="Status"
        description="Counts in this console only: visitors go on seeing the app."
        data={["LIVE", "ACTIVE", "DISABLED"]}
        allowDeselect={false}
        {...form.field("status")}
      />
    </FormDialog>
  );
}
