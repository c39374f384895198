/** Fills the menu from its printed card: upload or paste, look the dishes over, and import them in one go. */
import { Button, Textarea } from "@mantine/core";
import { FileUp, ScanText } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import { formatInr } from "../../../shared/money.ts";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { VirtualList } from "../../../ui/kit/lists/VirtualList.tsx";
import { type MenuDish, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./MenuCardScan.module.css";
import { ScanReviewRow } from "./ScanReviewRow.tsx";
import { countPlans, importPlan, type ScanRow } from "./scanRows.ts";
import { useMenuScan } from "./useMenuScan.ts";

interface MenuCardScanProps {
  businessId: string;
  menu: readonly MenuDish[];
  say(text: string): unknown;
  onClose(): void;
}

/**
 * Works in two stages, told apart by whether there are rows: first the upload button and the paste
 * box, then the list to correct with the import buttons below it. Emptying the rows, by "Scan
 * again" or by removing the last one, leads back to the first stage, where the pasted text is
 * still there.
 */
export default function MenuCardScan({ businessId, menu, say, onClose }: MenuCardScanProps) {
  const { rows, setRows, error, setError, isScanning, scan } = useMenuScan(businessId);
  const [typed, setTyped] = useState("");
  // Also tells which source is being read: with a name the upload button shows the spinner,
  // without one the paste button does.
  const [fileName, setFileName] = useState("");
  const picker = useRef<HTMLInputElement>(null);
  // One plan per row in the same order, which the list relies on when it looks up plans[at]. It is
  // worked out again on each correction, because renaming one row can turn another into a repeat
  // or free it from being one.
  const plans = useMemo(() => importPlan(rows, menu), [rows, menu]);
  const added = countPlans(plans, "new");
  const repriced = countPlans(plans, "rates");
  // Rows without a usable name or price are in none of these three counts; they show only through
  // their red badge.
  const skipped = countPlans(plans, "known") + countPlans(plans, "twice");
  const hasRows = rows.length > 0;
  /** A card may be older than the menu: what a dish costs there changes only when it is asked for. */
  const [takesRates, setTakesRates] = useState(false);

  const takeFile = (file: File | undefined) => {
    // Closing the picker without a choice may leave no file, and then the earlier name and rows
    // stay as they are.
    if (!file) return;
    setFileName(file.name);
    void scan(file, typed);
  };
  // Finds the row by id, since places shift when a row is removed, and works from the latest rows
  // so that quick changes in a row don't overwrite each other.
  const change = (id: string, changes: Partial<ScanRow>) =>
    setRows((old) => old.map((row) => (row.id === id ? { ...row, ...changes } : row)));

  const importAll = () => {
    // Stops only when no row at all can be used. A card whose dishes are all on the menu passes
    // with an empty list of new items, and may still bring new rates.
    if (countPlans(plans, "incomplete") === rows.length) {
      return setError("Keep at least one valid dish with name and Full Price.");
    }
    // Only "new" plans go into the bulk import. Sending the known ones as well would undo the
    // matching that importPlan has done.
    const items = plans.flatMap((plan) => (plan.is === "new" ? [plan.item] : []));
    const { addedCount } = RestaurantOmniEngine.bulkImportMenuDishes(businessId, items);
    for (const plan of plans) {
      // Without the switch, dishes already on the menu keep their prices, and the footer counts
      // them as already there.
      if (!takesRates || plan.is !== "rates") continue;
      const { dish, rates } = plan;
      // The dish's present availability goes along with the rates, so a change of price carries no
      // change of that.
      RestaurantOmniEngine.updateDish(businessId, dish.id, { ...rates, isAvailable: dish.isAvailable });
    }
    const others = takesRates && repriced > 0 ? ` New rates: ${repriced}.` : "";
    say(`Imported ${addedCount} dishes category-wise into Menu & POS!${others}`);
    onClose();
  };

  return (
    <Dialog
      title="Scan Menu Card"
      subtitle="Photo, PDF ya likha hua menu: dishes pehle dikhengi, phir menu mein jayengi."
      width={hasRows ? 1040 : 640}
      error={error || undefined}
      onClose={onClose}
      footer={
        hasRows && (
          <>
            <p className={styles.sum} aria-live="polite">
              <b>{added} new</b> · {takesRates ? repriced : 0} new rates · {skipped + (takesRates ? 0 : repriced)}{" "}
              already there
            </p>
            <Button variant="default" onClick={() => setRows([])}>
              Scan again
            </Button>
            <Button onClick={importAll} disabled={isScanning}>
              Import All Items
            </Button>
          </>
        )
      }
    >
      {!hasRows && (
        <div className={styles.source}>
          <Button
            size="lg"
            variant={typed.trim() ? "default" : "filled"}
            leftSection={<FileUp size={18} aria-hidden />}
            loading={isScanning && !!fileName}
            disabled={isScanning}
            data-autofocus
            onClick={() => picker.current?.click()}
          >
            Upload Photo / PDF
          </Button>
          {fileName && <p className={styles.file}>{fileName}</p>}
          <input
            ref={picker}
            type="file"
            hidden
            accept="image/*,application/pdf,text/plain,text/csv,.pdf,.txt,.csv"
            aria-label="Menu card file"
            onChange={(event) => {
              // The file has to be taken before the next line, as clearing the value also empties
              // the input's list of files.
              takeFile(event.currentTarget.files?.[0]);
              event.currentTarget.value = ""; // so that the same file can be picked again
            }}
          />
          <Textarea
            label="Ya menu yahan paste karein"
            placeholder={"Starters:\nPaneer Tikka 180 / 240\nMain Course:\nDal Tadka 180"}
            autosize
            minRows={6}
            maxRows={12}
            value={typed}
            onChange={(event) => setTyped(event.currentTarget.value)}
          />
          {typed.trim() && (
            <Button
              size="lg"
              leftSection={<ScanText size={18} aria-hidden />}
              loading={isScanning && !fileName}
              disabled={isScanning}
              onClick={() => {
                // Forgets an earlier upload's name; otherwise the upload button would show the
                // spinner for a scan of pasted text.
                setFileName("");
                void scan(undefined, typed);
              }}
            >
              Read Pasted Menu
            </Button>
          )}
        </div>
      )}
      {repriced > 0 && (
        <SwitchField
          framed
          label={`Menu par pehle se maujood ${repriced} dish ke daam bhi card jaise karein`}
          checked={takesRates}
          onChange={setTakesRates}
        />
      )}
      {hasRows && (
        <VirtualList items={rows} keyOf={({ id }) => id} rowHeight={56} label="Detected dishes">
          {(row, at) => (
            <ScanReviewRow
              row={row}
              effect={effectOf(plans[at]!, takesRates)}
              onChange={(changes) => change(row.id, changes)}
              onRemove={() => setRows((old) => old.filter(({ id }) => id !== row.id))}
            />
          )}
        </VirtualList>
      )}
    </Dialog>
  );
}

/**
 * Turns a plan into the badge of its row. Only "rates" depends on the switch, as the other plans
 * have the same outcome either way.
 */
function effectOf(plan: ReturnType<typeof importPlan>[number], takesRates: boolean) {
  switch (plan.is) {
    case "new":
      return { tone: "green", text: "New" } as const;
    case "rates": {
      // These are the menu's prices, not the card's, which stand in the row's own fields. A dish
      // at 180 half and 240 full reads "Was" or "Stays" with both prices, half first; without half
      // plates only the full price appears.
      const { supportsHalf, halfPrice, fullPrice } = plan.dish;
      const half = supportsHalf && halfPrice ? `${formatInr(halfPrice)} / ` : "";
      const price = `${half}${formatInr(fullPrice)}`;
      return takesRates
        ? ({ tone: "yellow", text: `Was ${price}` } as const)
        : ({ tone: "gray", text: `Stays ${price}` } as const);
    }
    case "known":
      return { tone: "gray", text: "On menu" } as const;
    case "twice":
      return { tone: "gray", text: "Twice on card" } as const;
    // Reached by "incomplete" alone, as the other four kinds have their own case.
    default:
      return { tone: "red", text: "Name / price?" } as const;
  }
}
