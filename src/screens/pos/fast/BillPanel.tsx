import { ActionIcon, Button, Menu, TextInput } from "@mantine/core";
import { ChevronDown, MessageCircle, Printer, RotateCcw, ShoppingBasket } from "lucide-react";
import { useState } from "react";
import { formatInr, groupIndian } from "../../../shared/money.ts";
import { EmptyText } from "../../../ui/EmptyText.tsx";
import { ListRow } from "../../../ui/ListRow.tsx";
import { InkKey, KeyRow, MainButton } from "../../../ui/MainButton.tsx";
import { MoneyField } from "../../../ui/MoneyField.tsx";
import { OrderLine } from "../../../ui/OrderLine.tsx";
import { PayModes } from "../../../ui/PayModes.tsx";
import { SplitFields } from "../../../ui/SplitFields.tsx";
import { SwitchField } from "../../../ui/SwitchField.tsx";
import { TotalsBox } from "../../../ui/TotalsBox.tsx";
import { UdhaarFields } from "../../../ui/UdhaarFields.tsx";
import type { QuickBill } from "../../../utils/dukanStoreEngine/index.ts";
import styles from "./FastTouchPos.module.css";
import { tableLabels } from "./fastBill.ts";
import { SavedKeys } from "./SavedKeys.tsx";
import type { FastBill } from "./useFastBill.ts";

interface BillPanelProps {
  fast: FastBill;
  onNavigateToKhata(customerId: string): void;
  /** In the phone's sheet, which has a title of its own. */
  isSheet?: boolean;
}

export function BillPanel({ fast, onNavigateToKhata, isSheet }: BillPanelProps) {
  const { savedBill } = fast.draft;
  if (savedBill) {
    return (
      <>
        {!isSheet && <PanelHead title={savedBill.billNumber} />}
        <SavedLines bill={savedBill} />
        <SavedKeys fast={fast} bill={savedBill} />
      </>
    );
  }
  return (
    <>
      <PanelHead title={fast.draft.editedBill ? `${fast.draft.editedBill.billNumber} edit` : "Naya Bill"}>
        <LabelMenu fast={fast} />
        <ResetMenu fast={fast} />
      </PanelHead>
      <CartLines fast={fast} />
      <BillFields fast={fast} onNavigateToKhata={onNavigateToKhata} />
      <Total fast={fast} />
    </>
  );
}

const PanelHead = ({ title, children }: { title: string; children?: React.ReactNode }) => (
  <header className={styles.panelHead}>
    <h2>{title}</h2>
    {children}
  </header>
);

function LabelMenu({ fast }: { fast: FastBill }) {
  const { tableLabel } = fast.draft;
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <Button variant="subtle" color="gray" rightSection={<ChevronDown size={16} aria-hidden />}>
          {tableLabel}
        </Button>
      </Menu.Target>
      <Menu.Dropdown>
        {tableLabels.map((label) => (
          <Menu.Item key={label} aria-current={label === tableLabel} onClick={() => fast.set({ tableLabel: label })}>
            {label}
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
}

function ResetMenu({ fast }: { fast: FastBill }) {
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <ActionIcon variant="subtle" color="gray" size={44} aria-label="Shuru se" title="Shuru se">
          <RotateCcw size={18} aria-hidden />
        </ActionIcon>
      </Menu.Target>
      <Menu.Dropdown>
        <Menu.Item onClick={fast.restart}>Cart khaali karein</Menu.Item>
        <Menu.Item onClick={fast.startNew}>Naya bill, naya grahak</Menu.Item>
      </Menu.Dropdown>
    </Menu>
  );
}

function CartLines({ fast }: { fast: FastBill }) {
  if (fast.lines.length === 0) {
    return (
      <div className={styles.lines}>
        <EmptyText icon={<ShoppingBasket size={24} />} hint="Item par tap karein.">
          Bill khaali hai
        </EmptyText>
      </div>
    );
  }
  return (
    <div className={styles.lines}>
      {fast.lines.map((line) => (
        <OrderLine
          key={line.id}
          name={line.name}
          details={`${formatInr(line.price)} / ${line.unit}`}
          qty={line.quantity}
          unitPrice={line.price}
          onStep={(by) => (by > 0 ? fast.add(line.id) : fast.remove(line.id))}
        />
      ))}
    </div>
  );
}

const SavedLines = ({ bill }: { bill: QuickBill }) => (
  <div className={styles.lines}>
    {bill.items.map((item, at) => (
      <ListRow
        key={at}
        name={item.name}
        details={`${formatInr(item.price)} × ${item.quantity}`}
        amount={formatInr(item.price * item.quantity)}
      />
    ))}
  </div>
);

function BillFields({ fast, onNavigateToKhata }: BillPanelProps) {
  const { draft, set, totals, accounts, gst } = fast;
  const { due } = totals.payment;
  const [accountSearch, setAccountSearch] = useState("");
  return (
    <div className={styles.fields}>
      <TextInput
        aria-label="Customer name"
        placeholder="Customer name"
        autoComplete="off"
        value={draft.customerName}
        onChange={(event) => set({ customerName: event.currentTarget.value, accountId: "" })}
      />
      <TextInput
        aria-label="Mobile"
        placeholder="Mobile"
        type="tel"
        autoComplete="off"
        value={draft.customerPhone}
        onChange={(event) => set({ customerPhone: event.currentTarget.value, accountId: "" })}
      />
      <MoneyField
        prefix="Discount ₹"
        ariaLabel="Discount"
        value={draft.discount}
        onChange={(discount) => set({ discount })}
      />
      <SwitchField
        framed
        label={`GST ${gst.slabPercent}%`}
        checked={draft.isGstOn}
        onChange={(isGstOn) => set({ isGstOn })}
      />
      <div className={styles.wide}>
        <PayModes modes={["CASH", "UPI", "SPLIT", "UDHAAR"]} value={draft.mode} onChange={(mode) => set({ mode })} />
      </div>
      {draft.mode === "SPLIT" && (
        <div className={styles.wide}>
          <SplitFields
            givesChange
            whole={Number.isInteger(totals.grandTotal)}
            total={totals.grandTotal}
            cash={draft.cash}
            upi={draft.upi}
            onChange={(cash, upi) => set({ cash, upi })}
          />
        </div>
      )}
      {due > 0 && (
        <div className={styles.wide}>
          <UdhaarFields
            accounts={accounts}
            query={accountSearch}
            onQuery={setAccountSearch}
            selectedId={draft.accountId}
            onPick={fast.pickAccount}
            name={draft.customerName}
            phone={draft.customerPhone}
            due={due}
            texts={{ title: "Kiske khate mein?" }}
          />
          {draft.accountId && (
            <Button variant="subtle" color="accent" onClick={() => onNavigateToKhata(draft.accountId)}>
              Khata dekhein
            </Button>
          )}
        </div>
      )}
    </div>
  );
}

function Total({ fast }: { fast: FastBill }) {
  const { pieces, itemsTotal, discount, gstTotal, grandTotal } = fast.totals;
  const isEmpty = fast.lines.length === 0;
  const parts = [
    formatInr(itemsTotal),
    discount > 0 && ` − ${formatInr(discount)}`,
    gstTotal > 0 && ` + GST ₹${groupIndian(gstTotal, "paise")}`,
  ].filter(Boolean);
  return (
    <TotalsBox label={`${pieces} pieces`} note={parts.length > 1 && parts.join("")} total={grandTotal}>
      <KeyRow>
        <InkKey
          icon={<MessageCircle size={20} aria-hidden />}
          disabled={isEmpty}
          busy={fast.isSending}
          onClick={() => void fast.sendOnWhatsApp()}
        >
          WhatsApp
        </InkKey>
        <MainButton
          icon={<Printer size={20} aria-hidden />}
          disabled={isEmpty}
          busy={fast.isStoring}
          onClick={() => void fast.saveAndPrint()}
        >
          Save & Print
        </MainButton>
      </KeyRow>
    </TotalsBox>
  );
}
