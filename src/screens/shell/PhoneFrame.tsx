import type { ReactNode } from "react";
import { useMobilePreview } from "../../ui/kit/hooks/useMobilePreview.ts";
import styles from "./PhoneFrame.module.css";

/** While the phone preview is on, the page stands in a phone-sized frame; switching it keeps every screen's state. */
export function PhoneFrame({ children }: { children: ReactNode }) {
  const { isMobilePreview } = useMobilePreview();
  return (
    <div className={styles.desk} data-preview={isMobilePreview || undefined}>
      <div className={styles.phone}>{children}</div>
    </div>
  );
}
