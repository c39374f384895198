import { Search, X } from "lucide-react";
import type { ReactNode, Ref } from "react";
import styles from "./SearchBox.module.css";

interface SearchBoxProps {
  value: string;
  placeholder: string;
  onChange(text: string): void;
  /** Enter, which a barcode scanner also sends behind its code; never submits a form around the box. */
  onEnter?(text: string): void;
  /** Spoken name; the placeholder serves when there is none. */
  label?: string;
  /** In place of the magnifier; `null` leaves the room to the text. */
  icon?: ReactNode;
  autoFocus?: boolean;
  /** The list below that the arrows walk while the cursor stays here, and the id of its present row. */
  list?: { id: string; chosen: string | undefined };
  ref?: Ref<HTMLInputElement>;
}

export function SearchBox({
  value,
  placeholder,
  onChange,
  onEnter,
  label,
  icon,
  autoFocus,
  list,
  ref,
}: SearchBoxProps) {
  return (
    <div className={styles.box}>
      {icon !== null && <span className={styles.icon}>{icon ?? <Search size={18} aria-hidden />}</span>}
      <input
        ref={ref}
        type="search"
        className={styles.input}
        value={value}
        placeholder={placeholder}
        aria-label={label ?? placeholder}
        {...(list && {
          role: "combobox",
          "aria-autocomplete": "list",
          "aria-expanded": list.chosen !== undefined,
          "aria-controls": list.id,
          "aria-activedescendant": list.chosen,
        })}
        autoComplete="off"
        autoCorrect="off"
        spellCheck={false}
        enterKeyHint="search"
        autoFocus={autoFocus}
        data-autofocus={autoFocus || undefined}
        onChange={(event) => onChange(event.currentTarget.value)}
        onPointerDown={({ currentTarget: input }) => {
          // The first tap takes the old search for the next one; a second tap sets the cursor.
          if (document.activeElement !== input) input.addEventListener("click", () => input.select(), { once: true });
        }}
        onKeyDown={(event) => {
          if (event.key === "Enter") {
            event.preventDefault();
            onEnter?.(event.currentTarget.value);
          } else if (event.key === "Escape" && value && !event.currentTarget.closest("[role=dialog]")) {
            // On a page Esc empties the box; in a dialog it closes the dialog, as from any other field.
            event.preventDefault();
            event.stopPropagation();
            onChange("");
          }
        }}
      />
      {value && (
        <button
          type="button"
          className={styles.clear}
          tabIndex={-1}
          aria-label="Clear search"
          // Neither opens a phone's keyboard nor closes it.
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => onChange("")}
        >
          <X size={16} aria-hidden />
        </button>
      )}
    </div>
  );
}
