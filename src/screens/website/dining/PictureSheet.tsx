/** A sheet that begins with a picture instead of a title row. Its button in the corner is the one way out. */
import { X } from "lucide-react";
import { type ReactNode, useId, useLayoutEffect, useRef } from "react";
import sheet from "../../../ui/kit/layers/Sheet.module.css";
import styles from "./PictureSheet.module.css";
import { Plate } from "./Plate.tsx";

interface PictureSheetProps {
  title: string;
  picture: string;
  /** On the picture's lower edge. */
  beside?: ReactNode;
  footer: ReactNode;
  onClose(): void;
  children: ReactNode;
}

export function PictureSheet({ title, picture, beside, footer, onClose, children }: PictureSheetProps) {
  const dialog = useRef<HTMLDialogElement>(null);
  const titleId = useId();
  useLayoutEffect(() => {
    const element = dialog.current;
    if (!element?.open) element?.showModal?.();
    return () => element?.close?.();
  }, []);
  return (
    <dialog
      ref={dialog}
      className={`${sheet.sheet} ${styles.sheet}`}
      aria-labelledby={titleId}
      onCancel={(event) => event.preventDefault()}
      // Whoever insists is let out by the browser itself.
      onClose={() => !dialog.current?.open && onClose()}
    >
      <div className={styles.body}>
        <div className={styles.picture}>
          <Plate picture={picture} alt="" width={640} height={320} />
          {beside && <span>{beside}</span>}
          <button type="button" aria-label="Close" onClick={onClose}>
            <X size={20} aria-hidden />
          </button>
        </div>
        <div className={styles.words}>
          <h2 id={titleId}>{title}</h2>
          {children}
        </div>
      </div>
      <div className={styles.foot}>{footer}</div>
    </dialog>
  );
}
