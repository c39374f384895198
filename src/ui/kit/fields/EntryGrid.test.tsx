/*
 * Plays one long keyboard session against `EntryGrid`, inside a small form that keeps the lines in
 * state as a real caller would. Each step starts from the focus and the lines that the step before
 * left behind, so the order of the key presses matters. Focus is checked along with the totals,
 * because moving without a mouse is what the grid promises.
 */
import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { expect, test } from "vitest";
import { KitProvider } from "../../page/KitProvider.tsx";
import { EntryGrid } from "./EntryGrid.tsx";

const shelf = [
  { id: "a", name: "Atta", quantity: 1, rate: 212 },
  { id: "b", name: "Besan", quantity: 1, rate: 51 },
  { id: "c", name: "Besan Laddu", quantity: 1, rate: 300 },
];

function Purchase() {
  const [lines, setLines] = useState(shelf.slice(0, 1));
  return (
    <KitProvider>
      <EntryGrid
        label="Saman"
        lines={lines}
        keyOf={({ id }) => id}
        nameOf={({ name }) => name}
        columns={[
          {
            key: "quantity",
            label: "Qty",
            width: 4,
            // Two units on purpose: a Kg line accepts grams, while a Packet line refuses
            // fractions.
            unit: ({ id }) => (id === "a" ? "Packet" : "Kg"),
            value: ({ quantity }) => quantity,
          },
          { key: "rate", label: "Rate", width: 8, decimals: 2, value: ({ rate }) => rate },
        ]}
        onChange={(id, key, value) =>
          setLines(lines.map((line) => (line.id === id ? { ...line, [key]: value } : line)))
        }
        onRemove={(id) => setLines(lines.filter((line) => line.id !== id))}
        totalOf={({ quantity, rate }) => String(quantity * rate)}
        search={{
          placeholder: "Next",
          find: (text) => shelf.filter(({ name }) => name.toLowerCase().includes(text)),
          // The returned id is also the line's key, by which the grid finds the new line and
          // focuses its first cell.
          onPick: (id) => {
            setLines([...lines, shelf.find((thing) => thing.id === id)!]);
            return id;
          },
        }}
      />
    </KitProvider>
  );
}

test("a bill is typed without a mouse: find, quantity, rate, next, and a line taken out", async () => {
  render(<Purchase />);
  const next = screen.getByRole("combobox", { name: "Next" });
  await userEvent.click(next);
  // "bes" finds Besan and Besan Laddu with the first one marked; the arrow moves the mark to the
  // second.
  await userEvent.keyboard("bes{ArrowDown}{Enter}");
  expect(document.activeElement).toBe(screen.getByLabelText("Qty, Besan Laddu"));
  // Read as 2.5 Kg, which at a rate of 310 gives the 775 looked for below.
  await userEvent.keyboard("2500g{Enter}");
  expect(document.activeElement).toBe(screen.getByLabelText("Rate, Besan Laddu"));
  await userEvent.keyboard("310{Enter}");
  expect(document.activeElement).toBe(next);
  screen.getByText("775");
  // With the search empty, the first arrow goes to the quantity of the last line, and the second
  // goes one line up.
  await userEvent.keyboard("{ArrowUp}{ArrowUp}");
  expect(document.activeElement).toBe(screen.getByLabelText("Qty, Atta"));
  // Packets are whole: half of one is asked about, and comes to nothing.
  await userEvent.keyboard("2.75");
  screen.getByText("0");
  expect(screen.getByLabelText("Qty, Atta").getAttribute("aria-invalid")).toBe("true");
  // Leaves "2" of "2.75", so the total is 2 × 212.
  await userEvent.keyboard("{Backspace}{Backspace}{Backspace}");
  screen.getByText("424");
  // Enter moves on to the rate, whose text is selected; a letter typed over it holds no digit and
  // is refused. On the first line ArrowUp has nowhere to go and stays in the same column.
  await userEvent.keyboard("{Enter}besan{ArrowUp}");
  expect(screen.getByLabelText<HTMLInputElement>("Rate, Atta").value).toBe("212.00");
  // Focus moves to the same column of the next line before this one is removed, so the keyboard is
  // not lost.
  await userEvent.keyboard("{Control>}{Delete}{/Control}");
  expect(screen.queryByLabelText("Qty, Atta")).toBeNull();
  expect(screen.getByLabelText<HTMLInputElement>("Rate, Besan Laddu").value).toBe("310.00");
});
