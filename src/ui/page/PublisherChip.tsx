import styles from "./PublisherChip.module.css";

/** Who stands behind the product, on one line. */
export const PublisherChip = ({ className = "" }: { className?: string | undefined }) => (
  <span className={`${styles.chip} ${className}`}>
    <span className={styles.mark} aria-hidden>
      <span className={styles.monogram}>VS</span>
    </span>
    <span className={styles.words}>
      <span className={styles.by}>Powered by</span>
      <span className={styles.name}>
        Vornaxa <em>Solutions</em>
      </span>
      <span className={styles.services}>Software | Android Apps | Digital Marketing</span>
    </span>
  </span>
);
