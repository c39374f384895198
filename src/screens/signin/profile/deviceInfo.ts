/** What the person is working on, in words that a support call understands. */
import { APP_VERSION } from "../../../config/appVersion.ts";
import { detectRuntimePlatform } from "../../../utils/platform.ts";

export interface DeviceInfo {
  platformLabel: string;
  osName: string;
  browserName: string;
  userAgent: string;
}

/** The first match counts: iPhones also say "like Mac OS X", Android says Linux, and Edge says Chrome and Safari. */
const systems: [pattern: RegExp, name: string][] = [
  [/windows/i, "Windows (64-bit)"],
  [/iphone|ipad/i, "iOS"],
  [/mac os x|macintosh/i, "macOS"],
  [/android/i, "Android"],
  [/linux/i, "Linux"],
];

const browsers: [pattern: RegExp, name: string][] = [
  [/Edg\//, "Microsoft Edge"],
  [/Chrome\//, "Google Chrome"],
  [/Firefox\//, "Mozilla Firefox"],
  [/Safari\//, "Safari"],
];

const firstMatch = (table: [RegExp, string][], text: string): string | undefined =>
  table.find(([pattern]) => pattern.test(text))?.[1];

export function detectDeviceInfo(
  userAgent = typeof navigator === "undefined" ? "" : navigator.userAgent,
  isDesktop = detectRuntimePlatform() === "DESKTOP_SHELL",
): DeviceInfo {
  if (!userAgent) return { platformLabel: "Web Browser", osName: "Unknown OS", browserName: "Browser", userAgent };
  const isDesktopShell = isDesktop || /Electron\//.test(userAgent);
  return {
    platformLabel: isDesktop ? "Windows Desktop .exe" : "Web Browser",
    osName: firstMatch(systems, userAgent) ?? "Desktop OS",
    browserName: isDesktopShell
      ? `Quenvo Desktop App (v${APP_VERSION})`
      : (firstMatch(browsers, userAgent) ?? "Web Browser"),
    userAgent,
  };
}
