/** The program for the counter's PC, and the apps that open in any browser. */
import { AppWindow, Check, Download, Info, ShieldCheck, ShoppingBag, Truck, UtensilsCrossed } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { APP_VERSION } from "../../../config/appVersion.ts";
import { ConversionFunnelTracker as funnel } from "../../../engines/measurement/index.ts";
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import {
  buildVersionedDownloadUrl,
  DEFAULT_INSTALLER_URL,
  type DesktopReleaseInfo,
  fetchLatestDesktopRelease,
} from "../../../ui/updates/releases.ts";
import {
  PUBLIC_WEBSITE_UPDATED_EVENT,
  type PublicApp,
  PublicWebsiteEngine as site,
} from "../../../utils/publicWebsite/index.ts";
import { downloadInstaller, installerName, type NoInstaller, withSize } from "../installer.ts";
import { PageHead } from "./PageHead.tsx";
import styles from "./Pages.module.css";

/**
 * Offers a Windows installer and a grid of browser apps, and reports each click on the installer
 * or a launch key to the funnel tracker. This constant is what the page shows until the release
 * lookup answers, and it stays if that lookup fails, so the download button has an address from
 * the first render. Installer clicks run through downloadForWindows, card clicks through launch,
 * and both speak to the visitor through the one message line that say controls. It carries no
 * sizeBytes, so the small line with the file name waits for a fetched release that has one.
 */
const beforeTheAnswer: DesktopReleaseInfo = {
  version: APP_VERSION,
  sizeLabel: "~144 MB",
  filename: installerName,
  downloadUrl: buildVersionedDownloadUrl(DEFAULT_INSTALLER_URL, APP_VERSION),
  title: "Quenvo Rezu Windows Desktop",
  features: [],
};

/**
 * Typed by NoInstaller, so a new reason for refusal does not compile until it has a sentence here.
 */
const noDownload: Record<NoInstaller, string> = {
  missing: "This server has no installer yet. Until then Quenvo opens in the browser.",
  offline: "No internet connection. Check it, then try again.",
};

/**
 * These names go into the tracking records as they are, so renaming one changes what gets
 * recorded.
 */
type Platform = "WEB" | "PWA" | "ANDROID" | "IOS";

/**
 * A missing or empty store address falls through to webUrl: IOS without iosUrl gives webUrl, and
 * so do WEB and PWA at once.
 */
const targetOf = (app: PublicApp, platform: Platform): string =>
  (platform === "ANDROID" && app.androidUrl) || (platform === "IOS" && app.iosUrl) || app.webUrl;

/**
 * With onLaunchApp the surrounding program opens the app itself; without it the browser leaves
 * this page for the app's address.
 */
export function AppDownloadPage({ onLaunchApp }: { onLaunchApp?(appId: string): void }) {
  const [release, setRelease] = useState(beforeTheAnswer);
  // Undefined means no message is drawn. isDone only picks the icon: a tick when set, the info
  // sign otherwise.
  const [message, setMessage] = useState<{ text: string; isDone?: boolean }>();
  // Kept in a ref because the timer must outlive a render, and changing it must not cause one.
  const fading = useRef<ReturnType<typeof setTimeout>>(undefined);
  const apps = useStore(site.getPublicApps, PUBLIC_WEBSITE_UPDATED_EVENT);
  useEffect(() => {
    // The lookup is not cancelled when the page goes, so this flag keeps a late answer from
    // setting state on a page that is no longer there.
    let isShown = true;
    // A failed lookup is swallowed on purpose of the second handler, which leaves the release
    // already in state untouched.
    fetchLatestDesktopRelease().then(
      (newest) => isShown && setRelease(newest),
      () => undefined,
    );
    return () => {
      isShown = false;
      clearTimeout(fading.current);
    };
  }, []);
  // Sole way to change the message. Without ms the text stays until it is dismissed or replaced;
  // with 3500 it goes after three and a half seconds.
  const say = (next: typeof message, ms?: number) => {
    // Stops the previous message's timer first. Otherwise a notice from second 0 would, at second
    // 3.5, wipe out a newer message put up at second 2.
    clearTimeout(fading.current);
    setMessage(next);
    if (ms) fading.current = setTimeout(() => setMessage(undefined), ms);
  };

  async function downloadForWindows(): Promise<void> {
    // Counted before the download is tried, so refused attempts are in the figures too. The
    // address is that of the release shown at the click.
    funnel.trackAppDownloadClick({
      appId: "quenvo_desktop_win",
      appName: "Quenvo Rezu Windows Desktop",
      platform: "WEB",
      sourcePlacement: "download_page_windows_banner",
      targetUrl: release.downloadUrl,
    });
    // An empty result means the download has begun; otherwise it is a key of noDownload and
    // selects the sentence to show.
    const refusal = await downloadInstaller(release);
    const begun = `Downloading ${release.filename} (${withSize(`v${release.version}`, release)})...`;
    say({ text: refusal ? noDownload[refusal] : begun, isDone: !refusal });
  }

  // The cards call this with WEB or PWA. Both records are written before the outcome is chosen, so
  // a click on an app still in preparation counts as well.
  function launch(app: PublicApp, platform: Platform): void {
    const { appId, appName, appType, releaseStatus } = app;
    site.recordDownloadEvent({ appId, appType, platform, userAgent: globalThis.navigator?.userAgent });
    const targetUrl = targetOf(app, platform);
    funnel.trackAppDownloadClick({ appId, appName, platform, sourcePlacement: "download_page_grid", targetUrl });
    // Tested before the platform, so an app in preparation is never opened, not even by its web
    // key.
    if (releaseStatus === "COMING_SOON") say({ text: `${appName} is still in preparation.` }, 3500);
    else if (platform !== "WEB") {
      // Installing is left to the browser: this branch only explains, and opens nothing.
      say({ text: `Nothing was installed. "Launch Web App" opens ${appName} in this browser.` }, 3500);
    } else if (onLaunchApp) onLaunchApp(appId);
    else window.location.assign(targetUrl);
  }

  return (
    <>
      <PageHead label="Cross-Platform App Distribution" title="Download the Festiqo & Quenvo Suite">
        One app each for diners, restaurant managers, delivery riders and administrators.
      </PageHead>
      {message && (
        <p className={styles.message} role="status">
          {message.isDone ? <Check size={18} aria-hidden /> : <Info size={18} aria-hidden />}
          <span>{message.text}</span>
          <Key tone="link" onClick={() => say(undefined)}>
            Dismiss
          </Key>
        </p>
      )}
      <section className={styles.windows}>
        <p className={styles.badges}>
          <StateBadge>Windows 10 / 11 (64-bit)</StateBadge>
          <StateBadge>{withSize(`Latest v${release.version}`, release)}</StateBadge>
        </p>
        <h2>Quenvo Rezu — Windows Desktop App (.exe)</h2>
        <p>
          {release.title}. Offline + Cloud sync, 58mm/80mm USB & Bluetooth thermal printing, auto-updater, and full
          GST/POS billing.
        </p>
        <MainButton icon={<Download size={20} aria-hidden />} onClick={() => void downloadForWindows()}>
          Download Windows Setup (.exe) · v{release.version}
        </MainButton>
        {release.sizeBytes && <small>{release.filename} · Direct SHA-512 Verified Build</small>}
      </section>
      <ul className={styles.cards}>
        {apps.map((app) => (
          <AppCard key={app.appId} app={app} onLaunch={(platform) => launch(app, platform)} />
        ))}
      </ul>
      <section className={styles.notice}>
        <h2>Official App Store Notice</h2>
        <p>
          The apps are distributed as installable web apps with offline caching. Native store packages follow regional
          schedules, and no unofficial package links are published.
        </p>
      </section>
    </>
  );
}

/**
 * The shorthand makes each icon's own name its key, and iconName in the app's data must match it
 * exactly. A new icon needs both the import and an entry here.
 */
const icons: Readonly<Record<string, typeof Truck>> = { ShoppingBag, UtensilsCrossed, Truck, ShieldCheck };

/**
 * Holds no state and reports the chosen platform upwards. An app with androidUrl gets a plain link
 * to the store in place of the PWA key, and that link does not pass through onLaunch.
 */
function AppCard({ app, onLaunch }: { app: PublicApp; onLaunch(platform: Platform): void }) {
  // Unknown names get the general window icon. The variable needs its capital letter, or JSX would
  // take it for an HTML tag.
  const Icon = icons[app.iconName] ?? AppWindow;
  return (
    <li>
      <p className={styles.kind}>
        <Icon size={24} aria-hidden />
        <StateBadge tone={app.releaseStatus === "COMING_SOON" ? "yellow" : "gray"}>{app.badge}</StateBadge>
      </p>
      <h2>
        {app.appName} <small>{app.shortName}</small>
      </h2>
      <p className={styles.lead}>{app.tagline}</p>
      <p>{app.description}</p>
      <div className={styles.ticks}>
        <h3>Key Capabilities:</h3>
        <ul>
          {app.primaryFeatures.map((feature) => (
            <li key={feature}>
              <Check size={16} aria-hidden /> {feature}
            </li>
          ))}
        </ul>
      </div>
      <div className={styles.keys}>
        <Key onClick={() => onLaunch("WEB")}>Launch Web App</Key>
        {app.androidUrl ? (
          <a href={app.androidUrl} target="_blank" rel="noopener noreferrer">
            Google Play
          </a>
        ) : (
          <Key tone="tool" onClick={() => onLaunch("PWA")}>
            Install PWA
          </Key>
        )}
      </div>
      <small>Version: {app.version} · Cross-platform responsive</small>
    </li>
  );
}
