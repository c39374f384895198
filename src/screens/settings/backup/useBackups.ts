/** What the backup screen holds, and everything that can be done on it. */
import { useCallback, useEffect, useRef, useState } from "react";
import {
  type BackupSummary,
  backupStorage,
  canPerformBackupAction,
  type OnProgress,
  SYSTEM_ACTOR_EMAIL,
} from "../../../engines/backup/index.ts";
import { type BusinessDataset, buildBusinessDataset } from "../../../engines/workbook/index.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { copyDeeds } from "./copyDeeds.ts";
import { workbookDeeds } from "./workbookDeeds.ts";

export type BackupTab = "explorer" | "inside" | "csv" | "history";

/** What is being done, and how far it has come. */
export interface Work {
  name: string;
  share: number;
}

export interface BackupScreenProps {
  businessId: string;
  shopName: string;
  userRole?: string;
  userEmail?: string;
  onOpenTestRunner(): void;
}

export function useBackups({ businessId, shopName, userRole, userEmail = SYSTEM_ACTOR_EMAIL }: BackupScreenProps) {
  const [tab, setTab] = useState<BackupTab>("explorer");
  const [backups, setBackups] = useState<readonly BackupSummary[]>([]);
  /** Stays until the next action; what went well passes by as a toast. */
  const [failure, setFailure] = useState<string>();
  const toast = useToast(5000, "backup");
  const [work, setWork] = useState<Work>();
  /** The copy or file that is shown in place of the live business, and that a restore would put back. */
  const [opened, setOpened] = useState<BusinessDataset>();
  const may = {
    create: canPerformBackupAction(userRole, "create"),
    export: canPerformBackupAction(userRole, "export"),
    delete: canPerformBackupAction(userRole, "delete"),
    restore: canPerformBackupAction(userRole, "restore"),
  };

  const isLeft = useRef(false);
  useEffect(() => {
    isLeft.current = false;
    return () => {
      isLeft.current = true;
    };
  }, []);
  const say = (kind: "error" | "success" | "info", text: string) => {
    setFailure(kind === "error" ? text : undefined);
    // Whoever went on to another screen hears of a failure there.
    if (kind !== "error" || isLeft.current) toast[kind](text);
  };

  const reload = useCallback(async () => {
    try {
      setBackups(await backupStorage.listBackups(businessId));
    } catch (error) {
      setFailure(`Failed to load backup list: ${sentenceOf(error, "Unknown error")}`);
    }
  }, [businessId]);
  useEffect(() => {
    // A file of the shop before must never be restored into this one.
    setOpened(undefined);
    void reload();
  }, [reload]);

  /** Does something that takes a while; its failure is told in a sentence. */
  async function during(name: string, failure: string, act: (onProgress: OnProgress) => Promise<void>): Promise<void> {
    if (work) return;
    setFailure(undefined);
    setWork({ name, share: 0 });
    try {
      await act((share) => setWork({ name, share }));
    } catch (error) {
      const isCancelled = error instanceof DOMException && error.name === "AbortError";
      if (!isCancelled) say("error", `${failure}${sentenceOf(error, "Unknown error")}`);
    } finally {
      setWork(undefined);
    }
  }

  const desk = {
    businessId,
    shopName,
    userEmail,
    actorRole: userRole ?? "",
    may,
    say,
    during,
    reload,
    opened,
    show: (dataset: BusinessDataset) => {
      setOpened(dataset);
      setTab("explorer");
    },
    close: () => setOpened(undefined),
  };
  return {
    ...copyDeeds(desk),
    ...workbookDeeds(desk),
    tab,
    setTab,
    backups,
    failure,
    work,
    may,
    opened,
    say,
    close: desk.close,
    /** The live business, unless a copy is opened. Built only when somebody looks: a year takes a moment. */
    dataset: () => opened ?? buildBusinessDataset(businessId, shopName),
  };
}

/** What every deed on the screen needs. */
export interface BackupDesk {
  businessId: string;
  shopName: string;
  userEmail: string;
  actorRole: string;
  may: Readonly<Record<"create" | "export" | "delete" | "restore", boolean>>;
  say(kind: "error" | "success" | "info", text: string): void;
  /** Does something that takes a while; its failure is told in a sentence. */
  during(name: string, failure: string, act: (onProgress: OnProgress) => Promise<void>): Promise<void>;
  reload(): Promise<void>;
  /** The copy or file that is shown in place of the live business, and that a restore would put back. */
  opened: BusinessDataset | undefined;
  show(dataset: BusinessDataset): void;
  close(): void;
}

export type Backups = ReturnType<typeof useBackups>;
