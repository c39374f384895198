import { Popover } from "@mantine/core";
import { CloudCheck, CloudOff, CloudUpload, MonitorCheck, MonitorX } from "lucide-react";
import { type ComponentProps, useState, useSyncExternalStore } from "react";
import { dateTimeText } from "../../../shared/days.ts";
import { useSync } from "../../../ui/page/useSync.ts";
import { onSavingTrouble, savingTrouble } from "../../../utils/documents/index.ts";
import styles from "./AppHeader.module.css";

/**
 * Whether what was booked here has reached the server, where a restaurant's books are shared; of other shops it keeps
 * receipts only, and nothing here may read like a copy. Only the icon and its words follow each bill.
 */
export function SyncState() {
  const [isOpen, setOpen] = useState(false);
  return (
    <Popover position="bottom-end" opened={isOpen} onChange={setOpen}>
      <Popover.Target>
        <SyncKey onClick={() => setOpen(!isOpen)} onKeyDown={({ key }) => key === "Escape" && setOpen(false)} />
      </Popover.Target>
      <Popover.Dropdown data-every-view="">
        <SyncDetails />
      </Popover.Dropdown>
    </Popover>
  );
}

function useSyncText() {
  const sync = useSync();
  const isUnsaved = useSyncExternalStore(onSavingTrouble, savingTrouble) !== null;
  const allDone = sync.isShared ? "Sab sync ho gaya" : "Sab is device par save hai";
  const online = sync.isPending ? "Sync ho raha hai" : isUnsaved ? "Abhi sab save nahi hua" : allDone;
  return { ...sync, isUnsaved, text: sync.isOnline ? online : "Offline: billing chalti rahegi" };
}

function SyncKey(target: ComponentProps<"button">) {
  const { isOnline, isPending, isShared, isUnsaved, text } = useSyncText();
  const AllDone = isUnsaved ? MonitorX : isShared ? CloudCheck : MonitorCheck;
  const Icon = isOnline ? (isPending ? CloudUpload : AllDone) : CloudOff;
  return (
    <button {...target} type="button" className={styles.tool} aria-label={`Sync: ${text}`} title={text}>
      <Icon size={20} aria-hidden />
      {isPending && <i className={styles.dot} data-tone={isOnline ? undefined : "red"} />}
    </button>
  );
}

function SyncDetails() {
  const { isPending, lastSyncedAt, isShared, isUnsaved, text } = useSyncText();
  return (
    <div className={styles.panel}>
      <strong>{text}</strong>
      {isPending && !isUnsaved && <span>Kuch entries is counter par save hain aur server ko jaani baaki hain.</span>}
      {!isShared && (
        <span>Bills aur khata isi device par rehte hain. Doosre device par laane ke liye: Backup & Data.</span>
      )}
      {isShared && lastSyncedAt && <span>Last sync: {dateTimeText(lastSyncedAt)}</span>}
    </div>
  );
}
