/** What each piece sold has left over, and what of it stays in the pocket after the month's kharcha. */
import { Button, NativeSelect, TextInput } from "@mantine/core";
import { Plus } from "lucide-react";
import { useMemo, useState } from "react";
import { sellsOnInstalments } from "../../config/industryRegistry/counter.ts";
import { PROFIT_EVENTS } from "../../engines/account/profit.ts";
import {
  addMarginRecord,
  listAddedMargins,
  MARGINS_UPDATED_EVENT,
  type MarginRecord,
  marginsOfBills,
  marginsOfMonth,
} from "../../engines/margins/index.ts";
import { dmy, monthName } from "../../shared/days.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { parseAmount, statementInr, sumOf } from "../../shared/money.ts";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { StatCard } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useBusinessDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { useForm } from "../../ui/kit/hooks/useForm.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { FormDialog } from "../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { ListRow } from "../../ui/kit/lists/ListRow.tsx";
import { useIndustry } from "../../ui/page/useIndustry.ts";
import { ReportFrame, ReportRows } from "../../ui/reports/ReportFrame.tsx";
import { type ReportColumn, reportTable } from "../../ui/reports/reportTable.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import styles from "./Sections.module.css";

const amount = (value: number) => statementInr(value, "auto");
const card = (value: number) => statementInr(value, "paise");

type Filter = "ALL" | MarginRecord["status"];

export function MonthlyProfitMarginScreen({ businessId, businessName }: { businessId: string; businessName: string }) {
  const { profile, activeIndustry } = useIndustry();
  // Phones and vehicles are repaired, known by their own numbers, and sold in instalments; groceries are none of this.
  const sellsDevices = sellsOnInstalments(activeIndustry);
  const category = profile.badge || profile.name;
  const { today } = useBusinessDay();
  const bills = useStore(() => DukanStoreEngine.getState(businessId).bills, DUKAN_STORE_UPDATED_EVENT);
  const added = useStore(() => listAddedMargins(businessId), MARGINS_UPDATED_EVENT);
  const month = useStore(() => marginsOfMonth(businessId, added, today.slice(0, 7)), PROFIT_EVENTS);
  const [search, setSearch] = useState("");
  const [filter, setFilter] = useState<Filter>("ALL");
  const [isAdding, setAdding] = useState(false);
  const records = useMemo(() => {
    const term = search.trim().toLowerCase();
    return [...added, ...marginsOfBills(bills)].filter(
      ({ itemName, identifier, customerName, status }) =>
        (filter === "ALL" || status === filter) &&
        (!term || [itemName, identifier, customerName].some((text) => text?.toLowerCase().includes(term))),
    );
  }, [added, bills, search, filter]);
  const form = useMarginForm();
  const hasInstalments = sellsDevices || month.emiInterest + month.emiFees !== 0;

  return (
    <>
      <ReportFrame
        name="Real Margin & Asli Munafa (P&L) Dashboard"
        shopName={businessName}
        dates={monthName(today.slice(0, 7))}
        period={
          <PageTitle
            title="Real Margin & Asli Munafa (P&L) Dashboard"
            badge={
              isDemonstrationBusiness(businessId) && <StateBadge tone="green">Unit-Level ERP Accounting</StateBadge>
            }
            line={
              sellsDevices
                ? "Item-by-item khareed mulya, parts replacement kharcha, mechanic labor aur EMI byaj jodkar dukandaar ka Asli Pocket Munafa."
                : "Har bill ka khareed mulya aur roz ka kharcha ghatakar dukandaar ka Asli Pocket Munafa."
            }
          >
            <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setAdding(true)}>
              {sellsDevices ? "Naya Samaan / Vehicle Margin Add Karein" : "Naya Samaan Margin Add Karein"}
            </Button>
          </PageTitle>
        }
        figures={
          <>
            <StatCard
              label="1. Kul Bikri Munafa (Gross Profit)"
              value={card(month.grossProfit)}
              lines={[
                `${month.soldCount} Samaan Bikri se kamaya gaya munafa`,
                month.byHand.count > 0 &&
                  `Haath se likhe ${month.byHand.count} samaan alag: ${amount(month.byHand.profit)}`,
              ].filter((line) => line !== false)}
            />
            {hasInstalments && (
              <StatCard
                label="2. (+) EMI Byaj & Fees Income"
                value={`+ ${card(month.emiInterest + month.emiFees)}`}
                lines={[`Byaj: ${amount(month.emiInterest)} + Fees: ${amount(month.emiFees)}`]}
              />
            )}
            <StatCard
              label={`${hasInstalments ? 3 : 2}. (-) Rozana Kharcha (Expenses)`}
              value={`- ${card(month.totalExpenses)}`}
              lines={["Rent, Staff Salary, Chai-Nashta, Petrol"]}
            />
            <StatCard
              label={`${hasInstalments ? 4 : 3}. (=) ASLI NET PROFIT (Pocket)`}
              value={card(month.netProfit)}
              tone={month.netProfit < 0 ? "due" : "paid"}
              lines={["Dukan Ka Shuddh Munafa Is Mahine"]}
            />
          </>
        }
      >
        <header className={styles.sectionHead}>
          <h2>Har Samaan Ka Munafa</h2>
          <p>Sabhi mahine</p>
        </header>
        <div className={styles.filters} data-screen-only="">
          <SearchBox
            value={search}
            onChange={setSearch}
            placeholder={`Search by Item Name, ${sellsDevices ? "IMEI, Chassis #, " : ""}Customer...`}
          />
          <Chips<Filter> items={filters} value={filter} onChange={setFilter} label="Status" />
        </div>
        <div className={styles.longHeads}>
          <ReportRows table={marginTable(records)} />
        </div>
        <section>
          <header className={styles.sectionHead}>
            <h2>Rozana Dukan Kharcha (Monthly Operating Expenses Breakdown)</h2>
            <p>
              Kul Kharcha: <b>{amount(month.totalExpenses)}</b>
            </p>
          </header>
          <p className={styles.hint}>
            Yeh kharche gross profit me se automatically deduct hokar aapka Asli Pocket Profit nikalte hain.
          </p>
          {month.expenses.map((expense) => (
            <ListRow
              key={expense.id}
              name={[expense.name, expense.note].filter(Boolean).join(" · ")}
              details={dmy(expense.day)}
              amount={`-${amount(expense.amount)}`}
            />
          ))}
        </section>
      </ReportFrame>
      {isAdding && (
        <MarginForm businessId={businessId} category={category} form={form} onClose={() => setAdding(false)} />
      )}
    </>
  );
}

const filters: readonly { value: Filter; label: string }[] = [
  { value: "ALL", label: "All Entries" },
  { value: "SOLD", label: "Sold" },
  { value: "IN_STOCK", label: "In Stock" },
];

/** A grocer has no parts and no mechanic; then the purchase price is all that a piece has cost. */
const marginTable = (rows: readonly MarginRecord[]) => {
  const hasParts = rows.some(({ refurbishmentCost }) => refurbishmentCost);
  const hasLabor = rows.some(({ laborCost }) => laborCost);
  const onlyIf = (isShown: boolean, column: ReportColumn<MarginRecord>) => (isShown ? [column] : []);
  return reportTable<MarginRecord>({
    name: "Margins",
    rows,
    keyOf: ({ id }) => id,
    empty: "Koi entry nahi mili.",
    columns: [
      {
        key: "item",
        label: hasParts || hasLabor ? "Saman (Item & IMEI/Chassis)" : "Saman",
        phone: "name",
        value: ({ itemName }) => itemName,
        cell: ({ itemName, identifier, customerName }) => (
          <span className={styles.dish}>
            <b>{itemName}</b>
            <small>{[identifier, customerName && `Sold to ${customerName}`].filter(Boolean).join(" · ")}</small>
          </span>
        ),
      },
      money("Khareed Cost (Purchase)", ({ purchasePrice }) => purchasePrice),
      ...onlyIf(
        hasParts,
        money("Parts / Refurb Cost", ({ refurbishmentCost }) => refurbishmentCost, "+"),
      ),
      ...onlyIf(
        hasLabor,
        money("Labor / Mechanic", ({ laborCost }) => laborCost, "+"),
      ),
      ...onlyIf(
        hasParts || hasLabor,
        money("Kul Kharcha (Dealer Cost)", ({ totalCostToDealer }) => totalCostToDealer),
      ),
      money("Bikri Rate (Selling Price)", ({ sellingPrice }) => sellingPrice),
      {
        ...money("Net Munafa (Profit ₹)", ({ netProfit }) => netProfit),
        phone: "amount",
        cell: ({ netProfit }) => (
          <b className={styles.profit} data-tone={netProfit < 0 ? "due" : "paid"}>
            {amount(netProfit)}
          </b>
        ),
      },
      {
        key: "margin",
        label: "Margin %",
        number: true,
        value: ({ profitMarginPercent }) => `${profitMarginPercent}%`,
      },
      {
        key: "status",
        label: "Status",
        phone: "badge",
        value: ({ status }) => (status === "SOLD" ? "Bik Gaya" : "Stock Me Hai"),
        cell: ({ status }) => (
          <StateBadge tone={status === "SOLD" ? "green" : "blue"}>
            {status === "SOLD" ? "Bik Gaya" : "Stock Me Hai"}
          </StateBadge>
        ),
      },
    ],
  });
};

const money = (label: string, value: (record: MarginRecord) => number, sign = ""): ReportColumn<MarginRecord> => ({
  key: label,
  label,
  value,
  number: true,
  phone: "hidden",
  cell: (record) => `${sign}${amount(value(record))}`,
});

/** Stays with the screen: a cancelled form is as it was left, and the next piece begins with the last one's amounts. */
const useMarginForm = () =>
  useForm(
    {
      itemName: "",
      identifier: "",
      purchasePrice: "",
      refurbishmentCost: "0",
      laborCost: "0",
      sellingPrice: "",
      status: "SOLD" as MarginRecord["status"],
      customerName: "",
    },
    ({ itemName, identifier, purchasePrice, sellingPrice }) => ({
      itemName: !itemName.trim() && "Samaan ka naam likhein.",
      identifier: !identifier.trim() && "IMEI, chassis ya batch number likhein.",
      purchasePrice: !purchasePrice && "Khareed price likhein.",
      sellingPrice: !sellingPrice && "Bikri rate likhein.",
    }),
  );

interface MarginFormProps {
  businessId: string;
  category: string;
  form: ReturnType<typeof useMarginForm>;
  onClose(): void;
}

function MarginForm({ businessId, category, form, onClose }: MarginFormProps) {
  const { values } = form;
  const cost = sumOf([values.purchasePrice, values.refurbishmentCost, values.laborCost], parseAmount);
  return (
    <FormDialog
      title="Naya Samaan Margin Record Karein"
      form={form}
      columns={2}
      saveLabel="Margin Save Karein"
      total={{ label: "Net Munafa", amount: parseAmount(values.sellingPrice) - cost }}
      onSave={(typed) => {
        addMarginRecord(businessId, {
          itemName: typed.itemName,
          identifier: typed.identifier,
          category,
          status: typed.status,
          purchasePrice: parseAmount(typed.purchasePrice),
          refurbishmentCost: parseAmount(typed.refurbishmentCost),
          laborCost: parseAmount(typed.laborCost),
          sellingPrice: parseAmount(typed.sellingPrice),
          customerName: typed.customerName,
        });
        form.set({ itemName: "", identifier: "", customerName: "" });
      }}
      onClose={onClose}
    >
      <TextInput
        label="Samaan Ka Naam"
        required
        placeholder="Swift VXI 2019 / Galaxy 128 GB"
        {...form.field("itemName")}
      />
      <TextInput
        label="IMEI / Chassis / Batch #"
        required
        placeholder="CHAS: 994201 / IMEI: 3568..."
        {...form.field("identifier")}
      />
      <MoneyField label="Khareed Price (₹)" required {...form.field("purchasePrice")} />
      <MoneyField label="Bikri Rate (Selling Price ₹)" required {...form.field("sellingPrice")} />
      <MoneyField label="Parts Fitting Cost (₹)" {...form.field("refurbishmentCost")} />
      <MoneyField label="Labor / Mechanic (₹)" {...form.field("laborCost")} />
      <TextInput label="Category (Locked)" value={category} readOnly />
      <NativeSelect
        label="Status"
        data={[
          { value: "SOLD", label: "Bik Gaya (Sold)" },
          { value: "IN_STOCK", label: "Stock Me Hai (Available)" },
        ]}
        {...form.field("status")}
      />
      {values.status === "SOLD" && (
        <TextInput
          label="Grahak Ka Naam (Customer)"
          placeholder="Ramesh Kumar"
          data-wide
          {...form.field("customerName")}
        />
      )}
    </FormDialog>
  );
}
