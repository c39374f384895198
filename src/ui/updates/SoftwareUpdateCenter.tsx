/** Which version runs, what is newer and what it brings; in the Windows program also the update itself and its backups. */
import { Download } from "lucide-react";
import { ReleaseHistory } from "./ReleaseHistory.tsx";
import { UpdateState } from "./UpdateState.tsx";
import { DetailsWindow, JustUpdatedWindow, UpdateWindow } from "./UpdateWindows.tsx";
import styles from "./updates.module.css";
import { type UpdateCentre, useUpdateCentre } from "./useUpdateCentre.ts";

interface SoftwareUpdateCenterProps {
  /** A badge with windows that open over the page, or everything one below the other. */
  mode?: "full" | "compact";
  /**
   * Trimmed before use; a missing or blank one counts as "ALL".
   */
  businessCategory?: string;
  /** Every new value above 0 looks for updates. */
  autoCheckTrigger?: number;
  /** The badge has room for its icon only. */
  isNarrow?: boolean;
}

/**
 * One call of `useUpdateCentre` serves everything below, and the whole centre is handed down, so
 * that badge, windows and page parts show the same state.
 */
export default function SoftwareUpdateCenter(props: SoftwareUpdateCenterProps) {
  const { mode = "full", businessCategory, autoCheckTrigger = 0, isNarrow } = props;
  const isCompact = mode === "compact";
  // Called before the branch on the mode, since React needs the same hooks in the same order at
  // each render.
  const centre = useUpdateCentre({ category: businessCategory?.trim() || "ALL", isCompact, autoCheckTrigger });
  if (!isCompact)
    return (
      <div className={styles.full}>
        <UpdateState centre={centre} />
        <ReleaseHistory centre={centre} />
      </div>
    );
  // The windows stand outside the badge's condition and can be open without it. `open` holds one
  // value, so the update and details windows exclude each other, while the one for a finished
  // update depends on `justUpdated` alone.
  return (
    <>
      {(centre.isDesktop || centre.isAvailable || centre.history.length > 0) && (
        <Badge centre={centre} isNarrow={isNarrow} />
      )}
      {centre.open === "update" && <UpdateWindow centre={centre} />}
      {centre.open === "details" && <DetailsWindow centre={centre} />}
      {centre.justUpdated && <JustUpdatedWindow centre={centre} version={centre.justUpdated} />}
    </>
  );
}

function badgeLabel({ status, isAvailable, targetVersion, installedVersion }: UpdateCentre): string {
  // The download states are asked before `isAvailable`, which may still be true during a download
  // and would hide the progress. A status of "downloading" with 42 percent reads "Downloading
  // 42%", and without a percentage "Downloading 0%".
  if (status.status === "downloaded") return "Restart & Install Update";
  if (status.status === "downloading") return `Downloading ${status.percent ?? 0}%`;
  if (isAvailable) return `New Update Available — Click to Update Now (v${targetVersion})`;
  return `Update / Version v${installedVersion}`;
}

function Badge({ centre, isNarrow }: { centre: UpdateCentre; isNarrow?: boolean | undefined }) {
  const { status, isAvailable, isUnseen } = centre;
  const label = badgeLabel(centre);
  // A downloaded update carries no mark, as its label already asks for the restart. Otherwise
  // "NEW" wins over "1".
  const mark = status.status === "downloaded" ? undefined : isAvailable ? "NEW" : isUnseen ? "1" : undefined;
  return (
    <button
      type="button"
      className={styles.badge}
      data-news={isAvailable || undefined}
      data-narrow={isNarrow || undefined}
      title="View Software Version, Release History & Check for Updates (Zero Data Loss)"
      aria-label={isNarrow ? label : undefined}
      onClick={centre.openBadge}
    >
      <Download size={18} aria-hidden />
      {!isNarrow && <span>{label}</span>}
      {mark && <b className={styles.mark}>{mark}</b>}
    </button>
  );
}
