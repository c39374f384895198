import { Plus } from "lucide-react";
import { memo } from "react";
import type { StorefrontProduct } from "../../engines/onlineStore/index.ts";
import { formatInr } from "../../shared/money.ts";
import { Key } from "../../ui/kit/fields/Light.tsx";
import { QtyStepper } from "../../ui/kit/fields/QtyStepper.tsx";
import { ProductPicture } from "./ProductPicture.tsx";
import styles from "./Shelf.module.css";

export interface ProductProps {
  product: StorefrontProduct;
  quantity: number;
  isInclusive: boolean;
  onStep(productId: string, by: number): void;
}

/** Drawn anew only when its own product or quantity changes. */
export const ProductCard = memo(function ProductCard({
  onOpen,
  ...props
}: ProductProps & { onOpen(product: StorefrontProduct): void }) {
  const { product } = props;
  return (
    <article className={styles.product} data-out={product.isAvailable ? undefined : ""} aria-label={product.name}>
      <button type="button" className={styles.open} tabIndex={-1} onClick={() => onOpen(product)}>
        <ProductPicture {...product} />
        <b>{product.name}</b>
      </button>
      <p className={styles.details}>{product.category}</p>
      <p className={styles.details}>
        Per {product.unit}
        {product.taxRate > 0 && ` · GST ${product.taxRate}%`}
      </p>
      <StockWord stock={product.availableStock} />
      <Buy {...props} />
    </article>
  );
});

const plenty = 5;

export const StockWord = ({ stock }: { stock: number }) =>
  Number.isFinite(stock) && (
    <p className={styles.stock} data-stock={stock > plenty ? "plenty" : stock > 0 ? "low" : "out"}>
      {stock > 0 ? `${stock} in stock` : "Out of stock"}
    </p>
  );

export const Buy = ({ product, quantity, isInclusive, onStep }: ProductProps) => (
  <div className={styles.buy}>
    <span className={styles.price}>
      <b>{formatInr(product.sellingPrice, "paise")}</b>
      {isInclusive && <small>Incl. tax</small>}
    </span>
    {!product.isAvailable ? (
      <button type="button" className={styles.soldOut} disabled>
        Sold Out
      </button>
    ) : quantity > 0 ? (
      <QtyStepper
        qty={quantity}
        label={product.name}
        most={product.availableStock}
        onStep={(by) => onStep(product.productId, by)}
      />
    ) : (
      <Key
        label={`Add ${product.name}`}
        icon={<Plus size={16} aria-hidden />}
        onClick={() => onStep(product.productId, 1)}
      >
        Add
      </Key>
    )}
  </div>
);
