/** Windows' own commands. */
import type { CommandResult } from "./host.ts";
import { desktop } from "./state.ts";

/** PowerShell of a program that nobody sees: no profile, no questions, no window. */
const options = ["-NoProfile", "-NonInteractive", "-ExecutionPolicy", "Bypass", "-WindowStyle", "Hidden"];

/** Names of printers may be written in any script. Whatever fails inside only leaves its part out. */
const beginning = `$ErrorActionPreference = 'SilentlyContinue'
[Console]::OutputEncoding = New-Object Text.UTF8Encoding $false
`;

interface Limits {
  timeoutMs: number;
  values?: Record<string, string>;
}

/**
 * Runs a fixed text. What comes from outside goes into `values` and is read there as `$env:NAME`: within the text, a
 * quotation mark of any alphabet would end a string, and what follows it would run as a command.
 */
export function runPowerShell(script: string, { timeoutMs, values }: Limits): Promise<CommandResult> {
  return desktop().host.run({
    program: "powershell.exe",
    args: [...options, "-Command", beginning + script],
    timeoutMs,
    values,
  });
}

/** Each argument reaches the file as one value and is never read as a command. */
export function runPowerShellFile(file: string, args: string[], { timeoutMs }: Limits): Promise<CommandResult> {
  return desktop().host.run({ program: "powershell.exe", args: [...options, "-File", file, ...args], timeoutMs });
}

/** What a script prints as JSON; a failed run counts as an empty list, a lone record as a list of one. */
export async function listByPowerShell<T>(script: string, timeoutMs: number): Promise<T[]> {
  const { isDone, output } = await runPowerShell(script, { timeoutMs });
  if (!isDone) return [];
  try {
    const found: unknown = JSON.parse(output.trim());
    return (Array.isArray(found) ? found : [found]).filter((record) => record && typeof record === "object");
  } catch {
    return [];
  }
}
