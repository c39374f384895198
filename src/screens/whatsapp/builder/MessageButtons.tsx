/*
 * Lets the user list, remove and add the action buttons of a message. The buttons themselves
 * belong to the parent: each change hands it a complete new list, while only the button still
 * being typed is held here. Adding goes through objectionToButton, whose refusal is shown as a
 * toast and leaves the typed text in place. One table gives each kind its badge, its name in the
 * choice and the hints of its fields.
 */
import { Button, Select, TextInput } from "@mantine/core";
import { Plus } from "lucide-react";
import { useState } from "react";
import { newId } from "../../../shared/ids.ts";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { ListRow, RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import styles from "./Builder.module.css";
import { type ButtonKind, type InteractiveButton, mostButtons, objectionToButton } from "./composeMessage.ts";

/**
 * Being a Record over ButtonKind, the table fails to compile when a kind is added without its
 * texts. The order of its entries is also the order of the choices in the select below. The
 * "value" here is merely a placeholder shown in the empty field and never becomes a button's
 * value.
 */
const kinds: Record<ButtonKind, { badge: string; choice: string; label: string; value: string; type: string }> = {
  CALL: {
    badge: "CALL",
    choice: "Call Phone",
    label: "Label (e.g. Call Shop)",
    value: "+91 9876543210",
    type: "tel",
  },
  URL: {
    badge: "URL",
    choice: "Visit URL / Review",
    label: "Label (e.g. Rate on Google)",
    value: "https://g.page/r/…/review",
    type: "url",
  },
  QUICK_REPLY: {
    badge: "REPLY",
    choice: "Quick Reply",
    label: "Label (e.g. Order Now)",
    value: "Reply keyword (opt)",
    type: "text",
  },
};

interface ButtonsProps {
  buttons: readonly InteractiveButton[];
  /**
   * Receives the whole new list and not just the button that changed.
   */
  onChange(buttons: InteractiveButton[]): void;
  onToast(text: string): void;
}

/** Up to three things that its reader can do. */
export function MessageButtons({ buttons, onChange, onToast }: ButtonsProps) {
  // A quick reply is the kind offered first, and the one kind that may be added with no value
  // typed.
  const blank = { type: "QUICK_REPLY" as ButtonKind, label: "", value: "" };
  const [typed, setTyped] = useState(blank);
  const kind = kinds[typed.type];
  // Checks the typed button against the present count before anything changes, then passes on the
  // longer list and clears the fields.
  const add = () => {
    const objection = objectionToButton(typed, buttons.length);
    if (objection) return onToast(objection);
    const label = typed.label.trim();
    // An empty value falls back to the label, so a quick reply "Order Now" with no keyword gets
    // the value "Order Now". Calls and links cannot get here without a value, since
    // objectionToButton has refused them already.
    onChange([...buttons, { id: newId("wa_btn", 4), type: typed.type, label, value: typed.value.trim() || label }]);
    // The chosen kind stays, so that several buttons of one kind can be added in a row.
    setTyped({ ...blank, type: typed.type });
  };
  // A button may be listed with no value, as when the shop's own number or link is not known yet;
  // it then gets a yellow badge and a hint in place of the value. The row for a new button
  // disappears once the limit is reached and returns after a removal.
  return (
    <section className={formStyles.form}>
      <h3>
        4. Interactive Action Buttons ({buttons.length}/{mostButtons})
      </h3>
      <p className={styles.hint}>Call · Visit URL / Google Review · Quick Reply</p>
      <div>
        {buttons.map((button) => (
          <ListRow
            key={button.id}
            name={button.label}
            details={button.value || "Asli number ya link abhi nahi hai"}
            badge={<StateBadge tone={button.value ? "gray" : "yellow"}>{kinds[button.type].badge}</StateBadge>}
            tools={
              <RowTool
                label="Remove"
                hint={`Remove ${button.label}`}
                onClick={() => onChange(buttons.filter(({ id }) => id !== button.id))}
              />
            }
          />
        ))}
      </div>
      {buttons.length < mostButtons && (
        <div className={styles.newButton}>
          <Select
            aria-label="Kind of button"
            allowDeselect={false}
            data={Object.entries(kinds).map(([value, { choice }]) => ({ value, label: choice }))}
            value={typed.type}
            onChange={(type) => type && setTyped({ ...typed, type: type as ButtonKind })}
          />
          <TextInput
            aria-label="Button label"
            placeholder={kind.label}
            value={typed.label}
            onChange={(event) => setTyped({ ...typed, label: event.currentTarget.value })}
          />
          <TextInput
            aria-label="Button value"
            type={kind.type}
            placeholder={kind.value}
            value={typed.value}
            onChange={(event) => setTyped({ ...typed, value: event.currentTarget.value })}
          />
          <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={add}>
            Add
          </Button>
        </div>
      )}
    </section>
  );
}
