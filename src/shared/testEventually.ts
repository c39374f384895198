import { vi } from "vitest";

/** Waits for what follows by itself, as long as a machine may take on which every core is busy with other tests. */
export const eventually = <T>(check: () => T | Promise<T>): Promise<T> => vi.waitFor(check, 60_000);
