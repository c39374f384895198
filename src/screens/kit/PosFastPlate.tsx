import { Button, TextInput } from "@mantine/core";
import { History, MessageCircle, Plus, Printer } from "lucide-react";
import { useCallback, useState } from "react";
import type { PayMode } from "../../shared/bill.ts";
import { formatInr } from "../../shared/money.ts";
import { ItemTile, TileGrid } from "../../ui/bills/ItemTile.tsx";
import { OrderLine } from "../../ui/bills/OrderLine.tsx";
import { InkKey, KeyRow, MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { PayModes } from "../../ui/kit/fields/PayModes.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { SwitchField } from "../../ui/kit/fields/SwitchField.tsx";
import { TotalsBox } from "../../ui/kit/figures/TotalsBox.tsx";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { BottomBar } from "../../ui/kit/layers/BottomBar.tsx";
import { PageBar, PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import styles from "./KitPage.module.css";
import { items } from "./samples.ts";

const firstCart: Record<string, number> = {
  "Chakki Atta 5 kg": 1,
  "Toor Dal": 2,
  Cheeni: 3,
  "Sarson Tel 1 L": 1,
  "Doodh 500 ml": 4,
  "Paneer 200 g": 2,
};

export function PosFastPlate() {
  const toast = useToast();
  const isNarrow = useNarrow();
  const [cart, setCart] = useState(firstCart);
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState("ALL");
  const [mode, setMode] = useState<PayMode>("UPI");
  const [discount, setDiscount] = useState("20");
  const [hasGst, setGst] = useState(true);
  const step = useCallback(
    (id: string, by: number) => setCart((old) => ({ ...old, [id]: Math.max(0, (old[id] ?? 0) + by) })),
    [],
  );
  const add = useCallback((id: string) => step(id, 1), [step]);
  const remove = useCallback((id: string) => step(id, -1), [step]);

  const lines = items.filter((item) => cart[item.id]);
  const sum = lines.reduce((total, item) => total + item.price * (cart[item.id] ?? 0), 0);
  const pieces = lines.reduce((count, item) => count + (cart[item.id] ?? 0), 0);
  const total = Math.round((sum - Number(discount)) * 1.05);
  const save = (
    <MainButton icon={<Printer size={20} />} onClick={() => toast.success("BILL-1039 saved & printed")}>
      Save & Print
    </MainButton>
  );

  const catalogue = (
    <>
      <PageBar name="Touch POS & Billing" onBack={() => {}}>
        <Button variant="subtle" color="gray" leftSection={<History size={18} />}>
          {isNarrow ? "Bills" : "Recent bills"}
        </Button>
      </PageBar>
      <div className={styles.scrolling}>
        <div className={styles.billing}>
          <div className={styles.tools} data-narrow={isNarrow || undefined}>
            <SearchBox value={search} placeholder="Search item" onChange={setSearch} />
            <Chips
              items={["ALL", "Atta & Dal", "Tel & Ghee", "Masale", "Doodh & Dahi", "Snacks", "Safaai"]}
              value={category}
              onChange={setCategory}
              label="Category"
            />
            {!isNarrow && (
              <Button variant="default" leftSection={<Plus size={18} />}>
                New item
              </Button>
            )}
          </div>
          <TileGrid
            label="Items"
            items={items.filter((item) => item.name.toLowerCase().includes(search.toLowerCase()))}
          >
            {(item) => (
              <ItemTile
                key={item.id}
                id={item.id}
                name={item.name}
                price={item.price}
                veg="item"
                sub={item.unit}
                badge={cart[item.id] ? `${cart[item.id]}x` : undefined}
                onAdd={add}
                onRemove={remove}
              />
            )}
          </TileGrid>
        </div>
        {isNarrow && <BottomBar summary={`${pieces} pieces`} total={total} onOpen={() => {}} action={save} />}
      </div>
    </>
  );
  if (isNarrow) return <div className={styles.screen}>{catalogue}</div>;
  return (
    <div className={styles.columns}>
      <div className={styles.screen}>{catalogue}</div>
      <aside className={styles.panel}>
        <div className={styles.panelHead}>
          <PageTitle section title="Naya Bill" />
        </div>
        <div className={styles.lines}>
          {lines.map((item) => (
            <OrderLine
              key={item.id}
              name={item.name}
              details={`₹${item.price} / ${item.unit}`}
              qty={cart[item.id] ?? 0}
              unitPrice={item.price}
              onStep={(by) => step(item.id, by)}
            />
          ))}
        </div>
        <div className={styles.panelFields}>
          <TextInput aria-label="Customer name" placeholder="Customer name" />
          <TextInput aria-label="Mobile" placeholder="Mobile" type="tel" />
          <MoneyField prefix="Discount ₹" ariaLabel="Discount" value={discount} onChange={setDiscount} />
          <SwitchField framed label="GST 5%" checked={hasGst} onChange={setGst} />
          <div className={styles.wide}>
            <PayModes modes={["CASH", "UPI", "SPLIT", "UDHAAR"]} value={mode} onChange={setMode} />
          </div>
        </div>
        <TotalsBox label={`${pieces} pieces`} note={`${formatInr(sum)} − ₹${discount} + GST ₹59.20`} total={total}>
          <KeyRow>
            <InkKey icon={<MessageCircle size={20} />}>WhatsApp</InkKey>
            {save}
          </KeyRow>
        </TotalsBox>
      </aside>
    </div>
  );
}
