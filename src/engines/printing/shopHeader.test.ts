import { expect, test } from "vitest";
import { RestaurantOmniEngine as restaurant } from "../../utils/restaurantOmniEngine/index.ts";
import { newShop } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import { getReceiptShopHeader } from "./index.ts";

test("a till where nobody typed the shop's header prints it all the same", () => {
  const shop = newShop();
  expect(getReceiptShopHeader(shop).fssai).toBeUndefined();
  restaurant.getTables(shop);
  const header = { fssai: "11525998000123", tagline: "Shuddh Shakahari", headerNote: "Since 1982", footerNote: "" };
  restaurant.syncRestaurantMeta(shop, header);
  expect(getReceiptShopHeader(shop)).toMatchObject({
    fssai: "11525998000123",
    tagline: "Shuddh Shakahari",
    headerNote: "Since 1982",
    footerText: undefined,
  });
});
