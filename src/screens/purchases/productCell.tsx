import styles from "./Purchases.module.css";

/** What was bought, in a table of a purchase's lines. */
export const productCell = ({ productName, sku }: { productName: string; sku: string }) => (
  <>
    <b>{productName}</b>
    <small className={styles.two}>SKU: {sku}</small>
  </>
);
