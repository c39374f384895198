import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import {
  addLines,
  plateName,
  type RestaurantTableSlot,
  type TableOrderItem,
  unsentLines,
} from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "../TouchPos.module.css";

/** On the bill, and nobody cooks it: picked and not sent, or added when the bill was printed. */
export const unheardLines = (slot: RestaurantTableSlot | undefined): TableOrderItem[] =>
  slot ? addLines(unsentLines(slot), slot.heldDraftItems ?? []) : [];

interface UnsentDishesProps {
  lines: readonly TableOrderItem[];
  sends: boolean;
  onChange(sends: boolean): void;
}

/** Whoever pays first eats, too. Water from the fridge, and what was eaten long ago, needs no ticket. */
export const UnsentDishes = ({ lines, sends, onChange }: UnsentDishesProps) =>
  lines.length > 0 && (
    <div className={styles.unsent}>
      <SwitchField
        label={
          <>
            <b>{sends ? "Kitchen ko KOT bhi jayega" : "Kitchen ko nahi jayega"}</b>
            {lines.map((line) => `${line.qty}× ${plateName(line)}`).join(", ")}
          </>
        }
        checked={sends}
        onChange={onChange}
      />
    </div>
  );
