import { Button, FocusTrap, Modal } from "@mantine/core";
import { X } from "lucide-react";
import type { KeyboardEvent, ReactNode } from "react";
import { useHeldTaps } from "../hooks/useHeldTaps.ts";
import { useLayer } from "../hooks/useLayer.ts";
import { useNarrow } from "../hooks/useNarrow.ts";
import { isPageStill } from "../hooks/useStillPage.ts";
import styles from "./Dialog.module.css";

interface DialogProps {
  title: ReactNode;
  /** A second line under the title. */
  subtitle?: ReactNode;
  /** Stands before the title: a logo or an icon. */
  mark?: ReactNode;
  /** Controls of the whole dialog, left of the close button. */
  tools?: ReactNode;
  /** Stays in sight while the body scrolls; the place of the main button. */
  footer?: ReactNode;
  /** A button before it that closes: "Cancel", or "Done" where nothing is left to save. */
  leaveLabel?: string;
  /** Shown above the foot until the next try. */
  error?: string | undefined;
  /** While something is being saved no second tap counts, and whatever else is tapped waits until it is saved. */
  busy?: boolean;
  closeLabel?: string;
  onClose(): void;
  opened?: boolean;
  /** Width in pixels; a phone always gets the whole screen's width. */
  width?: number;
  /** The body brings its own padding and scrolling, as panels side by side do. */
  flush?: boolean;
  children: ReactNode;
}

/** A layer over the screen: keeps the focus inside, closes with Esc, and gives the focus back afterwards. */
export function Dialog(props: DialogProps) {
  const { busy = false, closeLabel = "Close", width = 520, opened = true } = props;
  const isNarrow = useNarrow();
  const isOnTop = useLayer(opened);
  const { closeWhenFree, ...holding } = useHeldTaps(busy, Boolean(props.error), props.onClose);
  const close = () => isOnTop() && closeWhenFree();

  return (
    <Modal.Root
      opened={opened}
      onClose={close}
      size={width}
      centered={!isNarrow}
      closeOnClickOutside={false}
      // What holds a page still styles and measures the whole of it anew.
      lockScroll={!isPageStill()}
      transitionProps={{ duration: 100 }}
      padding={0}
      classNames={{ content: styles.dialog }}
    >
      <Modal.Overlay color="#18171f" backgroundOpacity={0.45} />
      <Modal.Content
        data-narrow={isNarrow || undefined}
        aria-busy={busy}
        {...holding}
        onKeyDownCapture={takeHeldKeyOnce}
      >
        <div className={styles.head}>
          {props.mark}
          <div className={styles.titles}>
            <Modal.Title className={styles.title}>{props.title}</Modal.Title>
            {props.subtitle && <p className={styles.subtitle}>{props.subtitle}</p>}
          </div>
          {props.tools}
          <button type="button" className={styles.close} aria-label={closeLabel} onClick={close}>
            <X size={20} aria-hidden />
          </button>
        </div>
        <div className={styles.body} data-flush={props.flush || undefined}>
          {props.children}
        </div>
        {props.error && (
          <p className={styles.error} role="alert" data-keep-clear="">
            {props.error}
          </p>
        )}
        {(props.leaveLabel || props.footer) && (
          <footer className={styles.foot} data-keep-clear="">
            {props.leaveLabel && (
              <Button variant="default" onClick={props.onClose}>
                {props.leaveLabel}
              </Button>
            )}
            {props.footer}
          </footer>
        )}
        {/* Takes the focus unless a field before it asks for it. */}
        <FocusTrap.InitialFocus />
      </Modal.Content>
    </Modal.Root>
  );
}

/** The Enter that opened a dialog is often still held down: its repeats would book the amount that stands there. */
function takeHeldKeyOnce(event: KeyboardEvent): void {
  if (event.repeat && event.key === "Enter" && !(event.target instanceof HTMLTextAreaElement)) event.preventDefault();
}
