/** Money that a khata customer pays back, in cash or by UPI. */
import { useState } from "react";
import { collectAndSave, whoCollects } from "../../engines/account/collect.ts";
import { KHATA_EVENTS, khataOf } from "../../engines/account/khata.ts";
import { formatInr } from "../../shared/money.ts";
import styles from "../kit/fields/Form.module.css";
import { useStore } from "../kit/hooks/useStore.ts";
import { useToast } from "../kit/hooks/useToast.ts";
import { Dialog } from "../kit/layers/Dialog.tsx";
import { EmptyText } from "../kit/lists/EmptyText.tsx";
import { AccountSelect } from "./AccountSelect.tsx";
import { CollectForm } from "./CollectForm.tsx";

interface UdhaarCollectionDialogProps {
  businessId: string;
  /** The account to start with; else the cashier names one, so that no money lands in a stranger's khata. */
  accountId?: string | undefined;
  onClose(): void;
  onPaymentCollected?(): void;
}

export function UdhaarCollectionDialog(props: UdhaarCollectionDialogProps) {
  const { businessId, onClose } = props;
  const toast = useToast();
  const { accounts: customers } = useStore(() => khataOf(businessId), KHATA_EVENTS);
  const owing = customers.filter(({ totalUdhaar }) => totalUdhaar > 0);
  const [accountId, setAccountId] = useState(props.accountId ?? "");
  const account = customers.find(({ id }) => id === accountId);

  return (
    <Dialog
      title="Grahak Se Udhaar Payment Jama Karein"
      width={540}
      subtitle="Customer ka udhaar hisab kam karein aur seedha Gallay/UPI me jod dein."
      onClose={onClose}
    >
      {owing.length === 0 && !account ? (
        <EmptyText hint="Udhaar par bill bante hi grahak yahan dikhega.">
          Kisi grahak ka udhaar baaki nahi hai
        </EmptyText>
      ) : (
        <div className={styles.form}>
          <AccountSelect
            label="Kis Grahak Ka Khata Hai?"
            required
            accounts={owing}
            value={accountId}
            data-autofocus={!accountId || undefined}
            placeholder="Naam ya mobile likhein"
            onChange={(chosen) => setAccountId(chosen?.id ?? "")}
          />
          {account && (
            <CollectForm
              key={account.id}
              due={account.totalUdhaar}
              modeLabels={{ CASH: "Cash (Galla +₹)", UPI: "PhonePe/UPI" }}
              texts={{
                mode: "Paisa Kisme Aaya?",
                save: (amount) => `Khata Jama Karein (${formatInr(amount)}) →`,
              }}
              onSave={async ({ amount, mode }) => {
                const { id, name, person } = account;
                const answer = await collectAndSave(businessId, id, person.due, amount, mode, whoCollects());
                if (!answer.success) return answer.error;
                props.onPaymentCollected?.();
                toast.success(`Payment Jama Ho Gayi! ✓ ${name} ke khate se ${formatInr(amount)} jama ho gaya hai.`);
                onClose();
              }}
            />
          )}
        </div>
      )}
    </Dialog>
  );
}
