import { Button } from "@mantine/core";
import { type FormEvent, type ReactNode, useId, useRef, useState } from "react";
import { newId } from "../../../shared/ids.ts";
import { isMuchTyped } from "../fields/isMuchTyped.ts";
import { InkKey, KeyRow, MainButton } from "../fields/MainButton.tsx";
import { showFirstFault } from "../fields/showFirstFault.ts";
import { TotalsBox } from "../figures/TotalsBox.tsx";
import type { Form } from "../hooks/useForm.ts";
import { useNarrow } from "../hooks/useNarrow.ts";
import { type SaveResult, useSaving } from "../hooks/useSaving.ts";
import { Dialog } from "./Dialog.tsx";
import styles from "./FormDialog.module.css";
import { LeaveQuestion } from "./LeaveQuestion.tsx";

/** Answered by `onSave` when a further step follows in the same form, such as a look at what will be booked. */
export const keepOpen = Symbol("keepOpen");

interface FormDialogProps<V extends object> {
  title: ReactNode;
  subtitle?: ReactNode;
  form: Form<V>;
  saveLabel: string;
  cancelLabel?: string;
  /**
   * Books what was typed. A sentence, or an answer with `success: false`, refuses: it stands above the foot, and what
   * was typed stays. `key` is one for each opened form, so that a second try of the same form books nothing twice.
   */
  onSave(values: V, key: string): SaveResult;
  /** Called by the closing mark and after a save. */
  onClose(): void;
  /** What the button beside the saving one does instead of closing: "Back to Edit". */
  onCancel?(): void;
  /** For a form about money: the foot turns to ink and shows it. */
  total?: { label: ReactNode; note?: ReactNode; amount: number; paise?: boolean };
  /** `AnswerRows` beside the fields; a phone shows them below. */
  answers?: ReactNode;
  width?: number;
  /** In pairs side by side, as usual in a form with `answers`; what is `data-wide` takes a whole line. */
  columns?: 1 | 2 | 3;
  /** The form outlives its dialog, which opens again as it was left. */
  staysTyped?: boolean;
  /** Takes something away or back: the button is then outlined, since filled red means "go on". */
  danger?: boolean;
  children: ReactNode;
}

/** A form in a dialog: fields that say what is wrong, one save at a time, and the refusal where the eye is. */
export function FormDialog<V extends object>(props: FormDialogProps<V>) {
  const { form, answers, total, columns = answers ? 2 : 1, cancelLabel = "Cancel", saveLabel } = props;
  const id = useId();
  const isNarrow = useNarrow();
  const fields = useRef<HTMLFormElement>(null);
  const [key] = useState(() => newId("form"));
  const { isBusy, error, save, clearError } = useSaving();
  const [begun] = useState(form.values);
  const [isLeaving, setLeaving] = useState(false);

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    event.stopPropagation(); // a form opened from another form is drawn inside it
    clearError();
    if (!form.check()) return void showFirstFault(fields.current);
    let answer: unknown;
    const isSaved = await save(async () => {
      answer = await props.onSave(form.values, key);
      return answer;
    });
    if (!isSaved) showFirstFault(fields.current);
    else if (answer !== keepOpen) props.onClose();
  };
  const cancel = props.onCancel ?? props.onClose;
  /** Esc and the closing mark are soon pressed by mistake; who presses "Cancel" means it. */
  const leave = () => {
    const typed = (Object.keys(begun) as (keyof V)[]).filter((name) => form.values[name] !== begun[name]);
    if (!isMuchTyped(typed.length) || props.staysTyped) props.onClose();
    else setLeaving(true);
  };
  const submitButton = { type: "submit", form: id } as const;

  return (
    <Dialog
      title={props.title}
      subtitle={props.subtitle}
      width={props.width ?? (answers ? 940 : columns > 1 ? 640 : 480)}
      busy={isBusy}
      error={error}
      flush
      onClose={leave}
      footer={
        total ? (
          <TotalsBox inline label={total.label} note={total.note} total={total.amount} paise={total.paise}>
            <KeyRow>
              {!isNarrow && <InkKey onClick={cancel}>{cancelLabel}</InkKey>}
              <MainButton {...submitButton} busy={isBusy}>
                {saveLabel}
              </MainButton>
            </KeyRow>
          </TotalsBox>
        ) : (
          <>
            <Button variant="default" onClick={cancel}>
              {cancelLabel}
            </Button>
            <Button {...submitButton} loading={isBusy} {...(props.danger && { variant: "outline", color: "red" })}>
              {saveLabel}
            </Button>
          </>
        )
      }
    >
      <form
        ref={(form) => {
          fields.current = form;
          askForFocus(form);
        }}
        id={id}
        className={styles.form}
        data-answers={answers ? "" : undefined}
        noValidate
        onSubmit={(event) => void submit(event)}
      >
        <div className={styles.fields} data-columns={columns}>
          {props.children}
        </div>
        {answers}
      </form>
      {isLeaving && <LeaveQuestion onLeave={props.onClose} onStay={() => setLeaving(false)} />}
    </Dialog>
  );
}

/** A form begins with its first written field, unless another one asks for the focus. */
function askForFocus(form: HTMLFormElement | null): void {
  if (!form || form.querySelector("[data-autofocus]")) return;
  form
    .querySelector("input:not([type=radio], [type=checkbox], [type=file]), textarea")
    ?.setAttribute("data-autofocus", "");
}
