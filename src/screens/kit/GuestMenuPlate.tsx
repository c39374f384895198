import { useCallback, useState } from "react";
import { DishTile, type TileDish } from "../../ui/dishes/DishTile.tsx";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { BottomBar } from "../../ui/kit/layers/BottomBar.tsx";
import { Sheet } from "../../ui/kit/layers/Sheet.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import styles from "./KitPage.module.css";
import { dishes } from "./samples.ts";

/** What a guest's phone loads; uses nothing of the widget library. */
export function GuestMenuPlate() {
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState("All");
  const [isOpen, setOpen] = useState(false);
  const [cart, setCart] = useState<Record<string, number>>({ "Paneer Butter Masala": 1, "Butter Naan": 4 });
  const add = useCallback((dish: TileDish) => setCart((old) => ({ ...old, [dish.id]: (old[dish.id] ?? 0) + 1 })), []);
  return (
    <div className={styles.guest}>
      <div className={styles.waiterTools}>
        <SearchBox value={search} placeholder="Search dishes (Paneer, Biryani, Tea, Roti)..." onChange={setSearch} />
        <Chips
          items={["All", "Main Course", "Rice & Biryani", "Roti & Naan", "Starters"]}
          value={category}
          onChange={setCategory}
          label="Category"
        />
      </div>
      {dishes.map((dish) => (
        <DishTile key={dish.id} layout="menu" dish={dish} full={cart[dish.id] ?? 0} onAdd={add} />
      ))}
      <BottomBar
        summary="5 Items"
        total={440}
        action={<MainButton onClick={() => setOpen(true)}>View Cart & Order →</MainButton>}
      />
      {isOpen && (
        <Sheet title="Your order" onClose={() => setOpen(false)} footer={<MainButton>Place Order</MainButton>}>
          1× Paneer Butter Masala, 4× Butter Naan
        </Sheet>
      )}
    </div>
  );
}
