/** What the document carries for the joining of its copies. */

/** An id that was deleted, or brought back; the later word counts. */
export interface DeletionMark {
  at: string;
  deleted: boolean;
  /** Of which list. A mark of an older page lacks it, and speaks of every list that has the id. */
  list?: string;
  /** The server had no such record, and so no clearance its cash. */
  isUnheardOf?: boolean | undefined;
}

/** What a drawer's clearance or a data reset takes away, if it is older. */
export interface Clearable {
  /** From when it counts, where a clock that ran ahead had dated the last clearing later than the record. */
  countsFrom?: string;
}

/**
 * One movement of a diner's khata. The account's totals and histories are worked out from these, so that
 * two tills which book at the same time both count.
 */
export interface KhataEntry extends Clearable {
  id: string;
  accountId: string;
  /** CARRIED stands for what an account held before its movements were kept one by one. */
  kind: "BILL" | "RECOVERY" | "DIRECT" | "CORRECTION" | "CARRIED";
  dateIso: string;
  /** What it adds to the account's `totalBilled`, `totalPaid` and `totalUdhaar`. */
  billed: number;
  paid: number;
  due: number;
  /** The entry as the account's history shows it. */
  shown?: Record<string, unknown>;
  updatedAt?: string;
}

/** What this device knows of the server's copy, and what the server has not accepted yet. */
export interface DeviceSync {
  deviceId: string;
  /** The server's copy was heard once: before that, a blank device must not send anything. */
  hasHeard?: boolean;
  /** Which store of the server the revision belongs to; another one means that everything is compared again. */
  serverId?: string;
  revision: number;
  /** Which months this device still has to fetch; it began with the present one. Missing: it has them all. */
  older?: string;
  /** Changed records by "<list>/<id>", with the time of the change. */
  unsent: Record<string, string>;
  /** The next bill numbers of this device alone, so that tills which bill at the same moment share none. */
  billNumbers?: number[];
  /** How far the server's clock is ahead of this device's, in milliseconds. */
  clockOffset?: number;
  /** The latest time that the server has told, to the hour. */
  heardHour?: number;
  /** What of each khata account stands in this device's counter khata as well: running totals. */
  mirrored?: Record<string, MirroredKhata>;
}

export interface KhataFigures {
  credit: number;
  repaid: number;
  paidAtBill: number;
}

export interface MirroredKhata extends KhataFigures {
  counterId?: string;
  isWaiting?: boolean;
}

/** Extra top-level fields of the document; the server's copy has all but the last. */
export interface OwnedParts {
  deletedIds?: Record<string, DeletionMark>;
  /** When a data reset emptied a list; its older records are dropped wherever they come from. */
  clearedLists?: Record<string, string>;
  khataEntries?: KhataEntry[];
  /** When the category list was last edited. */
  categoriesChangedAt?: string;
  deviceSync?: DeviceSync;
}
