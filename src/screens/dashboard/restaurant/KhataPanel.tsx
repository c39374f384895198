import { Button } from "@mantine/core";
import { BookUser } from "lucide-react";
import { useState } from "react";
import { collectAndSave, whoCollects } from "../../../engines/account/collect.ts";
import { itemsText, KHATA_EVENTS, type KhataAccount, khataOf } from "../../../engines/account/khata.ts";
import { dueChangedText } from "../../../shared/khata.ts";
import { formatInr, parseAmount, roundRupee } from "../../../shared/money.ts";
import { hasTenDigits, phoneDigits } from "../../../shared/phones.ts";
import { countOf } from "../../../shared/words.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import type { OpenView } from "../../../ui/page/view.ts";
import styles from "../Dashboard.module.css";

interface KhataPanelProps {
  businessId: string;
  shopName: string;
  openView: OpenView;
}

const cardsShown = 4;

/** Whoever owes most stands first. */
export default function KhataPanel({ businessId, shopName, openView }: KhataPanelProps) {
  const { accounts } = useStore(() => khataOf(businessId), KHATA_EVENTS);
  const owing = accounts.filter(({ totalUdhaar }) => totalUdhaar > 0).sort((a, b) => b.totalUdhaar - a.totalUdhaar);
  return (
    <section className={styles.panel}>
      <PageTitle section ruled title="Udhaar Khata" line={`${countOf(owing.length, "customer")} ka udhaar baaki`}>
        <Button variant="subtle" color="accent" onClick={() => openView("customers")}>
          All Khata →
        </Button>
      </PageTitle>
      {owing.length === 0 && <EmptyText icon={<BookUser />}>Kisi ka udhaar baaki nahi hai</EmptyText>}
      {owing.slice(0, cardsShown).map((customer) => (
        <KhataCard key={customer.id} businessId={businessId} shopName={shopName} customer={customer} />
      ))}
    </section>
  );
}

interface KhataCardProps {
  businessId: string;
  shopName: string;
  customer: KhataAccount;
}

function KhataCard({ businessId, shopName, customer }: KhataCardProps) {
  const { id, name, phone, totalUdhaar: due, person } = customer;
  const lastBill = customer.billHistory[0];
  const toast = useToast(3200);
  const whatsApp = useWhatsApp();
  /** Nothing typed means the full due, also after a part of it was paid. */
  const [typed, setTyped] = useState<{ text: string; whenDue: number }>();
  const [mode, setMode] = useState<"CASH" | "UPI">("CASH");

  const collect = async () => {
    if (typed && typed.whenDue !== due) {
      setTyped({ ...typed, whenDue: due });
      return toast.error(dueChangedText(due));
    }
    const amount = Math.min(due, typed ? roundRupee(parseAmount(typed.text)) : due);
    if (amount <= 0) return;
    const note = "Dashboard Aaj Ki Udhaari Vasooli";
    const answer = await collectAndSave(businessId, id, person.due, amount, mode, whoCollects(), { note });
    if (!answer.success) return toast.error(answer.error);
    // What is still due, or the next customer, now stands ready to be collected.
    restSpot();
    setTyped(undefined);
    toast.success(`${formatInr(amount)} (${mode}) recovered from ${name}!`);
  };
  const remind = () =>
    whatsApp.send({
      route: "/api/tenants/whatsapp/send-udhaar-reminder",
      body: {
        customerPhone: phoneDigits(phone),
        customerName: name,
        pendingAmount: due,
        ...(lastBill && { lastBillSummary: `${lastBill.billNumber} · ${itemsText(lastBill.items) || lastBill.note}` }),
      },
      phone,
      fallbackText: `Namaste ${name} ji! Aapki taraf Quenvo / ${shopName} par ${formatInr(due)} ka udhaar baaki hai. Kripya samay par UPI ya Cash se payment karein. Dhanyawad!`,
      texts: {
        sent: `Direct WhatsApp Udhaar reminder delivered to ${name}!`,
        link: `Opened WhatsApp reminder for ${name}.`,
      },
    });

  return (
    <article className={styles.khata}>
      <div className={styles.who}>
        <b translate="no">{name}</b>
        <p>
          {hasTenDigits(phone) ? phone : "No mobile"} · {rowTime(customer.udhaarGivenAt)}
        </p>
      </div>
      <p className={styles.owes}>
        Customer Owes <b>{formatInr(due)}</b>
      </p>
      <div className={styles.payment}>
        <MoneyField
          ariaLabel={`Amount from ${name}`}
          value={typed?.text ?? String(due)}
          onChange={(text) => setTyped({ text, whenDue: due })}
        />
        <ChoiceButtons<"CASH" | "UPI">
          label="Payment mode"
          items={[
            { value: "CASH", label: "Cash" },
            { value: "UPI", label: "UPI" },
          ]}
          value={mode}
          onChange={setMode}
        />
      </div>
      <Button variant="default" px="0.625rem" className={styles.receive} onClick={() => void collect()}>
        Receive Udhaar (Vasooli)
      </Button>
      <Button
        variant="subtle"
        color="accent"
        px="0.5rem"
        className={styles.remind}
        loading={whatsApp.busy}
        onClick={() => void remind()}
      >
        Send Reminder
      </Button>
    </article>
  );
}
