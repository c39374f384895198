import { MantineProvider } from "@mantine/core";
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, expect, test } from "vitest";
import { BarcodeScannerListener, HardwareEngine as engine } from "../../../engines/hardware/index.ts";
import { Toaster } from "../../../ui/kit/layers/Toast.tsx";
import { HardwareManagerScreen } from "./HardwareManagerScreen.tsx";

const shop = "biz_demo_hardware";

afterEach(cleanup);

const open = (userRole: string) =>
  render(
    <MantineProvider env="test">
      <HardwareManagerScreen businessId={shop} businessName="Gupta Stores" userRole={userRole} userName="Asha" />
      <Toaster />
    </MantineProvider>,
  );
const press = (name: string | RegExp) => userEvent.click(screen.getByRole("button", { name }));

test("a device is registered, tried and scanned with, and each step says how it went", async () => {
  open("CLIENT_ADMIN");
  await press("Register Device");
  await userEvent.click(screen.getAllByRole("button", { name: "Register Device" }).at(-1)!);
  await screen.findByText("Please enter a valid device name");
  // Typed as fast as a test types, it would be heard as a scan.
  await userEvent.click(screen.getByLabelText("Device name"));
  await userEvent.paste("Counter 2");
  await userEvent.click(screen.getAllByRole("button", { name: "Register Device" }).at(-1)!);
  await screen.findByText("Device 'Counter 2' registered successfully!");
  expect(engine.listHardwareDevices(shop).at(-1)).toMatchObject({ deviceName: "Counter 2", isDefault: false });

  await press("Test print on Counter 2");
  await screen.findByText(/TEST PRINT SUCCESSFUL/);
  await screen.findByText("Test print dispatched to Counter 2 (15ms)");
  expect(engine.listPrintJobs(shop)[0]).toMatchObject({ printType: "TEST", requestedBy: { name: "Asha" } });

  BarcodeScannerListener.emitBarcode("8901030382451", "EAN_13");
  await screen.findByText("Barcode Scanned: 8901030382451 (EAN_13)");
});

test("an accountant may try a printer and not the drawer", async () => {
  open("ACCOUNTANT");
  await press(/^Open Counter 1 - Heavy Duty/);
  await screen.findByText("Drawer trigger failed: Unauthorized: insufficient permission to open cash drawer.");
});
