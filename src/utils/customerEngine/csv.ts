/** Customers and their khatas as a spreadsheet opens them. */
import { type CsvColumn, csvTable, plain, words } from "../../shared/csv.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { withBalances } from "../parties/khata.ts";
import { register } from "./customerBooks.ts";
import { getCustomerLedger } from "./ledger.ts";
import type { Customer, CustomerLedgerEntry } from "./types.ts";

const directory: readonly CsvColumn<Customer>[] = [
  words("Customer Code", ({ customerCode }) => customerCode),
  words("Customer Name", ({ name }) => name),
  words("Company Name", ({ companyName }) => companyName),
  words("Customer Type", ({ customerType }) => customerType),
  words("Group", ({ groupName }) => groupName),
  words("Mobile", ({ mobile }) => mobile),
  words("Email", ({ email }) => email),
  words("GSTIN", ({ gstin }) => gstin),
  plain("Credit Limit", ({ creditLimit }) => creditLimit),
  plain("Credit Days", ({ creditDays }) => creditDays),
  plain("Opening Balance", ({ openingBalance }) => openingBalance),
  plain("Receivable", ({ totalReceivable }) => totalReceivable),
  plain("Advance", ({ totalAdvance }) => totalAdvance),
  plain("Net Outstanding", ({ netOutstanding }) => netOutstanding),
  words("Status", ({ status }) => status),
];

export const exportCustomerDirectoryCsv = (
  businessId: string,
  all: readonly Customer[] = register.all(businessId),
): string =>
  csvTable(
    directory,
    all.filter(({ status }) => status !== "ARCHIVED"),
  );

const ledger: readonly CsvColumn<CustomerLedgerEntry>[] = [
  words("Entry Date", ({ entryDate }) => toLocalDateKey(entryDate)),
  words("Reference ID", ({ referenceId }) => referenceId),
  words("Entry Type", ({ entryType }) => entryType),
  words("Description", ({ description }) => description),
  plain("Debit (₹)", ({ debit }) => debit),
  plain("Credit (₹)", ({ credit }) => credit),
  plain("Running Balance (₹)", ({ runningBalance }) => runningBalance),
  words("Created By", ({ createdByUserName }) => createdByUserName),
];

export const exportCustomerLedgerCsv = (
  businessId: string,
  customerId: string,
  entries: readonly CustomerLedgerEntry[] = getCustomerLedger(businessId, customerId),
): string => csvTable(ledger, withBalances(entries, "debit"));
