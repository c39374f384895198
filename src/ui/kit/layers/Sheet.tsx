import { X } from "lucide-react";
import { type ReactNode, useId, useLayoutEffect, useRef } from "react";
import { useMobilePreview } from "../hooks/useMobilePreview.ts";
import dialogStyles from "./Dialog.module.css";
import { restSpot } from "./restSpot.ts";
import styles from "./Sheet.module.css";

interface SheetProps {
  title: ReactNode;
  subtitle?: ReactNode;
  footer?: ReactNode;
  closeLabel?: string;
  /** Names that programs which test the page look for. */
  id?: string;
  closeId?: string;
  onClose(): void;
  children: ReactNode;
}

/**
 * The browser's own dialog, for pages that must load in a moment on a guest's phone.
 * Screens of the shop use `Dialog`: menus and calendars of the widget library would open beneath this one.
 */
export function Sheet({ title, subtitle, footer, closeLabel = "Close", id, closeId, onClose, children }: SheetProps) {
  const dialog = useRef<HTMLDialogElement>(null);
  const titleId = useId();
  const { isMobilePreview } = useMobilePreview();
  // Closed while it still stands in the page: only then does the browser give the focus back to what opened it.
  useLayoutEffect(() => {
    const element = dialog.current;
    // A modal one lies over the whole window, and so beside the phone of the preview.
    if (!element?.open) isMobilePreview ? element?.show() : element?.showModal?.();
    return () => {
      element?.close?.();
      // The tap that closed it may be the first of two; the second would press what lay beneath.
      restSpot();
    };
  }, [isMobilePreview]);
  return (
    <dialog
      ref={dialog}
      id={id}
      className={styles.sheet}
      aria-labelledby={titleId}
      onCancel={(event) => {
        event.preventDefault();
        onClose();
      }}
    >
      <div className={`${dialogStyles.head} ${styles.head}`}>
        <div className={dialogStyles.titles}>
          <h2 id={titleId} className={dialogStyles.title}>
            {title}
          </h2>
          {subtitle && <p className={dialogStyles.subtitle}>{subtitle}</p>}
        </div>
        <button type="button" id={closeId} className={dialogStyles.close} aria-label={closeLabel} onClick={onClose}>
          <X size={20} aria-hidden />
        </button>
      </div>
      <div className={`${dialogStyles.body} ${styles.body}`}>{children}</div>
      {footer && <footer className={`${dialogStyles.foot} ${styles.foot}`}>{footer}</footer>}
    </dialog>
  );
}
