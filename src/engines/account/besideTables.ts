/**
 * A restaurant's counter has a book, too. What stands there and in no book of the tables: quick bills, petty expenses that
 * paid neither staff nor vendors, and repayments of credit that the counter gave itself.
 */
import { oncePerVersions } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import { type DukanState, DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine, type RestaurantOmniState } from "../../utils/restaurantOmniEngine/index.ts";
import { book as vendorKhata } from "../rawMaterials/vendorKhataBook.ts";
import { readPayroll } from "../staff/payrollBook.ts";

type Paid = readonly { createdAt: string }[];

const own = oncePerVersions(
  (
    books: DukanState,
    khataEntries: NonNullable<RestaurantOmniState["khataEntries"]>,
    wages: Paid,
    vendors: Paid,
  ): DukanState => {
    const atTables = new Map(khataEntries.map(({ id, paid }) => [id, paid]));
    const paidAt = {
      STAFF_SALARY: new Set(wages.map(({ createdAt }) => createdAt)),
      SAMAN_PURCHASE: new Set(vendors.map(({ createdAt }) => createdAt)),
    };
    return {
      ...books,
      expenses: books.expenses.filter(
        ({ category, createdAt }) => !paidAt[category as keyof typeof paidAt]?.has(createdAt),
      ),
      udhaarPayments: books.udhaarPayments.flatMap((payment) => {
        const amountPaid = roundPaise(payment.amountPaid - (atTables.get(`rec_${payment.id}`) ?? 0));
        return amountPaid > 0 ? { ...payment, amountPaid } : [];
      }),
      lateChanges: (books.lateChanges ?? []).filter(({ recordId }) => !atTables.has(`rec_${recordId}`)),
    };
  },
);
const none: never[] = [];

export const counterBesideTables = (businessId: string): DukanState =>
  own(
    DukanStoreEngine.getState(businessId),
    RestaurantOmniEngine.getState(businessId).khataEntries ?? none,
    readPayroll(businessId).payments,
    vendorKhata.read(businessId).payments,
  );

/** By what it has written down: a kirana has neither tables' bills nor kitchen expenses. */
export function isRestaurant(businessId: string): boolean {
  const { bills, kitchenExpenses } = RestaurantOmniEngine.getState(businessId);
  return bills.length > 0 || kitchenExpenses.length > 0;
}
