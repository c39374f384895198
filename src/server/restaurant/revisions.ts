/** Which change of a shop's books came when, so that a device hears only what it has not heard yet. */
import { nowMs } from "../../shared/clock.ts";

type Change = [revision: number, keys: string[]];

export interface History {
  /** Revisions that were given out, as runs from first to last. */
  runs: [first: number, last: number][];
  log: Change[];
  /** The log is complete after this revision. */
  completeAfter: number;
}

/** A device that was away for longer gets the whole document. */
const keptChanges = 5_000;
const keptRuns = 1_000;

export class RevisionHistory {
  private runs: History["runs"];
  private log: Change[];
  private completeAfter: number;
  private hasBegun = false;

  constructor(
    public revision = 0,
    stored?: History,
    later: readonly Change[] = [],
  ) {
    this.runs = stored?.runs ?? (revision ? [[revision, revision]] : []);
    this.log = stored?.log ?? [];
    this.completeAfter = stored?.completeAfter ?? revision;
    for (const change of later) this.note(change);
  }

  /**
   * Each process begins at the present time. A store that was put back to an older state therefore never gives out a
   * revision of the days it has lost, and recognises a device that has heard of them.
   */
  next(): number {
    return this.hasBegun ? this.revision + 1 : Math.max(this.revision + 2, nowMs());
  }

  add(revision: number, keys: string[]): void {
    this.hasBegun = true;
    this.note([revision, keys]);
  }

  private note(change: Change): void {
    const [revision] = change;
    const run = this.runs.at(-1);
    if (run && run[1] + 1 === revision) run[1] = revision;
    else this.runs.push([revision, revision]);
    if (this.runs.length > keptRuns) this.runs = this.runs.slice(-keptRuns / 2);
    this.revision = revision;
    this.log.push(change);
    if (this.log.length > keptChanges * 1.2) {
      this.completeAfter = this.log.at(-keptChanges - 1)![0];
      this.log = this.log.slice(-keptChanges);
    }
  }

  /** The keys changed since; nothing when the log does not reach back; "unknown" when this store never was there. */
  since(revision: number): string[] | undefined | "unknown" {
    if (revision === this.revision) return [];
    if (!Number.isInteger(revision) || revision < (this.runs[0]?.[0] ?? 0)) return undefined;
    if (!this.runs.some(([first, last]) => first <= revision && revision <= last)) return "unknown";
    if (revision < this.completeAfter) return undefined;
    const keys = new Set<string>();
    for (let at = this.log.length - 1; at >= 0 && this.log[at]![0] > revision; at--) {
      for (const key of this.log[at]![1]) keys.add(key);
    }
    return [...keys];
  }

  forDisk(): History {
    const runs = this.runs.map(([first, last]): [number, number] => [first, last]);
    return { runs, log: [...this.log], completeAfter: this.completeAfter };
  }
}
