import { useEffect, useState } from "react";
import {
  BarcodeScannerListener,
  type DeviceDiagnosticsReport,
  HardwareEngine as engine,
  HARDWARE_UPDATED_EVENT,
  type HardwareActor,
  type HardwareDevice,
  isSampleDevice,
} from "../../../engines/hardware/index.ts";
import { nowMs } from "../../../shared/clock.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";

export interface ScannedCode {
  code: string;
  symbology: string;
}

/** A device's test slip, and how sending it went. */
export interface TestSlip {
  device: HardwareDevice;
  text: string;
}

/** A sample printer goes with the shop's first own printer, a sample scanner with its first own scanner. */
const withoutStandIns = (devices: readonly HardwareDevice[]): HardwareDevice[] => {
  const own = new Set(devices.filter((device) => !isSampleDevice(device)).map(({ deviceType }) => deviceType));
  return devices.filter((device) => !isSampleDevice(device) || !own.has(device.deviceType));
};

/** The register of one shop and what can be tried with it; each action tells in one sentence how it went. */
export function useHardware(businessId: string, businessName: string, actor: HardwareActor) {
  const toast = useToast(4000, "hardware");
  const books = useStore(
    () => ({
      devices: withoutStandIns(engine.listHardwareDevices(businessId)),
      profiles: engine.listPrinterProfiles(businessId),
      templates: engine.listPrintTemplates(businessId),
      jobs: engine.listPrintJobs(businessId),
      history: engine.listPrintHistory(businessId),
      audit: engine.listHardwareAuditLogs(businessId),
    }),
    HARDWARE_UPDATED_EVENT,
  );
  const [reports, setReports] = useState<readonly DeviceDiagnosticsReport[]>([]);
  const [isTesting, setTesting] = useState(false);
  const [scanned, setScanned] = useState<ScannedCode>();
  const [testSlip, setTestSlip] = useState<TestSlip>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: another shop's counter hears its own scans only
  useEffect(
    () =>
      BarcodeScannerListener.subscribe((code, found) => {
        const symbology = found ?? "DETECTED";
        setScanned({ code, symbology });
        toast.info(`Barcode Scanned: ${code} (${symbology})`);
      }),
    [businessId, toast],
  );

  const testPrint = async (device: HardwareDevice) => {
    const profile = books.profiles.find(({ deviceId }) => deviceId === device.id) ?? books.profiles[0];
    setTestSlip({ device, text: engine.formatDiagnosticsTestPrint(device, profile) });
    if (!profile) return toast.error("Create a printer profile first: a test print needs one.");
    const amount = 100;
    const { job } = engine.createPrintJob(
      businessId,
      {
        printerProfileId: profile.id,
        documentType: "RECEIPT",
        documentId: `test_${nowMs()}`,
        printType: "TEST",
        payload: {
          documentType: "RECEIPT",
          documentId: `diag_${nowMs()}`,
          documentNumber: "DIAG-TEST-001",
          businessSnapshot: { businessName },
          items: [{ name: "Diagnostics Sample Item", quantity: 1, rate: amount, amount }],
          summary: { subtotal: amount, discountTotal: 0, taxTotal: 0, grandTotal: amount },
        },
      },
      actor,
    );
    if (!job) return;
    const { success, latencyMs, error } = await engine.executePrintJob(businessId, job.id, actor);
    if (success) toast.success(`Test print dispatched to ${device.deviceName} (${latencyMs}ms)`);
    else toast.error(`Test print failed: ${error}`);
  };

  const openDrawer = async (device: HardwareDevice) => {
    const { success, latencyMs, error } = await engine.openCashDrawer(businessId, device, actor);
    if (success) toast.success(`Cash drawer pulse sent to ${device.deviceName} (${latencyMs}ms)`);
    else toast.error(`Drawer trigger failed: ${error}`);
  };

  const runDiagnostics = async () => {
    setTesting(true);
    try {
      setReports(await engine.runAllDeviceDiagnostics(businessId));
      toast.success("Hardware diagnostics completed successfully!");
    } catch (error) {
      toast.error(`Diagnostics error: ${sentenceOf(error)}`);
    } finally {
      setTesting(false);
    }
  };

  return {
    ...books,
    reports,
    isTesting,
    scanned,
    testSlip,
    closeTestSlip: () => setTestSlip(undefined),
    testPrint,
    openDrawer,
    runDiagnostics,
    say: toast.success,
  };
}
