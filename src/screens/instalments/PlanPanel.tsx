/** One plan in full: every instalment with its fine, its receipt and its state; at the foot the next one to pay. */
import type { ReactNode } from "react";
import { findPerson } from "../../engines/account/people.ts";
import { dmy } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { readablePhone } from "../../shared/phones.ts";
import { KeyRow, MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { type BadgeTone, StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { TotalsBox } from "../../ui/kit/figures/TotalsBox.tsx";
import { SidePanel } from "../../ui/kit/layers/SidePanel.tsx";
import { type Column, DataTable } from "../../ui/kit/lists/DataTable.tsx";
import type { OpenView } from "../../ui/page/view.ts";
import {
  type EmiContract,
  type EmiInstallment,
  type InstallmentStatus,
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
  const hasKhata = findPerson(businessId, customerId) !== undefined;
  return (
    <SidePanel
      title={contract.customerName}
      beside={
        late > 0 ? (
          <StateBadge tone="red">{late} OVERDUE</StateBadge>
        ) : (
          !next && <StateBadge tone="green">CLOSED</StateBadge>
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
              next.calculatedLateFine > 0
                ? `${formatInr(openOn(next) - next.calculatedLateFine)} + ${formatInr(next.calculatedLateFine)} late fine`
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
          onOpen={(part) => isOpen(part) && onCollect(part.id)}
        />
      </div>
      {contract.notes && <p className={styles.note}>{contract.notes}</p>}
    </SidePanel>
  );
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
      const fine = isOpen(part) ? part.calculatedLateFine : part.lateFineApplied;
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
  {
    key: "state",
    label: "Status",
    phone: "badge",
    cell: ({ status }) => <StateBadge tone={tones[status]}>{status}</StateBadge>,
  },
];
