import { ActionIcon, Button, TextInput } from "@mantine/core";
import {
  CalendarPlus,
  Columns2,
  IndianRupee,
  MessageCircle,
  Pause,
  Printer,
  QrCode,
  ReceiptText,
  StickyNote,
  User,
} from "lucide-react";
import { useCallback, useState } from "react";
import type { PayMode } from "../../shared/bill.ts";
import { splitPayment } from "../../shared/bill.ts";
import { DiscountField, type DiscountType } from "../../ui/bills/DiscountField.tsx";
import { TileGrid } from "../../ui/bills/ItemTile.tsx";
import { OrderLine } from "../../ui/bills/OrderLine.tsx";
import { DishTile, type TileDish } from "../../ui/dishes/DishTile.tsx";
import { UdhaarFields } from "../../ui/khata/UdhaarFields.tsx";
import { InkKey, KeyRow, MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { PayModes } from "../../ui/kit/fields/PayModes.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { SplitFields } from "../../ui/kit/fields/SplitFields.tsx";
import { SwitchField } from "../../ui/kit/fields/SwitchField.tsx";
import { TotalsBox } from "../../ui/kit/figures/TotalsBox.tsx";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { PageBar, PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { TableCard, type TableState } from "../../ui/tables/TableCard.tsx";
import styles from "./KitPage.module.css";
import { accounts, dishes } from "./samples.ts";

const tables: [title: string, state: TableState, notice: string, figure: string, detail: string][] = [
  ["T1", "busy", "", "₹1,240 · 7 items", "42m · Busy · Raju"],
  ["T2", "vacant", "", "Vacant", ""],
  ["T3", "held", "Hold", "₹560 · 4 items", "18m · Busy · Raju"],
  ["T4", "printed", "", "₹890 · 6 items", "51m · Printed · Asha"],
  ["T5", "held", "Hold", "₹770 · 8 items", "24m · Busy · Raju"],
  ["T6", "vacant", "", "Vacant", ""],
  ["T7", "busy", "QR Editing...", "₹380 · 2 items", "6m · Busy"],
  ["T8", "booked", "", "Verma Family (6)", "8:30 PM"],
  ["T9", "vacant", "", "Vacant", ""],
  ["Parcel", "busy", "", "₹420 · 3 items", "9m · Busy"],
];

/** The touch POS of a restaurant: floor, menu and order beside each other. */
export function RestaurantPlate({ isSettling = false }: { isSettling?: boolean }) {
  const toast = useToast(60_000);
  const [table, setTable] = useState("T5");
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState("All");
  const [draft, setDraft] = useState<Record<string, number>>({ "Veg Dum Biryani": 1, "Meetha Lassi": 2 });
  const [isOpen, setOpen] = useState(isSettling);
  const add = useCallback((dish: TileDish) => setDraft((old) => ({ ...old, [dish.id]: (old[dish.id] ?? 0) + 1 })), []);
  return (
    <div className={styles.floorColumns}>
      <div className={styles.screen}>
        <PageBar name="Touch POS & Billing" onBack={() => {}}>
          <Button variant="subtle" color="gray" leftSection={<ReceiptText size={18} />}>
            42 bills · ₹38,640
          </Button>
          <Button variant="subtle" color="gray" leftSection={<CalendarPlus size={18} />}>
            Reserve
          </Button>
        </PageBar>
        <div className={styles.floorAndMenu}>
          <section className={styles.floor} aria-label="Tables">
            <p>
              <b>6 busy</b> · 3 vacant · 1 booked
            </p>
            <Chips items={["All", "Table", "Parcel", "Online"]} value="All" onChange={() => {}} label="Order type" />
            {tables.map(([title, state, notice, figure, detail]) => (
              <TableCard
                key={title}
                title={title}
                state={state}
                current={title === table}
                notice={notice}
                figure={figure}
                detail={detail}
                onOpen={() => setTable(title)}
                tool={
                  title !== "Parcel" && (
                    <ActionIcon aria-label={`QR Code for ${title}`}>
                      <QrCode size={16} />
                    </ActionIcon>
                  )
                }
              />
            ))}
          </section>
          <section className={styles.menu}>
            <div className={styles.menuTools}>
              <SearchBox value={search} placeholder="Search dish" onChange={setSearch} />
              <Chips
                items={["All", "Main Course", "Rice & Biryani", "Roti & Naan", "Starters"]}
                value={category}
                onChange={setCategory}
                label="Category"
              />
            </div>
            <TileGrid label="Menu" min="9.75rem" items={dishes}>
              {(dish) => <DishTile key={dish.id} dish={dish} full={draft[dish.id] ?? 0} onAdd={add} />}
            </TileGrid>
          </section>
        </div>
      </div>
      <aside className={styles.panel}>
        <div className={styles.panelHead}>
          <PageTitle section title={`Table ${table.slice(1)}`} line="Raju · 24m" compact>
            <ActionIcon aria-label="Customer">
              <User size={18} />
            </ActionIcon>
            <ActionIcon aria-label="Kitchen note">
              <StickyNote size={18} />
            </ActionIcon>
            <ActionIcon aria-label="WhatsApp">
              <MessageCircle size={18} />
            </ActionIcon>
          </PageTitle>
        </div>
        <div className={styles.lines}>
          <p className={styles.group}>
            <span>Sent to kitchen</span> <span>KOT #38</span>
          </p>
          <OrderLine name="Paneer Butter Masala" details="Full · ₹260" qty={1} unitPrice={260} onStep={() => {}} />
          <OrderLine name="Butter Naan" details="Full · ₹45" qty={4} unitPrice={45} onStep={() => {}} />
          <p className={styles.group} data-new="">
            <span>New</span> <span>3 items</span>
          </p>
          <OrderLine
            name="Veg Dum Biryani"
            details="Full · ₹210"
            note="Less spicy"
            qty={1}
            unitPrice={210}
            onStep={() => {}}
            onNote={() => {}}
            onPrice={() => {}}
            onPortion={() => {}}
          />
          <OrderLine name="Meetha Lassi" details="Full · ₹60" qty={2} unitPrice={60} onStep={() => {}} />
        </div>
        <TotalsBox label="8 items" note="₹770 + GST ₹38.50" total={809}>
          <KeyRow>
            <MainButton onClick={() => toast.success("QR Order · Table 7 (KOT #42) received!")}>Send KOT</MainButton>
            <InkKey icon={<Pause size={18} />}>HOLD</InkKey>
          </KeyRow>
          <KeyRow>
            <InkKey icon={<Printer size={18} />}>Print</InkKey>
            <InkKey icon={<Columns2 size={18} />}>Split</InkKey>
            <InkKey icon={<IndianRupee size={18} />} onClick={() => setOpen(true)}>
              Settle
            </InkKey>
          </KeyRow>
        </TotalsBox>
      </aside>
      {isOpen && <SettleDialog onClose={() => setOpen(false)} />}
    </div>
  );
}

/** The same with the dialog open that settles a table. */
export const SettlePlate = () => <RestaurantPlate isSettling />;

function SettleDialog({ onClose }: { onClose(): void }) {
  const [mode, setMode] = useState<PayMode>("SPLIT");
  const [[cash, upi], setParts] = useState(["300", "300"]);
  const [[discount, discountType], setDiscount] = useState<[string, DiscountType]>(["50", "FLAT"]);
  const [accountId, setAccountId] = useState("k1");
  const [query, setQuery] = useState("");
  const [sendsBill, setSends] = useState(true);
  const { due } = splitPayment(mode, 756, cash, upi);
  const lines = [
    "1× Paneer Butter Masala|₹260",
    "4× Butter Naan|₹180",
    "1× Veg Dum Biryani|₹210",
    "2× Meetha Lassi|₹120",
  ];
  return (
    <Dialog
      title={
        <>
          Settle Table 5 <small>· 8 items · Raju</small>
        </>
      }
      width={920}
      flush
      onClose={onClose}
      footer={
        <TotalsBox inline label="Bill Total" note="₹770 − ₹50 + GST ₹36.00" total={756}>
          <MainButton>Settle & Print</MainButton>
        </TotalsBox>
      }
    >
      <div className={styles.settle}>
        <div className={styles.settleBill}>
          {lines.map((line) => (
            <p key={line}>
              <span>{line.split("|")[0]}</span> <b>{line.split("|")[1]}</b>
            </p>
          ))}
          <hr />
          <div className={styles.pair}>
            <DiscountField value={discount} type={discountType} onChange={(...both) => setDiscount(both)} />
            <MoneyField label="Round-off" prefix="" signed value="0" onChange={() => {}} />
          </div>
          <TextInput label="Offer" placeholder="Printed with the discount" />
        </div>
        <div className={styles.settlePay}>
          <PayModes modes={["CASH", "UPI", "CARD", "SPLIT", "UDHAAR"]} value={mode} onChange={setMode} />
          {mode === "SPLIT" && (
            <SplitFields total={756} cash={cash ?? ""} upi={upi ?? ""} onChange={(...parts) => setParts(parts)} />
          )}
          {due > 0 && (
            <UdhaarFields
              accounts={accounts}
              query={query}
              onQuery={setQuery}
              selectedId={accountId}
              onPick={(account) => setAccountId(account?.id ?? "")}
              due={due}
              onNew={() => {}}
            />
          )}
          <SwitchField label="WhatsApp bill to 98260 11876" checked={sendsBill} onChange={setSends} />
        </div>
      </div>
    </Dialog>
  );
}
