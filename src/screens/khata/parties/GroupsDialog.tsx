/** The groups under which customers or suppliers are filed: listed, added, renamed. */
import { Button, TextInput } from "@mantine/core";
import { Pencil, Plus } from "lucide-react";
import { type FormEvent, type ReactNode, useState } from "react";
import styles from "../../../ui/kit/fields/Form.module.css";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import type { GroupOutcome } from "../../../utils/parties/master.ts";
import type { PartyGroup } from "../../../utils/parties/types.ts";

interface GroupsDialogProps {
  title: string;
  subtitle: string;
  groups: readonly PartyGroup[];
  texts: {
    add: string;
    edit(name: string): string;
    namePlaceholder: string;
    descriptionPlaceholder: string;
    save: string;
    none: string;
    created(name: string): string;
    updated(name: string): string;
    close: string;
  };
  onCreate(name: string, description: string): GroupOutcome;
  onUpdate(groupId: string, name: string, description: string): GroupOutcome;
  onClose(): void;
}

export function GroupsDialog({ groups, texts, ...props }: GroupsDialogProps) {
  /** "new", or the group that is being changed. */
  const [open, setOpen] = useState<"new" | PartyGroup>();
  return (
    <Dialog title={props.title} subtitle={props.subtitle} onClose={props.onClose} leaveLabel={texts.close}>
      <div className={styles.form}>
        {open ? (
          <GroupForm
            key={open === "new" ? "new" : open.id}
            group={open === "new" ? undefined : open}
            texts={texts}
            onSave={(name, description) =>
              open === "new" ? props.onCreate(name, description) : props.onUpdate(open.id, name, description)
            }
            onDone={() => setOpen(undefined)}
          />
        ) : (
          <PageTitle section compact title={`Active Tenant Groups (${groups.length})`}>
            <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setOpen("new")}>
              New Group
            </Button>
          </PageTitle>
        )}
        <div>
          {groups.map((group) => (
            <ListRow
              key={group.id}
              name={group.name}
              details={group.description}
              selected={group === open}
              tools={<IconTool label="Edit group" of={group.name} icon={Pencil} onClick={() => setOpen(group)} />}
            />
          ))}
          {groups.length === 0 && <EmptyText>{texts.none}</EmptyText>}
        </div>
      </div>
    </Dialog>
  );
}

interface GroupFormProps {
  group: PartyGroup | undefined;
  texts: GroupsDialogProps["texts"];
  onSave(name: string, description: string): GroupOutcome;
  onDone(): void;
}

function GroupForm({ group, texts, onSave, onDone }: GroupFormProps): ReactNode {
  const form = useForm({ name: group?.name ?? "", description: group?.description ?? "" });
  const toast = useToast();
  const { error, save } = useSaving();
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    const { name, description } = form.values;
    if (!(await save(() => onSave(name, description)))) return;
    toast.success(group ? texts.updated(name) : texts.created(name));
    onDone();
  };
  return (
    <form className={styles.form} onSubmit={(event) => void submit(event)} noValidate>
      <PageTitle section compact title={group ? texts.edit(group.name) : texts.add} />
      <TextInput
        label="Group Name"
        withAsterisk
        autoFocus
        placeholder={texts.namePlaceholder}
        {...form.field("name")}
        error={error}
      />
      <TextInput label="Description" placeholder={texts.descriptionPlaceholder} {...form.field("description")} />
      <div className={styles.pair}>
        <Button variant="default" onClick={onDone}>
          Cancel
        </Button>
        <Button type="submit">{group ? "Update Group" : texts.save}</Button>
      </div>
    </form>
  );
}
