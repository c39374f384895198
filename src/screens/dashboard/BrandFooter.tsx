import { BrandLogo } from "../../ui/BrandLogo.tsx";
import { PublisherBadge } from "../../ui/PublisherBadge.tsx";
import { useTheme } from "../../ui/useTheme.ts";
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
