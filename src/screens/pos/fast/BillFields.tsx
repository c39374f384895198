import { Button, TextInput } from "@mantine/core";
import { memo } from "react";
import { parseAmount } from "../../../shared/money.ts";
import type { KhataAccount } from "../../../ui/khata/khataAccounts.ts";
import { UdhaarFields } from "../../../ui/khata/UdhaarFields.tsx";
import { useMissingDebtor } from "../../../ui/khata/useMissingDebtor.ts";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { PayModes } from "../../../ui/kit/fields/PayModes.tsx";
import { SplitFields } from "../../../ui/kit/fields/SplitFields.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import body from "../BillBody.module.css";
import type { FastDraft } from "./fastBill.ts";

interface BillFieldsProps
  extends Pick<
    FastDraft,
    | "customerName"
    | "customerPhone"
    | "accountId"
    | "accountSearch"
    | "isNewAccount"
    | "isGstOn"
    | "mode"
    | "cash"
    | "upi"
  > {
  discount: string;
  gstLabel: string;
  /** What a split has to add up to; 0 in the other modes, so that a tap on a tile leaves the fields alone. */
  total: number;
  due: number;
  accounts: readonly KhataAccount[];
  /** How often this bill was refused for want of a name or mobile. */
  asked: number;
  set(fields: Partial<FastDraft>): void;
  onPickAccount(account: KhataAccount | null): void;
  onNavigateToKhata(customerId: string): void;
}

/** Who buys, and how it is paid. */
export const BillFields = memo(function BillFields(props: BillFieldsProps) {
  const { set, mode, accountId, isNewAccount, cash, upi, total, due } = props;
  // Until a part of a split is typed nobody owes anything, and the room belongs to the cart.
  const isShared = mode !== "SPLIT" || parseAmount(cash) + parseAmount(upi) > 0 || accountId !== "";
  const owes = due > 0 && isShared;
  const isTyped = !accountId && (props.customerName !== "" || props.customerPhone !== "");
  // While a khata is searched or chosen it says who owes; the room belongs to the bill and to the list.
  const isFromKhata = owes && props.accounts.length > 0 && !isTyped && !isNewAccount && !props.asked;
  const missing = useMissingDebtor(due > 0 ? props.asked : 0, { name: props.customerName, phone: props.customerPhone });
  return (
    <div className={body.fields}>
      {!isFromKhata && (
        <>
          <TextInput
            {...missing.name}
            aria-label="Customer name"
            placeholder="Customer name"
            autoComplete="off"
            autoFocus={isNewAccount}
            value={props.customerName}
            onChange={(event) => set({ customerName: event.currentTarget.value, accountId: "" })}
          />
          <TextInput
            {...missing.phone}
            aria-label="Mobile"
            placeholder="Mobile"
            type="tel"
            autoComplete="off"
            value={props.customerPhone}
            onChange={(event) => set({ customerPhone: event.currentTarget.value, accountId: "" })}
          />
        </>
      )}
      <MoneyField
        prefix="Discount ₹"
        ariaLabel="Discount"
        value={props.discount}
        onChange={(discount) => set({ discount })}
      />
      <SwitchField framed label={props.gstLabel} checked={props.isGstOn} onChange={(isGstOn) => set({ isGstOn })} />
      <div className={body.modes}>
        <PayModes
          modes={["CASH", "UPI", "SPLIT", "UDHAAR"]}
          value={mode}
          onChange={(next) => set({ mode: next, isNewAccount: false })}
        />
      </div>
      {mode === "SPLIT" && (
        <div className={body.wide}>
          <SplitFields
            givesChange
            whole={Number.isInteger(total)}
            total={total}
            cash={cash}
            upi={upi}
            onChange={(nextCash, nextUpi) => set({ cash: nextCash, upi: nextUpi })}
          />
        </div>
      )}
      {owes && (
        <div className={body.wide}>
          <UdhaarFields
            accounts={props.accounts}
            query={props.accountSearch}
            onQuery={(accountSearch) => set({ accountSearch })}
            selectedId={accountId}
            onPick={props.onPickAccount}
            name={props.customerName}
            phone={props.customerPhone}
            due={due}
            onNew={isFromKhata && !accountId ? () => set({ isNewAccount: true }) : undefined}
            texts={{ title: "Kiske khate mein?", addNew: "+ Naya khata" }}
          />
          {accountId && (
            <Button variant="subtle" color="accent" onClick={() => props.onNavigateToKhata(accountId)}>
              Khata dekhein
            </Button>
          )}
        </div>
      )}
    </div>
  );
});
