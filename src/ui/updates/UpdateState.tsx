/*
 * Draws the status part of the update centre: the version heading with its buttons, the progress
 * of a check or download, and the backups. Everything is derived from the `centre` passed in, and
 * clicks go back to its methods, whose effect returns as a new status. `UpdateButton` and
 * `UpdateProgress` are exported because the update window shows the same two pieces. Both they and
 * the heading read `status.status`, so a new status value has to be considered in each of them.
 */
import { Button, Progress } from "@mantine/core";
import { Database, FolderOpen, RefreshCw } from "lucide-react";
import { dateTimeText } from "../../shared/days.ts";
import { StateBadge } from "../kit/figures/StateBadge.tsx";
import { PageTitle } from "../kit/layers/PageHeader.tsx";
import { ListRow } from "../kit/lists/ListRow.tsx";
import { formatDownloadProgressLabel } from "./releases.ts";
import styles from "./updates.module.css";
import type { UpdateCentre } from "./useUpdateCentre.ts";

/**
 * The two states in which work is under way: they show the progress bar and lock the update
 * button.
 */
const isMoving = ({ status }: UpdateCentre) => status.status === "checking" || status.status === "downloading";

/** Where the program stands, and the copies that it has made on this PC. */
export function UpdateState({ centre }: { centre: UpdateCentre }) {
  // While an update is available, the heading's line names the installed version and the status
  // message is not shown there. Otherwise the message is used, and "Installed on this device" when
  // there is none.
  const { installedVersion, isAvailable, targetVersion, status, notice, isDesktop, busy, backups, backupDir } = centre;
  const isNow = status.status === "checking";
  // A failure stands below, in red.
  const state = status.status === "error" && centre.updatesInApp ? undefined : status.message;
  // `holdsBooks` has three cases in the backup rows: true gives the badge, false says that only
  // settings are inside, and undefined, as older programs answer, claims neither.
  return (
    <section className={styles.part}>
      <PageTitle
        section
        title={isAvailable ? `v${targetVersion} is ready for you` : `Quenvo Rezu v${installedVersion}`}
        line={isAvailable ? `Installed: v${installedVersion}` : (state ?? "Installed on this device")}
      >
        <Button
          variant="default"
          leftSection={<RefreshCw size={18} aria-hidden />}
          loading={isNow}
          onClick={() => void centre.check()}
        >
          Check for Updates
        </Button>
        {isAvailable && <UpdateButton centre={centre} />}
      </PageTitle>
      <UpdateProgress centre={centre} />
      {notice && (
        <p className={styles.notice} role="status">
          {notice}
        </p>
      )}
      <div className={styles.backups}>
        <PageTitle section title="Backups" line={isDesktop ? backupDir : "A copy of this device's books as a file"}>
          {isDesktop && (
            <Button
              variant="default"
              leftSection={<FolderOpen size={18} aria-hidden />}
              onClick={() => void centre.openBackupFolder()}
            >
              Open Folder
            </Button>
          )}
          <Button
            variant="default"
            leftSection={<Database size={18} aria-hidden />}
            loading={busy === "backup"}
            onClick={() => void centre.takeManualBackup()}
          >
            Take Backup Now
          </Button>
        </PageTitle>
      </div>
      {isDesktop && (
        <div>
          {backups.map(({ fileName, createdAt, sizeBytes, holdsBooks }) => (
            <ListRow
              key={fileName}
              icon={<Database size={20} aria-hidden />}
              name={fileName}
              badge={holdsBooks && <StateBadge tone="green">With bills</StateBadge>}
              details={`${dateTimeText(createdAt)}${holdsBooks === false ? " · Settings only, no bills" : ""}`}
              amount={sizeText(sizeBytes)}
            />
          ))}
        </div>
      )}
    </section>
  );
}

/**
 * Below 1 MB in whole KB and never less than 1, so 0 bytes read "1 KB" and 1536 bytes "2 KB"; from
 * there on with one decimal, so 1572864 bytes read "1.5 MB".
 */
const sizeText = (bytes: number): string =>
  bytes < 1024 * 1024 ? `${Math.max(1, Math.round(bytes / 1024))} KB` : `${(bytes / 1024 / 1024).toFixed(1)} MB`;

/** The next step of an update, under the name that fits its state. */
export function UpdateButton({ centre }: { centre: UpdateCentre }) {
  // The browser is handled first, because its button is the same in each status: starting the
  // update there means a reload.
  const { isDesktop, isBrowser, status, busy, install, startUpdate } = centre;
  if (isBrowser)
    return (
      <Button loading={busy === "update"} onClick={() => void startUpdate()}>
        Reload Now
      </Button>
    );
  // Only here does the button call `install`; in the other states `startUpdate` is the next step.
  if (isDesktop && status.status === "downloaded")
    return <Button onClick={() => void install()}>Restart & Install Update</Button>;
  const label = () => {
    // `busy` is asked before the download, so the label stays at "Connecting to Server..." for as
    // long as the start is pending, even if the status already says "downloading".
    if (busy === "update" || status.status === "checking") return "Connecting to Server...";
    if (status.status === "downloading") return `Downloading (${status.percent ?? 0}%)`;
    return status.status === "error" ? "Retry In-App Update" : "Update Now / Download & Install";
  };
  // Locked while a start is pending or work is under way, so that a second click can't begin
  // another run. After an error it is open again, for the retry.
  return (
    <Button disabled={busy === "update" || isMoving(centre)} onClick={() => void startUpdate()}>
      {label()}
    </Button>
  );
}

export function UpdateProgress({ centre }: { centre: UpdateCentre }) {
  const { status, updatesInApp } = centre;
  // `percent` falls back to 0 when the status has none, so the text never reads "undefined%".
  const { percent = 0, message, bytesPerSecond, transferred, total } = status;
  const isChecking = status.status === "checking";
  // A check has no percentage, so the bar stands at 20 and is animated. A download is held between
  // 4 and 100, which keeps its start visible: at 1 percent the bar shows 4 while the text says 1%.
  if (isMoving(centre))
    return (
      <div className={styles.progress}>
        <Progress
          aria-label="Update"
          color="accent"
          value={isChecking ? 20 : Math.min(100, Math.max(4, percent))}
          animated={isChecking}
        />
        <p>
          <span>
            {isChecking ? message || "Connecting to Quenvo Update Server..." : `Downloading update... ${percent}%`}
          </span>
          <span>{isChecking ? "Preparing..." : formatDownloadProgressLabel(bytesPerSecond, transferred, total)}</span>
        </p>
      </div>
    );
  if (status.status === "downloaded")
    return (
      <p className={styles.good}>
        ✅ Update downloaded (100%) & SHA512 verified! Click "Restart & Install Update" to finish silently with zero
        data loss.
      </p>
    );
  // The same `updatesInApp` test takes the failure out of the heading in `UpdateState`. Change
  // both together, or the message may appear twice or not at all. Without a message nothing is
  // drawn.
  return status.status === "error" && updatesInApp && message ? (
    <p className={styles.fault} role="alert">
      {message}
    </p>
  ) : null;
}
