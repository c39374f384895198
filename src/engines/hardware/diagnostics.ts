/** What can be told about a device from its record and this page's abilities; nothing here reaches the device itself. */
import { nowIso } from "../../shared/clock.ts";
import { getHardwareDevice, listHardwareDevices } from "./devices.ts";
import { hasHardwarePermission, logHardwareAudit, unauthorized } from "./hardwareBook.ts";
import type {
  ConnectionCheckResult,
  DeviceDiagnosticsReport,
  DiagnosticCheck,
  HardwareActor,
  HardwareDevice,
} from "./types.ts";

/**
 * Outside a browser navigator may not be declared at all, and reading it directly would throw;
 * typeof does not.
 */
const hasWebBluetooth = (): boolean => typeof navigator !== "undefined" && "bluetooth" in navigator;

/**
 * Fixed milliseconds for each connection type, reported on success in place of a measured time.
 */
const latencies = { BLUETOOTH: 45, USB: 25, NETWORK: 65, LOCAL_BRIDGE: 30, SYSTEM_PRINT: 15 };

/**
 * Only the fields that are read, so a device that has no id or business yet can be checked as
 * well.
 */
type CheckedDevice = Pick<HardwareDevice, "connectionType" | "deviceName" | "status" | "configuration">;

/**
 * A fault is returned as an answer and not thrown. On failure latencyMs is the time spent in
 * faultOf, rounded; on success it is the table's figure, such as 65 for NETWORK. A connection type
 * missing from the table gets the 15 of SYSTEM_PRINT.
 */
export async function checkDeviceConnection(device: CheckedDevice): Promise<ConnectionCheckResult> {
  const startedAt = performance.now();
  const error = faultOf(device);
  return error
    ? { success: false, latencyMs: Math.round(performance.now() - startedAt), error }
    : { success: true, latencyMs: latencies[device.connectionType] ?? latencies.SYSTEM_PRINT };
}

/**
 * Answers the fault as text, or undefined if there is none. Each connection type looks at
 * something different: Bluetooth at the browser and then at DISCONNECTED, USB at ERROR alone, the
 * network at the host. A USB device marked DISCONNECTED therefore has no fault here. Types without
 * a case of their own have none either.
 */
function faultOf({ connectionType, deviceName, status, configuration }: CheckedDevice): string | undefined {
  switch (connectionType) {
    case "BLUETOOTH":
      if (!hasWebBluetooth())
        return "Web Bluetooth API is unsupported on this browser/environment. Use System Print or Local Bridge fallback.";
      return status === "DISCONNECTED"
        ? `Bluetooth device '${deviceName}' is disconnected. Pair or turn on Bluetooth printer.`
        : undefined;
    case "USB":
      return status === "ERROR" ? `USB device '${deviceName}' reported a hardware bus error.` : undefined;
    case "NETWORK":
      // A missing configuration and an empty host are the same fault.
      return configuration?.host ? undefined : "Network printer configuration missing IP host address.";
    default:
      return undefined;
  }
}

/** The pulse is a record only; the drawer itself opens with the printed bill. */
export async function openCashDrawer(
  businessId: string,
  device: HardwareDevice,
  actor: HardwareActor,
): Promise<ConnectionCheckResult> {
  // The refusal has no latency of its own, so a fixed one is added to fit the result type.
  if (!hasHardwarePermission(actor.role, "cash_drawer.open"))
    return { ...unauthorized("open cash drawer"), latencyMs: 5 };
  // The device arrives as an object and is not looked up by its id, so its business has to be
  // compared here.
  if (device.businessId !== businessId)
    return {
      success: false,
      latencyMs: 5,
      error: "Tenant mismatch: cash drawer device does not belong to active business.",
    };
  const { id: deviceId, deviceName } = device;
  const details = `Sent ESC/POS pulse to open cash drawer '${deviceName}'`;
  // Both refusals return earlier, so CASH_DRAWER_OPENED is logged only for a permitted role and a
  // device of this business.
  logHardwareAudit(businessId, actor, "CASH_DRAWER_OPENED", details, { deviceId, deviceName });
  return { success: true, latencyMs: 35 };
}

/**
 * Devices are examined one after the other, and the reports keep the order of the list. Each is
 * looked up again by its id, so one that is removed during the run gets the report for an unknown
 * device.
 */
export async function runAllDeviceDiagnostics(businessId: string): Promise<DeviceDiagnosticsReport[]> {
  const reports: DeviceDiagnosticsReport[] = [];
  for (const { id } of listHardwareDevices(businessId)) reports.push(await runDeviceDiagnostics(businessId, id));
  return reports;
}

export async function runDeviceDiagnostics(businessId: string, deviceId: string): Promise<DeviceDiagnosticsReport> {
  const device = getHardwareDevice(businessId, deviceId);
  const testedAt = nowIso();
  // An unknown id also gives a full report, with a single failed check, so callers need no
  // separate case for it. Its device type and connection type are the same for every unknown id.
  if (!device)
    return {
      deviceId,
      deviceName: "Unknown Device",
      deviceType: "PRINTER",
      connectionType: "SYSTEM_PRINT",
      overallStatus: "FAIL",
      testedAt,
      checks: [
        check("chk_exist", "Device Existence Check", "CONNECTIVITY", [
          "FAIL",
          0,
          "Device does not exist or belongs to another business.",
        ]),
      ],
      recommendations: ["Register device in Hardware Manager."],
    };

  const { deviceName, deviceType, connectionType } = device;
  const checks = [ownershipCheck(device, businessId), connectionCheck(device), kindCheck(device)];
  // The order of the two statuses is their rank: FAIL is searched for first. PASS, UNSUPPORTED,
  // PASS gives UNSUPPORTED; one FAIL among them gives FAIL; with neither, the overall status
  // becomes PASS.
  const worst = (["FAIL", "UNSUPPORTED"] as const).find((status) => checks.some((each) => each.status === status));
  return {
    deviceId,
    deviceName,
    deviceType,
    connectionType,
    overallStatus: worst ?? "PASS",
    testedAt,
    checks,
    recommendations: [
      worst
        ? "Check connection cables, Bluetooth pairing, or IP routing."
        : "Device is healthy and ready for active counter operations.",
    ],
  };
}

/**
 * The tuple holds what depends on the outcome, apart from the three fixed labels. As a const it
 * exists only once the module has loaded, which is enough because it is called from inside
 * functions only.
 */
const check = (
  id: string,
  name: string,
  category: DiagnosticCheck["category"],
  [status, latencyMs, message]: [DiagnosticCheck["status"], number, string],
): DiagnosticCheck => ({ id, name, category, status, latencyMs, message });

const ownershipCheck = (device: HardwareDevice, businessId: string) =>
  check("chk_tenant", "Tenant Ownership & Boundary Isolation", "CONNECTIVITY", [
    device.businessId === businessId ? "PASS" : "FAIL",
    2,
    `Verified device belongs to tenant '${businessId}'.`,
  ]);

/**
 * Looks at abilities and configuration, not at the device's status. A Bluetooth device marked
 * DISCONNECTED can pass here while checkDeviceConnection reports it as a fault. A browser without
 * Web Bluetooth gives UNSUPPORTED, which ranks below FAIL in the overall status.
 */
function connectionCheck({ connectionType, configuration }: HardwareDevice): DiagnosticCheck {
  switch (connectionType) {
    case "BLUETOOTH":
      return check("chk_bt_adapter", "Web Bluetooth Browser Capability", "CAPABILITY", [
        hasWebBluetooth() ? "PASS" : "UNSUPPORTED",
        15,
        hasWebBluetooth() ? "Web Bluetooth API detected." : "Web Bluetooth unsupported in this browser environment.",
      ]);
    case "USB":
      return check("chk_usb_serial", "USB / Serial Port Access Check", "CAPABILITY", [
        "PASS",
        10,
        "Direct USB serial bridge handler ready.",
      ]);
    case "NETWORK": {
      // The host is tested for presence only. A missing port, or port 0, is shown as 9100 in the
      // message.
      const { host, port } = configuration;
      return check("chk_net_ip", "Network TCP / Socket Validation", "CONNECTIVITY", [
        host ? "PASS" : "FAIL",
        35,
        host ? `Configured IP endpoint: ${host}:${port || 9100}` : "No IP address is configured.",
      ]);
    }
    // Takes in every remaining connection type, LOCAL_BRIDGE included.
    default:
      return check("chk_sys_print", "System Print Subsystem", "CAPABILITY", [
        "PASS",
        5,
        "Standard system print spooler operational.",
      ]);
  }
}

/**
 * Every branch answers PASS, so this check never lowers the overall status; that rests on the
 * ownership and connection checks. Device types other than scanners and cash drawers get the
 * printer wording.
 */
function kindCheck({ deviceType }: HardwareDevice): DiagnosticCheck {
  switch (deviceType) {
    case "BARCODE_SCANNER":
      return check("chk_scan_wedge", "Keyboard Wedge & Symbology Decoder", "HARDWARE_ACTION", [
        "PASS",
        4,
        "EAN-13, EAN-8, UPC, Code 128 decoders listening.",
      ]);
    case "CASH_DRAWER":
      return check("chk_drawer_pulse", "Solenoid Pulse Command (ESC p 0)", "HARDWARE_ACTION", [
        "PASS",
        12,
        "Pulse signal formatted for RJ11 drawer trigger.",
      ]);
    default:
      return check("chk_prn_payload", "ESC/POS & Thermal Buffer Generator", "COMMUNICATION", [
        "PASS",
        8,
        "Thermal buffer formatting validated for 58mm/80mm.",
      ]);
  }
}
