import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getThermalPrinterPrefs, isLanPrinterChosen } from "../../engines/printing/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { KitProvider } from "../page/KitProvider.tsx";
import { PrinterSetupPanel } from "./PrinterSetupPanel.tsx";

const device = {
  id: "bt1",
  name: "RPP02N",
  displayName: "RPP02N",
  deviceClass: "Printer",
  status: "OK",
  paired: true,
  connected: false,
  transport: "BT_COM_PORT",
  port: "COM5",
  isLikelyPrinter: true,
};
const bluetoothRawPrint = vi.fn(async () => ({ success: true, via: "COM5" }));

beforeEach(() => {
  safeStorage.clear();
  Object.assign(window, {
    quenvoDesktop: {
      isDesktop: true,
      listPrinters: async () => [{ name: "POS-80" }],
      scanBluetoothPrinters: async () => [device],
      connectBluetoothPrinter: async () => ({ success: true }),
      bluetoothRawPrint,
    },
  });
});
afterEach(() => void Reflect.deleteProperty(window, "quenvoDesktop"));

test("a paired printer belongs to the shop, is shown as connected, and gets the test slip", async () => {
  const user = userEvent.setup();
  render(
    <KitProvider>
      <PrinterSetupPanel businessId="shop1" compact />
    </KitProvider>,
  );
  await user.click(screen.getByRole("button", { name: "Bluetooth" }));
  await user.click(await screen.findByRole("button", { name: "Connect & Pair" }));
  expect(await screen.findByText("Connected & Paired: RPP02N (COM5)")).toBeTruthy();
  expect(screen.getByText("Connected")).toBeTruthy();
  expect(getThermalPrinterPrefs("shop1")).toMatchObject({ bluetoothPort: "COM5", paperWidth: "58mm" });

  await user.click(screen.getByRole("button", { name: "Print Test Slip" }));
  expect(await screen.findByText("Printed 58mm slip via Bluetooth (COM5)")).toBeTruthy();
  expect(bluetoothRawPrint).toHaveBeenCalledTimes(1);
});

test("an address typed for a LAN printer is saved whole, when the field is left", async () => {
  const user = userEvent.setup();
  render(
    <KitProvider>
      <PrinterSetupPanel businessId="shop1" compact />
    </KitProvider>,
  );
  const address = screen.getByLabelText("Printer IP address");
  await user.clear(address);
  await user.type(address, "192.168.1.50");
  expect(getThermalPrinterPrefs("shop1").wifiIp).toBe("192.168.1.100");
  await user.tab();
  expect(getThermalPrinterPrefs("shop1").wifiIp).toBe("192.168.1.50");
});

test("bills wait for a LAN printer only once a test slip has come out there", async () => {
  const networkPrint = vi.fn(async () => ({ success: false, error: "Nobody answers" }));
  Object.assign((window as unknown as { quenvoDesktop: object }).quenvoDesktop, { networkPrint });
  const user = userEvent.setup();
  render(
    <KitProvider>
      <PrinterSetupPanel businessId="shop1" compact />
    </KitProvider>,
  );
  await user.click(screen.getByRole("button", { name: "USB" }));
  await user.click(screen.getByRole("button", { name: "Wi-Fi / LAN" }));
  await user.click(screen.getByRole("button", { name: "Print Test Slip" }));
  expect(await screen.findByText("Nobody answers")).toBeTruthy();
  expect(isLanPrinterChosen("shop1")).toBe(false);

  networkPrint.mockResolvedValue({ success: true } as never);
  await user.click(screen.getByRole("button", { name: "Print Test Slip" }));
  expect(await screen.findByText("Printed 80mm ESC/POS receipt to 192.168.1.100:9100")).toBeTruthy();
  expect(isLanPrinterChosen("shop1")).toBe(true);
});

test("a cable that Windows has no queue for is not taken for the printer", async () => {
  const cable = {
    ...device,
    id: "usb",
    name: "USB Printing Support",
    displayName: "",
    transport: "USB",
    port: "USB001",
  };
  const queue = { ...cable, id: "xp", name: "XP-80C", displayName: "XP-80C (USB001)" };
  const autoDetectAllPrinters = vi.fn(async () => [cable, queue]);
  const listPrinters = vi.fn(async () => [{ name: "Microsoft Print to PDF" }, { name: "XP-80C" }]);
  const bridge = (window as unknown as { quenvoDesktop: object }).quenvoDesktop;
  Object.assign(bridge, { autoDetectAllPrinters, listPrinters });
  const user = userEvent.setup();
  render(
    <KitProvider>
      <PrinterSetupPanel businessId="shop1" compact />
    </KitProvider>,
  );
  await user.click(screen.getByRole("button", { name: "USB" }));
  await user.click(screen.getByRole("button", { name: "Auto-Detect Printer" }));
  expect(await screen.findByText("Detected 2 device(s). Selected XP-80C (USB001) (80mm)")).toBeTruthy();
  expect(getThermalPrinterPrefs("shop1").usbDeviceName).toBe("XP-80C");

  autoDetectAllPrinters.mockResolvedValue([cable]);
  await user.click(screen.getByRole("button", { name: "Auto-Detect Printer" }));
  expect(await screen.findByText(/^Windows has no driver for USB Printing Support yet/)).toBeTruthy();
});
