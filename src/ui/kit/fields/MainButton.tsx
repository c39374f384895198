import { type MouseEvent, type ReactNode, useEffect, useRef } from "react";
import { showToast } from "../hooks/useToast.ts";
import { restMs } from "../layers/restSpot.ts";
import { isUppermost } from "../layers/uppermost.ts";
import styles from "./MainButton.module.css";

interface MainButtonProps {
  children: ReactNode;
  icon?: ReactNode;
  onClick?(): void;
  /** While it works it turns a wheel and takes no second tap. */
  busy?: boolean;
  disabled?: boolean;
  type?: "button" | "submit";
  form?: string;
  /** A dialog that opens gives it the focus, so that Enter goes on. */
  autoFocus?: boolean;
}

/** The next step: the one red button of its layer. `shortcut` is the key that presses it from anywhere there: "F8". */
export function MainButton(props: MainButtonProps & { shortcut?: string }) {
  const { children, icon, busy, disabled, autoFocus, shortcut, ...button } = props;
  return (
    <button
      {...button}
      onClick={unlessUnread(button.onClick)}
      ref={usePressedBy(shortcut)}
      aria-keyshortcuts={shortcut}
      type={button.type ?? "button"}
      data-autofocus={autoFocus || undefined}
      className={styles.main}
      disabled={disabled || busy}
      aria-busy={busy}
    >
      {busy ? <span className={styles.wheel} aria-hidden /> : icon}
      {children}
      {shortcut && (
        <kbd className={styles.shortcut} aria-hidden>
          {shortcut}
        </kbd>
      )}
    </button>
  );
}

/** A quantity that nobody can read is asked for again, in the words that its field has for it; until then nothing is billed. */
const unlessUnread = (onClick: (() => void) | undefined) => (event: MouseEvent<HTMLButtonElement>) => {
  const unread = document.querySelector<HTMLInputElement>("input[data-unread]");
  if (!unread || !isUppermost(unread)) return onClick?.();
  event.preventDefault();
  unread.focus();
  showToast(unread.dataset.unread ?? "", "error");
};

/** The last key, and whether it was the second press of two: after the first one the key means the next step. */
let pressed = { key: "", at: Number.NEGATIVE_INFINITY, isSecond: false };
const follow = ({ key, timeStamp: at }: KeyboardEvent) => {
  pressed = { key, at, isSecond: key === pressed.key && at - pressed.at < restMs };
};
globalThis.addEventListener?.("keydown", follow, { capture: true, passive: true });

function usePressedBy(shortcut: string | undefined) {
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!shortcut) return;
    const press = (event: KeyboardEvent) => {
      if (event.key !== shortcut) return;
      event.preventDefault();
      // A key that is held down is one press.
      if (event.repeat || pressed.isSecond || !isUppermost(button.current)) return;
      // As with a mouse: the field or tile left behind hears of it first, and what it had to say is drawn.
      const left = document.activeElement as HTMLElement | null;
      left?.blur();
      // Still within this key press: on a busy PC the next customer's scan would overtake a timer, and join this bill.
      queueMicrotask(() => {
        // With nothing to send yet the keyboard stays where it was.
        if (button.current?.disabled) return left?.focus({ preventScroll: true });
        button.current?.focus();
        button.current?.click();
      });
    };
    window.addEventListener("keydown", press);
    return () => window.removeEventListener("keydown", press);
  }, [shortcut]);
  return button;
}

/** A key beside the main button on the ink ground. */
export function InkKey({ children, icon, busy, disabled, autoFocus: _, ...button }: MainButtonProps) {
  return (
    <button
      {...button}
      onClick={unlessUnread(button.onClick)}
      type={button.type ?? "button"}
      className={styles.key}
      disabled={disabled || busy}
      aria-busy={busy}
    >
      {busy ? <span className={styles.wheel} aria-hidden /> : icon}
      {children}
    </button>
  );
}

/** Buttons side by side at the foot of a total; a row with the main button is higher. */
export const KeyRow = ({ children }: { children: ReactNode }) => <div className={styles.row}>{children}</div>;
