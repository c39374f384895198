/** Sets up a Windows print queue for a receipt printer that came without one. */
import { readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { runPowerShellFile } from "../commands.ts";
import { temporaryFile } from "../files.ts";
import { desktop } from "../state.ts";
import { asText } from "./names.ts";

/**
 * What the script's JSON may hold. The fields are passed on unchecked, so a caller must expect any
 * of them to be absent, success included.
 */
interface ThermalDriverInstallResult {
  success?: boolean;
  action?: "CONFIGURED_EXISTING" | "INSTALLED_NEW_QUEUE";
  installedQueueName?: string;
  driverUsed?: string;
  portUsed?: string;
  paperWidth?: "58mm" | "80mm";
  vendorDetected?: string;
  vendorDriverUrl?: string;
  message?: string;
  error?: string;
}

const limitMs = 25_000;
const failure = (error: string): ThermalDriverInstallResult => ({ success: false, error });

/**
 * Runs a temporary copy of the bundled script and turns what it prints into the result. Failures
 * to read, copy or run the script come back as success false with a message.
 */
export async function installThermalDriver(request?: {
  printerType?: string;
  portName?: string;
  vendorHint?: string;
}): Promise<ThermalDriverInstallResult> {
  const { host } = desktop();
  if (host.platform !== "win32") return failure("Automated Windows printer driver setup is only supported on Windows.");
  let script: string;
  try {
    script = readFileSync(join(host.applicationFolder, "desktop/drivers/install-thermal-driver.ps1"), "utf8");
  } catch {
    return failure("Bundled driver installer script not found in desktop/drivers/.");
  }

  // Stays empty until the file exists, so the finally block removes only a copy that was made.
  let copy = "";
  try {
    // PowerShell can't read inside the program's archive.
    copy = temporaryFile("zr_install_driver", ".ps1", script);
    // Blank values are left out altogether, so the script sees no empty -PortName or -VendorHint.
    // Each value is an argument of its own.
    const port = asText(request?.portName);
    const hint = asText(request?.vendorHint);
    const result = await runPowerShellFile(
      copy,
      [
        "-PrinterType",
        asText(request?.printerType) || "AUTO",
        ...(port ? ["-PortName", port] : []),
        ...(hint ? ["-VendorHint", hint] : []),
      ],
      { timeoutMs: limitMs },
    );
    const output = result.output.trim();
    // A failed run that still printed something goes on to readResult, since the script's own
    // words may explain more than the exit.
    if (!result.isDone && !output)
      return failure(result.errorOutput.trim() || result.error || "Driver installer failed.");
    return output ? readResult(output) : {};
  } catch (error) {
    return failure((error as Error).message || "Unable to install Windows thermal printer driver.");
  } finally {
    if (copy) rmSync(copy, { force: true });
  }
}

/** The script's last line; any other output, such as "Access is denied", is a failure told by Windows itself. */
function readResult(output: string): ThermalDriverInstallResult {
  const lastLine = output.split(/\r?\n/).filter(Boolean).at(-1) ?? "";
  try {
    const result: unknown = JSON.parse(lastLine);
    // null and bare values such as 5 are valid JSON but no result, so they end as a failure
    // carrying the whole output.
    if (result && typeof result === "object") return result;
  } catch {
    // As below.
  }
  return failure(output);
}
