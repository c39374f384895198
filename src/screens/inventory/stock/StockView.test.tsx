import { act, render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test } from "vitest";
import { changeProduct, productOfItem } from "../../../engines/account/shelf.ts";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { DukanStoreEngine as counter } from "../../../utils/dukanStoreEngine/index.ts";
import { productCatalogEngine as catalog } from "../../../utils/productCatalogEngine/index.ts";
import StockView from "./StockView.tsx";

test("what was put on the shelf at the counter is in the shop's stock, and a count puts it right", async () => {
  const shop = "counted";
  const sugar = { name: "Cheeni", buyingRate: 40, sellingRate: 44, availableQty: 47.25, unit: "kg" };
  const { id } = counter.upsertStockItem(sugar, shop);
  render(
    <KitProvider>
      <StockView {...({ businessId: shop, actor: { role: "OWNER" } } as unknown as ViewProps)} />
    </KitProvider>,
  );
  await userEvent.click(screen.getByRole("button", { name: "47.25 kg" }));
  await userEvent.keyboard("46.9{Enter}");
  expect(counter.getState(shop).stockOverrides[id]).toMatchObject({ ...sugar, availableQty: 46.9 });
  await screen.findByRole("button", { name: "46.9 kg" });

  await userEvent.click(screen.getByText("Cheeni"));
  const price = await screen.findByLabelText("Price");
  await userEvent.clear(price);
  await userEvent.type(price, "46");
  counter.adjustStockItem(counter.getState(shop).stockOverrides[id]!, -1, shop);
  await userEvent.click(screen.getByRole("button", { name: "Save" }));
  expect(counter.getState(shop).stockOverrides[id]).toMatchObject({ ...sugar, sellingRate: 46, availableQty: 45.9 });
});

test("a form opened before the price rose keeps the new one, and a corrected unit prices the product, too", async () => {
  const shop = "priced";
  const actor = { id: "u1", name: "Asha", role: "OWNER" };
  const glass = { name: "Glass", buyingRate: 300, sellingRate: 840, availableQty: 5, unit: "Pc" };
  const item = counter.upsertStockItem(glass, shop);
  const productId = productOfItem(shop, item, actor);
  const prices = () => [
    counter.getState(shop).stockOverrides[item.id]!.sellingRate,
    catalog.getProductById(shop, productId)!.sellingPrice,
  ];
  render(
    <KitProvider>
      <StockView {...({ businessId: shop, actor } as unknown as ViewProps)} />
    </KitProvider>,
  );
  await userEvent.click(await screen.findByText("Glass"));
  await screen.findByLabelText("Unit");
  changeProduct(shop, productId, { sellingPrice: 900 }, actor);
  await userEvent.click(screen.getByRole("button", { name: "Save" }));
  expect(prices()).toEqual([900, 900]);

  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
  await userEvent.click(screen.getByText("Glass"));
  await userEvent.selectOptions(await screen.findByLabelText("Unit"), "Dozen");
  await userEvent.click(screen.getByRole("button", { name: "Save" }));
  expect(prices()).toEqual([900, 75]);

  // Another window corrects price and unit together, ₹900 is for a dozen and ₹80 for one, and reads the barcode.
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
  await userEvent.click(screen.getByText("Glass"));
  await userEvent.type(await screen.findByLabelText("Category"), "ware");
  const single = { unit: "Pc", sellingRate: 80, barcode: "8901030" };
  counter.upsertStockItem({ ...counter.getState(shop).stockOverrides[item.id]!, ...single }, shop);
  await userEvent.click(screen.getByRole("button", { name: "Save" }));
  expect(counter.getState(shop).stockOverrides[item.id]).toMatchObject(single);

  // What one costs is of that unit, too.
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
  await userEvent.click(screen.getByText("Glass"));
  const cost = await screen.findByLabelText("Buying price bina GST");
  await userEvent.clear(cost);
  await userEvent.type(cost, "60");
  const dozen = { unit: "Dozen", sellingRate: 960, buyingRate: 700 };
  counter.upsertStockItem({ ...counter.getState(shop).stockOverrides[item.id]!, ...dozen }, shop);
  await userEvent.click(screen.getByRole("button", { name: "Save" }));
  expect(counter.getState(shop).stockOverrides[item.id]).toMatchObject({ unit: "Pc", sellingRate: 80, buyingRate: 60 });
});

test("goods that another window archives run low no more", async () => {
  const shop = "archived-meanwhile";
  const actor = { id: "u1", name: "Asha", role: "OWNER" };
  const item = counter.upsertStockItem({ name: "Glass", buyingRate: 30, sellingRate: 40, unit: "Pc" }, shop);
  const productId = productOfItem(shop, item, actor);
  render(
    <KitProvider>
      <StockView {...({ businessId: shop, actor } as unknown as ViewProps)} />
    </KitProvider>,
  );
  await screen.findByText("OUT OF STOCK");
  act(() => void catalog.archiveProduct(shop, productId, actor));
  await screen.findByText("ARCHIVED");
});
