/** The search behind Ctrl K: shortcuts at once, and customers, bills and items of the shop's own books. */

import { Modal } from "@mantine/core";
import { type KeyboardEvent, useEffect, useId, useMemo, useRef, useState } from "react";
import { debtors } from "../../../engines/account/people.ts";
import { KitchenInventoryEngine } from "../../../engines/rawMaterials/kitchenInventoryEngine.ts";
import { formatInr } from "../../../shared/money.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { useFound } from "../../../ui/kit/hooks/useFound.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import type { Shell } from "../useShell.ts";
import styles from "./CommandPalette.module.css";
import { billSearch, type SearchableBooks, searchBooks, showBills } from "./paletteBooks.ts";
import { searchRoutes } from "./paletteRoutes.ts";

interface Row {
  key: string;
  group: string;
  title: string;
  line: string;
  end: string;
  tone?: "due";
  open(): void;
}

interface CommandPaletteProps {
  shell: Shell;
  /** What was typed before the search could take it. */
  typed: string;
  /** The search has the keyboard. */
  onReady(): void;
  onClose(): void;
}

export default function CommandPalette({ shell, typed, onReady, onClose }: CommandPaletteProps) {
  const [text, setText] = useState(typed);
  useEffect(() => {
    if (typed) setText(typed);
  }, [typed]);
  // On a slow phone somebody taps the search again just as it comes; that must not close it.
  const [isSeen, setSeen] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setSeen(true), 400);
    return () => clearTimeout(timer);
  }, []);
  const query = text.trim().toLowerCase();
  const rows = useRows(query, shell);
  const [chosen, setChosen] = useState(0);
  const at = Math.min(chosen, rows.length - 1);
  const listId = useId();
  const list = useRef<HTMLDivElement>(null);

  useEffect(() => {
    list.current?.querySelector(`[data-at="${at}"]`)?.scrollIntoView({ block: "nearest" });
  }, [at]);

  const choose = (row: Row | undefined) => {
    if (!row) return;
    onClose();
    row.open();
  };
  const onKey = (event: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step || rows.length === 0) return;
    event.preventDefault();
    setChosen((at + step + rows.length) % rows.length);
  };

  return (
    <Modal.Root
      opened
      onClose={onClose}
      closeOnClickOutside={isSeen}
      centered={false}
      size={640}
      padding={0}
      transitionProps={{ duration: 80 }}
      // The arrows choose a row while the cursor stays in the search.
      onKeyDown={onKey}
      onFocus={onReady}
      classNames={{ body: styles.palette }}
    >
      <Modal.Overlay color="#18171f" backgroundOpacity={0.45} />
      <Modal.Content aria-label="Search" data-every-view="">
        <Modal.Body>
          <div className={styles.search}>
            <SearchBox
              value={text}
              placeholder="Search page, grahak, bill, item"
              onChange={(typed) => {
                setText(typed);
                setChosen(0);
              }}
              onEnter={() => choose(rows[at])}
              autoFocus
              list={{ id: listId, chosen: rows[at] && `${listId}${at}` }}
            />
          </div>
          <div className={styles.list} ref={list} id={listId} role="listbox" aria-label="Results">
            {rows.map((row, index) => (
              <div key={row.key} role="presentation">
                {row.group !== rows[index - 1]?.group && (
                  <p className={styles.group} aria-hidden>
                    {row.group}
                  </p>
                )}
                <button
                  type="button"
                  role="option"
                  id={`${listId}${index}`}
                  tabIndex={-1}
                  className={styles.row}
                  data-at={index}
                  aria-selected={index === at}
                  onPointerMove={() => setChosen(index)}
                  onClick={() => choose(row)}
                >
                  <span className={styles.words}>
                    <strong>{row.title}</strong>
                    {row.line && <span>{row.line}</span>}
                  </span>
                  <span className={styles.end} data-tone={row.tone}>
                    {row.end}
                  </span>
                </button>
              </div>
            ))}
          </div>
          <output className={styles.none} hidden={rows.length > 0}>
            {rows.length === 0 && `“${text.trim()}” nahi mila. Naam, mobile ya bill number likhein.`}
          </output>
        </Modal.Body>
      </Modal.Content>
    </Modal.Root>
  );
}

function useRows(query: string, shell: Shell): Row[] {
  const books = useMemo(() => booksOf(shell), [shell]);
  const isMeant = useMemo(() => billSearch(query, shell.person), [query, shell]);
  const bills = useFound(books.bills, isMeant);
  const others = useMemo(() => findRows(query, books, shell), [query, books, shell]);
  if (!isMeant) return others;

  const billRows = showBills(bills, shell.person).map(({ id, number, customer, total, target }) => ({
    key: `bill-${id}`,
    group: "Bills",
    title: number,
    line: customer,
    end: formatInr(total),
    open: () => (target === "sales-invoices" ? shell.openView(target, { search: number }) : shell.openView(target)),
  }));
  const items = others.findIndex(({ group }) => group === "Items");
  return items < 0 ? [...others, ...billRows] : others.toSpliced(items, 0, ...billRows);
}

function findRows(query: string, books: SearchableBooks, shell: Shell): Row[] {
  const { person, isRestaurant, openView, openPlace } = shell;
  const routes = searchRoutes(query, person, isRestaurant).map((route) => ({
    key: route.place,
    group: "Pages",
    title: route.title,
    line: route.line,
    end: route.tag,
    open: () => openPlace(route.target),
  }));
  if (!query) return routes;

  const found = searchBooks(query, books, person);
  return [
    ...routes,
    ...found.customers.map(({ id, name, phone, due }) => ({
      key: `customer-${id}`,
      group: "Grahak",
      title: name,
      line: phone,
      end: due ? `${formatInr(due)} baaki` : "",
      tone: due ? ("due" as const) : undefined,
      open: () => openView("customer-detailed-khata", { customerId: id }),
    })),
    ...found.items.map(({ id, name, sub, target }) => ({
      key: `item-${id}`,
      group: "Items",
      title: name,
      line: sub,
      end: "",
      open: () => openPlace(target),
    })),
  ];
}

function booksOf({ businessId, industry }: Shell): SearchableBooks {
  const counter = DukanStoreEngine.getState(businessId);
  return {
    people: debtors(businessId),
    bills: [...counter.bills, ...RestaurantOmniEngine.getBills(businessId)],
    dishes: RestaurantOmniEngine.getMenu(businessId),
    stock: DukanStoreEngine.getStockItemsForIndustry({ id: industry }, businessId),
    rawMaterials: KitchenInventoryEngine.getState(businessId).materials,
  };
}
