import { Button } from "@mantine/core";
import { BookUser, HandCoins, Plus, ShoppingBasket, Sunrise, Trash2, Wallet } from "lucide-react";
import { useState } from "react";
import { BillRow } from "../../ui/bills/BillRow.tsx";
import { ActionRow } from "../../ui/kit/fields/ActionRow.tsx";
import { InkStat, StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import type { Period } from "../../ui/kit/hooks/days.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { ListRow, RowTool } from "../../ui/kit/lists/ListRow.tsx";
import { PeriodChips } from "../../ui/kit/lists/PeriodChips.tsx";
import styles from "./KitPage.module.css";
import { bills } from "./samples.ts";

const kharcha = [
  ["Chai / Nashta", '"Staff chai, 4 cup"', "05:10 pm", "Gallay Ka Cash", "−₹60"],
  ["Petrol", '"Mandi delivery"', "02:25 pm", "Gallay Ka Cash", "−₹300"],
  ["Bijli Bill", '"Dukaan meter, Dec"', "12:40 pm", "UPI", "−₹1,240"],
  ["Safaai & Water", '"Water can 2"', "09:15 am", "Gallay Ka Cash", "−₹120"],
] as const;

export function DashboardPlate() {
  const toast = useToast();
  const [day, setDay] = useState<Period>("today");
  const [period, setPeriod] = useState<Period>("today");
  const say = (text: string) => () => toast.success(text);
  return (
    <div className={styles.page}>
      <PageTitle title="Today" aside="Saturday, 26 Dec 2026">
        <PeriodChips
          periods={["today", "yesterday", "custom"]}
          value={day}
          customDay=""
          onChange={setDay}
          label="Day"
        />
        <Button variant="subtle" color="gray" leftSection={<Sunrise size={18} />}>
          Start New Day
        </Button>
      </PageTitle>
      <ActionRow
        actions={[
          { label: "Naya Bill", icon: <Plus size={20} />, shortcut: "F2", onClick: say("Bill BILL-1039 saved") },
          { label: "Kharcha", icon: <Wallet size={18} />, onClick: say("₹60 kharcha likha") },
          { label: "Udhaar", icon: <BookUser size={18} />, onClick: () => toast.error("Customer ka mobile dalein.") },
          { label: "Rashan", icon: <ShoppingBasket size={18} />, onClick: say("Rashan saved") },
          { label: "Galla Cash-In", icon: <HandCoins size={18} />, onClick: say("+₹500 galle mein") },
        ]}
      />
      <StatStrip label="Today's figures">
        <InkStat
          label="Sales · 38 bills"
          amount={24860}
          parts={[
            ["Cash", "₹9,420"],
            ["UPI", "₹12,190"],
            ["Udhaar", "₹3,250"],
          ]}
        />
        <StatCard label="Galla" value="₹12,480" lines={["Cash in drawer"]} onClick={say("Galla")} />
        <StatCard label="UPI" value="₹86,314" lines={["₹12,190 today"]} />
        <StatCard label="Kharcha" value="₹1,720" lines={["₹480 galla se"]} />
        <StatCard label="Udhaar baaki" value="₹48,250" tone="due" lines={["23 customers"]} />
        <StatCard label="Est. profit" value="₹4,246" tone="paid" lines={["17% margin"]} />
      </StatStrip>
      <div className={styles.beside}>
        <section>
          <PageTitle
            section
            ruled
            title="Today's Bills & Recent Sales History"
            line="Aaj ke Kul Bills: 38 · Today's Total Collection: ₹24,860"
          >
            <Button variant="subtle" color="gray" leftSection={<Trash2 size={18} />}>
              Recycle Bin (3)
            </Button>
            <Button variant="subtle" color="accent">
              Manage All Bills →
            </Button>
          </PageTitle>
          {bills.map((bill) => (
            <BillRow
              key={bill.billNumber}
              bill={bill}
              actions={
                <>
                  <RowTool label="Edit" hint="Edit Bill" onClick={say("Edit")} />
                  <RowTool label="Trash" hint="Move to Recycle Bin" onClick={say("Trash")} />
                </>
              }
            />
          ))}
        </section>
        <section className={styles.side}>
          <PageTitle section title="Kharcha">
            <b>−₹1,720</b>
          </PageTitle>
          <PeriodChips tight value={period} customDay="" onChange={setPeriod} label="Kharcha period" />
          {kharcha.map(([name, note, time, source, amount]) => (
            <ListRow key={name} name={name} beside={note} details={`26 Dec, ${time} · ${source}`} amount={amount} />
          ))}
        </section>
      </div>
    </div>
  );
}
