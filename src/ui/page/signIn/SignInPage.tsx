import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { BrandLogo } from "../BrandLogo.tsx";
import { useTheme } from "../useTheme.ts";
import styles from "./SignInPage.module.css";

interface SignInPageProps {
  /** Where the way out leads; none where there is no way out. */
  back?: { label: string; onClick(): void };
  /** Right of the way back. */
  aside?: ReactNode;
  wide?: boolean;
  children: ReactNode;
}

/** One card on an ink page: the only thing to do here is to come in. */
export function SignInPage({ back, aside, wide, children }: SignInPageProps) {
  const { theme } = useTheme();
  return (
    <div className={styles.page}>
      <div className={styles.bar}>
        {back ? (
          <button type="button" className={styles.back} onClick={back.onClick}>
            <ArrowLeft size={18} aria-hidden />
            {back.label}
          </button>
        ) : (
          <span />
        )}
        {aside}
      </div>
      <main className={styles.middle}>
        <div className={styles.card} data-wide={wide || undefined}>
          <div className={styles.logo}>
            <BrandLogo variant="compact" size={34} theme={theme} />
          </div>
          <div className={styles.body}>{children}</div>
        </div>
      </main>
    </div>
  );
}
