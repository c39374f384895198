import { Button } from "@mantine/core";
import { BookUser, PackageOpen } from "lucide-react";
import { type ReactNode, useState } from "react";
import { VoidForm } from "../../ui/bills/VoidForm.tsx";
import { DishThumb } from "../../ui/dishes/DishThumb.tsx";
import { AccountSelect } from "../../ui/khata/AccountSelect.tsx";
import { CollectForm } from "../../ui/khata/CollectForm.tsx";
import { KhataAccountForm } from "../../ui/khata/KhataAccountForm.tsx";
import { dinerTags } from "../../ui/khata/khataAccounts.ts";
import { LineRows } from "../../ui/kit/fields/LineRows.tsx";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { PhotoField } from "../../ui/kit/fields/PhotoField.tsx";
import { QuantityField } from "../../ui/kit/fields/QuantityField.tsx";
import { Refusal } from "../../ui/kit/fields/Refusal.tsx";
import { Hisab } from "../../ui/kit/figures/Hisab.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { Confirm } from "../../ui/kit/layers/Confirm.tsx";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../ui/kit/lists/VirtualList.tsx";
import { AppErrorBoundary } from "../../ui/page/AppErrorBoundary.tsx";
import { BrandLogo } from "../../ui/page/BrandLogo.tsx";
import { ModulePlaceholderScreen } from "../../ui/page/ModulePlaceholderScreen.tsx";
import { PublisherBadge } from "../../ui/page/PublisherBadge.tsx";
import { ScreenFitControls } from "../../ui/page/ScreenFitControls.tsx";
import { AddTableForm } from "../../ui/tables/AddTableForm.tsx";
import { ReserveForm } from "../../ui/tables/ReserveForm.tsx";
import styles from "./KitPage.module.css";
import { accounts } from "./samples.ts";

const manyBills = Array.from({ length: 73_000 }, (_, at) => `BILL-${at + 1}`);

/** The widgets that no whole screen of the kit shows. */
export function WidgetsPlate() {
  const toast = useToast();
  const [layer, setLayer] = useState<"confirm" | "void" | undefined>();
  const [weight, setWeight] = useState("1.250");
  const [price, setPrice] = useState("168");
  const [accountId, setAccountId] = useState("k1");
  const [photo, setPhoto] = useState<string | null>(null);
  const [rows, setRows] = useState([{ id: "1", name: "Atta", qty: "10", rate: "32" }]);
  return (
    <div className={styles.page}>
      <PageTitle title="Widgets" line="Everything else that screens are built from">
        <Button variant="default" onClick={() => toast.error("Printer does not answer. Check its cable.")}>
          Show an error
        </Button>
        <Button variant="default" onClick={() => toast.success("BILL-1039 saved")}>
          Show a success
        </Button>
        <Button variant="default" onClick={() => setLayer("confirm")}>
          Ask before deleting
        </Button>
        <Button variant="default" onClick={() => setLayer("void")}>
          Void a bill
        </Button>
      </PageTitle>
      <div className={styles.cards}>
        <Card title="Badges and marks">
          <p className={styles.row}>
            <StateBadge tone="red">UDHAAR</StateBadge>
            <StateBadge tone="yellow">SPLIT</StateBadge>
            <StateBadge tone="green">Live</StateBadge>
            <StateBadge tone="blue">BOOKED</StateBadge>
            <StateBadge>CASH</StateBadge>
          </p>
          <BrandLogo variant="compact" theme="light" />
          <p className={styles.row}>
            <PublisherBadge />
            <PublisherBadge variant="horizontal" />
          </p>
        </Card>
        <Card title="Fields">
          <MoneyField label="Selling rate" value={price} onChange={setPrice} error={price ? "" : "Enter a rate."} />
          <QuantityField label="Weight" suffix="kg" value={weight} onChange={setWeight} />
          <AccountSelect
            label="Kis Grahak Ka Khata Hai?"
            accounts={accounts}
            value={accountId}
            onChange={(account) => setAccountId(account?.id ?? "")}
          />
          <PhotoField
            value={photo}
            onChange={setPhoto}
            onError={toast.error}
            preview={<DishThumb size="md" dish={{ name: "Masala Chai", imageUrl: photo }} />}
          />
        </Card>
        <Card title="Collect a payment">
          <CollectForm due={2400} cap note date="2026-12-26" onSave={() => toast.success("₹2,400 jama ho gaya")} />
        </Card>
        <Card title="New khata account">
          <KhataAccountForm tags={dinerTags} onSave={() => {}} />
        </Card>
        <Card title="Reserve a table">
          <ReserveForm defaults={{ timeSlot: "8:30 PM" }} onSave={() => "T8 is currently Busy."} />
        </Card>
        <Card title="Add a table">
          <AddTableForm zones={["Ground / Main Hall", "AC Cabin"]} onSave={() => {}} />
        </Card>
        <Card title="What was refused">
          <Refusal>Selected image exceeds 2 MB.</Refusal>
          <Refusal band>This copy belongs to another shop.</Refusal>
        </Card>
        <Card title="Purchase lines">
          <LineRows
            label="Purchase lines"
            columns={[
              { key: "name", label: "Item", share: 3 },
              { key: "qty", label: "Qty", kind: "quantity" },
              { key: "rate", label: "Rate", kind: "money" },
            ]}
            rows={rows}
            onChange={(id, key, text) => setRows(rows.map((row) => (row.id === id ? { ...row, [key]: text } : row)))}
            onAdd={() => setRows([...rows, { id: String(rows.length + 1), name: "", qty: "", rate: "" }])}
            onRemove={(id) => setRows(rows.filter((row) => row.id !== id))}
          />
        </Card>
        <Card title="Sums that add up">
          <Hisab
            title="Galla"
            total="Raat ko galla mein"
            lines={[
              { name: "Subah galla mein tha", amounts: [22_291] },
              { name: "Bills", amounts: [11_614] },
              { name: "Kharcha", note: "Chai, petrol", amounts: [-380] },
            ]}
          />
        </Card>
        <Card title="Nothing yet">
          <EmptyText icon={<PackageOpen />} hint="Scan a barcode or type a name." actionLabel="Add first item">
            Abhi koi saman nahi hai.
          </EmptyText>
        </Card>
        <Card title="A year of bills">
          <div className={styles.window}>
            <VirtualList label="Bills" items={manyBills} keyOf={(bill) => bill}>
              {(bill) => <ListRow name="Walk-in Guest" beside={bill} amount="₹215" details="2× Doodh 500 ml" />}
            </VirtualList>
          </div>
        </Card>
        <Card title="A part that failed">
          <div className={styles.window}>
            <AppErrorBoundary contextLabel="Restaurant POS" onBackHome={() => {}}>
              <Broken />
            </AppErrorBoundary>
          </div>
        </Card>
      </div>
      <ModulePlaceholderScreen
        title="Party Ledger Accounts"
        description="Double-entry debit/credit ledger statements."
        icon={<BookUser size={20} />}
        onQuickActionClick={() => {}}
        actionText="Return to Dashboard"
      />
      <ScreenFitControls onWebZoomChange={ignoreZoom} />
      {layer === "confirm" && (
        <Confirm
          danger
          title='Move "Chai / Nashta" to Recycle Bin?'
          message="Entry of ₹60 will be moved to Recycle Bin."
          confirmLabel="Move to Recycle Bin"
          onConfirm={() => setLayer(undefined)}
          onCancel={() => setLayer(undefined)}
        />
      )}
      {layer === "void" && (
        <Dialog title="Void BILL-1036" onClose={() => setLayer(undefined)}>
          <VoidForm bill={{ billNumber: "BILL-1036", total: 1382 }} onConfirm={() => setLayer(undefined)} />
        </Dialog>
      )}
    </div>
  );
}

const ignoreZoom = () => {};

function Card({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className={styles.card}>
      <PageTitle section title={title} />
      {children}
    </section>
  );
}

function Broken(): ReactNode {
  throw new Error("bill.items is undefined");
}
