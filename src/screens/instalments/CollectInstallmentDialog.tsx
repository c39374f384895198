/** Money for a plan at the counter: the instalment is chosen, so that it takes an amount, a method and one press. */
import { TextInput } from "@mantine/core";
import { Banknote, Landmark, Smartphone } from "lucide-react";
import { type FormEvent, useId, useState } from "react";
import { collectInstallmentAndSave, EmiEngine } from "../../engines/emi/index.ts";
import { dmy } from "../../shared/days.ts";
import { formatInr, parseAmount, roundPaise, sumOf } from "../../shared/money.ts";
import type { KhataWay } from "../../shared/waysToPay.ts";
import { AmountBox } from "../../ui/kit/fields/AmountBox.tsx";
import { ChoiceButtons } from "../../ui/kit/fields/ChoiceButtons.tsx";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { SwitchField } from "../../ui/kit/fields/SwitchField.tsx";
import { TotalsBox } from "../../ui/kit/figures/TotalsBox.tsx";
import { useBegunWith } from "../../ui/kit/hooks/useBegunWith.ts";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { type EmiContract, fineOpenOn, isOpen, openOn, openOnPlan } from "../../utils/emi/index.ts";
import styles from "./Instalments.module.css";

export interface Collected {
  amount: number;
  installmentNumber: number;
  receiptNumber: string;
  isUnlocked: boolean;
}

interface CollectInstallmentDialogProps {
  businessId: string;
  contract: EmiContract;
  installmentId: string;
  /** How most customers of this screen pay. */
  method: KhataWay;
  /** Begins with what the instalment asks for, its fine included; else nothing is charged unless somebody says so. */
  chargesFine: boolean;
  server: "ask" | "leave out";
  invalidText: string;
  onCollected(payment: Collected): void;
  onClose(): void;
}

const methods: readonly { value: KhataWay; label: string; icon: React.ReactNode }[] = [
  { value: "CASH", label: "Cash", icon: <Banknote size={18} aria-hidden /> },
  { value: "UPI", label: "UPI", icon: <Smartphone size={18} aria-hidden /> },
  { value: "BANK", label: "Bank", icon: <Landmark size={18} aria-hidden /> },
];

export function CollectInstallmentDialog(props: CollectInstallmentDialogProps) {
  const { businessId, contract, installmentId, server } = props;
  const parts = contract.installments;
  const part = parts.find(({ id }) => id === installmentId)!;
  const [chargesFine, setChargesFine] = useState(props.chargesFine);
  const late = parts.filter(({ status }) => status === "OVERDUE");
  /** What a tap fills in. The last instalment brings the plan to nothing, whatever rounding has left on it. */
  const amountsWith = (charges: boolean): [label: string, amount: number][] => {
    const asked = (one: typeof part) => openOn(one, charges ? one.calculatedLateFine : 0);
    const wholePlan = openOnPlan(contract, charges);
    return [
      ["Kisht", parts.filter(isOpen).length === 1 ? wholePlan : asked(part)],
      ["Sab late", sumOf(late, asked)],
      ["Poora plan", wholePlan],
    ];
  };
  const quick = amountsWith(chargesFine);
  const [typed, setTyped] = useState(() => (props.chargesFine ? String(quick[0]![1]) : ""));
  const [method, setMethod] = useState(props.method);
  const [notes, setNotes] = useState("");
  /** One for the opened dialog: a second press, or a second try, books the same payment and no other. */
  const [receiptNumber] = useState(EmiEngine.drawReceiptNumber);
  const [shownPaid, lookAgain] = useBegunWith(contract.totalPaid);
  const { isBusy, error, save } = useSaving();
  const formId = useId();

  const amount = parseAmount(typed);
  const left = roundPaise(openOnPlan(contract, chargesFine) - amount);
  const fineChanged = (charges: boolean) => {
    setChargesFine(charges);
    const tapped = quick.findIndex(([, asked]) => asked === amount);
    if (tapped >= 0) setTyped(String(amountsWith(charges)[tapped]![1]));
  };

  const collect = async () => {
    if (!(amount > 0)) return props.invalidText;
    const answer = await collectInstallmentAndSave(
      businessId,
      {
        contractId: contract.id,
        installmentId,
        paidAmount: amount,
        paymentMethod: method,
        applyLateFine: chargesFine,
        waiveFine: !chargesFine,
        notes,
        receiptNumber,
        shownPaid,
      },
      { server },
    );
    if (!answer.success) {
      lookAgain();
      return answer;
    }
    props.onCollected({ ...answer, amount });
    return undefined;
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void save(collect);
  };

  return (
    <Dialog
      title={`Kisht #${part.installmentNumber}: ${contract.customerName}`}
      subtitle={`${contract.assetName} · Due ${dmy(part.dueDate)}${part.status === "OVERDUE" ? `, ${part.daysOverdue} days late` : ""}`}
      width={520}
      busy={isBusy}
      error={error}
      onClose={props.onClose}
      footer={
        <TotalsBox
          inline
          label={left < 0 ? "Baaki se zyada" : "Baaki bachega"}
          note={`${formatInr(roundPaise(left + amount))} − ${formatInr(amount)}`}
          total={Math.abs(left)}
        >
          <MainButton type="submit" form={formId} busy={isBusy}>
            {amount > 0 ? `Collect ${formatInr(amount)}` : "Collect"}
          </MainButton>
        </TotalsBox>
      }
    >
      <form id={formId} className={styles.form} onSubmit={submit} noValidate>
        <AmountBox label="Kitna paisa mila (₹)" value={typed} onChange={setTyped} quick={quick} />
        <ChoiceButtons<KhataWay> label="Payment method" items={methods} value={method} onChange={setMethod} />
        {sumOf(late, fineOpenOn) > 0 && (
          <SwitchField
            framed
            label={`Late fine lagayein${fineOpenOn(part) > 0 ? ` (${formatInr(fineOpenOn(part))})` : ""}`}
            checked={chargesFine}
            onChange={fineChanged}
          />
        )}
        <TextInput label="Note" value={notes} onChange={(event) => setNotes(event.currentTarget.value)} />
      </form>
    </Dialog>
  );
}
