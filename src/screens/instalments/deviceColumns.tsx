import { Car, Eye, MessageCircle, Smartphone } from "lucide-react";
import { dmy } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { readablePhone } from "../../shared/phones.ts";
import { CopyButton } from "../../ui/kit/fields/CopyButton.tsx";
import { IconTool } from "../../ui/kit/fields/IconTool.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { type Column, NameCell } from "../../ui/kit/lists/DataTable.tsx";
import { RowTool } from "../../ui/kit/lists/ListRow.tsx";
import { type EmiContract, fineOpenOn } from "../../utils/emi/index.ts";
import styles from "./Instalments.module.css";
import { endWord, nextOf } from "./useContracts.ts";

export function DeviceBadge({ contract }: { contract: EmiContract }) {
  if (contract.deviceRestrictionState === "LOCKED") return <StateBadge tone="red">🔴 KIOSK LOCKED</StateBadge>;
  const end = endWord(contract);
  if (end) return <StateBadge>{end.toUpperCase()}</StateBadge>;
  const isLate = contract.installments.some(({ status }) => status === "OVERDUE");
  return isLate ? <StateBadge tone="yellow">🟡 OVERDUE</StateBadge> : <StateBadge tone="green">🟢 ACTIVE</StateBadge>;
}

export interface DeviceTools {
  collect(contract: EmiContract): void;
  lock(contract: EmiContract): void;
  unlock(contract: EmiContract): void;
  preview(contract: EmiContract): void;
  notify(contract: EmiContract): void;
}

export const customerColumn: Column<Pick<EmiContract, "customerName" | "customerPhone">> = {
  key: "customer",
  label: "Customer",
  phone: "name",
  cell: ({ customerName, customerPhone }) => (
    <NameCell name={customerName}>
      <span className={styles.wide}>{readablePhone(customerPhone)}</span>
    </NameCell>
  ),
};

export const deviceColumns = (tools: DeviceTools): readonly Column<EmiContract>[] => [
  customerColumn,
  {
    key: "asset",
    label: "Device",
    cell: ({ assetName, deviceType, tenureMonths, monthlyInstallmentEmi }) => (
      <>
        <span className={styles.wide}>
          <NameCell
            icon={
              deviceType === "AUTO" ? <Car size={20} aria-label="Gaadi" /> : <Smartphone size={20} aria-label="Phone" />
            }
            name={assetName}
          >
            {tenureMonths} Months · {formatInr(monthlyInstallmentEmi)}/mo
          </NameCell>
        </span>
        <span className={styles.narrow}>{assetName}</span>
      </>
    ),
  },
  {
    key: "imei",
    label: "IMEI",
    tight: true,
    phone: "hidden",
    cell: ({ imeiNumber }) => (imeiNumber ? <Imei number={imeiNumber} /> : "Not Assigned"),
  },
  {
    key: "balance",
    label: "Baaki",
    number: true,
    phone: "amount",
    cell: (contract) => <Balance contract={contract} />,
  },
  {
    key: "state",
    label: "Next due",
    tight: true,
    phone: "badge",
    cell: (contract) => (
      <span className={styles.plan} data-locked={contract.deviceRestrictionState === "LOCKED" || undefined}>
        <span>
          <DeviceBadge contract={contract} />
        </span>
        <span className={styles.wide}>
          {nextOf(contract) ? dmy(contract.nextDueDate) : !endWord(contract) && "Settled"}
        </span>
      </span>
    ),
  },
  {
    key: "tools",
    label: "",
    tight: true,
    phone: "hidden",
    cell: (contract) => {
      const of = contract.customerName;
      if (contract.status === "CLOSED") return null;
      return (
        <span className={styles.keys}>
          <RowTool
            label="Collect"
            hint="Collect Payment & Auto-Unlock"
            of={of}
            onClick={() => tools.collect(contract)}
          />
          {contract.deviceRestrictionState === "LOCKED" ? (
            <RowTool label="Unlock" hint="Unlock Device" of={of} onClick={() => tools.unlock(contract)} />
          ) : (
            <RowTool label="Lock" hint="Lock Device Screen" of={of} onClick={() => tools.lock(contract)} />
          )}
          <IconTool label="Preview Kiosk Lock Screen" icon={Eye} of={of} onClick={() => tools.preview(contract)} />
          <IconTool label="Send WhatsApp Notice" icon={MessageCircle} of={of} onClick={() => tools.notify(contract)} />
        </span>
      );
    },
  },
];

function Balance({ contract }: { contract: EmiContract }) {
  const late = contract.installments.find(({ status }) => status === "OVERDUE");
  return (
    <span className={styles.next} data-late={late ? "" : undefined}>
      <b>{formatInr(contract.remainingBalance, "paise")}</b>
      {late && (
        <small className={styles.wide}>
          {late.daysOverdue} days late (+{formatInr(fineOpenOn(late))} fine)
        </small>
      )}
    </span>
  );
}

function Imei({ number }: { number: string }) {
  const toast = useToast(4000);
  return (
    <span className={styles.imei} onClickCapture={() => toast.info(`IMEI ${number} copied to clipboard`)}>
      <CopyButton
        text={number}
        label={number}
        copiedLabel={number}
        title="Copy IMEI"
        variant="subtle"
        color="gray"
        px={0}
      />
    </span>
  );
}
