/** What a new shop's expense book begins with, and the vouchers of a demonstration business. */
import { calculateExpenseTotals } from "./totals.ts";
import type { ExpenseAuditLog, ExpenseCategory, ExpenseDraft, ExpenseTotalsInput, RecurringExpense } from "./types.ts";

type Row = [name: string, code: string, description: string, color: string, icon: string];
const rows: Row[] = [
  ["Rent & Lease", "RENT", "Shop, godown and machine rent", "#4F46E5", "Building2"],
  ["Electricity & Power", "UTILITIES", "Electricity, generator, gas and water", "#D97706", "Zap"],
  ["Internet & Telecom", "TELECOM", "Internet, phone and software", "#0284C7", "Wifi"],
  ["Salaries & Wages", "SALARIES", "Staff pay, advances and bonus", "#15803D", "Users"],
  ["Repairs & Maintenance", "MAINTENANCE", "Repairs of shop and machines", "#92400E", "Wrench"],
  ["Transport & Freight", "TRANSPORT", "Delivery, fuel and loading", "#0369A1", "Truck"],
  ["Marketing & Advertising", "MARKETING", "Advertising, boards and leaflets", "#B91C1C", "Megaphone"],
  ["Packing & Supplies", "SUPPLIES", "Bags, boxes, paper rolls and cleaning", "#55545F", "Package"],
  ["Bank & Payment Charges", "BANK_CHARGES", "Bank fees, card and UPI charges", "#3730A3", "Landmark"],
  ["Professional & Legal Fees", "PROFESSIONAL", "Accountant, lawyer and licences", "#6F6E7C", "Scale"],
  ["Miscellaneous", "MISC", "Everything else", "#403F4A", "Folder"],
];
export const DEFAULT_EXPENSE_CATEGORIES = rows.map(([name, code, description, color, icon]) => ({
  name,
  code,
  description,
  color,
  icon,
}));

const begun = "2026-08-01T08:00:00.000Z";

/** `idOf` gets the position, from 1. The same for every window of a shop that has stored no book yet. */
export const defaultCategories = (
  businessId: string,
  idOf = (position: number) => `exp_cat_${businessId}_${position}_${Date.parse(begun)}`,
  now = begun,
): ExpenseCategory[] =>
  DEFAULT_EXPENSE_CATEGORIES.map((row, at) => ({
    id: idOf(at + 1),
    businessId,
    ...row,
    isSystemDefault: true,
    status: "ACTIVE",
    createdAt: now,
    updatedAt: now,
  }));

const delhi = "biz_delhi_retail_01";
const owner = { createdByUserId: "usr_demo_owner_01", createdByUserName: "Demo Owner" };
const short: Readonly<Record<string, string>> = { [delhi]: "delhi", biz_sample_sweets: "sweets" };

export const initialCategories = (businessId: string): ExpenseCategory[] =>
  short[businessId]
    ? defaultCategories(businessId, (position) => `exp_cat_${short[businessId]}_${position}`)
    : defaultCategories(businessId);

type Sample = Pick<
  ExpenseDraft,
  "title" | "categoryId" | "categoryName" | "payee" | "expenseDate" | "dueDate" | "paymentMethod" | "createdAt"
> &
  Partial<ExpenseDraft>;
const sample = (number: number, terms: ExpenseTotalsInput, voucher: Sample): ExpenseDraft => ({
  id: `exp_draft_delhi_00${number}`,
  businessId: delhi,
  expenseNumber: `EXP-00000${number}`,
  status: "DRAFT",
  ...calculateExpenseTotals({ ...terms, paymentMethod: voucher.paymentMethod }),
  attachments: [],
  ...owner,
  updatedAt: voucher.createdAt,
  ...voucher,
});

const rent: RecurringExpense = {
  id: "rec_rent_01",
  businessId: delhi,
  title: "Monthly shop rent",
  categoryId: "exp_cat_delhi_1",
  categoryName: "Rent & Lease",
  estimatedAmount: 53100,
  frequency: "MONTHLY",
  startDate: "2026-08-01",
  nextDueDate: "2026-09-01",
  status: "ACTIVE",
  isActive: true,
  autoGenerate: false,
  generationCount: 0,
  paymentMethod: "BANK_TRANSFER",
  createdAt: "2026-08-01T09:30:00.000Z",
  updatedAt: "2026-08-01T09:30:00.000Z",
};

export const INITIAL_EXPENSE_DRAFTS: readonly ExpenseDraft[] = [
  sample(
    1,
    { grossAmount: 45000, taxRate: 18 },
    {
      title: "Shop rent August",
      referenceNumber: "RENT-AUG-26",
      categoryId: "exp_cat_delhi_1",
      categoryName: "Rent & Lease",
      payee: {
        payeeName: "Sample Landlord",
        companyName: "Sample Properties",
        mobile: "9800000001",
        email: "rent@example.in",
        gstin: "07AAAAA0000A1Z5",
        address: "12 Sample Road, Delhi",
        state: "Delhi",
        isExistingSupplier: false,
      },
      expenseDate: "2026-08-01",
      dueDate: "2026-08-05",
      paymentMethod: "BANK_TRANSFER",
      paymentReference: "NEFT-SAMPLE-0801",
      attachments: [
        {
          id: "att_rent_01",
          businessId: delhi,
          expenseId: "exp_draft_delhi_001",
          fileName: "rent-invoice-august.pdf",
          fileType: "application/pdf",
          fileSize: 245_000,
          fileUrl: "blob:mock/secure/rent-invoice-august.pdf",
          documentType: "INVOICE",
          uploadedAt: "2026-08-01T09:30:00.000Z",
          uploadedByUserId: owner.createdByUserId,
        },
      ],
      internalNotes: "Rent is due until the 5th of each month.",
      paymentNotes: "Paid by bank transfer.",
      vendorNotes: "Receipt is asked for.",
      recurringConfig: rent,
      createdAt: "2026-08-01T09:30:00.000Z",
    },
  ),
  sample(
    2,
    { grossAmount: 14250, isTaxExempt: true, paidAmount: 5000 },
    {
      title: "Electricity bill of the shop's meter",
      referenceNumber: "METER-0042",
      categoryId: "exp_cat_delhi_2",
      categoryName: "Electricity & Power",
      payee: { payeeName: "Sample Power Supply", state: "Delhi", isExistingSupplier: false },
      expenseDate: "2026-08-10",
      dueDate: "2026-08-20",
      paymentMethod: "UPI",
      paymentReference: "UPI-SAMPLE-0810",
      paymentNotes: "Paid in part; the rest before the due date.",
      createdAt: "2026-08-10T11:15:00.000Z",
    },
  ),
  sample(
    3,
    { grossAmount: 10000, discountType: "PERCENTAGE", discountValue: 10, taxRate: 18, isInterState: true },
    {
      title: "Online advertising",
      referenceNumber: "AD-0812",
      categoryId: "exp_cat_delhi_7",
      categoryName: "Marketing & Advertising",
      payee: { payeeName: "Sample Advertising", state: "Maharashtra", isExistingSupplier: false },
      expenseDate: "2026-08-12",
      dueDate: "2026-08-15",
      paymentMethod: "CREDIT",
      createdAt: "2026-08-12T14:00:00.000Z",
    },
  ),
];

export const INITIAL_RECURRING_EXPENSES: readonly RecurringExpense[] = [
  {
    id: "rec_exp_001",
    businessId: delhi,
    title: "Internet leased line",
    templateName: "Internet leased line",
    categoryId: "exp_cat_delhi_3",
    categoryName: "Internet & Telecom",
    estimatedAmount: 2360,
    amount: 2360,
    grossAmount: 2000,
    discountType: "FIXED",
    discountValue: 0,
    taxRate: 18,
    isTaxExempt: false,
    isZeroRated: false,
    isInterState: false,
    frequency: "MONTHLY",
    startDate: "2026-08-01",
    nextDueDate: "2026-09-01",
    anchorDay: 1,
    status: "ACTIVE",
    isActive: true,
    autoGenerate: false,
    generationCount: 0,
    paymentMethod: "UPI",
    notes: "The line of the billing counter.",
    ...owner,
    createdAt: "2026-08-01T10:00:00.000Z",
    updatedAt: "2026-08-01T10:00:00.000Z",
  },
];

export const INITIAL_EXPENSE_AUDIT_LOGS: readonly ExpenseAuditLog[] = INITIAL_EXPENSE_DRAFTS.slice(0, 2).map(
  ({ id, expenseNumber, title, grandTotal, createdAt }, at) => ({
    id: `aud_exp_00${at + 1}`,
    timestamp: createdAt,
    businessId: delhi,
    expenseId: id,
    expenseNumber,
    action: "EXPENSE_DRAFT_CREATED",
    actorUserId: owner.createdByUserId,
    actorUserName: owner.createdByUserName,
    details: `Created draft "${title}" (${expenseNumber}) for ₹${grandTotal}`,
  }),
);
