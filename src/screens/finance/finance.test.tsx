import { render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test } from "vitest";
import { expenseEngine } from "../../engines/expenses/index.ts";
import { supplierEngine } from "../../engines/suppliers/index.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { describeIndustry, IndustryContext } from "../../ui/page/useIndustry.ts";
import type { ViewProps } from "../../ui/page/view.ts";
import { followDrawerEntry } from "../../ui/shop/followDrawerEntry.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { businessSummary } from "./expenses/businessSummary.ts";
import ExpenseManagerScreen from "./expenses/ExpenseManagerScreen.tsx";

const shop = "shop_finance_screens";
const view = {
  businessId: shop,
  actor: { id: "u1", name: "Asha", role: "CLIENT_ADMIN" },
} as ViewProps<"finance-expenses">;

test("money taken from the drawer is one expense, in the drawer and among the vouchers", async () => {
  const user = userEvent.setup();
  DukanStoreEngine.setActiveTenant(shop);
  const before = DukanStoreEngine.getState(shop);
  render(
    <KitProvider>
      <ExpenseManagerScreen {...view} />
    </KitProvider>,
  );
  await user.click(screen.getByRole("button", { name: "Kharcha" }));
  await user.type(await screen.findByLabelText(/^Amount/), "99.5");
  await user.click(screen.getByRole("button", { name: "Save Kharcha" }));
  await waitFor(() => expect(DukanStoreEngine.getState(shop).expenses).toHaveLength(1));

  const [petty] = DukanStoreEngine.getState(shop).expenses;
  expect(petty).toMatchObject({ amount: 99.5, paymentSource: "GALLAH" });
  expect(Date.parse(petty!.createdAt)).toBeGreaterThan(Date.now() - 60_000);
  expect(before.expenses).toHaveLength(0);
  const vouchers = expenseEngine.listNonCancelledExpenses(shop);
  expect(vouchers).toMatchObject([{ status: "COMPLETED", grandTotal: 100, outstandingAmount: 0 }]);
  expect(businessSummary(shop)).toMatchObject({ totalExpenses: 99.5, netProfit: -99.5, pettyCount: 1 });

  // The voucher follows what becomes of the drawer's entry.
  const posted = () =>
    expenseEngine.listExpenses({ businessId: shop, status: "COMPLETED" }).expenses.map(({ grandTotal }) => grandTotal);
  const { id, originalId } = DukanStoreEngine.softDeletePettyExpense(petty!.id, "Asha", shop)!;
  await followDrawerEntry(shop, originalId);
  expect(posted()).toEqual([]);
  DukanStoreEngine.restoreFromRecycleBin(id, shop);
  await followDrawerEntry(shop, originalId);
  expect(posted()).toEqual([100]);
  DukanStoreEngine.updatePettyExpense(originalId, { amount: 250 }, shop);
  await followDrawerEntry(shop, originalId);
  expect(posted()).toEqual([250]);

  // And the drawer follows the voucher.
  await user.click(await screen.findByRole("row", { name: /EXP-000003/ }));
  await user.click(await screen.findByRole("button", { name: "Void Expense" }));
  await user.click(await screen.findByRole("checkbox"));
  await user.click(screen.getByRole("button", { name: "Confirm & Post Reversal" }));
  await waitFor(() => expect(DukanStoreEngine.getState(shop).expenses).toHaveLength(0));
  expect(posted()).toEqual([]);
});

test("in a restaurant the money leaves the drawer that all of its devices share", async () => {
  const user = userEvent.setup();
  const restaurant = "restaurant_finance";
  const hotel = describeIndustry("RESTAURANT_CAFE_KESTRAVA", {} as never);
  render(
    <KitProvider>
      <IndustryContext value={hotel}>
        <ExpenseManagerScreen {...view} businessId={restaurant} />
      </IndustryContext>
    </KitProvider>,
  );
  await user.click(screen.getByRole("button", { name: "Kharcha" }));
  await user.type(await screen.findByLabelText(/^Amount/), "150");
  await user.click(screen.getByRole("button", { name: "Save Kharcha" }));
  await waitFor(() => expect(RestaurantOmniEngine.getKitchenExpenses(restaurant)).toHaveLength(1));
  expect(RestaurantOmniEngine.getKitchenExpenses(restaurant)).toMatchObject([{ amount: 150, paymentMode: "CASH" }]);
  expect(businessSummary(restaurant)).toMatchObject({ totalExpenses: 150 });
});

test("a voucher that is finalised without money now stays wholly owed", async () => {
  const user = userEvent.setup();
  const [category] = expenseEngine.listExpenseCategories(shop);
  const actor = { userId: "u1", userName: "Asha", role: "OWNER" };
  const rent = {
    title: "Kiraya",
    categoryId: category!.id,
    expenseDate: "2027-01-05",
    grossAmount: 45000,
    taxRate: 18,
  };
  const made = expenseEngine.createExpenseDraft(shop, actor, rent);
  if (!made.success) throw new Error(made.error);
  render(
    <KitProvider>
      <ExpenseManagerScreen {...view} />
    </KitProvider>,
  );
  await user.click(screen.getByRole("button", { name: "Finalize Expense: Kiraya" }));
  await user.click(await screen.findByRole("button", { name: "Full Credit / Due" }));
  await user.click(screen.getByRole("button", { name: "Confirm & Finalize Expense" }));
  await waitFor(() =>
    expect(expenseEngine.getExpenseDraft(shop, made.expense.id)).toMatchObject({
      status: "COMPLETED",
      paidAmount: 0,
      outstandingAmount: 53100,
    }),
  );
});

test("a draft that is looked at and saved again keeps its payee, though the shop buys from him no more", async () => {
  const user = userEvent.setup();
  const place = "shop_finance_payee";
  const asha = { id: "u1", name: "Asha", role: "OWNER" };
  const owner = supplierEngine.createSupplier(place, asha, { name: "Om Estates", mobile: "9811111112" });
  if (!owner.success) throw new Error(owner.error);
  const { id: payeeId, name: payeeName } = owner.supplier;
  const made = expenseEngine.createExpenseDraft(
    place,
    { userId: "u1", userName: "Asha", role: "OWNER" },
    {
      title: "Kiraya",
      categoryId: expenseEngine.listExpenseCategories(place)[0]!.id,
      expenseDate: "2027-01-05",
      grossAmount: 45000,
      payee: { payeeId, payeeName, isExistingSupplier: true },
    },
  );
  if (!made.success) throw new Error(made.error);
  supplierEngine.archiveSupplier(place, asha, payeeId);
  render(
    <KitProvider>
      <ExpenseManagerScreen {...view} businessId={place} />
    </KitProvider>,
  );
  await user.click(screen.getByRole("button", { name: "Edit Draft: Kiraya" }));
  const amount = await screen.findByLabelText(/^Amount/);
  await user.clear(amount);
  await user.type(amount, "46000");
  await user.click(screen.getByRole("button", { name: "Preview Voucher" }));
  await user.click(await screen.findByRole("button", { name: "Confirm & Save Draft" }));
  await waitFor(() =>
    expect(expenseEngine.getExpenseDraft(place, made.expense.id)).toMatchObject({
      grossAmount: 46000,
      payee: { payeeId, payeeName },
    }),
  );
});
