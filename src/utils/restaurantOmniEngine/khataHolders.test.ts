import { expect, test } from "vitest";
import { countOutsideKhatas, DukanStoreEngine } from "../dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "./index.ts";

const shop = "biz_khata_holders";

test("at the tables everybody with a khata is offered once, with all that he owes the restaurant", () => {
  const open = (name: string, phone: string, initialUdhaar: number) =>
    RestaurantOmniEngine.addKhataCustomer(shop, { name, phone, accountTag: "Regular Diner", initialUdhaar });
  open("Vikram Seth", "9826031001", 400);
  open("Neha Rao", "9826031002", 0);
  const [vikram] = DukanStoreEngine.getState(shop).customers;
  countOutsideKhatas(() => [
    { id: "cus_1", name: "Vikram Seth", phone: "9826031001", due: 250, accountId: vikram!.id },
    { id: "cus_2", name: "Infosys Canteen", phone: "9826031003", due: 9000 },
  ]);
  const offered = RestaurantOmniEngine.getKhataHolders(shop).map(({ name, totalUdhaar }) => [name, totalUdhaar]);
  expect(offered.sort()).toEqual([
    ["Infosys Canteen", 9000],
    ["Neha Rao", 0],
    ["Vikram Seth", 650],
  ]);
  countOutsideKhatas(() => []);
});
