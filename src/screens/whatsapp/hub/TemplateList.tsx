/*
 * Shows the shop's message templates, filtered by category, with the buttons of the chosen one,
 * and lets the shop create, delete, set a default and change buttons. Each of these edits builds a
 * complete new list and goes through one save, which puts it into the hub and then sends it to the
 * server. Which template is chosen belongs to the caller; the filter, the open form and a pending
 * delete are kept here. The two forms just collect and check input and hand the result back.
 */
import { Button, Select, Textarea, TextInput } from "@mantine/core";
import { Plus } from "lucide-react";
import { useState } from "react";
import type { WhatsAppQrTemplate, WhatsAppTemplateCategory } from "../../../shared/whatsapp.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { ListRow, RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import styles from "./Hub.module.css";
import {
  categories,
  newTemplate,
  objectionTo,
  type TypedButton,
  toButton,
  withButtons,
  withDefault,
} from "./templates.ts";
import type { Hub } from "./useHub.ts";

interface TemplatesProps {
  hub: Hub;
  templates: readonly WhatsAppQrTemplate[];
  /**
   * Undefined when there are no templates; the buttons section and its form are then left out.
   */
  selected: WhatsAppQrTemplate | undefined;
  onSelect(id: string): void;
}

type Filter = "ALL" | WhatsAppTemplateCategory;

/** The shop's templates with their buttons; the chosen one is what the tab sends. */
export function Templates({ hub, templates, selected, onSelect }: TemplatesProps) {
  // Category values and the extra "ALL" share one type, so the chips can offer both.
  const [filter, setFilter] = useState<Filter>("ALL");
  // One state for both dialogs, so they cannot be open together; undefined means that neither is.
  const [form, open] = useState<"template" | "button">();
  // Holds the template whose delete waits for a yes, and by being set it also opens the question.
  const [leaving, setLeaving] = useState<WhatsAppQrTemplate>();
  // The filter touches the rows alone. The chosen template keeps its buttons section below even
  // when its own row is filtered out.
  const shown = templates.filter(({ category }) => filter === "ALL" || category === filter);

  /** The new list stands at once; a refusal is said, and the list stays for another try. */
  const save = (next: WhatsAppQrTemplate[], done: string) => {
    // Put into the hub before the request starts, so the rows change without waiting for the
    // server.
    hub.change({ templates: next });
    // The header texts are sent along with each change of templates, with an empty string for one
    // that is not there. They are trimmed for the request alone, so the fields keep what was
    // typed. Switches, links and the report settings are not part of this save.
    const { callPhone = "", customTagline = "", shopAddress = "" } = hub.settings ?? {};
    void hub.save(
      {
        callPhone: callPhone.trim(),
        customTagline: customTagline.trim(),
        shopAddress: shopAddress.trim(),
        templates: next,
      },
      done,
    );
  };
  // Runs after the question has been answered with yes. The choice is moved before the shorter
  // list is saved, so the tab does not go on pointing at a template that is gone.
  const remove = (template: WhatsAppQrTemplate) => {
    // Closed first, so the question also goes away when the delete is refused on the next line.
    setLeaving(undefined);
    // The Delete key is already hidden when one template is left, but the list may have shrunk
    // while the question was open, so the count is tested again.
    if (templates.length <= 1) return showToast("At least 1 template must remain.", "warning");
    const rest = templates.filter(({ id }) => id !== template.id);
    // Deleting the chosen template moves the choice to the first one left; deleting another leaves
    // the choice as it is.
    if (template.id === selected?.id) onSelect(rest[0]?.id ?? "");
    save(rest, "Template deleted.");
  };

  return (
    <section className={styles.stack} aria-label="Templates">
      <PageTitle section compact title="Templates">
        <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => open("template")}>
          New template
        </Button>
      </PageTitle>
      <Chips<Filter>
        label="Category"
        items={[{ value: "ALL", label: "All" }, ...categories.map(([value, label]) => ({ value, label }))]}
        value={filter}
        onChange={setFilter}
      />
      <div className={styles.rows}>
        {shown.map((template) => (
          <ListRow
            key={template.id}
            name={template.name}
            selected={template.id === selected?.id}
            details={`${template.category.replace("_", " ")} · ${template.buttons.length} button(s)`}
            badge={template.isDefault && <StateBadge tone="blue">DEFAULT</StateBadge>}
            onClick={() => onSelect(template.id)}
            tools={
              <>
                {!template.isDefault && (
                  <RowTool
                    label="Set Default"
                    hint={`Set ${template.name} as default`}
                    onClick={() =>
                      save(
                        withDefault(templates, template),
                        `"${template.name}" set as default for ${template.category}!`,
                      )
                    }
                  />
                )}
                {templates.length > 1 && (
                  <RowTool label="Delete" hint={`Delete ${template.name}`} onClick={() => setLeaving(template)} />
                )}
              </>
            }
          />
        ))}
      </div>
      {selected && (
        <>
          <PageTitle section compact title="Buttons" line={selected.name}>
            <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => open("button")}>
              Add button
            </Button>
          </PageTitle>
          <div className={styles.rows}>
            {selected.buttons.map((button) => (
              <ListRow
                key={button.id}
                name={button.label}
                details={button.url || `Reply "${button.triggerKeyword}"`}
                badge={<StateBadge>{buttonKinds[button.type]}</StateBadge>}
                tools={
                  <RowTool
                    label="Remove"
                    hint={`Remove ${button.label}`}
                    onClick={() =>
                      save(
                        withButtons(templates, selected.id, (all) => all.filter(({ id }) => id !== button.id)),
                        "Button removed.",
                      )
                    }
                  />
                }
              />
            ))}
            {selected.buttons.length === 0 && <p className={styles.quiet}>Is template mein koi button nahi hai.</p>}
          </div>
        </>
      )}
      {leaving && (
        <Confirm
          title={`Delete "${leaving.name}"?`}
          message="Yeh template aur iske button hat jaayenge."
          confirmLabel="Delete"
          danger
          onCancel={() => setLeaving(undefined)}
          onConfirm={() => remove(leaving)}
        />
      )}
      {form === "template" && (
        <TemplateForm
          onClose={() => open(undefined)}
          onSave={(template) => {
            // The new template is chosen before the list holds it. Should a draw fall between the
            // two calls, the lookup in the tab finds no such id and shows the first template for
            // that moment.
            onSelect(template.id);
            // Appended at the end, so a first template that is shown for want of a choice stays
            // the first.
            save([...templates, template], `Created template "${template.name}"!`);
          }}
        />
      )}
      {form === "button" && selected && (
        <ButtonForm
          onClose={() => open(undefined)}
          onSave={(typed) =>
            save(
              withButtons(templates, selected.id, (all) => [...all, toButton(typed)]),
              `Added ${typed.type} button "${typed.label.trim()}"!`,
            )
          }
        />
      )}
    </section>
  );
}

/**
 * Asks for a name and a category and nothing more; newTemplate makes the full template from them,
 * and the caller chooses and saves it.
 */
function TemplateForm({ onSave, onClose }: { onSave(template: WhatsAppQrTemplate): void; onClose(): void }) {
  // The check gives false for a name that will do and the message for one that is blank or all
  // spaces. The cast widens the starting category to the whole type; otherwise the form would be
  // typed for that one value.
  const form = useForm({ name: "", category: "OFFER_PROMO" as WhatsAppTemplateCategory }, ({ name }) => ({
    name: !name.trim() && "Template ka naam likhein.",
  }));
  return (
    <FormDialog
      title="New template"
      form={form}
      saveLabel="Create template"
      onClose={onClose}
      onSave={({ name, category }) => onSave(newTemplate(name, category))}
    >
      <TextInput label="Name" data-autofocus {...form.field("name")} />
      <Select
        label="Category"
        allowDeselect={false}
        data={categories.map(([value, label]) => ({ value, label }))}
        {...form.field("category")}
      />
    </FormDialog>
  );
}

/**
 * Serves both as the badge on a button's row and as the choices for the kind, in this order. A new
 * kind does not compile until it has a label here. It may stand below the component that uses it,
 * since it is read when drawing and not while the module loads.
 */
const buttonKinds: Record<TypedButton["type"], string> = {
  URL: "Link",
  AUTO_REPLY: "Auto-reply",
  MENU_LIST: "Menu",
};

/**
 * Collects a button of any kind in one form. What is typed goes back as it stands, and the caller
 * turns it into a real button with toButton.
 */
function ButtonForm({ onSave, onClose }: { onSave(typed: TypedButton): void; onClose(): void }) {
  // Has the fields of all kinds at once, so switching the kind hides a field but does not lose
  // what was typed in it.
  const blank: TypedButton = { type: "URL", label: "", url: "", triggerKeyword: "", autoReplyText: "" };
  // No check is passed here, unlike in the template form. The objection is asked for on saving
  // instead: onSave runs when objectionTo returns null or undefined, and any other result goes
  // back to the dialog with nothing added.
  const form = useForm(blank);
  // Decides which fields are drawn: URL gets a link, the other two get a keyword, and AUTO_REPLY a
  // message besides.
  const { type } = form.values;
  return (
    <FormDialog
      title="Add button"
      form={form}
      saveLabel="Add button"
      onClose={onClose}
      onSave={(typed) => objectionTo(typed) ?? onSave(typed)}
    >
      <Select
        label="Kind"
        allowDeselect={false}
        data={Object.entries(buttonKinds).map(([value, label]) => ({ value, label }))}
        {...form.field("type")}
      />
      <TextInput label="Label" data-autofocus {...form.field("label")} />
      {type === "URL" ? (
        <TextInput label="Link" type="url" placeholder="https://" {...form.field("url")} />
      ) : (
        <TextInput label="Keyword" placeholder="Label hi keyword hoga" {...form.field("triggerKeyword")} />
      )}
      {type === "AUTO_REPLY" && (
        <Textarea label="Auto-reply message" autosize minRows={3} {...form.field("autoReplyText")} />
      )}
    </FormDialog>
  );
}
