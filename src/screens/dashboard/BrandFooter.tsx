/*
 * Renders the footer: the compact brand logo, dark or light after the current theme, and the
 * publisher badge beside it.
 */
import { BrandLogo } from "../../ui/page/BrandLogo.tsx";
import { PublisherBadge } from "../../ui/page/PublisherBadge.tsx";
import { useTheme } from "../../ui/page/useTheme.ts";
import styles from "./Dashboard.module.css";

export function BrandFooter() {
  const { isDark } = useTheme();
  return (
    <footer className={styles.brand}>
      <BrandLogo variant="compact" theme={isDark ? "dark" : "light"} size={26} />
      <PublisherBadge variant="horizontal" />
    </footer>
  );
}
