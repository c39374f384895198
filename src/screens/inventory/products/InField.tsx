import styles from "./Products.module.css";

/** A key at the end of a field that fills it. */
export const InField = ({ label, onClick, children }: { label?: string; onClick(): void; children: string }) => (
  <button type="button" className={styles.inField} aria-label={label} onClick={onClick}>
    {children}
  </button>
);
