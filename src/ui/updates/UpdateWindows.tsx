/** The windows of the compact centre: a new version, the one just installed, and everything about versions. */
import { Button } from "@mantine/core";
import { CopyButton } from "../kit/fields/CopyButton.tsx";
import { Dialog } from "../kit/layers/Dialog.tsx";
import { Tabs } from "../kit/lists/Tabs.tsx";
import { Features, ReleaseHistory } from "./ReleaseHistory.tsx";
import { releaseDate } from "./releases.ts";
import { UpdateButton, UpdateProgress, UpdateState } from "./UpdateState.tsx";
import styles from "./updates.module.css";
import type { UpdateCentre } from "./useUpdateCentre.ts";
import type { DetailsTab } from "./useUpdateWindows.ts";

/**
 * On Android the footer offers the installer's link in place of `UpdateButton`. "Version History"
 * goes over to the details window with its second tab chosen.
 */
export function UpdateWindow({ centre }: { centre: UpdateCentre }) {
  // `latest` may be missing: the window then leaves out date and release title, and still names
  // the version from `targetVersion`.
  const { targetVersion, installedVersion, latest, status } = centre;
  // Needed only when the release lists no features; it then becomes a list of one line. An empty
  // note gives way to the built-in sentence as well.
  const notes = status.releaseNotes || "Performance, billing stability, and Zero-Data-Loss backup upgrades.";
  // "up-to-date" gets its own line at the end, because `UpdateProgress` draws nothing for that
  // status.
  return (
    <Dialog
      title={`Quenvo Rezu v${targetVersion}`}
      subtitle="Update Available · Zero Data Loss"
      closeLabel="Close update modal"
      width={560}
      onClose={centre.closeUpdate}
      leaveLabel="Close"
      footer={
        <>
          <Button variant="default" onClick={() => centre.openDetails("CHANGELOG")}>
            Version History
          </Button>
          {centre.isAndroid ? <DownloadButtons link={centre.downloadLink} /> : <UpdateButton centre={centre} />}
        </>
      }
    >
      <p className={styles.facts}>
        <span>Installed: v{installedVersion}</span>
        {latest?.releasedAt && <span>Released: {releaseDate(latest.releasedAt)}</span>}
      </p>
      {latest && <p className={styles.releaseTitle}>{latest.title}</p>}
      <WhatsNew version={targetVersion} features={latest?.features.length ? latest.features : [notes]} />
      <p className={styles.quiet}>
        {centre.isDesktop
          ? "%APPDATA%/QuenvoData backup runs automatically before silent install & restart."
          : "Your bills stay on this device; the page opens again in a moment."}
      </p>
      <UpdateProgress centre={centre} />
      {status.status === "up-to-date" && <p className={styles.good}>{status.message}</p>}
    </Dialog>
  );
}

/**
 * Both callers pass a substitute when a release has no features, so the box isn't left empty under
 * its heading.
 */
const WhatsNew = ({ version, features }: { version: string; features: readonly string[] }) => (
  <section className={styles.box}>
    <h3>What's New in v{version}</h3>
    <Features list={features} />
  </section>
);

/**
 * Browsers honour `download` only for an address of the page's own origin. For others the link is
 * simply followed, and the new tab keeps the open page in place.
 */
const DownloadButtons = ({ link }: { link: string }) => (
  <>
    <CopyButton text={link} label="Copy Download Link" copiedLabel="Link Copied" />
    <Button component="a" href={link} download target="_blank" rel="noopener noreferrer">
      Download Latest Installer (.apk)
    </Button>
  </>
);

/**
 * Shown when the installed release is unknown or lists no features.
 */
const builtInNews = [
  "Silent in-app auto-update and automatic backup snapshot complete.",
  "Performance, stability & billing improvements active.",
];

export function JustUpdatedWindow({ centre, version }: { centre: UpdateCentre; version: string }) {
  // The history is searched first, and `latest` counts only if the version isn't found there. The
  // version must match exactly. `latest` can be undefined, hence the guard inside the search, and
  // the result can be undefined too.
  const release = [...centre.history, centre.latest].find((known) => known?.version === version);
  // The footer button and the dialog's own ways of closing share this one call, so that each of
  // them reports the news as seen to the centre.
  const close = centre.closeJustUpdated;
  // The release title appears only together with the release's own features; it would not fit
  // above the built-in lines.
  return (
    <Dialog
      title={`Software Successfully Updated to v${version}!`}
      subtitle="Zero-Data-Loss Upgrade Complete"
      closeLabel="Close update confirmation"
      onClose={close}
      leaveLabel="Close"
      footer={<Button onClick={close}>Awesome, Continue Billing</Button>}
    >
      <p>All bills, customer khata, menu items & settings in %APPDATA%/QuenvoData are 100% safe.</p>
      {release?.features.length ? <p className={styles.releaseTitle}>{release.title}</p> : null}
      <WhatsNew version={version} features={release?.features.length ? release.features : builtInNews} />
    </Dialog>
  );
}

export function DetailsWindow({ centre }: { centre: UpdateCentre }) {
  // The tab is kept in the centre and not here, so that `openDetails` can choose it before this
  // window is drawn. Only the chosen tab's part is mounted.
  const { tab, setTab, installedVersion, history, close } = centre;
  return (
    <Dialog
      title="Quenvo Updates, Backups & What's New"
      closeLabel="Close modal"
      width={760}
      onClose={close}
      footer={
        <>
          <span className={styles.foot}>Installed: v{installedVersion} · Press Esc to close</span>
          <Button variant="default" onClick={close}>
            Close
          </Button>
        </>
      }
    >
      <Tabs<DetailsTab>
        label="Version History and Updates"
        items={[
          { value: "STATUS", label: "Update & Backups" },
          { value: "CHANGELOG", label: `Version History & What's New (${history.length})` },
        ]}
        value={tab}
        onChange={setTab}
      />
      <div className={styles.tabbed}>
        {tab === "STATUS" ? <UpdateState centre={centre} /> : <ReleaseHistory centre={centre} />}
      </div>
    </Dialog>
  );
}
