import { render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test } from "vitest";
import { onlineStoreEngine as engine } from "../../../engines/onlineStore/index.ts";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import OnlineStoreAdminScreen from "./OnlineStoreAdminScreen.tsx";

test("a store that was opened for a branch without goods says so, and can sell the shop's own instead", async () => {
  const businessId = "biz_store_branch";
  const ghee = { id: "ghee", name: "Ghee", sellingRate: 340, buyingRate: 300, availableQty: 9 };
  DukanStoreEngine.upsertStockItem(ghee, businessId);
  const shop = { businessName: "Sharma", ownerMobile: "9826041200", ownerEmail: "", address: { city: "Indore" } };
  const props = { businessId, shop, actor: { id: "u1", name: "Asha" } } as unknown as ViewProps;
  render(<OnlineStoreAdminScreen {...props} />, { wrapper: KitProvider });
  const press = async (name: string) => userEvent.click(await screen.findByRole("button", { name }));
  const choose = async (branch: string | RegExp) => {
    await userEvent.click(await screen.findByRole("combobox", { name: "Branch" }));
    await userEvent.click(await screen.findByRole("option", { name: branch }));
  };
  const onSale = () => {
    const [store] = engine.listOnlineStores(businessId);
    return engine.getStorefrontCatalog(businessId, store!.storeId).map(({ availableStock }) => availableStock);
  };

  await press("Online store kholein");
  await choose(/^South/);
  within(screen.getByRole("dialog")).getByText(/koi stock nahi hai: store khaali dikhega/);
  await press("Create Store");
  await waitFor(() => expect(onSale()).toEqual([]));

  await userEvent.click(screen.getByRole("tab", { name: "Settings" }));
  await choose("Dukaan ka apna stock");
  await press("Save settings");
  await waitFor(() => expect(onSale()).toEqual([9]));
});
