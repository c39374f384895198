import { NativeSelect, TextInput } from "@mantine/core";
import { type FormEvent, useId, useRef, useState } from "react";
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { type LineColumn, LineRows } from "../../../ui/kit/fields/LineRows.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { NumberField } from "../../../ui/kit/fields/NumberField.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { useEntryDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { type SaveResult, useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useStrip } from "../../../ui/kit/hooks/useStrip.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import type { MenuDish } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./Events.module.css";
import {
  advanceOf,
  type EventFields,
  type EventLineFields,
  eventTotal,
  lineTotal,
  newEventLine,
  withDish,
} from "./eventFields.ts";
import { eventTypes } from "./eventRules.ts";
import type { EventWords } from "./eventWords.ts";

type LineKey = Exclude<keyof EventLineFields, "id">;

const columnsOf = ({ item, itemExample, units }: EventWords): LineColumn<LineKey>[] => [
  { key: "itemName", label: item, share: 3, placeholder: itemExample },
  { key: "quantity", label: "Qty", kind: "quantity" },
  { key: "unit", label: "Unit", kind: "choice", options: units.map((unit) => [unit, unit] as const) },
  { key: "rate", label: "Rate ₹", kind: "money", placeholder: "Rate" },
];

/** So many dishes fit beside the form; the others are typed. */
const dishChips = 14;

interface BookingFormProps {
  /** Set while a booking is edited; its payments are taken elsewhere. */
  bookingNumber: string | undefined;
  fields: EventFields;
  dishes: readonly MenuDish[];
  words: EventWords;
  /** Answers a sentence when the booking can't be saved so. */
  onSave(fields: EventFields): SaveResult;
  onClose(): void;
}

export function BookingForm({ bookingNumber, fields: before, dishes, words, onSave, onClose }: BookingFormProps) {
  const [fields, setFields] = useState(before);
  const { isBusy, error, save } = useSaving();
  const formId = useId();
  const isNew = !bookingNumber;
  const { lines } = fields;
  const set = (changes: Partial<EventFields>) => setFields((old) => ({ ...old, ...changes }));
  useEntryDay(fields.advanceDate, (advanceDate) => set({ advanceDate }), isNew);
  const text = (key: Exclude<keyof EventFields, "lines">) => ({
    value: fields[key],
    onChange: (event: { currentTarget: { value: string } }) => set({ [key]: event.currentTarget.value }),
  });
  const changeLine = (id: string, key: LineKey, typed: string) => {
    const value = key === "rate" ? wholeRupees(typed) : typed;
    set({ lines: lines.map((line) => (line.id === id ? { ...line, [key]: value } : line)) });
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void save(() => onSave(fields));
  };
  const total = eventTotal(lines);
  const { advanceAmount } = advanceOf(fields);

  return (
    <Dialog
      title={isNew ? words.newTitle : `Edit Event Order · ${bookingNumber}`}
      subtitle={words.newLine}
      width={880}
      busy={isBusy}
      error={error}
      onClose={onClose}
      footer={
        <TotalsBox
          inline
          total={total}
          label="Total Event Bill:"
          note={
            isNew && advanceAmount > 0
              ? `Advance ${formatInr(advanceAmount)} · Baaki ${formatInr(Math.max(0, total - advanceAmount))}`
              : countOf(lines.length, "item")
          }
        >
          <MainButton type="submit" form={formId} busy={isBusy}>
            {isNew ? "Save & Book Event Order" : "Save Event Changes"}
          </MainButton>
        </TotalsBox>
      }
    >
      <form id={formId} className={formStyles.form} onSubmit={submit} noValidate>
        <div className={formStyles.pair}>
          <TextInput
            label="Host / Customer Name"
            required
            data-autofocus
            placeholder="e.g. Sharma Family"
            {...text("hostName")}
          />
          <TextInput
            label="Mobile Number"
            type="tel"
            required
            placeholder="10-digit WhatsApp mobile"
            {...text("hostPhone")}
          />
          <NativeSelect
            label="Event Type"
            data={Object.entries(eventTypes).map(([value, label]) => ({ value, label }))}
            {...text("eventType")}
          />
        </div>
        <div className={formStyles.pair}>
          <DayField label="Event Date" required value={fields.eventDate} onChange={(eventDate) => set({ eventDate })} />
          <TextInput label="Delivery / Serving Time" placeholder="e.g. 07:30 PM" {...text("servingTime")} />
          <NumberField
            label="Est. Guests (Optional)"
            decimals={0}
            placeholder="e.g. 250"
            value={fields.guestCount}
            onChange={(guestCount) => set({ guestCount })}
          />
        </div>
        <div className={formStyles.pair}>
          <TextInput
            label="Venue / Delivery Address"
            required
            placeholder="Marriage Lawn / House Address"
            {...text("venueAddress")}
          />
          <TextInput label="Special Instructions / Notes" placeholder={words.notesExample} {...text("notes")} />
        </div>

        <h3 className={styles.formHead}>{words.items}</h3>
        {dishes.length > 0 && (
          <DishChips dishes={dishes.slice(0, dishChips)} onPick={(dish) => set({ lines: withDish(lines, dish) })} />
        )}
        <LineRows
          label={words.listed}
          columns={columnsOf(words)}
          rows={lines}
          keepsOne
          totalOf={(line) => `Line Total: ${formatInr(lineTotal(line))}`}
          addLabel={words.addItem}
          onChange={changeLine}
          onAdd={() => set({ lines: [...lines, newEventLine(words.units[0])] })}
          onRemove={(id) => set({ lines: lines.filter((line) => line.id !== id) })}
        />

        {isNew && (
          <div className={formStyles.pair}>
            <NumberField
              label="Advance Received (₹)"
              prefix="₹"
              decimals={0}
              placeholder="e.g. 15000"
              value={fields.advance}
              onChange={(advance) => set({ advance })}
            />
            <NativeSelect
              label="Payment Mode"
              data={[
                { value: "CASH", label: "Cash (Galla)" },
                { value: "UPI", label: "UPI / PhonePe / GPay" },
                { value: "BANK_TRANSFER", label: "Bank Transfer" },
              ]}
              {...text("advanceMode")}
            />
            <DayField
              label="Advance Date"
              value={fields.advanceDate}
              onChange={(advanceDate) => set({ advanceDate })}
            />
          </div>
        )}
      </form>
    </Dialog>
  );
}

function DishChips({ dishes, onPick }: { dishes: readonly MenuDish[]; onPick(dish: MenuDish): void }) {
  const strip = useRef<HTMLFieldSetElement>(null);
  useStrip(strip);
  return (
    <fieldset ref={strip} className={styles.chips} aria-label="Dishes of the menu">
      {dishes.map((dish) => (
        <button key={dish.id} type="button" onClick={() => onPick(dish)}>
          + {dish.name} ({formatInr(dish.fullPrice)})
        </button>
      ))}
    </fieldset>
  );
}

/** Rates are booked in whole rupees. The point stays, or the paise typed behind it would become rupees. */
const wholeRupees = (typed: string): string => typed.replace(/\.\d+$/, ".");
