import { Button } from "@mantine/core";
import { useEffect, useState } from "react";
import { nowIso } from "../../../shared/clock.ts";
import { DEFAULT_INSTALLER_URL } from "../../../ui/updates/releases.ts";
import { restartIntoUpdate } from "../../../ui/updates/restartIntoUpdate.ts";
import { type UpdateStatusPayload, updateBridge } from "../../../ui/updates/updateBridge.ts";
import styles from "./DesktopUpdateBanner.module.css";
import { afterHearing, barPercent, updateText } from "./desktopUpdate.ts";

const openInstaller = () => window.open(DEFAULT_INSTALLER_URL, "_blank", "noopener,noreferrer");

/** An update of the desktop program, from the first word of it to the restart. */
export function DesktopUpdateBanner({ businessId }: { businessId: string }) {
  const [update, setUpdate] = useState<UpdateStatusPayload>();
  useEffect(() => updateBridge()?.onUpdateStatus?.((heard) => setUpdate((shown) => afterHearing(shown, heard))), []);

  const text = update && updateText(update);
  if (!update || !text) return null;
  const { status } = update;

  const start = async () => {
    setUpdate({ ...update, status: "checking", message: "Connecting to Quenvo Update Server..." });
    const bridge = updateBridge();
    if (!bridge?.downloadUpdate) return openInstaller();
    void backUp(businessId);
    try {
      const answer = await bridge.downloadUpdate();
      if (answer?.upToDate) setUpdate({ ...update, status: "up-to-date" });
      else if (!answer?.started) openInstaller();
    } catch {
      openInstaller();
    }
  };

  return (
    <div className={styles.banner} role="status">
      <div className={styles.words}>
        <span>{text}</span>
        {status === "downloading" && (
          <div
            className={styles.bar}
            role="progressbar"
            aria-label="Download"
            aria-valuemin={0}
            aria-valuemax={100}
            aria-valuenow={update.percent ?? 0}
          >
            <i style={{ width: `${barPercent(update.percent)}%` }} />
          </div>
        )}
      </div>
      {(status === "available" || status === "error") && (
        <Button variant="default" onClick={() => void start()}>
          {status === "error" ? "Retry In-App Update" : "Update Now / Download & Install"}
        </Button>
      )}
      {status === "downloaded" && (
        <Button variant="default" onClick={() => void restartIntoUpdate()}>
          Restart & Install Update
        </Button>
      )}
    </div>
  );
}

/** With the shop's books in it; that it fails must not keep anybody from the update. */
async function backUp(tenantId: string): Promise<void> {
  try {
    const { copyOfBooks } = await import("../../../engines/backup/clientSnapshot.ts");
    await updateBridge()?.triggerManualBackup?.({
      ...(await copyOfBooks()),
      exportedAt: nowIso(),
      tenantId,
    });
  } catch {
    // The shell's own backups remain.
  }
}
