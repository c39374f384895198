import { Button } from "@mantine/core";
import { CircleAlert, CircleCheck } from "lucide-react";
import { type FormEvent, type ReactNode, useRef } from "react";
import { showFirstFault } from "../../../ui/kit/fields/showFirstFault.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import styles from "./outlet.module.css";
import type { PartnerSave } from "./usePartnerSave.ts";

/** What became of the last change. */
export const SaveNotice = ({ error, done }: Pick<PartnerSave, "error" | "done">) =>
  error ? (
    <p key={error} ref={bringIntoSight} className={styles.notice} data-tone="error" role="alert">
      <CircleAlert size={18} aria-hidden /> {error}
    </p>
  ) : done ? (
    <p key={done} ref={bringIntoSight} className={styles.notice} role="status">
      <CircleCheck size={18} aria-hidden /> {done}
    </p>
  ) : null;

/** Enter saves from any field, and further down nobody would learn what became of it. A foot is always in sight. */
function bringIntoSight(notice: HTMLElement | null): void {
  if (notice && !notice.closest("footer")) notice.scrollIntoView?.({ block: "nearest" });
}

interface OutletFormProps {
  title: string;
  badge?: ReactNode;
  line: string;
  /** Buttons beside the saving one. */
  tools?: ReactNode;
  saveLabel: string;
  busyLabel?: string;
  saving: PartnerSave;
  /** A suspended outlet shows its values only. */
  isLocked: boolean;
  /** Stands within another task, whose next step is the red one. */
  isQuiet?: boolean;
  onSave(): void;
  children: ReactNode;
}

/** One form about an outlet: its head with the saving button, what became of the last try, and the fields. */
export function OutletForm(props: OutletFormProps) {
  const { saving, isLocked, isQuiet, saveLabel, busyLabel = saveLabel } = props;
  const isNarrow = useNarrow();
  const form = useRef<HTMLFormElement>(null);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isLocked) return;
    props.onSave();
    showFirstFault(form.current);
  };
  const button = (
    <Button type="submit" disabled={isLocked || saving.isBusy} variant={isQuiet ? "default" : "filled"}>
      {saving.isBusy ? busyLabel : saveLabel}
    </Button>
  );
  return (
    <form ref={form} className={styles.form} noValidate onSubmit={submit}>
      <PageTitle section title={props.title} badge={props.badge} line={props.line}>
        {props.tools}
        {!isNarrow && button}
      </PageTitle>
      {!isNarrow && <SaveNotice {...saving} />}
      {props.children}
      {isNarrow && (
        <footer className={styles.foot} data-keep-clear="">
          {/* A phone shows the end of a long form, where the button is. */}
          <SaveNotice {...saving} />
          {button}
        </footer>
      )}
    </form>
  );
}

/** Fields that belong together, under a heading of their own. */
export const FieldGroup = ({
  title,
  isLocked,
  children,
}: {
  title?: string;
  isLocked: boolean;
  children: ReactNode;
}) => (
  <fieldset className={styles.group} disabled={isLocked}>
    {title && <legend>{title}</legend>}
    <div className={styles.fields}>{children}</div>
  </fieldset>
);
