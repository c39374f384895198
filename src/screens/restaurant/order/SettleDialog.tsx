import { Button, TextInput } from "@mantine/core";
import { CircleCheck, MessageCircle, Printer } from "lucide-react";
import { useEffect, useState } from "react";
import { getThermalPrinterPrefs } from "../../../engines/printing/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { isWhatsAppNumber, readablePhone } from "../../../shared/phones.ts";
import { DiscountField } from "../../../ui/bills/DiscountField.tsx";
import { KhataAccountForm } from "../../../ui/khata/KhataAccountForm.tsx";
import { balanceOf, dinerTags } from "../../../ui/khata/khataAccounts.ts";
import { UdhaarFields } from "../../../ui/khata/UdhaarFields.tsx";
import { useMissingDebtor } from "../../../ui/khata/useMissingDebtor.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { PayModes } from "../../../ui/kit/fields/PayModes.tsx";
import { SplitFields } from "../../../ui/kit/fields/SplitFields.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { howItCameAbout, itemCount, roundOffError } from "../../../ui/tables/tableBill.ts";
import {
  type OnlinePlatform,
  RESTAURANT_OMNI_UPDATED_EVENT,
  type RestaurantBill,
  RestaurantOmniEngine,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { BillLines } from "../BillLines.tsx";
import styles from "../TouchPos.module.css";
import type { TableOrder } from "../useTableOrder.ts";
import { UnsentDishes, unheardLines } from "./UnsentDishes.tsx";
import { type Settling, useSettle } from "./useSettle.ts";
import type { TableDesk } from "./useTableDesk.ts";

interface SettleDialogProps {
  businessId: string;
  order: TableOrder;
  desk: TableDesk;
  onClose(): void;
}

export function SettleDialog({ businessId, order, desk, onClose }: SettleDialogProps) {
  const settling = useSettle(businessId, order, desk);
  const [isAddingAccount, setAddingAccount] = useState(false);
  const { slot, lines } = order;
  const { bill } = desk.open;
  if (settling.settled) {
    return (
      <SettledDialog
        businessId={businessId}
        bill={settling.settled}
        settling={settling}
        desk={desk}
        onClose={onClose}
      />
    );
  }
  const about = [itemCount(bill.pieces), slot?.assignedWaiter].filter(Boolean).join(" · ");
  return (
    <Dialog
      flush
      width={920}
      title={
        <>
          Settle {slot?.label} <small>· {about}</small>
        </>
      }
      error={settling.refusal}
      onClose={onClose}
      footer={
        <TotalsBox inline label="Bill Total" note={howItCameAbout(bill)} total={bill.total}>
          <MainButton shortcut="F8" disabled={lines.length === 0} onClick={() => void settling.settle()}>
            {getThermalPrinterPrefs().autoPrintOnSave ? "Settle & Print" : "Settle"}
          </MainButton>
        </TotalsBox>
      }
    >
      <div className={styles.settleFrame}>
        <div className={styles.settle}>
          <BillSide order={order} desk={desk} settling={settling} />
          <PaySide
            settling={settling}
            total={bill.total}
            isOnline={slot?.orderType === "ZOMATO_SWIGGY"}
            onNewAccount={() => setAddingAccount(true)}
          />
        </div>
      </div>
      {isAddingAccount && (
        <KhataDialog businessId={businessId} settling={settling} onClose={() => setAddingAccount(false)} />
      )}
    </Dialog>
  );
}

function BillSide({ order, desk, settling }: Pick<SettleDialogProps, "order" | "desk"> & { settling: Settling }) {
  const { adjustments } = desk.open;
  const { adjust } = settling;
  return (
    <div className={styles.settleBill}>
      <div className={styles.settleLines}>
        <BillLines lines={order.lines} />
      </div>
      <UnsentDishes lines={unheardLines(order.slot)} sends={settling.sendsKot} onChange={settling.setSendsKot} />
      <div className={styles.pair}>
        <DiscountField
          value={adjustments.discount}
          type={adjustments.discountType}
          onChange={(discount, discountType) => adjust({ discount, discountType })}
        />
        <MoneyField
          label="Round-off"
          prefix=""
          signed
          value={adjustments.roundOff}
          error={roundOffError(adjustments)}
          onChange={(roundOff) => adjust({ roundOff })}
        />
      </div>
      <TextInput
        label="Offer"
        placeholder="Printed with the discount"
        value={adjustments.offerLabel}
        onChange={(event) => adjust({ offerLabel: event.currentTarget.value })}
      />
    </div>
  );
}

interface PaySideProps {
  settling: Settling;
  total: number;
  /** An order of a delivery platform. */
  isOnline: boolean;
  onNewAccount(): void;
}

function PaySide({ settling, total, isOnline, onNewAccount }: PaySideProps) {
  const { paying, set, due, accounts, online, setOnline } = settling;
  const [query, setQuery] = useState("");
  const canSend = isWhatsAppNumber(paying.customerPhone);
  const person = { name: paying.customerName, phone: paying.customerPhone };
  const missing = useMissingDebtor(due > 0 ? settling.refusal : undefined, person);
  return (
    <div className={styles.settlePay}>
      {isOnline && (
        <div className={styles.pair}>
          <ChoiceButtons<OnlinePlatform | "">
            label="Platform"
            items={[
              { value: "ZOMATO", label: "Zomato" },
              { value: "SWIGGY", label: "Swiggy" },
            ]}
            value={online.platform ?? ""}
            onChange={(platform) => platform && setOnline({ platform })}
          />
          <TextInput
            aria-label="Order ID"
            placeholder="Order ID (#...)"
            value={online.orderId}
            onChange={(event) => setOnline({ orderId: event.currentTarget.value })}
          />
        </div>
      )}
      <PayModes
        modes={["CASH", "UPI", "CARD", "SPLIT", "UDHAAR"]}
        value={paying.mode}
        // An account chosen for credit says nothing about who pays in cash.
        onChange={(mode) => set({ mode })}
      />
      {paying.mode === "SPLIT" && (
        <SplitFields
          whole
          total={total}
          cash={paying.cash}
          upi={paying.upi}
          onChange={(cash, upi) => set({ cash, upi })}
        />
      )}
      {!(due > 0 && paying.accountId) && (
        <div className={styles.pair}>
          <TextInput
            {...missing.name}
            label="Customer name"
            value={paying.customerName}
            onChange={(event) => set({ customerName: event.currentTarget.value, accountId: "" })}
          />
          <TextInput
            {...missing.phone}
            label="Mobile"
            type="tel"
            inputMode="tel"
            value={paying.customerPhone}
            onChange={(event) => set({ customerPhone: event.currentTarget.value, accountId: "" })}
          />
        </div>
      )}
      {due > 0 && (
        <UdhaarFields
          accounts={accounts}
          query={query}
          onQuery={setQuery}
          selectedId={paying.accountId}
          onPick={settling.pickAccount}
          name={paying.customerName}
          phone={paying.customerPhone}
          due={due}
          onNew={onNewAccount}
        />
      )}
      <SwitchField
        label={canSend ? `WhatsApp bill to ${readablePhone(paying.customerPhone)}` : "WhatsApp bill (mobile likhein)"}
        checked={settling.sendsBill}
        onChange={settling.setSendsBill}
      />
    </div>
  );
}

interface KhataDialogProps {
  businessId: string;
  settling: Settling;
  onClose(): void;
}

/** An existing account by one tap, or a new one for this bill. */
function KhataDialog({ businessId, settling, onClose }: KhataDialogProps) {
  const toast = useToast(3500, "pos");
  const { accounts, paying, pickAccount } = settling;
  return (
    <Dialog title="Assign Bill to Regular Khata Customer" onClose={onClose}>
      <div className={styles.stack}>
        {accounts.length > 0 && (
          <section>
            <h3 className={styles.caption}>Existing Regular Khata Customers ({accounts.length})</h3>
            <div className={styles.accounts}>
              {accounts.map((account) => (
                <ListRow
                  key={account.id}
                  isOwnName
                  name={account.name}
                  details={`${account.accountTag} · ${account.phone}`}
                  amount={`Baaki: ${formatInr(balanceOf(account))}`}
                  onClick={() => {
                    pickAccount(account);
                    toast.success(`Selected Khata Customer: ${account.name}`);
                    onClose();
                  }}
                />
              ))}
            </div>
          </section>
        )}
        <section className={styles.stack}>
          <h3 className={styles.caption}>+ Add New Regular Khata Customer</h3>
          <KhataAccountForm
            tags={dinerTags}
            defaults={{ name: paying.customerName, phone: paying.customerPhone }}
            saveLabel="Save & Assign Customer to This Bill"
            onSave={(fields) => {
              const account = RestaurantOmniEngine.addKhataCustomer(businessId, fields);
              pickAccount(account);
              toast.success(`${account.name} Regular Khata list mein add & assign ho gaye!`);
              onClose();
            }}
          />
        </section>
      </div>
    </Dialog>
  );
}

/** Money that is still to come is no payment. */
const howPaid = ({ udhaarAmount = 0, grossTotal }: RestaurantBill): string =>
  udhaarAmount <= 0
    ? "Payment ho gaya"
    : udhaarAmount >= grossTotal
      ? `${formatInr(udhaarAmount)} udhaar khate mein likha`
      : `${formatInr(grossTotal - udhaarAmount)} mil gaye, ${formatInr(udhaarAmount)} udhaar`;

interface SettledDialogProps {
  businessId: string;
  bill: RestaurantBill;
  settling: Settling;
  desk: TableDesk;
  onClose(): void;
}

function SettledDialog({ businessId, bill, settling, desk, onClose }: SettledDialogProps) {
  // Another till was first, or the guest changed the order: a message says what to do with the money.
  const isCorrected = useStore(
    () => !!RestaurantOmniEngine.getBills(businessId).find(({ id }) => id === bill.id)?.sharesOrderWith,
    RESTAURANT_OMNI_UPDATED_EVENT,
  );
  useEffect(() => {
    if (isCorrected) onClose();
  }, [isCorrected, onClose]);
  const { cashPaid = 0, upiPaid = 0, cardPaid = 0, udhaarAmount = 0 } = bill;
  const parts = (
    [
      ["Cash", cashPaid],
      ["UPI", upiPaid],
      ["Card", cardPaid],
      ["Udhaar", udhaarAmount],
    ] as const
  ).filter(([, amount]) => amount > 0);
  return (
    <Dialog
      title={`${bill.billNumber} · ${bill.tableLabel}`}
      width={480}
      busy={settling.isStoring}
      onClose={onClose}
      footer={
        <TotalsBox
          inline
          label={bill.approvalStatus === "PENDING_APPROVAL" ? "Admin approval baaki" : "Settled"}
          note={parts.map(([name, amount]) => `${name} ${formatInr(amount)}`).join(" · ")}
          total={bill.grossTotal}
        >
          <MainButton autoFocus onClick={onClose}>
            Done
          </MainButton>
        </TotalsBox>
      }
    >
      <div className={styles.stack}>
        <p className={styles.settled}>
          <CircleCheck size={20} aria-hidden />{" "}
          {settling.isStoring
            ? "Saving..."
            : `${howPaid(bill)}${bill.orderType === "DINE_IN" ? ", table khaali hai" : ""}.`}
        </p>
        <div className={styles.pair}>
          <Button
            variant="default"
            leftSection={<Printer size={18} aria-hidden />}
            loading={desk.isPrinting}
            onClick={() => void desk.print(desk.receipts.receiptOf(bill))}
          >
            Print Receipt
          </Button>
          <Button
            variant="default"
            leftSection={<MessageCircle size={18} aria-hidden />}
            loading={settling.isSending}
            onClick={() => void settling.sendAgain()}
          >
            WhatsApp
          </Button>
        </div>
      </div>
    </Dialog>
  );
}
