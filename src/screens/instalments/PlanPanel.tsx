/** One plan in full: every instalment with its fine, its receipt and its state; at the foot the next one to pay. */
import { Button } from "@mantine/core";
import type { ReactNode } from "react";
import { findPerson } from "../../engines/account/people.ts";
import { endPlanAndSave } from "../../engines/emi/index.ts";
import { dmy } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { readablePhone } from "../../shared/phones.ts";
import { KeyRow, MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { type BadgeTone, StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { TotalsBox } from "../../ui/kit/figures/TotalsBox.tsx";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { SidePanel } from "../../ui/kit/layers/SidePanel.tsx";
import { badgeColumn, type Column, DataTable } from "../../ui/kit/lists/DataTable.tsx";
import type { OpenView } from "../../ui/page/view.ts";
import { usePinGate } from "../../ui/staff/usePinGate.tsx";
import {
  type EmiContract,
  type EmiEnd,
  type EmiInstallment,
  fineOpenOn,
  finePaidOn,
  type InstallmentStatus,
  isEnded,
  isOpen,
  openOn,
} from "../../utils/emi/index.ts";
import styles from "./Instalments.module.css";
import { KishtLine } from "./KishtLine.tsx";
import { nextOf } from "./useContracts.ts";

const tones: Record<InstallmentStatus, BadgeTone> = {
  PAID: "green",
  PARTIAL: "yellow",
  OVERDUE: "red",
  PENDING: "gray",
};

interface PlanPanelProps {
  businessId: string;
  contract: EmiContract;
  openView: OpenView;
  /** `InkKey`s beside the red one. */
  keys?: ReactNode;
  children?: ReactNode;
  onCollect(installmentId: string): void;
  onClose(): void;
}

export function PlanPanel({ businessId, contract, openView, keys, children, onCollect, onClose }: PlanPanelProps) {
  const { installments, customerId, remainingBalance, monthlyInstallmentEmi, imeiNumber } = contract;
  const late = installments.filter(({ status }) => status === "OVERDUE").length;
  const next = nextOf(contract);
  const pin = usePinGate(businessId, () => openView("settings", { tab: "security-pin" }));
  const toast = useToast(3500);
  const askToEnd = () =>
    pin.request({
      title: `Plan band karein: ${contract.customerName}`,
      description: `${contract.assetName} · ${formatInr(remainingBalance)} ki kishtein hat jaayengi. Khata se jo udhaar liya tha, wapas khata mein aayega.`,
      confirmLabel: "Verify PIN & Plan band karein",
      danger: true,
      action: async () => {
        const answer = await endPlanAndSave(businessId, contract.id);
        if (answer.success) toast.success(`${contract.customerName} ka plan band ho gaya.`);
        else toast.error(answer.message);
      },
    });
  const hasKhata = findPerson(businessId, customerId) !== undefined;
  return (
    <SidePanel
      title={contract.customerName}
      beside={
        late > 0 ? (
          <StateBadge tone="red">{late} OVERDUE</StateBadge>
        ) : (
          !next && <StateBadge tone={isEnded(contract) ? "gray" : "green"}>{endWord(contract)}</StateBadge>
        )
      }
      line={[contract.assetName, readablePhone(contract.customerPhone), imeiNumber && `IMEI ${imeiNumber}`]
        .filter(Boolean)
        .join(" · ")}
      footer={
        next && (
          <TotalsBox
            inline
            label={`Kisht #${next.installmentNumber}${next.status === "OVERDUE" ? `, ${next.daysOverdue} days late` : ""}`}
            note={
              fineOpenOn(next) > 0
                ? `${formatInr(openOn(next, 0))} + ${formatInr(fineOpenOn(next))} late fine`
                : `Due ${dmy(next.dueDate)}`
            }
            total={openOn(next)}
          >
            <KeyRow>
              {keys}
              <MainButton onClick={() => onCollect(next.id)}>Collect</MainButton>
            </KeyRow>
          </TotalsBox>
        )
      }
      onClose={onClose}
    >
      <div className={styles.glance}>
        <KishtLine large states={installments.map(({ status }) => status)} />
        <p>
          <span>
            <b>{installments.filter((part) => !isOpen(part)).length}</b> of {installments.length} paid
          </span>
          <span>
            <b>{formatInr(remainingBalance)}</b> baaki
          </span>
          <span>
            <b>{formatInr(monthlyInstallmentEmi)}</b> per month
          </span>
          {hasKhata && (
            <button type="button" onClick={() => openView("customer-detailed-khata", { customerId })}>
              Khata kholein →
            </button>
          )}
        </p>
        {children}
      </div>
      <div className={styles.schedule}>
        <DataTable
          label="Schedule"
          columns={columns}
          rows={installments}
          keyOf={({ id }) => id}
          pageSize={120}
          onOpen={(part) => next && isOpen(part) && onCollect(part.id)}
        />
      </div>
      {isEnded(contract) && <p className={styles.note}>{endText(contract.ends!.at(-1)!)}</p>}
      {contract.notes && <p className={styles.note}>{contract.notes}</p>}
      {next && contract.totalPaid === 0 && (
        <Button variant="subtle" color="red" px={0} mt="xs" onClick={askToEnd}>
          Galti se bana? Plan band karein
        </Button>
      )}
      {pin.gate}
    </SidePanel>
  );
}

const endWord = (contract: EmiContract): string => (isEnded(contract) ? "WAPAS" : "CLOSED");

function endText({ at, reason, paidBack, paidBackBy }: EmiEnd): string {
  const why = reason === "BILL_VOIDED" ? "Bill void hua" : "Galti se bana tha";
  const where = paidBackBy === "CASH" ? "cash wapas diya" : "khata mein jama";
  const paid = paidBack > 0 ? ` ${formatInr(paidBack)} ${where}.` : "";
  return `${why}: plan ${dmy(at)} ko band.${paid}`;
}

const columns: readonly Column<EmiInstallment>[] = [
  { key: "number", label: "Kisht", phone: "name", cell: ({ installmentNumber }) => <b>#{installmentNumber}</b> },
  { key: "due", label: "Due", tight: true, cell: ({ dueDate }) => dmy(dueDate) },
  {
    key: "amount",
    label: "Amount",
    number: true,
    phone: "amount",
    cell: ({ baseEmiAmount }) => formatInr(baseEmiAmount),
  },
  {
    key: "fine",
    label: "Late fine",
    number: true,
    phone: "hidden",
    cell: (part) => {
      const fine = isOpen(part) ? fineOpenOn(part) : finePaidOn(part);
      return fine > 0 ? <span data-late={isOpen(part) || undefined}>{formatInr(fine)}</span> : "–";
    },
  },
  {
    key: "paid",
    label: "Paid",
    number: true,
    phone: "hidden",
    cell: ({ paidAmount }) => (paidAmount > 0 ? formatInr(paidAmount) : "–"),
  },
  {
    key: "receipt",
    label: "Receipt",
    tight: true,
    phone: "hidden",
    cell: ({ receiptNumber }) => receiptNumber ?? "–",
  },
  badgeColumn("state", "Status", ({ status }) => [status, tones[status]]),
];
