/** Suppliers as a spreadsheet opens them, and a list of suppliers taken over from one. */
import { type CsvColumn, csvTable, plain, readCsv, words } from "../../shared/csv.ts";
import { isValidMobileNumber } from "../../shared/phones.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { logged } from "./supplierBooks.ts";
import { createSupplier, note, querySuppliers } from "./suppliers.ts";
import type { Supplier, SupplierActor, SupplierImportResult, SupplierImportRow, SupplierQuery } from "./types.ts";

/**
 * Amounts go through plain and everything else through words. The layout differs from
 * supplierImportColumns: the fourth cell here is the supplier type, while in an import it is the
 * mobile number.
 */
const directory: readonly CsvColumn<Supplier>[] = [
  words("Supplier Code", ({ supplierCode }) => supplierCode),
  words("Supplier Name", ({ name }) => name),
  words("Company Name", ({ companyName }) => companyName),
  words("Supplier Type", ({ supplierType }) => supplierType),
  words("Group", ({ groupName }) => groupName),
  words("Mobile", ({ mobile }) => mobile),
  words("Email", ({ email }) => email),
  words("Contact Person", ({ contactPerson }) => contactPerson),
  words("City", ({ city }) => city),
  words("State", ({ state }) => state),
  words("GSTIN", ({ gstin }) => gstin),
  words("Tax Reg Type", ({ taxRegistrationType }) => taxRegistrationType),
  plain("Credit Limit", ({ creditLimit }) => creditLimit),
  plain("Credit Days", ({ creditDays }) => creditDays),
  plain("Total Payable", ({ totalPayable }) => totalPayable),
  plain("Total Advance", ({ totalAdvance }) => totalAdvance),
  plain("Net Outstanding", ({ netOutstanding }) => netOutstanding),
  words("Status", ({ status }) => status),
];

export function exportSupplierDirectoryCsv(
  businessId: string,
  actor: SupplierActor,
  filter: SupplierQuery,
  all?: readonly Supplier[],
): { success: true; csvContent: string } | Refusal {
  // The query below takes its business from the filter, but the log entry goes under businessId.
  // Unless both agree, one business's suppliers could be exported and noted in another's log.
  if (filter.businessId !== businessId)
    return refused("PERMISSION_DENIED", "Unauthorized: Cannot export data from another tenant.");
  // The limit comes after the spread, so a caller's page size of, say, 50 gives way to 10,000. The
  // other filter fields stay as they are.
  const { suppliers } = querySuppliers({ ...filter, limit: 10_000 }, all);
  const details = `Exported ${suppliers.length} supplier records to CSV format.`;
  note(businessId, logged(businessId, actor, ["SUPPLIER_EXPORTED", "_exp"], details));
  return { success: true, csvContent: csvTable(directory, suppliers) };
}

/** The columns of a list to be taken over, as its first line names them. */
export const supplierImportColumns = [
  "Name",
  "Company",
  "SupplierType",
  "Mobile",
  "Email",
  "GSTIN",
  "CreditLimit",
  "CreditDays",
  "OpeningBalance",
  "BalanceType",
] as const;

/**
 * Reads what people paste: from a spreadsheet, with grouped amounts and types in any case. A line that would shift its
 * columns carries its fault instead, so that no amount lands in the wrong place.
 */
export function readSupplierImportCsv(text: string, groupId?: string): SupplierImportRow[] {
  // Trimming comes first so that a cell of mere spaces counts as empty in the check for surplus
  // cells.
  const lines = readCsv(text).map((cells) => cells.map((cell) => cell.trim()));
  const [first = []] = lines;
  // Who forgets the line with the names of the columns must not lose the first supplier.
  const hasHeader = !isValidMobileNumber(first[3]);
  return lines.slice(hasHeader ? 1 : 0).map((cells) => {
    // Cells are taken by position and the header's names are not consulted, so this order must
    // match supplierImportColumns. Cells missing at the end stay undefined, except that name and
    // mobile become empty text.
    const [name = "", companyName, supplierType, mobile = "", email, gstin, limit, days, opening, type] = cells;
    const row = { name, companyName, supplierType, mobile, email, gstin, groupId };
    // An unquoted 2,00,000 falls into three cells, so a full line of ten becomes twelve and its
    // last cells are surplus. Empty cells after the tenth do no harm.
    const surplus = cells.slice(supplierImportColumns.length).some(Boolean);
    if (surplus) return { ...row, fault: `Too many cells. Put amounts such as "2,00,000" into double quotes.` };
    return { ...row, creditLimit: limit, creditDays: days, openingBalance: opening, openingBalanceType: type };
  });
}

/**
 * Empty, missing and zero amounts pass. "₹2,00,000" is tested as 200000 and passes, while "12k"
 * gives NaN and fails. This only tests; the row keeps the amount as typed.
 */
const isAmount = (typed: string | number | undefined): boolean =>
  !typed || !Number.isNaN(Number(String(typed).replace(/[₹,\s]/g, "")));

/**
 * Returns the first fault found, or undefined for a row that may be tried. A fault from reading
 * the text comes before those found here. An unread amount is never empty, since isAmount lets
 * empty ones pass, so testing it for truth is enough.
 */
function faultOf(row: SupplierImportRow): string | undefined {
  const { creditLimit, creditDays, openingBalance, supplierType, openingBalanceType } = row;
  const unread = [creditLimit, creditDays, openingBalance].find((typed) => !isAmount(typed));
  if (row.fault || unread) return row.fault ?? `"${unread}" is no number.`;
  if (!/^(business|individual)?$/i.test(supplierType ?? "")) {
    return `Supplier type "${supplierType}" is neither BUSINESS nor INDIVIDUAL.`;
  }
  return /^(payable|advance)?$/i.test(openingBalanceType ?? "")
    ? undefined
    : `Balance type "${openingBalanceType}" is neither PAYABLE nor ADVANCE.`;
}

/** Takes over each supplier that it can, and says of every other one why not. */
export function importSuppliers(
  businessId: string,
  actor: SupplierActor,
  rows: readonly SupplierImportRow[],
): SupplierImportResult {
  const errors: string[] = [];
  for (const [at, row] of rows.entries()) {
    // The reading fault is kept out of what createSupplier receives, and both types are taken out
    // to be put back in capitals.
    const { fault: _, supplierType, openingBalanceType, ...details } = row;
    const fault = faultOf(row);
    // A refused row does not stop those after it. Since faultOf has turned away unknown types, the
    // fallbacks BUSINESS and PAYABLE only meet empty cells or those same words in another case.
    const outcome = fault
      ? refused("INVALID", fault)
      : createSupplier(businessId, actor, {
          ...details,
          supplierType: supplierType?.toUpperCase() === "INDIVIDUAL" ? "INDIVIDUAL" : "BUSINESS",
          groupId: details.groupId || "grp_sup_demo_mfr",
          openingBalanceType: openingBalanceType?.toUpperCase() === "ADVANCE" ? "ADVANCE" : "PAYABLE",
        });
    // Rows count from 1 without the header, so "Row 1" is the second line of a text that has one.
    if (!outcome.success) errors.push(`Row ${at + 1} (${row.name || "Unnamed"}): ${outcome.error}`);
  }
  // Each row adds at most one error, which is what makes the subtraction right: 5 rows with 2
  // errors are 3 imported.
  const importedCount = rows.length - errors.length;
  if (importedCount > 0) {
    const details = `Imported ${importedCount} supplier records from CSV (${errors.length} failed).`;
    note(businessId, logged(businessId, actor, ["SUPPLIER_IMPORTED", "_imp"], details));
  }
  // One imported supplier is enough for success, even beside errors. An empty list gives false
  // with no errors, and nothing is logged.
  return { success: importedCount > 0, importedCount, errors };
}
