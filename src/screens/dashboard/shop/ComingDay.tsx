import { useLayoutEffect, useRef } from "react";
import styles from "../Dashboard.module.css";

/** In the place of the day until its bills are there. The figures of the last save go on standing, where they were kept. */
export function ComingDay() {
  const place = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const first = document.getElementById("first-figures");
    first?.removeAttribute("style");
    if (first) place.current?.replaceChildren(first);
  }, []);
  return (
    <div ref={place} className={styles.coming} role="status">
      Baaki page khul raha hai …
    </div>
  );
}
