import type { CSSProperties, ReactNode } from "react";
import { useMobilePreview } from "../../ui/kit/hooks/useMobilePreview.ts";
import { lazyPart } from "../../ui/kit/layers/lazyPart.tsx";
import styles from "./PhoneFrame.module.css";

const load = () => import("./PhoneBars.tsx");
const TitleBar = lazyPart(async () => ({ default: (await load()).TitleBar }));
const StatusBar = lazyPart(async () => ({ default: (await load()).StatusBar }));

/** Inline, since the preview turns the heights of all style sheets into the phone's. */
const size = { "--phone": "min(844px, 100dvh - 88px)" } as CSSProperties;

/** While the phone preview is on, the page stands in a phone; switching it keeps every screen's state. */
export function PhoneFrame({ children }: { children: ReactNode }) {
  const { isMobilePreview, setMobilePreview } = useMobilePreview();
  return (
    <div className={styles.desk} data-preview={isMobilePreview || undefined} style={isMobilePreview ? size : undefined}>
      {isMobilePreview && <TitleBar onLeave={() => setMobilePreview(false)} />}
      <div className={styles.phone}>
        {isMobilePreview && <StatusBar />}
        <div className={styles.glass} data-glass={isMobilePreview || undefined}>
          <div className={styles.screen}>{children}</div>
        </div>
        {isMobilePreview && <div className={styles.home} />}
      </div>
    </div>
  );
}
