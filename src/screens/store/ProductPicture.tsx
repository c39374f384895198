import { Package } from "lucide-react";
import { type CSSProperties, useState } from "react";
import styles from "./ProductPicture.module.css";

interface ProductPictureProps {
  name: string;
  category: string;
  imageUrl: string;
  /** Beside a line of the cart. */
  small?: boolean;
}

const tints = 6;
const mostLetters = 12;

/** Goods without a photo, or with one that does not come, get a pack with their name on it, in their shelf's own colour. */
export function ProductPicture({ name, category, imageUrl, small }: ProductPictureProps) {
  const [brokenUrl, setBroken] = useState("");
  if (imageUrl && imageUrl !== brokenUrl) {
    return (
      <img
        className={styles.picture}
        data-small={small || undefined}
        src={imageUrl}
        alt=""
        width={250}
        height={200}
        loading="lazy"
        referrerPolicy="no-referrer"
        onError={() => setBroken(imageUrl)}
      />
    );
  }
  const tint = [...category].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 9973, 7) % tints;
  const [title, size] = onPack(name);
  const longest = Math.max(4, ...title.split(" ").map((word) => word.length));
  return (
    <span
      className={styles.picture}
      data-small={small || undefined}
      data-tint={tint}
      style={{ "--letters": longest } as CSSProperties}
      aria-hidden
    >
      <span className={styles.pack}>
        {!small && <Package size={18} />}
        <b>{small ? [...title][0] : title}</b>
        {!small && size && <small>{size}</small>}
      </span>
    </span>
  );
}

/** "Chakki Atta 5 kg" reads "Chakki Atta", and "5 kg" beneath. */
function onPack(name: string): [title: string, size: string] {
  const words = name.trim().split(/\s+/);
  const at = words.findIndex((word, index) => index > 0 && /^\d/.test(word));
  const title = words.slice(0, at > 0 ? Math.min(at, 2) : 2).map((word) => word.slice(0, mostLetters));
  return [title.join(" "), at > 0 ? words.slice(at).join(" ") : ""];
}
