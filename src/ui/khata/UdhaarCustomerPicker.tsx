import { TextInput } from "@mantine/core";
import { useMemo, useState } from "react";
import { formatInr } from "../../shared/money.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import formStyles from "../kit/fields/Form.module.css";
import { Chips } from "../kit/lists/Chips.tsx";
import { AccountSelect } from "./AccountSelect.tsx";
import { balanceOf, type KhataAccount } from "./khataAccounts.ts";

interface UdhaarCustomerPickerProps {
  /** Who is offered first: the tables' own guests, or the counter's customers. */
  mode: "RESTAURANT" | "RETAIL";
  businessId: string;
  selectedCustomerId: string;
  /** What the host holds for somebody without an account. */
  customerName: string;
  customerPhone: string;
  udhaarBalanceAmount: number;
  /** How the bill was paid before this correction. */
  previousModeLabel?: string;
  /** An empty id: no registered account. */
  onSelectExisting(account: { id: string; name: string; phone: string }): void;
  onChangeName(text: string): void;
  onChangePhone(text: string): void;
}

type Choice = "EXISTING" | "NEW";

/** Whose khata takes the unpaid part of a bill that is being corrected. It only tells its host; it opens no account. */
export function UdhaarCustomerPicker(props: UdhaarCustomerPickerProps) {
  const { mode, businessId, selectedCustomerId, customerName, customerPhone, previousModeLabel } = props;
  const accounts = useMemo(
    (): readonly KhataAccount[] =>
      (mode === "RESTAURANT" ? RestaurantOmniEngine : DukanStoreEngine).getKhataHolders(businessId),
    [mode, businessId],
  );
  const [choice, setChoice] = useState<Choice>(selectedCustomerId ? "EXISTING" : "NEW");
  const isExisting = choice === "EXISTING" && accounts.length > 0;
  const due = formatInr(Math.max(0, props.udhaarBalanceAmount));

  const choose = (next: Choice) => {
    setChoice(next);
    // The host forgets the account and keeps what was typed.
    if (next === "NEW") props.onSelectExisting({ id: "", name: customerName, phone: customerPhone });
  };
  return (
    <section className={formStyles.form} aria-label="Udhaar customer">
      <div className={formStyles.head}>
        <b>Udhaari Khata Account (Balance Due: {due})</b>
        {accounts.length > 0 && (
          <Chips<Choice>
            label="Khata account"
            items={[
              { value: "EXISTING", label: `Existing Customer (${accounts.length})` },
              { value: "NEW", label: "New Khata" },
            ]}
            value={choice}
            onChange={choose}
          />
        )}
      </div>
      {previousModeLabel && previousModeLabel !== "UDHAAR" && (
        <p className={formStyles.advice}>
          Switching from <b>{previousModeLabel}</b> automatically reverses previous {previousModeLabel} entry & posts{" "}
          {due} to Customer Udhaari Khata.
        </p>
      )}
      {isExisting ? (
        <AccountSelect
          required
          accounts={accounts}
          value={selectedCustomerId}
          label="Select Registered Udhaari Customer *"
          placeholder="-- Choose Udhaari Customer --"
          textOf={(account) => `${account.name} (${account.phone}) · Current Due ${formatInr(balanceOf(account))}`}
          onChange={(account) =>
            account && props.onSelectExisting({ id: account.id, name: account.name, phone: account.phone })
          }
        />
      ) : (
        <div className={formStyles.pair}>
          <TextInput
            label="Customer Name (New Khata)"
            withAsterisk
            placeholder="Ramesh Sharma"
            value={customerName}
            onChange={(event) => props.onChangeName(event.currentTarget.value)}
          />
          <TextInput
            label="Mobile Number (Deduplicated)"
            withAsterisk
            type="tel"
            inputMode="tel"
            placeholder="10-digit mobile"
            value={customerPhone}
            onChange={(event) => props.onChangePhone(event.currentTarget.value)}
          />
        </div>
      )}
    </section>
  );
}

/** Whose bill it is: while a part is unpaid somebody's khata, else a name and a number. */
export const BillCustomer = (props: UdhaarCustomerPickerProps) =>
  props.udhaarBalanceAmount > 0 ? (
    <UdhaarCustomerPicker {...props} />
  ) : (
    <div className={formStyles.pair}>
      <TextInput
        label="Customer Name"
        value={props.customerName}
        onChange={(event) => props.onChangeName(event.currentTarget.value)}
      />
      <TextInput
        label="Mobile Number"
        type="tel"
        inputMode="tel"
        value={props.customerPhone}
        onChange={(event) => props.onChangePhone(event.currentTarget.value)}
      />
    </div>
  );
