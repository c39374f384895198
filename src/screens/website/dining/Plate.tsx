/** A picture of food. One that does not come gives way to the drawn one that every phone has. */
import { useState } from "react";
import { publicDefaultOrigin } from "../../../utils/publicWebsite/index.ts";
import styles from "./Plate.module.css";

interface PlateProps {
  /** Whole, as search engines are told; what the site serves itself comes from where this page came from. */
  picture: string;
  alt: string;
  width: number;
  height: number;
  isLazy?: boolean;
}

export function Plate({ picture, alt, width, height, isLazy }: PlateProps) {
  const [isMissing, setMissing] = useState(false);
  if (isMissing) {
    return (
      <span className={styles.missing} style={{ aspectRatio: `${width} / ${height}` }} role="img" aria-label={alt}>
        🍽️
      </span>
    );
  }
  return (
    <img
      src={picture.replace(publicDefaultOrigin(), "")}
      alt={alt}
      width={width}
      height={height}
      loading={isLazy ? "lazy" : "eager"}
      onError={() => setMissing(true)}
    />
  );
}
