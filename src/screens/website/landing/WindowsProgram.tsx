import { Download } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { APP_VERSION } from "../../../config/appVersion.ts";
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { Sheet } from "../../../ui/kit/layers/Sheet.tsx";
import {
  DEFAULT_INSTALLER_URL,
  type DesktopReleaseInfo,
  fetchLatestDesktopRelease,
} from "../../../ui/updates/releases.ts";
import { downloadInstaller, installerName, type NoInstaller, withSize } from "../installer.ts";
import styles from "./Landing.module.css";

const beforeTheAnswer: DesktopReleaseInfo = {
  version: APP_VERSION,
  sizeLabel: "~150 MB",
  filename: installerName,
  downloadUrl: DEFAULT_INSTALLER_URL,
  title: "Quenvo Rezu Windows Desktop",
  features: [],
};
const noDownload: Record<NoInstaller, string> = {
  missing: "Is server par abhi installer nahi hai. Tab tak browser mein kholein.",
  offline: "Internet nahi hai. Connection check karke dobara try karein.",
};
const shortestWaitMs = 600;

/** The program for the counter's PC, with the newest installer that the server has. */
export function WindowsProgram() {
  const [release, setRelease] = useState(beforeTheAnswer);
  const [isDownloading, setDownloading] = useState(false);
  const [begun, setBegun] = useState<DesktopReleaseInfo>();
  const [missing, setMissing] = useState("");
  const place = useRef<HTMLElement>(null);
  useEffect(() => {
    let isShown = true;
    const ask = () =>
      fetchLatestDesktopRelease().then(
        (newest) => isShown && setRelease(newest),
        () => undefined,
      );
    // Who reads no further than the first lines asks the server for nothing.
    const sight =
      globalThis.IntersectionObserver &&
      new IntersectionObserver(([entry]) => {
        if (!entry?.isIntersecting) return;
        sight.disconnect();
        void ask();
      });
    if (sight && place.current) sight.observe(place.current);
    else void ask();
    return () => {
      isShown = false;
      sight?.disconnect();
    };
  }, []);

  async function downloadDesktopInstaller(): Promise<void> {
    if (isDownloading) return;
    setDownloading(true);
    setMissing("");
    const newest = await fetchLatestDesktopRelease().catch(() => release);
    setRelease(newest);
    const refusal = await downloadInstaller(newest);
    if (refusal) setMissing(noDownload[refusal]);
    else setBegun(newest);
    // A second tap on a slow line would fetch it twice.
    setTimeout(() => setDownloading(false), shortestWaitMs);
  }

  return (
    <aside ref={place}>
      <h2>Windows par Quenvo</h2>
      <p>Thermal printer par seedha print, bina print window ke. Update apne aap aata hai.</p>
      <Key icon={<Download size={18} aria-hidden />} onClick={downloadDesktopInstaller}>
        {isDownloading ? "Dekh rahe hain…" : "Windows ke liye download"}
      </Key>
      <small>{withSize(`Windows 10 / 11 (64-bit) · Version ${release.version}`, release)}</small>
      {missing && (
        <p className={styles.failed} role="alert">
          {missing}
        </p>
      )}
      {begun && (
        <Sheet
          title="Download shuru ho gaya"
          subtitle={withSize(`Version ${begun.version}`, begun)}
          onClose={() => setBegun(undefined)}
        >
          <ol className={styles.steps}>
            <li>
              Browser ke Downloads mein <b>{begun.filename}</b> kholein.
            </li>
            <li>Windows poochhe to install hone dein.</li>
            <li>Program khulte hi usi account se sign in karein.</li>
          </ol>
          <Key tone="link" href={begun.downloadUrl}>
            Shuru nahi hua? Dobara download karein
          </Key>
        </Sheet>
      )}
    </aside>
  );
}
