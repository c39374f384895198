import { Button } from "@mantine/core";
import { CircleAlert, CircleCheck } from "lucide-react";
import type { FormEvent, ReactNode } from "react";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import styles from "./outlet.module.css";
import type { PartnerSave } from "./usePartnerSave.ts";

/** What became of the last change. */
export const SaveNotice = ({ error, done }: Pick<PartnerSave, "error" | "done">) =>
  error ? (
    <p className={styles.notice} data-tone="error" role="alert">
      <CircleAlert size={18} aria-hidden /> {error}
    </p>
  ) : done ? (
    <p className={styles.notice} role="status">
      <CircleCheck size={18} aria-hidden /> {done}
    </p>
  ) : null;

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
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!isLocked) props.onSave();
  };
  const button = (
    <Button type="submit" disabled={isLocked || saving.isBusy} variant={isQuiet ? "default" : "filled"}>
      {saving.isBusy ? busyLabel : saveLabel}
    </Button>
  );
  return (
    <form className={styles.form} noValidate onSubmit={submit}>
      <PageTitle section title={props.title} badge={props.badge} line={props.line}>
        {props.tools}
        {!isNarrow && button}
      </PageTitle>
      <SaveNotice {...saving} />
      {props.children}
      {isNarrow && (
        <footer className={styles.foot} data-keep-clear="">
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
