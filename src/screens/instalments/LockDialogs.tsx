/** What a locked device would show: written down for it, and looked at beforehand. */
import { Textarea } from "@mantine/core";
import { lockAndSave } from "../../engines/emi/index.ts";
import { dateTimeText } from "../../shared/days.ts";
import { parseAmount } from "../../shared/money.ts";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { Rupees } from "../../ui/kit/figures/Rupees.tsx";
import { useForm } from "../../ui/kit/hooks/useForm.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { FormDialog } from "../../ui/kit/layers/FormDialog.tsx";
import { type EmiContract, standardLockMessage } from "../../utils/emi/index.ts";
import styles from "./Instalments.module.css";

interface LockOf {
  contract: EmiContract;
  /** What is owed at present. */
  balance: number;
  shopName: string;
  shopPhone: string;
  onClose(): void;
}

export function LockDialog({
  businessId,
  contract,
  balance,
  shopName,
  shopPhone,
  onLocked,
  onClose,
}: LockOf & { businessId: string; onLocked(isOnServer: boolean): void }) {
  const form = useForm({ message: standardLockMessage, customBalanceDue: balance > 0 ? String(balance) : "" });
  return (
    <FormDialog
      title={`Lock: ${contract.customerName}`}
      subtitle={contract.assetName}
      form={form}
      saveLabel="Lock"
      danger
      onSave={async ({ message, customBalanceDue }) => {
        const due = parseAmount(customBalanceDue);
        const lock = { shopName, shopPhone, message, ...(due > 0 && { customBalanceDue: due }) };
        const answer = await lockAndSave(businessId, contract.id, lock);
        if (!answer.success) return answer;
        onLocked(answer.isOnServer);
        return undefined;
      }}
      onClose={onClose}
    >
      <Textarea label="Screen par likha hoga" autosize minRows={3} {...form.field("message")} />
      <MoneyField label="Baaki rakam" {...form.field("customBalanceDue")} />
    </FormDialog>
  );
}

export function LockPreview({ contract, balance, shopName, shopPhone, onClose }: LockOf) {
  const { lockPayload } = contract;
  const shown = lockPayload ?? {
    shopName,
    shopkeeperPhone: shopPhone,
    balanceDue: balance,
    message: standardLockMessage,
    emergencyNumber: "112",
  };
  return (
    <Dialog
      title="Lock screen"
      subtitle={`${contract.customerName} · ${contract.assetName}`}
      width={420}
      onClose={onClose}
    >
      <section className={styles.kiosk} aria-label="Kiosk lock screen">
        <b>{shown.shopName}</b>
        <output>
          <Rupees amount={shown.balanceDue} />
        </output>
        <p>{shown.message}</p>
        {shown.shopkeeperPhone && <p>Dukan: {shown.shopkeeperPhone}</p>}
        <small>
          {lockPayload ? `Locked ${dateTimeText(lockPayload.lockedAt)}` : "Abhi locked nahi hai"} · Emergency{" "}
          {shown.emergencyNumber}
        </small>
      </section>
    </Dialog>
  );
}
