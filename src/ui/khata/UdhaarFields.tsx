import { Button } from "@mantine/core";
import { useMemo } from "react";
import { mayOwe } from "../../shared/bill.ts";
import { findAccount } from "../../shared/khata.ts";
import { formatInr, roundPaise } from "../../shared/money.ts";
import { SearchBox } from "../kit/fields/SearchBox.tsx";
import { balanceOf, findAccounts, type KhataAccount, phoneOrNone } from "./khataAccounts.ts";
import styles from "./UdhaarFields.module.css";

interface UdhaarFieldsProps {
  accounts: readonly KhataAccount[];
  query: string;
  onQuery(text: string): void;
  /** Chosen by a tap and by nothing else. */
  selectedId: string;
  /** Given with the account, or with nothing when the choice is taken back. */
  onPick(account: KhataAccount | null): void;
  /** What the screen's own fields hold for somebody without an account. */
  name?: string;
  phone?: string;
  /** The part of this bill that goes on credit. */
  due: number;
  /** Opens the form for a new account, or empties the choice. */
  onNew?(): void;
  texts?: {
    title?: string;
    addNew?: string;
    search?: string;
    /** The whole line about the chosen account, in the screen's own words. */
    chosen?(account: KhataAccount, due: number): string;
  };
}

const mostShown = 40;

/** Whose khata takes the unpaid part of a bill, and what that person will owe then. */
export function UdhaarFields(props: UdhaarFieldsProps) {
  const { accounts, query, due, name = "", phone = "", texts = {} } = props;
  const selected = accounts.find((account) => account.id === props.selectedId);
  const isNamed = mayOwe.atCounter({ name, phone });
  // Typed instead of picked, the bill goes to the same account.
  const known = useMemo(
    () => (isNamed ? findAccount(accounts, { name, phone }) : undefined),
    [accounts, isNamed, name, phone],
  );
  return (
    <section className={styles.fields} aria-label="Udhaar customer">
      <div className={styles.head}>
        <span>{texts.title ?? "Select Existing Udhaar Customer or Add New *"}</span>
        {props.onNew && (
          <button type="button" className={styles.link} onClick={props.onNew}>
            {texts.addNew ?? "+ Create New Udhaar Customer"}
          </button>
        )}
      </div>
      {selected ? (
        <div className={styles.chosen}>
          <div className={styles.words}>
            {texts.chosen?.(selected, due) ?? (
              <>
                <b>
                  Selected: <span translate="no">{selected.name}</span> ({phoneOrNone(selected.phone)})
                </b>
                <BalanceLine before={balanceOf(selected)} due={due} />
              </>
            )}
          </div>
          <Button variant="subtle" color="accent" onClick={() => props.onPick(null)}>
            Change
          </Button>
        </div>
      ) : (
        <>
          {accounts.length > 0 && (
            <SearchBox
              value={query}
              placeholder={texts.search ?? "Search existing customer by Name or Mobile..."}
              onChange={props.onQuery}
            />
          )}
          {isNamed && (
            <p className={styles.fresh}>
              {known ? "Khata" : "New khata"}: <b translate="no">{known?.name ?? name.trim()}</b> ({phoneOrNone(phone)})
              · <BalanceLine before={known ? balanceOf(known) : 0} due={due} />
            </p>
          )}
          {(accounts.length > 0 || !isNamed) && <AccountList {...props} />}
        </>
      )}
    </section>
  );
}

function AccountList({ accounts, query, onPick, onNew, texts }: UdhaarFieldsProps) {
  const found = findAccounts(accounts, query);
  const create = texts?.addNew ?? "+ Create New Udhaar Customer";
  if (!accounts.length) {
    return (
      <p className={styles.none}>
        {`Enter Customer Name & 10-digit Mobile above${onNew ? ` or click ${create}` : ""}.`}
      </p>
    );
  }
  if (!found.length) {
    return (
      <p className={styles.none}>
        No customer matched "{query.trim()}". {onNew ? `Click ${create} or enter` : "Enter"} Name & Mobile above.
      </p>
    );
  }
  return (
    <ul className={styles.list}>
      {found.slice(0, mostShown).map((account) => (
        <li key={account.id}>
          <button type="button" className={styles.account} onClick={() => onPick(account)}>
            <span className={styles.words}>
              <b translate="no">{account.name}</b>
              {account.accountTag && ` (${account.accountTag})`}
              <small>{phoneOrNone(account.phone)}</small>
            </span>
            <span className={styles.due} data-due={account.totalUdhaar > 0 || undefined}>
              Baaki: {formatInr(balanceOf(account))}
            </span>
          </button>
        </li>
      ))}
      {found.length > mostShown && (
        <li className={styles.none}>{found.length - mostShown} more. Type a name or mobile to find them.</li>
      )}
    </ul>
  );
}

/** "Purana Baaki: ₹2,400 + Naya Bill: ₹156 = Naya Kul Udhaar: ₹2,556" */
function BalanceLine({ before, due }: { before: number; due: number }) {
  return (
    <span className={styles.balance}>
      Purana Baaki: {formatInr(before)} + Naya Bill: {formatInr(due)} ={" "}
      <b>Naya Kul Udhaar: {formatInr(roundPaise(before + due))}</b>
    </span>
  );
}
