/**
 * One shop's books on disk: a whole copy, and beside it a journal of what changed since. A bill costs a line in the
 * journal, however many years the copy holds. When the journal has grown, a new copy is written in small steps while
 * the shop goes on, and renamed into place; a crash at any moment leaves a copy and all the lines that follow it.
 */
import {
  closeSync,
  existsSync,
  fdatasync,
  fdatasyncSync,
  fstatSync,
  ftruncateSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
  writeSync,
} from "node:fs";
import { open, rename, rm } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import { randomBase36 } from "../../shared/ids.ts";

/** A line of the journal; lines that the copy already holds are passed over by their revision. */
export interface JournalLine {
  revision: number;
}

const smallestJournal = 1_000_000;
/** Most shops are quiet most of the time, and open files are few. */
const idleMs = 60_000;

export class ShopFile<Copy extends { revision?: number }, Line extends JournalLine> {
  /** One file a process: after a power cut the last line of an older one may lack its end. */
  private journalPath: string | undefined;
  private journal: { fd: number; size: number } | undefined;
  private idle: ReturnType<typeof setTimeout> | undefined;
  private isRemoved = false;
  private journalBytes = 0;
  private copyBytes = 0;
  private rewriting: Promise<void> | undefined;
  private syncing: Promise<void> | undefined;

  constructor(readonly path: string) {}

  /** The copy and the lines after it. A damaged copy is set aside and counts as none. */
  load(): { copy: Copy | undefined; lines: Line[] } {
    const copy = this.readCopy();
    const since = copy?.revision ?? 0;
    const lines = copy ? this.journals().flatMap((path) => this.readLines(path)) : [];
    return { copy, lines: lines.filter((line) => line.revision > since).sort((a, b) => a.revision - b.revision) };
  }

  private readCopy(): Copy | undefined {
    if (!existsSync(this.path)) return undefined;
    const text = readFileSync(this.path, "utf8");
    this.copyBytes = text.length;
    try {
      return JSON.parse(text) as Copy;
    } catch {
      const aside = `${this.path}.damaged-${Date.now()}`;
      renameSync(this.path, aside);
      console.error(`[Restaurant] ${this.path} was damaged and is kept as ${aside}.`);
      return undefined;
    }
  }

  private journals(): string[] {
    const [folder, name] = [dirname(this.path), `${basename(this.path, ".json")}.journal-`];
    if (!existsSync(folder)) return [];
    const found = readdirSync(folder).filter((file) => file.startsWith(name));
    return found.map((file) => join(folder, file)).sort();
  }

  private readLines(path: string): Line[] {
    const text = readFileSync(path, "utf8");
    this.journalBytes += text.length;
    return text.split("\n").flatMap((line) => {
      try {
        return line ? [JSON.parse(line) as Line] : [];
      } catch {
        // The power went while this line was written; nobody was told that it was saved.
        return [];
      }
    });
  }

  /** Writes the first copy at once. */
  writeFirst(copy: Copy): void {
    const text = JSON.stringify(copy);
    mkdirSync(dirname(this.path), { recursive: true, mode: 0o700 });
    const beside = `${this.path}.${randomBase36(8)}.new`;
    try {
      const fd = openSync(beside, "wx", 0o600);
      try {
        writeFileSync(fd, text);
        fdatasyncSync(fd);
      } finally {
        closeSync(fd);
      }
      renameSync(beside, this.path);
    } catch (error) {
      rmSync(beside, { force: true });
      throw error;
    }
    this.copyBytes = text.length;
    for (const path of this.journals()) rmSync(path, { force: true });
    this.endJournal();
    this.journalBytes = 0;
  }

  /** Throws when the line could not be written whole; nothing of it stays then. */
  append(line: Line): void {
    this.journal ??= this.openJournal();
    const { fd, size } = this.journal;
    const bytes = Buffer.from(`${JSON.stringify(line)}\n`);
    try {
      for (let written = 0; written < bytes.length; ) written += writeSync(fd, bytes, written);
    } catch (error) {
      ftruncateSync(fd, size);
      throw error;
    }
    this.journal.size += bytes.length;
    this.journalBytes += bytes.length;
    clearTimeout(this.idle);
    this.idle = setTimeout(() => this.closeJournal(), idleMs).unref();
  }

  private openJournal() {
    mkdirSync(dirname(this.path), { recursive: true, mode: 0o700 });
    const started = Date.now().toString().padStart(15, "0");
    this.journalPath ??= `${this.path.replace(/\.json$/, "")}.journal-${started}-${randomBase36(4)}`;
    const fd = openSync(this.journalPath, "a", 0o600);
    return { fd, size: fstatSync(fd).size };
  }

  private closeJournal(): void {
    clearTimeout(this.idle);
    const { fd } = this.journal ?? {};
    this.journal = undefined;
    if (fd === undefined) return;
    // Somebody may still wait to hear that the last lines are safe.
    fdatasyncSync(fd);
    closeSync(fd);
  }

  /** The next line begins a new journal. */
  private endJournal(): void {
    this.closeJournal();
    this.journalPath = undefined;
  }

  /** Settles once everything appended so far would survive a power cut. */
  async safe(): Promise<void> {
    if (this.syncing) await this.syncing;
    const fd = this.journal?.fd;
    if (fd === undefined) return;
    this.syncing ??= new Promise<void>((resolve, reject) => {
      fdatasync(fd, (error) => (error && error.code !== "EBADF" ? reject(error) : resolve()));
    }).finally(() => {
      this.syncing = undefined;
    });
    await this.syncing;
  }

  get isDueForCopy(): boolean {
    return !this.rewriting && this.journalBytes > Math.max(smallestJournal, this.copyBytes / 4);
  }

  /** Writes a new whole copy piece by piece and drops the journals that it contains. */
  rewrite(copy: Copy, piecesOf: (copy: Copy) => Iterable<string>): Promise<void> {
    this.rewriting ??= this.writeCopy(copy, piecesOf).finally(() => {
      this.rewriting = undefined;
    });
    return this.rewriting;
  }

  private async writeCopy(copy: Copy, piecesOf: (copy: Copy) => Iterable<string>): Promise<void> {
    const contained = this.journals();
    this.endJournal();
    const before = this.journalBytes;
    const beside = `${this.path}.${randomBase36(8)}.new`;
    let size = 0;
    try {
      const file = await open(beside, "wx", 0o600);
      try {
        for (const piece of piecesOf(copy)) {
          size += piece.length;
          await file.writeFile(piece);
          await nextTurn();
        }
        await file.sync();
      } finally {
        await file.close();
      }
      if (this.isRemoved) throw new Error("The shop was deleted meanwhile.");
      await rename(beside, this.path);
    } catch (error) {
      await rm(beside, { force: true });
      throw error;
    }
    for (const path of contained) await rm(path, { force: true });
    this.copyBytes = size;
    this.journalBytes -= before;
  }

  remove(): void {
    this.isRemoved = true;
    this.endJournal();
    for (const path of [this.path, ...this.journals()]) rmSync(path, { force: true });
  }
}
