import { type KeyboardEvent, type ReactNode, type Ref, useId, useRef, useState } from "react";
import { withPoint } from "../../../shared/money.ts";
import { askForQuantity, readQuantity } from "../../../shared/units.ts";
import styles from "./NumberField.module.css";
import { scanDetector } from "./scanner.ts";

export interface NumberFieldProps {
  /** The text as typed; `parseAmount` reads it. */
  value: string;
  onChange(text: string): void;
  /** Above the field; without one, `ariaLabel` or the placeholder names it. */
  label?: ReactNode;
  ariaLabel?: string;
  placeholder?: string;
  /** Inside the field, before and behind the number. */
  prefix?: ReactNode;
  suffix?: ReactNode;
  /** What the number is a quantity of: "250 g" can then be typed for a quarter of a kilo. */
  unit?: string | undefined;
  error?: string | undefined;
  required?: boolean;
  disabled?: boolean;
  autoFocus?: boolean;
  /** A minus sign may lead: for round-offs and corrections. */
  signed?: boolean;
  /** What a barcode scanner typed while the field had the focus; the field keeps its number. */
  onScan?(code: string): void;
  onBlur?(): void;
  ref?: Ref<HTMLInputElement>;
}

/** A number typed by hand. The wheel never changes it, and a barcode read into it is no price. */
export function NumberField({ decimals, ...props }: NumberFieldProps & { decimals: number }) {
  const id = useId();
  const errorId = `${id}-error`;
  const watchScanner = useScannerGuard(props);
  const hasJustFocus = useRef(false);
  const { value, unit, signed } = props;

  // A comma or a unit stays in sight while it is typed; the caller only ever hears of a number.
  const [typed, setTyped] = useState("");
  const [isLeft, setLeft] = useState(true);
  const read = (text: string) =>
    unit === undefined ? asNumberText(text, decimals, signed) : String(readQuantity(text, unit) ?? "");
  const isOwn = typed !== "" && read(typed) === value;
  const unread = isOwn && value === "" ? askForQuantity(unit) : undefined;
  const error = props.error ?? (isLeft ? unread : undefined);
  return (
    <div className={styles.field}>
      {props.label && (
        <label htmlFor={id} className={styles.label}>
          {props.label}
          {props.required && (
            <span className={styles.required} aria-hidden>
              {" "}
              *
            </span>
          )}
        </label>
      )}
      <div className={styles.box} data-invalid={error ? true : undefined}>
        {props.prefix && (
          <label htmlFor={id} className={styles.prefix}>
            {props.prefix}
          </label>
        )}
        <input
          ref={props.ref}
          id={id}
          className={styles.input}
          type="text"
          inputMode={signed ? "text" : "decimal"}
          autoComplete="off"
          value={isOwn ? typed : value}
          data-unread={unread}
          placeholder={props.placeholder}
          aria-label={props.ariaLabel ?? (props.label ? undefined : props.placeholder)}
          aria-invalid={error ? true : undefined}
          aria-describedby={error ? errorId : undefined}
          required={props.required}
          disabled={props.disabled}
          autoFocus={props.autoFocus}
          data-autofocus={props.autoFocus || undefined}
          onChange={(event) => {
            const text = event.currentTarget.value;
            setTyped(unit === undefined ? text.replace(/[^\d.,]/g, "") : text);
            props.onChange(read(text));
          }}
          onKeyDown={watchScanner}
          onFocus={(event) => {
            event.currentTarget.select();
            hasJustFocus.current = true;
            setLeft(false);
          }}
          onMouseUp={(event) => {
            // Letting go of the mouse would undo the selection, and the next digit would be added to the old number.
            if (hasJustFocus.current) event.preventDefault();
            hasJustFocus.current = false;
          }}
          onBlur={() => {
            setLeft(true);
            if (value) setTyped("");
            props.onBlur?.();
          }}
        />
        {props.suffix && <span className={styles.suffix}>{props.suffix}</span>}
      </div>
      {error && (
        <p id={errorId} className={styles.error} role="alert">
          {error}
        </p>
      )}
    </div>
  );
}

/**
 * Keeps what can become a number: "₹1,250.505" → "1250.50". A whole number keeps the point too: without it the next
 * digit would join on, and somebody typing "5000.00" would have written 500000.
 */
export function asNumberText(typed: string, decimals: number, signed = false): string {
  const sign = signed && typed.trim().startsWith("-") ? "-" : "";
  const [whole = "", ...rest] = withPoint(typed)
    .replace(/[^\d.]/g, "")
    .split(".");
  const hasPoint = rest.length > 0;
  return `${sign}${whole}${hasPoint ? `.${rest.join("").slice(0, decimals)}` : ""}`;
}

/** A barcode read into the field is no number, and its Enter ends a code and not the form. */
export function useScannerGuard({ value, onChange, onScan }: Pick<NumberFieldProps, "value" | "onChange" | "onScan">) {
  const [detect] = useState(scanDetector);
  const valueBefore = useRef("");
  return (event: KeyboardEvent<HTMLInputElement>) => {
    const { begins, code } = detect(event);
    if (begins) valueBefore.current = value;
    if (!code) return;
    event.preventDefault();
    event.stopPropagation();
    onChange(valueBefore.current);
    onScan?.(code);
  };
}
