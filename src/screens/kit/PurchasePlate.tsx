/** An editor page: the document's head above its lines, and at the right what it comes to. */
import { Select, TextInput } from "@mantine/core";
import { useState } from "react";
import { formatInr, sumOf } from "../../shared/money.ts";
import { AnswerRow } from "../../ui/kit/AnswerRows.tsx";
import { ChoiceButtons } from "../../ui/kit/ChoiceButtons.tsx";
import { DayField } from "../../ui/kit/DayField.tsx";
import { EditorPage, Sums } from "../../ui/kit/EditorPage.tsx";
import { EntryGrid } from "../../ui/kit/EntryGrid.tsx";
import { MainButton } from "../../ui/kit/MainButton.tsx";
import { PageBar } from "../../ui/kit/PageHeader.tsx";
import { TotalsBox } from "../../ui/kit/TotalsBox.tsx";
import { useForm } from "../../ui/kit/useForm.ts";

const products = [
  { id: "1", name: "Chakki Atta 5 kg", unit: "PKT", quantity: 20, rate: 212, before: 212, gst: 5 },
  { id: "2", name: "Cheeni", unit: "KG", quantity: 50, rate: 41.5, before: 40, gst: 5 },
  { id: "3", name: "Toor Dal", unit: "KG", quantity: 30, rate: 148, before: 152, gst: 0 },
  { id: "4", name: "Haldi Powder 100 g", unit: "PKT", quantity: 1, rate: 24.5, before: 24.5, gst: 5 },
  { id: "5", name: "Haldi Powder 500 g", unit: "PKT", quantity: 1, rate: 112, before: 112, gst: 5 },
];
type Line = (typeof products)[number];
const totalOf = (line: Line) => line.quantity * line.rate * (1 + line.gst / 100);

export function PurchasePlate() {
  const [lines, setLines] = useState(products.slice(0, 3));
  const form = useForm({ supplier: "Agarwal Wholesale", bill: "AW/2612", date: "2026-12-26", terms: "CREDIT" });
  const total = sumOf(lines, totalOf);
  return (
    <div style={{ height: "100dvh" }}>
      <EditorPage
        bar={<PageBar name="Purchases" onBack={() => {}} />}
        head={
          <>
            <Select label="Supplier" searchable data={["Agarwal Wholesale"]} {...form.field("supplier")} />
            <TextInput label="Supplier ka bill no." {...form.field("bill")} />
            <DayField label="Bill ki date" {...form.field("date")} />
          </>
        }
        title="Naya Purchase"
        state="Draft"
        terms={
          <>
            <ChoiceButtons
              label="Payment"
              items={[
                { value: "CASH", label: "Cash" },
                { value: "CREDIT", label: "Udhaar" },
              ]}
              {...form.field("terms")}
            />
            <AnswerRow label="Notes & reference" value="Nahi likha">
              <TextInput aria-label="Notes" />
            </AnswerRow>
          </>
        }
        sums={<Sums items={[["Saman", formatInr(total, "paise")]]} />}
        total={
          <TotalsBox label={`${lines.length} items`} note="Dena hai 10 Jan tak" total={total}>
            <MainButton shortcut="F8">Save Draft</MainButton>
          </TotalsBox>
        }
      >
        <EntryGrid
          label="Saman"
          lines={lines}
          keyOf={({ id }) => id}
          nameOf={({ name }) => name}
          unitOf={({ unit }) => unit}
          columns={[
            { key: "quantity", label: "Qty", width: 4.5, value: ({ quantity }) => quantity },
            {
              key: "rate",
              label: "Rate",
              width: 10.25,
              decimals: 2,
              value: ({ rate }) => rate,
              before: ({ before }) => before,
            },
            { key: "gst", label: "GST", width: 4.5, suffix: "%", value: ({ gst }) => gst },
          ]}
          onChange={(id, column, value) =>
            setLines(lines.map((line) => (line.id === id ? { ...line, [column]: value } : line)))
          }
          onRemove={(id) => setLines(lines.filter((line) => line.id !== id))}
          totalOf={(line) => formatInr(totalOf(line), "paise")}
          search={{
            placeholder: "Naam likhein ya barcode scan karein",
            find: (text) =>
              products
                .filter(({ name }) => name.toLowerCase().includes(text.toLowerCase()))
                .map(({ id, name, unit, rate }) => ({
                  id,
                  name,
                  unit,
                  notes: ["Stock 6", `pehle ${formatInr(rate)}`],
                })),
            onPick: (id) => {
              const product = products.find((known) => known.id === id);
              if (product && !lines.some((line) => line.id === id)) setLines([...lines, product]);
              return id;
            },
          }}
        />
      </EditorPage>
    </div>
  );
}
