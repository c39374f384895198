/** Bill numbers run on without a gap, and none is given twice. */
import type { DukanState, QuickBill, UdhaarAccount } from "./types.ts";

const usualPrefix = "BILL-";

/** A prefix such as "2026" must not run into the number. */
const numberOf = (sequence: number, prefix: string): string => `${prefix.replace(/\d$/, "$&-")}${1000 + sequence}`;

/** The register draws its numbers by the clock, and they count for nothing here. */
export const sequenceOf = ({ billNumber, invoiceNumber }: QuickBill): number =>
  invoiceNumber === billNumber ? 0 : Number(/(?:^|\D)(\d{1,9})$/.exec(billNumber)?.[1] ?? 0) - 1000;

/** The next number, begun as the shop wants it, and the sequence it stands for. Numbers of deleted bills are not used again. */
export function nextBillNumber(
  { lastBillSequence, bills }: DukanState,
  prefix = "",
): [billNumber: string, sequence: number] {
  // The newest bills are asked too: restored books may count less than they hold.
  const sequence = Math.max(lastBillSequence || bills.length, ...bills.slice(0, 50).map(sequenceOf)) + 1;
  return [numberOf(sequence, prefix.trim() || usualPrefix), sequence];
}

/**
 * Two windows that have not heard of each other yet give the same numbers. The bills of the one that saves later take
 * the next ones; a slip is printed only after that. A window that still has the old number may go on with the bill, and
 * finds it again under the one that was saved.
 */
export function withOwnNumbers(joined: DukanState, saved: DukanState): DukanState {
  const known = numbersIn(saved);
  const isWrong = ({ id, billNumber }: QuickBill) => known.get(id) !== billNumber;
  // One that was deleted at once may be restored.
  const wrong = [...joined.bills, ...binnedBills(joined)].filter(isWrong).reverse();
  if (wrong.length === 0) return joined;
  const taken = new Map(Array.from(known, ([id, billNumber]) => [billNumber, id]));
  return wrong.reduce((books, bill) => {
    const savedAs = known.get(bill.id);
    if (savedAs) return renumbered(books, bill, savedAs);
    if (!taken.has(bill.billNumber)) return books;
    const [billNumber, lastBillSequence] = nextBillNumber(books, bill.billNumber.replace(/\d+$/, ""));
    return { ...renumbered(books, bill, billNumber), lastBillSequence };
  }, joined);
}

const binnedBills = ({ recycleBin }: DukanState): QuickBill[] =>
  recycleBin.flatMap(({ originalType, payload }) => (originalType === "BILL" && payload ? [payload as QuickBill] : []));

const numbersIn = (books: DukanState): Map<string, string> =>
  new Map([...binnedBills(books), ...books.bills].map(({ id, billNumber }) => [id, billNumber]));

function renumbered(books: DukanState, bill: QuickBill, billNumber: string): DukanState {
  const inKhata = (account: UdhaarAccount): UdhaarAccount => {
    const rename = (text: string) => text.replace(bill.billNumber, billNumber);
    const isOfBill = ({ dateIso, billNumber: number }: { dateIso: string; billNumber: string }) =>
      dateIso === bill.createdAt && number === bill.billNumber;
    return {
      ...account,
      billItemNote: account.udhaarGivenAt === bill.createdAt ? rename(account.billItemNote) : account.billItemNote,
      billHistory: account.billHistory.map((record) =>
        isOfBill(record) ? { ...record, billNumber, note: rename(record.note) } : record,
      ),
    };
  };
  return {
    ...books,
    bills: books.bills.map((one) => (one.id === bill.id ? { ...one, billNumber } : one)),
    recycleBin: books.recycleBin.map((one) =>
      one.originalId === bill.id
        ? { ...one, title: one.title.replace(bill.billNumber, billNumber), payload: { ...bill, billNumber } }
        : one,
    ),
    customers: books.customers.map((account) =>
      account.id === bill.khataPosting?.accountId ? inKhata(account) : account,
    ),
  };
}
