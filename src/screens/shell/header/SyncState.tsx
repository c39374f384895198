import { Popover } from "@mantine/core";
import { CloudCheck, CloudOff, CloudUpload } from "lucide-react";
import { useEffect, useState } from "react";
import { dateTimeText } from "../../../shared/days.ts";
import { countOf } from "../../../shared/words.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { OfflineSyncEngine } from "../../../utils/offlineSyncEngine/index.ts";
import styles from "./AppHeader.module.css";

/** Whether what was booked here has reached the server. */
export function SyncState() {
  const [state, setState] = useState(() => OfflineSyncEngine.getSnapshot());
  useEffect(() => {
    setState(OfflineSyncEngine.getSnapshot());
    return OfflineSyncEngine.subscribe(setState);
  }, []);

  const [isOpen, setOpen] = useState(false);
  const { isOnline, pendingCount, lastSyncedAt } = state;
  const Icon = isOnline ? (pendingCount ? CloudUpload : CloudCheck) : CloudOff;
  const { isRestaurant: isShared } = useIndustry();
  const allDone = isShared ? "Sab sync ho gaya" : "Sab is device par save hai";
  const text = isOnline ? (pendingCount ? "Sync ho raha hai" : allDone) : "Offline: billing chalti rahegi";

  return (
    <Popover position="bottom-end" opened={isOpen} onChange={setOpen}>
      <Popover.Target>
        <button
          type="button"
          className={styles.tool}
          aria-label={`Sync: ${text}`}
          title={text}
          onClick={() => setOpen(!isOpen)}
          onKeyDown={({ key }) => key === "Escape" && setOpen(false)}
        >
          <Icon size={20} aria-hidden />
          {pendingCount > 0 && <i className={styles.dot} data-tone={isOnline ? undefined : "red"} />}
        </button>
      </Popover.Target>
      <Popover.Dropdown>
        <div className={styles.panel}>
          <strong>{text}</strong>
          {pendingCount > 0 && (
            <span>
              {countOf(pendingCount, "entry", "entries")} is counter par save hain aur server ko jaani baaki hain.
            </span>
          )}
          {!isShared && (
            <span>Bills aur khata isi device par rehte hain. Doosre device par laane ke liye: Backup & Data.</span>
          )}
          {lastSyncedAt && <span>Last sync: {dateTimeText(lastSyncedAt)}</span>}
        </div>
      </Popover.Dropdown>
    </Popover>
  );
}
