/** One counter account: what is left, how it came about, and what can be done about it. */
import { Button } from "@mantine/core";
import { useState } from "react";
import { nowMs } from "../../../shared/clock.ts";
import { formatInr, groupIndian, roundPaise } from "../../../shared/money.ts";
import { last10 } from "../../../shared/phones.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { CollectForm } from "../../../ui/khata/CollectForm.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import { currentActor } from "../../../utils/actor.ts";
import { customerEngine } from "../../../utils/customerEngine/index.ts";
import { DukanStoreEngine, type UdhaarAccount, type UdhaarPayment } from "../../../utils/dukanStoreEngine/index.ts";
import khata from "../parties/Khata.module.css";
import styles from "./Hub.module.css";
import { AccountEditor } from "./hubForms.tsx";
import { dueOf, itemsText, type PassbookLine, passbookOf } from "./passbook.ts";

interface AccountCardProps {
  businessId: string;
  account: UdhaarAccount;
  payments: readonly UdhaarPayment[];
  /** The panel around it says whose it is. */
  isTitled?: boolean;
  /** The red step stands at the foot of the panel around it. */
  isPlain?: boolean | undefined;
}

export function AccountCard({ businessId, account, payments, isTitled, isPlain }: AccountCardProps) {
  const { name, phone, totalUdhaar: due, totalPaid = 0 } = account;
  const [layer, setLayer] = useState<"collect" | "edit" | "bin">();
  const [isPassbook, setPassbook] = useState(false);
  const whatsApp = useWhatsApp();
  const say = useSavedToast(3200);
  const close = () => setLayer(undefined);
  const given = account.totalUdhaarGiven ?? due + totalPaid;
  // What was paid at the bills never was udhaar: given less paid back is what is left.
  const paidBack = Math.max(0, roundPaise(given - dueOf(account)));

  const bin = () => {
    DukanStoreEngine.softDeleteUdhaarAccount(account.id, currentActor().label, businessId);
    void say(`${name} moved to Recycle Bin.`);
    close();
  };
  return (
    <article className={styles.card}>
      <header className={styles.who}>
        <div>
          {!isTitled && (
            <>
              <h2>{name}</h2>
              <p>{phone}</p>
            </>
          )}
          <p>
            {rowTime(account.udhaarGivenAt) || account.udhaarGivenAt || "—"} ·{" "}
            {account.billItemNote || "Counter Credit Bill"}
          </p>
        </div>
        <div className={styles.due}>
          <p>Baki Balance</p>
          <output data-paid={due <= 0 || undefined}>{formatInr(due)}</output>
        </div>
      </header>
      <div className={styles.actions}>
        <Button variant={isPlain ? "default" : "filled"} disabled={due <= 0} onClick={() => setLayer("collect")}>
          💰 Paise Jama Karein
        </Button>
        <Button
          variant="default"
          disabled={due <= 0}
          loading={whatsApp.busy}
          onClick={() => void whatsApp.send(reminderFor(account))}
        >
          💬 WhatsApp Reminder
        </Button>
        <Button variant="subtle" color="gray" onClick={() => setLayer("edit")}>
          Edit Udhaar Entry
        </Button>
        <Button variant="subtle" color="gray" onClick={() => setLayer("bin")}>
          Move to Recycle Bin
        </Button>
      </div>
      <p>
        Total Udhaar Given: <b>{formatInr(given)}</b> · Total Paid: <b>{formatInr(paidBack)}</b>
      </p>
      {!isPassbook &&
        account.billHistory.slice(0, 2).map((bill) => (
          <div key={`${bill.billNumber} ${bill.dateIso}`} className={styles.bill}>
            <b>
              {bill.billNumber} · {rowTime(bill.dateIso)}
            </b>
            <small>
              Total {formatInr(bill.grandTotal)} | Paid {formatInr(bill.paidAmount)} | Due{" "}
              {formatInr(bill.udhaarAmount)}
            </small>
            <small>{itemsText(bill.items) || bill.note}</small>
          </div>
        ))}
      <Button variant="default" aria-expanded={isPassbook} onClick={() => setPassbook(!isPassbook)}>
        Passbook History
      </Button>
      {isPassbook && (
        <DataTable
          label="Passbook"
          columns={passbookColumns}
          rows={passbookOf(account, payments)}
          keyOf={({ id }) => id}
          pageSize={20}
          empty={<EmptyText>Abhi koi hisab nahi</EmptyText>}
        />
      )}
      {layer === "collect" && <Collect businessId={businessId} account={account} onClose={close} />}
      {layer === "edit" && <AccountEditor businessId={businessId} account={account} onClose={close} />}
      {layer === "bin" && (
        <Confirm
          title={`Move ${name}'s Udhaar entry to Recycle Bin?`}
          message="You can restore it anytime from Recycle Bin."
          confirmLabel="Move to Recycle Bin"
          danger
          onConfirm={bin}
          onCancel={close}
        />
      )}
    </article>
  );
}

type Mode = "CASH" | "UPI";

function Collect({ businessId, account, onClose }: { businessId: string; account: UdhaarAccount; onClose(): void }) {
  const say = useSavedToast(3200);
  return (
    <Dialog title="Paise Jama Karein" subtitle={account.name} width={440} onClose={onClose}>
      <CollectForm<Mode>
        due={account.totalUdhaar}
        modes={["UPI", "CASH"]}
        note
        onSave={({ amount, mode, note }) => {
          const payment = DukanStoreEngine.collectUdhaarPayment(account.id, amount, mode, note, businessId);
          if (!payment) return "Kripya valid rakam (₹) darj karein.";
          postToBackOffice(businessId, payment);
          void say(`${formatInr(amount)} ${account.name} ke khate mein Jama ho gaya!`);
          onClose();
          return undefined;
        }}
      />
    </Dialog>
  );
}

/** Where the back office keeps the same person under the same id, its khata gets the money too. */
function postToBackOffice(businessId: string, { customerId, amountPaid, note }: UdhaarPayment): void {
  if (!customerEngine.getCustomerById(businessId, customerId)) return;
  const { id: createdByUserId, name: createdByUserName } = currentActor();
  customerEngine.postCustomerLedgerEntry(businessId, {
    customerId,
    debit: 0,
    credit: amountPaid,
    entryType: "PAYMENT",
    referenceType: "PAYMENT_RECEIPT",
    referenceId: `REC-${String(nowMs()).slice(-6)}`,
    description: note,
    createdByUserId,
    createdByUserName,
  });
}

const reminderFor = ({ name, phone, totalUdhaar, billItemNote }: UdhaarAccount) => ({
  route: "/api/tenants/whatsapp/send-udhaar-reminder",
  body: {
    customerPhone: last10(phone),
    customerName: name,
    pendingAmount: totalUdhaar,
    lastBillSummary: billItemNote,
  },
  phone,
  fallbackText: [
    "*QUENVO — UDHAAR KHATA REMINDER*",
    "",
    `Namaste *${name}* ji,`,
    `Aapki taraf kul *₹${groupIndian(totalUdhaar)}* ka udhaar baaki hai.`,
    ...(billItemNote ? [`Vivaran: ${billItemNote}`] : []),
    "Kripya Cash ya UPI se payment karke apna khata clear karein. Dhanyawad!",
  ].join("\n"),
  texts: {
    sent: `Direct WhatsApp Udhaar reminder sent to ${name}!`,
    link: `WhatsApp reminder opened for ${name}.`,
  },
});

const orBlank = (amount: number) => (amount > 0 ? formatInr(amount) : "");

const passbookColumns: Column<PassbookLine>[] = [
  {
    key: "what",
    label: "Kya hua",
    phone: "name",
    cell: ({ text, detail, at }) => (
      <>
        <b>{text}</b> <span className={khata.ref}>{[at && rowTime(at), detail].filter(Boolean).join(" · ")}</span>
      </>
    ),
  },
  { key: "given", label: "Diye", number: true, phone: "hidden", cell: ({ given }) => orBlank(given) },
  {
    key: "got",
    label: "Jama",
    number: true,
    phone: "hidden",
    cell: ({ got }) => (
      <span className={khata.toned} data-tone="paid">
        {orBlank(got)}
      </span>
    ),
  },
  { key: "balance", label: "Baaki", number: true, phone: "amount", cell: ({ balance }) => <b>{formatInr(balance)}</b> },
];
