import styles from "./VegMark.module.css";

const looks = {
  veg: { label: "Veg", sign: "veg" },
  nonVeg: { label: "Non-Veg", sign: "nonVeg" },
  vegan: { label: "Vegan", sign: "veg" },
  egg: { label: "Egg", sign: "egg" },
  item: { label: "Standard Item", sign: "veg" },
} as const;

export type VegKind = keyof typeof looks;

/** The square with a dot that every Indian food pack carries. */
export function VegMark({ kind, label = looks[kind].label }: { kind: VegKind; label?: string }) {
  return <span className={styles.mark} data-sign={looks[kind].sign} role="img" aria-label={label} title={label} />;
}
