import { Button } from "@mantine/core";
import { UtensilsCrossed } from "lucide-react";
import { type FormEvent, useMemo, useState } from "react";
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { whenSaved } from "../../../utils/documents/index.ts";
import {
  RESTAURANT_OMNI_UPDATED_EVENT,
  type RestaurantBill,
  RestaurantOmniEngine,
} from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "../Dashboard.module.css";
import { type DishSalesRow, dishSales, newDishOf, type Rates, rateChanges, typedRates } from "./dishSales.ts";

const firstRows = 8;

interface DishSalesPanelProps {
  businessId: string;
  bills: readonly RestaurantBill[];
  editsRates: boolean;
}

/** What left the kitchen, and the rates to be corrected on the spot. */
export function DishSalesPanel({ businessId, bills, editsRates }: DishSalesPanelProps) {
  const menu = useStore(() => RestaurantOmniEngine.getState(businessId).menu, RESTAURANT_OMNI_UPDATED_EVENT);
  const rows = useMemo(() => dishSales(bills, menu), [bills, menu]);
  const [edited, setEdited] = useState("");
  const [rowsShown, setRowsShown] = useState(firstRows);
  const toast = useToast(2800);

  const saveRates = async (row: DishSalesRow, rates: Rates) => {
    const dish = menu.find(({ id }) => id === row.menuDishId);
    // A new rate never switches a dish on or off, whatever its plates.
    if (dish) {
      RestaurantOmniEngine.updateDish(businessId, dish.id, { ...rateChanges(rates), isAvailable: dish.isAvailable });
    } else RestaurantOmniEngine.addDish(businessId, newDishOf(row, rates));
    setEdited("");
    const { saved } = await whenSaved();
    if (saved) toast.success(`Updated rates for ${row.name}: ${ratesText({ ...rates })}`);
    else toast.warning("Rate badal diya hai, par abhi is device par save nahi hua.");
  };

  return (
    <section className={styles.panel}>
      <PageTitle
        section
        ruled
        title="Dish Sales"
        line={`${countOf(
          rows.reduce((sum, row) => sum + row.totalPlates, 0),
          "plate",
        )} · ${countOf(rows.length, "dish", "dishes")}`}
      />
      {rows.length === 0 && <EmptyText icon={<UtensilsCrossed />}>Abhi koi dish nahi biki hai</EmptyText>}
      {rows.slice(0, rowsShown).map((row) => (
        <div key={row.key} className={styles.dish}>
          <VegMark kind={row.isVeg ? "veg" : "nonVeg"} />
          <div>
            <b translate="no">{row.name}</b>
            {edited === row.key && (
              <RatesForm row={row} onSave={(rates) => void saveRates(row, rates)} onCancel={() => setEdited("")} />
            )}
            {edited !== row.key && editsRates && (
              <button
                type="button"
                className={styles.link}
                title="Click to edit Half & Full rate"
                onClick={() => setEdited(row.key)}
              >
                {ratesOf(row)}
              </button>
            )}
            {!editsRates && <p className={styles.plates}>{ratesOf(row)}</p>}
          </div>
          {edited !== row.key && (
            <span className={styles.plates}>
              Half: {row.halfPlates} • Full: {row.fullPlates} | <b>Total: {row.totalPlates}</b>
            </span>
          )}
        </div>
      ))}
      {rows.length > rowsShown && (
        <Button variant="subtle" color="accent" onClick={() => setRowsShown(rows.length)}>
          Sab {rows.length} dishes dekhein
        </Button>
      )}
    </section>
  );
}

const ratesOf = ({ halfPrice, fullPrice = 0 }: DishSalesRow): string => ratesText({ half: halfPrice, full: fullPrice });

const ratesText = ({ half, full }: Rates): string =>
  half === undefined ? `Full ${formatInr(full)}` : `Half ${formatInr(half)} · Full ${formatInr(full)}`;

interface RatesFormProps {
  row: DishSalesRow;
  onSave(rates: Rates): void;
  onCancel(): void;
}

function RatesForm({ row, onSave, onCancel }: RatesFormProps) {
  const [half, setHalf] = useState(row.halfPrice === undefined ? "" : String(row.halfPrice));
  const [full, setFull] = useState(row.fullPrice === undefined ? "" : String(row.fullPrice));
  const save = (event: FormEvent) => {
    event.preventDefault();
    onSave(typedRates(row, half, full));
  };
  return (
    <form className={styles.rates} onSubmit={save} noValidate>
      <MoneyField label="Half" value={half} onChange={setHalf} />
      <MoneyField label="Full" value={full} onChange={setFull} autoFocus />
      <Button type="submit" variant="default">
        Save
      </Button>
      <Button variant="subtle" color="gray" onClick={onCancel}>
        Cancel
      </Button>
    </form>
  );
}
