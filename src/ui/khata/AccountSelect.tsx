import { Select } from "@mantine/core";
import { formatInr } from "../../shared/money.ts";
import type { KhataAccount } from "./khataAccounts.ts";

interface AccountSelectProps<A extends KhataAccount> {
  accounts: readonly A[];
  value: string;
  onChange(account: A | undefined): void;
  label: string;
  /** The first, empty entry: "-- New / Select Udhaar Khata --". */
  placeholder?: string;
  /** "<name> (<phone>) — Kul Udhaar: ₹<due>" when not given. */
  textOf?(account: A): string;
  required?: boolean;
  /** The first thing that a dialog asks for. */
  "data-autofocus"?: boolean | undefined;
}

/** One khata account out of a list that can be searched by typing. */
export function AccountSelect<A extends KhataAccount>(props: AccountSelectProps<A>) {
  const { accounts, value, onChange, textOf = dueText, ...field } = props;
  return (
    <Select
      {...field}
      searchable
      clearable={!props.required}
      // On a phone the open list would lie over the question that it answers.
      openOnFocus={!props["data-autofocus"]}
      limit={50}
      nothingFoundMessage="No such customer"
      data={accounts.map((account) => ({ value: account.id, label: textOf(account) }))}
      value={value || null}
      onChange={(id) => onChange(accounts.find((account) => account.id === id))}
    />
  );
}

const dueText = (account: KhataAccount): string =>
  `${account.name} (${account.phone}) — Kul Udhaar: ${formatInr(account.totalUdhaar)}`;
