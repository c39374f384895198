/** What a guest sees after scanning the code on the table: the menu, the cart, and the order that was sent. */
import { UtensilsCrossed } from "lucide-react";
import { useEffect, useMemo, useRef, useState, useSyncExternalStore } from "react";
import { formatInr } from "../../shared/money.ts";
import { DishTile } from "../../ui/dishes/DishTile.tsx";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { BottomBar } from "../../ui/kit/layers/BottomBar.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { CartSheet } from "./CartSheet.tsx";
import { countOf, estimateOf, findDishes, platesOf } from "./cart.ts";
import { OrderPanel, SentBanner, TicketList } from "./OrderPanel.tsx";
import type { PublicTableMenu } from "./requests.ts";
import type { TableDesk, TableState } from "./TableDesk.ts";
import styles from "./TableMenu.module.css";

export function TableMenu({ desk }: { desk: TableDesk }) {
  useEffect(() => desk.open(), [desk]);
  const state = useSyncExternalStore(desk.subscribe, desk.read);
  const { menu, placed, cart } = state;
  const order = state.order ?? state.tableOrder;
  if (!menu) return <NoMenu {...state} onRetry={desk.load} />;

  const tickets = menu.tableActiveKots;
  return (
    <main className={styles.page}>
      <Header {...menu} />
      {placed && <SentBanner {...placed} onClose={desk.closeBanner} />}
      {order && <OrderPanel order={order} isConfirming={state.isConfirming} desk={desk} />}
      {tickets.length > 0 && <TicketList tickets={tickets} />}
      <DishList state={state} menu={menu} desk={desk} />
      {cart.length > 0 && <CartBar state={state} onOpen={() => desk.showCart(true)} />}
      {state.isCartOpen && <CartSheet state={state} menu={menu} desk={desk} />}
    </main>
  );
}

function NoMenu({ isLoading, trouble, onRetry }: TableState & { onRetry(): void }) {
  return (
    <main className={styles.noMenu} role={isLoading ? "status" : "alert"}>
      {isLoading ? (
        <EmptyText icon={<span className={styles.wheel} />}>Loading Live Table Menu...</EmptyText>
      ) : (
        <EmptyText icon={<UtensilsCrossed />} hint={trouble} actionLabel="Retry" onAction={onRetry}>
          Menu Temporarily Unavailable
        </EmptyText>
      )}
    </main>
  );
}

function Header({ restaurant, table }: PublicTableMenu) {
  const { name, logoUrl, address, phone } = restaurant;
  return (
    <header className={styles.header}>
      {logoUrl ? (
        <img className={styles.logo} src={logoUrl} alt="" />
      ) : (
        <span className={styles.logo} aria-hidden>
          {(name || "R").charAt(0).toUpperCase()}
        </span>
      )}
      <div className={styles.restaurant}>
        <h1>{name || "Restaurant Menu"}</h1>
        {address && <p>{address}</p>}
        {phone && <p>{phone}</p>}
      </div>
      <span className={styles.table}>{table.label || table.id}</span>
    </header>
  );
}

const soldOut = (
  <span className={styles.soldOut}>
    <StateBadge>Out of Stock</StateBadge> Currently unavailable
  </span>
);

interface DishListProps {
  state: TableState;
  menu: NonNullable<TableState["menu"]>;
  desk: TableDesk;
}

function DishList({ state: { cart }, menu, desk }: DishListProps) {
  const [typed, setTyped] = useState("");
  const [category, setCategory] = useState("All");
  const dishes = useMemo(() => findDishes(menu.menu, category, typed), [menu.menu, category, typed]);
  const categories = useMemo(() => ["All", ...menu.categories], [menu.categories]);
  const top = useRef<HTMLElement>(null);
  const choose = (chosen: string) => {
    setCategory(chosen);
    // The tools stay in sight while the dishes scroll; another category begins with its first dish.
    if (top.current && top.current.getBoundingClientRect().top < 0) top.current.scrollIntoView();
  };
  return (
    <section ref={top} className={styles.dishes} aria-label="Menu">
      <div className={styles.tools}>
        <SearchBox
          value={typed}
          placeholder="Search dishes (Paneer, Biryani, Tea, Noodles...)"
          label="Search dishes"
          onChange={setTyped}
        />
        <Chips items={categories} value={category} onChange={choose} label="Category" />
      </div>
      {dishes.length === 0 && <EmptyText>No dishes found in this category yet.</EmptyText>}
      {dishes.map((dish) => (
        <DishTile
          key={dish.id}
          layout="menu"
          dish={dish}
          half={platesOf(cart, dish.id, "HALF")}
          full={platesOf(cart, dish.id, "FULL")}
          blocked={!dish.isAvailable && soldOut}
          onAdd={desk.add}
        />
      ))}
    </section>
  );
}

function CartBar({ state: { cart, menu }, onOpen }: { state: TableState; onOpen(): void }) {
  const count = countOf(cart);
  const summary = `${count} ${count === 1 ? "Item" : "Items"}`;
  const { total } = estimateOf(cart, menu?.restaurant.gst);
  return (
    <>
      <p className={styles.spoken} role="status">
        {summary} · {formatInr(total)}
      </p>
      <BottomBar
        summary={summary}
        total={total}
        action={<MainButton onClick={onOpen}>View Cart & Order →</MainButton>}
      />
    </>
  );
}
