/** Why a print did not succeed, and what may lie in the printer's tray all the same. */
import { Refused } from "../../../shared/refused.ts";

/**
 * `none`: nothing went out. `part`: the printer stopped in the middle.
 * `maybe`: the slip was handed over whole and nobody confirmed it; it may still come out.
 */
export type OnPaper = "none" | "part" | "maybe";

export class PrintFailure extends Refused {
  constructor(
    message: string,
    readonly onPaper: OnPaper = "none",
  ) {
    super("PRINT_FAILED", message);
  }
}

/** Waits so long and no longer; a printer that is off answers nothing at all. */
export async function within<T>(ms: number, work: Promise<T>, failure: PrintFailure): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(failure), ms);
  });
  try {
    return await Promise.race([work, tooLate]);
  } finally {
    clearTimeout(timer);
  }
}
