import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test } from "vitest";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { DukanStoreEngine as counter } from "../../../utils/dukanStoreEngine/index.ts";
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
