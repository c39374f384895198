import { render, screen, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { UdhaarCustomerPicker } from "../khata/UdhaarCustomerPicker.tsx";
import { KitProvider } from "../page/KitProvider.tsx";
import { InventoryItemPicker } from "../shop/InventoryItemPicker.tsx";
import { MenuQuickItemPicker } from "./MenuQuickItemPicker.tsx";

const press = (name: string) => userEvent.click(screen.getByRole("button", { name }));

test("a dish comes with the price and cost of its portion, anything else by name and rate", async () => {
  const shop = "picker_menu";
  for (const name of ["Hakka Noodles", "Dal", "Roti", "Naan", "Raita", "Papad", "Salad", "Lassi", "Chai"]) {
    RestaurantOmniEngine.addDish(shop, { name, category: "Chinese", fullPrice: 200, fullMakingCost: 100 });
  }
  const { id } = RestaurantOmniEngine.addDish(shop, {
    name: "Biryani",
    category: "Rice",
    supportsHalf: true,
    halfPrice: 130,
    fullPrice: 210,
  });
  RestaurantOmniEngine.updateDish(shop, id, { fullMakingCost: 80, halfMakingCost: 44 });
  const onAdd = vi.fn();
  render(
    <KitProvider>
      <MenuQuickItemPicker businessId={shop} onAddItem={onAdd} />
    </KitProvider>,
  );
  expect(within(screen.getByRole("list")).getAllByRole("listitem")).toHaveLength(8);
  await userEvent.type(screen.getByRole("searchbox"), "rice");
  await press("+ Half ₹130");
  expect(onAdd).toHaveBeenCalledWith(
    expect.objectContaining({ dishId: id, unitPrice: 130, unitMakingCost: 44, qty: 1 }),
  );

  const addFree = screen.getByRole("button", { name: "Add Custom" }) as HTMLButtonElement;
  await userEvent.type(screen.getByLabelText(/^Custom item/), " Mineral Water ");
  expect(addFree.disabled).toBe(true);
  await userEvent.type(screen.getByLabelText("Rate"), "25");
  await userEvent.click(addFree);
  expect(onAdd).toHaveBeenLastCalledWith(
    expect.objectContaining({ name: "Mineral Water", portion: "FULL", unitPrice: 25, unitMakingCost: 10, isVeg: true }),
  );
  expect(addFree.disabled).toBe(true);
});

test("an item without a selling rate is offered at what it cost", async () => {
  const shop = "picker_stock";
  const { id } = DukanStoreEngine.upsertStockItem({ name: "Jute Bag", sellingRate: 0, buyingRate: 40 }, shop);
  const onAdd = vi.fn();
  render(
    <KitProvider>
      <InventoryItemPicker businessId={shop} onAddItem={onAdd} />
    </KitProvider>,
  );
  await press("+ Add ₹40");
  expect(onAdd).toHaveBeenCalledWith({ id, name: "Jute Bag", price: 40, quantity: 1, unit: "Pc", gstRate: 0 });
});

test("everybody with a khata at either counter is offered; a new khata takes the chosen account back and keeps what was typed", async () => {
  const shop = "picker_khata";
  const account = RestaurantOmniEngine.addKhataCustomer(shop, {
    name: "Ramesh",
    phone: "9826011876",
    accountTag: "Regular Diner",
  });
  DukanStoreEngine.addUdhaarDebit({ customerName: "Shyam", customerPhone: "9826011877", amount: 90 }, shop);
  const onSelect = vi.fn();
  const host = { onSelectExisting: onSelect, onChangeName: vi.fn(), onChangePhone: vi.fn() };
  render(
    <KitProvider>
      <UdhaarCustomerPicker
        {...host}
        mode="RESTAURANT"
        businessId={shop}
        selectedCustomerId={account.id}
        customerName="Ramesh"
        customerPhone="9826011876"
        udhaarBalanceAmount={450}
        previousModeLabel="CASH"
      />
    </KitProvider>,
  );
  expect(screen.getByText(/Switching from/).textContent).toMatch(/CASH.*posts ₹450 to Customer/);
  expect(screen.getByDisplayValue("Ramesh (9826011876) · Current Due ₹0")).toBeTruthy();
  expect(screen.getByText("Existing Customer (2)")).toBeTruthy();
  await press("New Khata");
  expect(onSelect).toHaveBeenCalledWith({ id: "", name: "Ramesh", phone: "9826011876" });
  await userEvent.type(screen.getByLabelText(/^Customer Name/), "!");
  expect(host.onChangeName).toHaveBeenCalledWith("Ramesh!");
});
