import { Button, TextInput } from "@mantine/core";
import { ScanBarcode } from "lucide-react";
import { useCallback, useState } from "react";
import type { PayMode } from "../../shared/bill.ts";
import { ItemTile, TileGrid } from "../../ui/bills/ItemTile.tsx";
import { OrderLine } from "../../ui/bills/OrderLine.tsx";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { PayModes } from "../../ui/kit/fields/PayModes.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { SwitchField } from "../../ui/kit/fields/SwitchField.tsx";
import { TotalsBox } from "../../ui/kit/figures/TotalsBox.tsx";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { BrandLogo } from "../../ui/page/BrandLogo.tsx";
import styles from "./KitPage.module.css";
import { items } from "./samples.ts";

export function QuickBillPlate() {
  const [cart, setCart] = useState<Record<string, number>>({
    "Chakki Atta 5 kg": 1,
    "Doodh 500 ml": 4,
    "Paneer 200 g": 2,
  });
  const [search, setSearch] = useState("");
  const [hasGst, setGst] = useState(true);
  const [mode, setMode] = useState<PayMode>("UPI");
  const [price, setPrice] = useState("");
  const step = useCallback((id: string, by: number) => setCart((old) => ({ ...old, [id]: (old[id] ?? 0) + by })), []);
  const add = useCallback((id: string) => step(id, 1), [step]);
  const lines = items.filter((item) => cart[item.id]);
  return (
    <Dialog
      width={1200}
      flush
      mark={<BrandLogo variant="compact" size={26} theme="light" />}
      title={
        <>
          10-Second Quick Billing POS <small>⚡ FAST REGISTER</small>
        </>
      }
      subtitle="Barcode scan ya naam likhein, instant bill aur WhatsApp share karein"
      tools={<SwitchField label="GST Bill (Tax On)" checked={hasGst} onChange={setGst} />}
      onClose={() => {}}
    >
      <div className={styles.quickColumns}>
        <div className={styles.quickCatalogue}>
          <div className={styles.quickScroll}>
            <SearchBox
              autoFocus
              icon={<ScanBarcode size={20} />}
              value={search}
              placeholder="Barcode scan karein ya Saman ka naam likhein (e.g. Aata, Tea)..."
              onChange={setSearch}
            />
            <p className={styles.caption}>Shop Catalog ({items.length}):</p>
            <TileGrid label="Shop Catalog" min="9.5rem" items={items}>
              {(item) => (
                <ItemTile
                  key={item.id}
                  low
                  id={item.id}
                  name={`${item.name} (${item.unit})`}
                  price={item.price}
                  hint="GST 5%"
                  selected={!!cart[item.id]}
                  onAdd={add}
                />
              )}
            </TileGrid>
          </div>
          <form className={styles.quickCustom}>
            <p>+ Custom Saman Likhein (Instant Add)</p>
            <div>
              <TextInput aria-label="Item name" placeholder="Item name (e.g. Special Ghee)" />
              <MoneyField placeholder="₹ Price" prefix="" value={price} onChange={setPrice} />
              <Button variant="default">Add</Button>
            </div>
          </form>
        </div>
        <div className={styles.quickBill}>
          <div className={styles.panelFields} data-top="">
            <TextInput label="Customer Name" defaultValue="Sunita Sharma" />
            <TextInput label="WhatsApp Mobile" defaultValue="98930 22417" />
          </div>
          <div className={styles.lines}>
            {lines.map((item) => (
              <OrderLine
                key={item.id}
                paise
                name={`${item.name} (${item.unit})`}
                details={`₹${item.price} x ${cart[item.id]} (+5% GST)`}
                qty={cart[item.id] ?? 0}
                unitPrice={item.price}
                onStep={(by) => step(item.id, by)}
              />
            ))}
          </div>
          <div className={styles.payment}>
            <p>Payment Kaise Milegi? (Full / Split + Partial Udhaar)</p>
            <PayModes
              icons={false}
              modes={["CASH", "UPI", "SPLIT", "UDHAAR"]}
              labels={{ SPLIT: "Split + Udhaar", UDHAAR: "Full Baaki" }}
              value={mode}
              onChange={setMode}
            />
          </div>
          <TotalsBox
            paise
            rows={[
              ["Subtotal:", "₹905.00"],
              ["GST Tax (CGST+SGST):", "₹45.25"],
            ]}
            label="KUL RAKAM (Net Payable):"
            total={950.25}
          >
            <MainButton>Generate Bill (₹950.25) →</MainButton>
          </TotalsBox>
        </div>
      </div>
    </Dialog>
  );
}
