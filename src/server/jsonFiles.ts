/**
 * What the server keeps in files under its data folder. A file is written beside its place, flushed and renamed
 * into it, so that a power cut leaves the old one or the new one and never half of it.
 *
 *     const payroll = jsonFiles<Payroll>("staff_payroll", () => ({ payouts: [] }));
 *     const book = await payroll.read(tenantId);
 *     await payroll.change(tenantId, (before) => ({ ...before, payouts: [payout, ...before.payouts] }));
 */
import { randomBytes } from "node:crypto";
import { mkdir, open, readdir, readFile, rename, rm } from "node:fs/promises";
import { dirname, join, resolve } from "node:path";
import { cleanBizId } from "../shared/ids.ts";

export interface JsonFiles<T> {
  /** The shop's document as it stands, or a blank one. Never write into it: `change` or `write` a new value. */
  read(businessId: string): Promise<T>;
  /** Settles once the value is on disk; throws when it could not be stored, and then it does not look stored. */
  write(businessId: string, value: T): Promise<void>;
  /** Makes the next value from the present one in a single step: of two changes at once none gets lost. */
  change(businessId: string, next: (present: T) => T): Promise<T>;
  remove(businessId: string): Promise<void>;
  /** The cleaned ids of all shops that have a file here. */
  list(): Promise<string[]>;
}

/**
 * One JSON file a shop: `<data folder>/<area>/<business id>.json`, with a copy in memory in front. Files that people
 * look into are indented.
 */
export function jsonFiles<T>(
  area: string,
  blank: (businessId: string) => T,
  { indent = 0 }: { indent?: number } = {},
): JsonFiles<T> {
  const copies = new Map<string, Promise<Copy<T>>>();
  forgetters.push(() => copies.clear());

  const copyOf = (businessId: string): Promise<Copy<T>> => {
    const path = dataPath(area, `${cleanBizId(businessId)}.json`);
    let copy = copies.get(path);
    if (!copy) {
      const empty = blank(businessId);
      copy = readJsonFile(path, empty).then((value) => ({ path, indent, value, stored: value, empty }));
      copies.set(path, copy);
      copy.catch(() => copies.delete(path));
    }
    return copy;
  };
  const put = (copy: Copy<T>, value: T): Promise<void> => {
    copy.value = value;
    return save(copy);
  };

  return {
    read: async (businessId) => (await copyOf(businessId)).value,
    write: async (businessId, value) => put(await copyOf(businessId), value),
    change: async (businessId, next) => {
      const copy = await copyOf(businessId);
      const changed = next(copy.value);
      if (changed !== copy.value) await put(copy, changed);
      return changed;
    },
    remove: async (businessId) => {
      const copy = await copyOf(businessId);
      await put(copy, copy.empty);
    },
    list: async () => {
      const names = await readdir(dataPath(area)).catch(() => [] as string[]);
      return names.filter((name) => /^[^_.].*\.json$/.test(name)).map((name) => name.slice(0, -".json".length));
    },
  };
}

interface Copy<T> {
  path: string;
  indent: number;
  value: T;
  /** What the disk is known to hold. */
  stored: T;
  /** The blank document, which needs no file. */
  empty: T;
  writing?: Promise<void>;
  waiting?: Promise<void>;
}

/** One write at a time; everything that changes while it runs goes to disk together with the next one. */
function save<T>(copy: Copy<T>): Promise<void> {
  copy.waiting ??= (async () => {
    await copy.writing?.catch(() => {});
    copy.writing = copy.waiting;
    copy.waiting = undefined;
    const { value } = copy;
    try {
      if (value === copy.empty) await rm(copy.path, { force: true });
      else await writeJsonFile(copy.path, value, copy.indent);
      copy.stored = value;
    } catch (error) {
      if (copy.value === value) copy.value = copy.stored;
      throw error;
    }
  })();
  return copy.waiting;
}

let dataFolder = resolve(".data");
const forgetters: (() => void)[] = [];

/** For whoever remembers what he has read from the data folder. */
export const onOtherFolder = (forget: () => void): void => void forgetters.push(forget);

/** Called when a server starts; what was read from another folder is forgotten. */
export function keepFilesIn(folder: string): void {
  dataFolder = resolve(folder);
  for (const forget of forgetters) forget();
}

export const dataPath = (...names: string[]): string => join(dataFolder, ...names);

/** A missing file gives the blank value, a damaged one too after it was set aside; a failing disk throws. */
export async function readJsonFile<T>(path: string, blank: T): Promise<T> {
  let text: string;
  try {
    text = await readFile(path, "utf8");
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return blank;
    throw error;
  }
  try {
    return JSON.parse(text) as T;
  } catch {
    const aside = `${path}.damaged-${Date.now()}`;
    await rename(path, aside);
    console.error(`[Files] ${path} was damaged and is kept as ${aside}.`);
    return blank;
  }
}

export const writeJsonFile = (path: string, value: unknown, indent = 0): Promise<void> =>
  writeFileWhole(path, JSON.stringify(value, null, indent));

/** Readable by the server's own user only: these are the shops' books. */
export async function writeFileWhole(path: string, content: string | Uint8Array): Promise<void> {
  await mkdir(dirname(path), { recursive: true, mode: 0o700 });
  const beside = `${path}.${randomBytes(4).toString("hex")}.new`;
  try {
    const file = await open(beside, "wx", 0o600);
    try {
      await file.writeFile(content);
      await file.sync();
    } finally {
      await file.close();
    }
    await rename(beside, path);
  } catch (error) {
    await rm(beside, { force: true });
    throw error;
  }
}
