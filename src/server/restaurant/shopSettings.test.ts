/** What an owner types about the shop, on devices that hear of each other late. */
import { afterEach, expect, test } from "vitest";
import { type Device, diceOf, openRestaurant, shop } from "./testDevices.ts";

const loadPage = async () => ({
  ...(await import("../../engines/shopSettings/index.ts")),
  ...(await import("../../engines/shopSettings/gstPreferences.ts")),
  ...(await import("../../engines/shopSettings/heardProfile.ts")),
  ...(await import("../../engines/printing/shopHeader.ts")),
  ...(await import("../../utils/gstBilling.ts")),
  ...(await import("../../utils/onboardingEngine/index.ts")),
});

let restaurant: Awaited<ReturnType<typeof openRestaurant>> | undefined;
afterEach(() => restaurant?.close());

const firstSeed = Number(process.env.SEED) || Date.now() % 1_000_000;
const seeds = Array.from({ length: Number(process.env.SEEDS) || 12 }, (_, at) => firstSeed + at);

test.each(seeds)("every device taxes and prints as was typed last, whoever heard what when (SEED=%i)", async (seed) => {
  const dice = diceOf(seed);
  const pages = new Map<string, Awaited<ReturnType<typeof loadPage>>>();
  restaurant = await openRestaurant(dice, "", async (name) => pages.set(name, await loadPage()));
  const { devices, pass, openDevice } = restaurant;
  const follow = () => queueMicrotask(() => pages.forEach((page) => void page.followGstPreferences(shop)));
  window.addEventListener("zr-restaurant-omni-updated", follow);

  const open = async ({ name, engine }: Device) => {
    const page = pages.get(name)!;
    if (!page.getBusinessProfile(shop)) page.updateBusinessProfile(shop, { businessName: "Asha" }, "");
    const first = dice.pick([page.hearShopProfile, engine.followServer])!;
    void first(shop);
    await pass(dice.pick([0, 1_000])!);
    void (first === engine.followServer ? page.hearShopProfile : engine.followServer)(shop);
  };
  const shownOn = ({ name }: Device) => {
    const page = pages.get(name)!;
    const { gstin, defaultSlabPercent, taxPreference } = page.getGstBillingConfig(shop);
    const { gstin: printed = "", fssai = "" } = page.getReceiptShopHeader(shop);
    const number = page.getBusinessProfile(shop)?.taxSettings.gstin;
    return { numbers: [gstin, printed, number], defaultSlabPercent, taxPreference, fssai };
  };

  const owner = await openDevice("owner");
  let typed = { ...shownOn(owner), numbers: ["", "", ""] as (string | undefined)[] };
  const log: string[] = [];
  const deeds: Record<string, (device: Device, at: number) => unknown> = {
    gstin(device, at) {
      const { name } = device;
      const gstin = shownOn(device).numbers[0] && dice.roll() < 0.2 ? "" : `23ABCDE${1000 + at}F1Z5`;
      typed = { ...typed, numbers: [gstin, gstin, gstin] };
      void pages.get(name)!.saveShopSettings(shop, { "taxSettings.gstin": gstin }, "");
    },
    fssai({ name }, at) {
      typed = { ...typed, fssai: String(at) };
      void pages.get(name)!.saveShopSettings(shop, { fssaiNumber: String(at) }, "");
    },
    tax({ name }, at) {
      const preferences = { defaultSlabPercent: at, taxPreference: dice.pick(["INCLUSIVE", "EXCLUSIVE"] as const)! };
      typed = { ...typed, ...preferences };
      pages.get(name)!.saveGstPreferences(shop, preferences);
    },
    network: (device) => (device.isOffline = !device.isOffline),
    reload: (device) => device.restart().then(() => open(device)),
  };
  const older = dice.pick(["nothing", "profile", "preferences"]);
  await open(owner);
  if (older !== "nothing") {
    const page = pages.get(owner.name)!;
    const gstin = "23ABCDE1000F1Z5";
    typed.numbers = [gstin, gstin, gstin];
    if (older === "preferences") page.saveGstBillingConfig(shop, { gstin });
    else page.updateBusinessProfile(shop, { taxSettings: { ...page.storedProfile(shop).taxSettings, gstin } }, "");
    owner.engine.addDish(shop, { name: "Chai", fullPrice: 10 });
    await pass(9_000);
    page.followGstPreferences(shop);
    await pass(9_000);
  }
  log.push(`The owner's device has ${older} of an older version.`);
  for (let step = 1; step < 14; step++) {
    const all = [...new Set(devices.values())];
    if (all.length < 3 && dice.roll() < 0.2) {
      const device = await openDevice(`till ${step}`);
      device.isOffline = dice.roll() < 0.3;
      void open(device);
    } else {
      const device = dice.pick(all)!;
      const deed = dice.pick(Object.keys(deeds))!;
      log.push(`${step}: ${device.name}${device.isOffline ? " (offline)" : ""}: ${deed}`);
      await deeds[deed]!(device, step);
    }
    await pass(dice.pick([200, 1_000, 5_000])!);
  }

  const all = [...new Set(devices.values())];
  for (const device of all) device.isOffline = false;
  for (const device of [...all, ...all]) {
    await device.restart();
    await open(device);
    await pass(5_000);
  }
  expect(all.map(shownOn), log.join("\n")).toEqual(all.map(() => typed));
});
